/*
 * Appends a node to a buffer in the form asked for; the text forms share one string and differ in
 * their encoding.
 */
#include "core/tree_node_writer.h"

#include "core/code_page.h"
#include "core/text_buffer.h"
#include "core/text_bytes.h"
#include "core/tree/typed_tree_writer.h"
#include "core/tree_node.h"

void WriteTreeNode(const TreeNode& node, TreeNodeForm form, TextBuffer& out) {
    // A typed form other than Typed2 is written as version 1.
    if (IsTyped(form)) return WriteTypedTree(node, form == TreeNodeForm::Typed2 ? 2 : 1, out);
    const String text = node.WriteToString();
    if (form == TreeNodeForm::Text16) {
        out.Append(&kByteOrderMark, sizeof kByteOrderMark);
        out.Append(text.Chars(), text.Length() * sizeof(WChar));
    } else {
        EncodeUtf8(text, LoneSurrogates::Replaced, out);
    }
}
