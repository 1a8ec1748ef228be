/*
 * Writes a node and all below it as text that the reader turns back into the same tree. WriteNode
 * and WriteBlock call each other and append to one string. Since the reader gives an opening brace
 * on a later line to the node before it, WriteBlock tells each child whether its block could be
 * mistaken in that way.
 */
#include "core/text/text_bytes.h"
#include "core/tree/tree_node.h"
#include "core/tree/tree_text.h"

namespace {

constexpr WChar kLineEnd[] = u"\r\n";

class TreeTextWriter {
public:
    // `blockMayOpen`: a block here would not join the node before it.
    void WriteNode(const TreeNode& node, bool blockMayOpen) {
        const bool hasChildren = node.ChildCount() != 0;
        WriteLabel(node.Label());
        // A node with neither label nor value still needs a mark. Its own block serves when it may
        // open here; otherwise an empty pair of quotes goes first, as after a childless sibling,
        // which would take the block for its own.
        if (node.Value().IsNotEmpty())
            WriteValue(node.Value(), node.Label().IsNotEmpty());
        else if (node.Label().IsEmpty() && !(hasChildren && blockMayOpen))
            text_ += u"\"\"\r\n";
        else if (node.Label().IsNotEmpty())
            text_ += kLineEnd;
        if (hasChildren) WriteBlock(node);
    }

    const String& Text() const { return text_; }

private:
    void WriteBlock(const TreeNode& node) {
        text_ += u"{\r\n";
        bool blockMayOpen = true;
        TreeNodeIterator children(node);
        while (const TreeNode* child = children.Next()) {
            WriteNode(*child, blockMayOpen);
            blockMayOpen = child->ChildCount() != 0;
        }
        text_ += u"}\r\n";
    }

    void WriteLabel(const String& label) {
        const WChar* const first = label.begin();
        const WChar* const last = label.end();
        for (const WChar* unit = first; unit != last; ++unit) {
            // The reader trims blanks only at the ends, so inner ones stay. Of two leading blanks
            // just the first is escaped, which shields the second.
            const bool isOuterBlank = IsTreeBlank(*unit) && (unit == first || unit + 1 == last);
            // A label %0041 is written as %00250041, or it would come back as the letter A. The
            // sign in 50% stays, as no four digits follow.
            const bool looksEscaped =
                *unit == u'%' && last - unit > 4 && ReadFourHexDigits(unit + 1) >= 0;
            if (EndsTreeLabel(*unit) || isOuterBlank || looksEscaped || *unit == kByteOrderMark)
                WriteEscaped(*unit);
            else
                text_ += *unit;
        }
    }

    void WriteEscaped(WChar unit) {
        text_ += u'%';
        for (int shift = 12; shift >= 0; shift -= 4)
            text_ += u"0123456789ABCDEF"[unit >> shift & 15];
    }

    void WriteValue(const String& value, bool followsLabel) {
        text_ += followsLabel ? u" \"" : u"\"";
        if (value.FindFirst(u'"') < 0)
            text_ += value;
        else
            text_ += value.Replace(u"\"", u"\"\"");
        text_ += u"\"\r\n";
    }

    String text_;
};

} // namespace

String TreeNode::WriteToString() const {
    TreeTextWriter writer;
    writer.WriteNode(*this, true);
    return writer.Text();
}
