#include "core/tree/tree_node_writer.h"

#include "core/text/code_page.h"
#include "core/text/text_buffer.h"
#include "core/text/text_bytes.h"
#include "core/tree/tree_node.h"
#include "core/tree/typed_tree_writer.h"

namespace {

// Names of files that are no UTF-8 have halves of surrogate pairs, which only UTF-16 can hold.
bool HasLoneSurrogate(const String& text) {
    for (const WChar* unit = text.begin(); unit != text.end(); ++unit) {
        if (!IsHighSurrogate(*unit) && !IsLowSurrogate(*unit)) continue;
        if (!IsHighSurrogate(*unit) || !IsLowSurrogate(unit[1])) return true;
        ++unit;
    }
    return false;
}

} // namespace

void WriteTreeNode(const TreeNode& node, TreeNodeForm form, TextBuffer& out) {
    if (IsTyped(form)) return WriteTypedTree(node, form == TreeNodeForm::Typed2 ? 2 : 1, out);
    const String text = node.WriteToString();
    if (form == TreeNodeForm::Text16 || HasLoneSurrogate(text)) {
        out.Append(&kByteOrderMark, sizeof kByteOrderMark);
        out.Append(text.Chars(), text.Length() * sizeof(WChar));
    } else {
        EncodeUtf8(text, LoneSurrogates::Replaced, out);
    }
}
