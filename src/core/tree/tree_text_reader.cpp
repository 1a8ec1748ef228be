/*
 * Parses the text form into nodes with one cursor that only moves forward over the caller's units.
 * ReadTreeTextNode reads a single node, while ReadTreeText also takes nodes that follow the root
 * as further children of it. ReadNode and ReadBlock call each other for nested blocks, and a false
 * from either ends the whole reading. Nodes are attached before they are read, so a failed reading
 * leaves a partly filled tree.
 */
#include "core/text/text_bytes.h"
#include "core/tree/tree_node_form.h"
#include "core/tree/tree_reading.h"
#include "core/tree/tree_text.h"

namespace {

class TreeTextReader {
public:
    TreeTextReader(TextRef text, TreeGoal& goal)
        : at_(text.units), end_(text.units + text.length), goal_(goal) {}

    // To the next unit that means something; false at the end of the text.
    bool SkipBlanks() {
        while (at_ != end_ && (IsTreeBlank(*at_) || IsTreeLineEnd(*at_) || *at_ == kByteOrderMark))
            ++at_;
        return at_ != end_;
    }

    // From the first unit of a node to its end.
    bool ReadNode(TreeNode& node, int depth) {
        // The cursor has to stand on a unit here, so callers run SkipBlanks first. A closing brace
        // begins no node, which makes a stray one at top level an error.
        if (*at_ == u'}') return false;
        if (!EndsTreeLabel(*at_)) node.SetLabel(ReadLabel());
        if (at_ != end_ && *at_ == u'"' && !ReadValue(node)) return false;
        // Looking for the block may cross line ends. When there is none, the cursor already stands
        // on the next node or at the end.
        if (!SkipBlanks() || *at_ != u'{') return true;
        ++at_;
        return ReadBlock(node, depth + 1);
    }

    bool ReadBlock(TreeNode& parent, int depth) {
        if (depth > kMaxTreeDepth) return false;
        while (SkipBlanks()) {
            if (*at_ == u'}') {
                ++at_;
                return true;
            }
            if (!ReadChild(parent, depth)) return false;
            if (isDone_) return true;
        }
        return false;
    }

    bool ReadChild(TreeNode& parent, int depth) {
        TreeNode* child = parent.AddChild(std::make_unique<TreeNode>());
        if (!ReadNode(*child, depth)) return false;
        // Only direct children of the root are put to the goal. Once it is reached, ReadBlock
        // returns without looking for its closing brace, and the rest of the text stays unread.
        if (depth == 1 && goal_.IsReachedBy(*child)) isDone_ = true;
        return true;
    }

    bool IsDone() const { return isDone_; }

private:
    String ReadLabel() {
        const WChar* start = at_;
        bool hasEscape = false;
        for (; at_ != end_ && !EndsTreeLabel(*at_); ++at_)
            hasEscape |= *at_ == u'%';
        const WChar* last = at_;
        while (last != start && IsTreeBlank(last[-1]))
            --last;
        return hasEscape ? Unescaped(start, last) : labels_.Get(start, last - start);
    }

    static String Unescaped(const WChar* unit, const WChar* last) {
        String label;
        while (unit != last) {
            // An escape needs five units, the sign and four digits: %007B becomes an opening
            // brace. In %7B the sign is taken as it stands and reading goes on one unit later.
            const int code = *unit == u'%' && last - unit > 4 ? ReadFourHexDigits(unit + 1) : -1;
            label += code < 0 ? *unit : static_cast<WChar>(code);
            unit += code < 0 ? 1 : 5;
        }
        return label;
    }

    // From the opening quote to behind the closing one; false when there is none.
    bool ReadValue(TreeNode& node) {
        String value;
        for (;;) {
            const WChar* start = ++at_;
            while (at_ != end_ && *at_ != u'"')
                ++at_;
            if (at_ == end_) return false;
            // For "a""b" the first round appends a and one quote and leaves the cursor on the
            // second quote, which the next round steps over before it appends b.
            const bool isQuote = at_ + 1 != end_ && at_[1] == u'"';
            at_ += isQuote;
            value += TextRef(start, static_cast<int>(at_ - start));
            if (isQuote) continue;
            ++at_;
            node.SetValue(value);
            return true;
        }
    }

    const WChar* at_;
    const WChar* end_;
    TreeGoal& goal_;
    TreeLabelTable labels_;
    bool isDone_ = false;
};

} // namespace

bool ReadTreeTextNode(TextRef text, TreeNode& node) {
    TreeGoal goal;
    TreeTextReader reader(text, goal);
    return reader.SkipBlanks() && reader.ReadNode(node, 0);
}

bool ReadTreeText(TextRef text, TreeGoal& goal, TreeNode& root) {
    TreeTextReader reader(text, goal);
    if (!reader.SkipBlanks() || !reader.ReadNode(root, 0)) return false;
    while (!reader.IsDone() && reader.SkipBlanks())
        if (!reader.ReadChild(root, 1)) return false;
    return true;
}
