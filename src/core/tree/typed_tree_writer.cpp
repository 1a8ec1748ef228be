/*
 * Appends a tree in compact form: mark, version, nodes with each parent before its children, then
 * the checksum. Labels get their numbers in the order of first use, and the reader counts them in
 * the same way, so the order of the fields and of the children must match on both sides.
 */
#include "core/tree/typed_tree_writer.h"

#include <unordered_map>
#include <zlib.h>

#include "core/text/code_page.h"
#include "core/text/text_buffer.h"
#include "core/tree/tree_node.h"
#include "core/tree/typed_tree.h"

namespace {

class TypedTreeWriter {
public:
    TypedTreeWriter(bool isWide, TextBuffer& out) : isWide_(isWide), out_(out) {}

    void WriteNode(const TreeNode& node) {
        WriteLabel(node.Label());
        WriteText(node.Value());
        WriteCount(static_cast<size_t>(node.ChildCount()));
        TreeNodeIterator children(node);
        while (const TreeNode* child = children.Next())
            WriteNode(*child);
    }

private:
    // The count 300 is 44 plus 2 times 128, so it becomes the bytes 0x59, which is 44 shifted with
    // bit 0 set, and 0x04.
    void WriteCount(size_t count) {
        for (; count >= 0x80; count >>= 7)
            out_.Append(static_cast<char>((count & 0x7F) << 1 | 1));
        out_.Append(static_cast<char>(count << 1));
    }

    void WriteLabel(const String& label) {
        // A repeated label leaves the map as it was and yields its first number. A new one is
        // numbered from 1, because 0 announces a text.
        const auto [seen, isNew] = labels_.emplace(label, labels_.size() + 1);
        WriteCount(isNew ? 0 : seen->second);
        if (isNew) WriteText(label);
    }

    void WriteText(const String& text) {
        if (isWide_) return WriteBytes(text.Chars(), text.Length() * sizeof(WChar));
        TextBuffer western;
        EncodeText(text, 0, western);
        WriteBytes(western.Chars(), western.Length());
    }

    void WriteBytes(const void* bytes, size_t count) {
        WriteCount(count);
        out_.Append(bytes, count);
    }

    const bool isWide_;
    TextBuffer& out_;
    std::unordered_map<String, size_t> labels_;
};

} // namespace

void WriteTypedTree(const TreeNode& root, int version, TextBuffer& out) {
    // The buffer may already hold something, so the checksum starts at this place and not at the
    // buffer's beginning.
    const size_t start = out.Length();
    out.Append(kTypedTreeMark, sizeof kTypedTreeMark);
    out.Append(static_cast<char>(version));
    TypedTreeWriter(version == 2, out).WriteNode(root);
    const auto* bytes = reinterpret_cast<const unsigned char*>(out.Chars()) + start;
    const uint32_t checksum = static_cast<uint32_t>(crc32(0, bytes, out.Length() - start));
    for (int shift = 0; shift < 32; shift += 8)
        out.Append(static_cast<char>(checksum >> shift));
}
