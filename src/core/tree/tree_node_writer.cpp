#include "core/tree/tree_node_writer.h"

#include "core/text/code_page.h"
#include "core/text/text_buffer.h"
#include "core/text/text_bytes.h"
#include "core/tree/tree_node.h"
#include "core/tree/typed_tree_writer.h"

#include <algorithm>

namespace {

bool IsAscii(const String& text) {
    return std::all_of(text.begin(), text.end(), [](WChar unit) { return unit < 0x80; });
}

} // namespace

void WriteTreeNode(const TreeNode& node, TreeNodeForm form, TextBuffer& out) {
    if (IsTyped(form)) return WriteTypedTree(node, form == TreeNodeForm::Typed2 ? 2 : 1, out);
    const String text = node.WriteToString();
    if (form == TreeNodeForm::Text16 || !IsAscii(text)) {
        out.Append(&kByteOrderMark, sizeof kByteOrderMark);
        out.Append(text.Chars(), text.Length() * sizeof(WChar));
    } else {
        EncodeUtf8(text, LoneSurrogates::Replaced, out);
    }
}
