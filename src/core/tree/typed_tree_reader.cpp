/*
 * Checks the compact form and builds the tree from it, moving one cursor through the bytes between
 * the head and the checksum. Mark, version with checksum, and content are handled by three
 * separate functions, and ReadTypedTree repeats only the test of the length. The label table grows
 * in the order in which nodes are read, so labels must be taken in exactly the order they were
 * written.
 */
#include <zlib.h>

#include "core/text/code_page.h"
#include "core/text/text_bytes.h"
#include "core/tree/tree_node_form.h"
#include "core/tree/tree_reading.h"
#include "core/tree/typed_tree.h"

namespace {

class TypedTreeReader {
public:
    TypedTreeReader(const unsigned char* at, const unsigned char* end, bool isWide, TreeGoal& goal)
        : at_(at), end_(end), isWide_(isWide), goal_(goal) {}

    bool ReadNode(TreeNode& node, int depth) {
        String value;
        size_t children = 0;
        // The conditions run in the order of the fields in the file. A failure leaves the nodes
        // read so far in the tree.
        if (depth > kMaxTreeDepth || !ReadLabel(node) || !ReadText(value) || !ReadCount(children))
            return false;
        node.SetValue(value);
        // Each node takes at least three bytes, so a count that is too high fails when the bytes
        // run out.
        while (children--) {
            TreeNode* child = node.AddChild(std::make_unique<TreeNode>());
            if (!ReadNode(*child, depth + 1)) return false;
            if (depth == 0 && goal_.IsReachedBy(*child)) return true;
        }
        return true;
    }

private:
    // Seven bits a byte, the lowest first; bit 0 says that another byte follows.
    bool ReadCount(size_t& count) {
        uint32_t value = 0;
        // Five bytes are the most a count can have, with shifts from 0 to 28. A fifth byte that
        // still announces another one makes the count invalid.
        for (int shift = 0; shift < 35 && at_ != end_; shift += 7) {
            const unsigned byte = *at_++;
            value |= byte >> 1 << shift;
            if (byte & 1) continue;
            count = value;
            return true;
        }
        return false;
    }

    bool ReadLabel(TreeNode& node) {
        size_t number = 0;
        if (!ReadCount(number) || number > labels_.size()) return false;
        if (number == 0) {
            String label;
            if (!ReadText(label)) return false;
            labels_.push_back(label);
            // The new label's number is its place counted from 1, so new and repeated labels share
            // the lookup below.
            number = labels_.size();
        }
        node.SetLabel(labels_[number - 1]);
        return true;
    }

    bool ReadText(String& text) {
        size_t bytes = 0;
        // The count is compared with the bytes that are left before the cursor moves, so it can't
        // pass the end.
        if (!ReadCount(bytes) || bytes > static_cast<size_t>(end_ - at_)) return false;
        const char* start = reinterpret_cast<const char*>(at_);
        at_ += bytes;
        text = isWide_ ? DecodeUtf16(start, bytes, false)
                       : DecodeText(start, static_cast<int>(bytes), kWesternPage);
        // UTF-16 units have two bytes, so an odd count is an error.
        return !isWide_ || bytes % 2 == 0;
    }

    static constexpr int kWesternPage = 0;

    const unsigned char* at_;
    const unsigned char* end_;
    const bool isWide_;
    TreeGoal& goal_;
    std::vector<String> labels_;
};

// The highest byte is cast before the shift because as an int it could reach the sign bit.
uint32_t ReadLittleEndian32(const unsigned char* bytes) {
    return bytes[0] | bytes[1] << 8 | bytes[2] << 16 | static_cast<uint32_t>(bytes[3]) << 24;
}

constexpr size_t kHeadSize = sizeof kTypedTreeMark + 1;
constexpr size_t kChecksumSize = 4;

} // namespace

bool HasTypedTreeMark(const unsigned char* bytes, size_t count) {
    return count >= sizeof kTypedTreeMark &&
           memcmp(bytes, kTypedTreeMark, sizeof kTypedTreeMark) == 0;
}

// Gives 0 for data that is too short, a wrong checksum or a version above 2. The checksum covers
// the mark and the version byte too, but the mark itself is not compared here.
int IntactTypedTreeVersion(const unsigned char* bytes, size_t count) {
    if (count < kHeadSize + kChecksumSize) return 0;
    const int version = bytes[sizeof kTypedTreeMark];
    const unsigned char* end = bytes + count - kChecksumSize;
    const bool isIntact = ReadLittleEndian32(end) == crc32(0, bytes, end - bytes);
    return isIntact && version <= 2 ? version : 0;
}

bool ReadTypedTree(const unsigned char* bytes, size_t count, int version, TreeGoal& goal,
                   TreeNode& root) {
    if (count < kHeadSize + kChecksumSize) return false;
    return TypedTreeReader(bytes + kHeadSize, bytes + count - kChecksumSize, version == 2, goal)
        .ReadNode(root, 0);
}
