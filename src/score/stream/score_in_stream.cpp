/*
 * Reads a score through the same calls from either of two sources: the bytes of a score file, or a
 * tree of named values. The constructor picks one by the first bytes, and from then on root_
 * decides how values are read. In a file, Take hands out the bytes between next_ and end_ in
 * strict order, and Fetch gets more from the Inflater when the body is compressed. In a tree, the
 * Begin and End calls push and pop nodes_, and reads look at the last node, so every Begin needs
 * its End. Finish has to come last.
 */
#include "score/stream/score_in_stream.h"

#include "core/resources/res_id.h"
#include "core/text/code_page.h"
#include "core/text/text.h"
#include "core/tree/tree_node.h"
#include "core/tree/tree_node_reader.h"
#include "score/items/type_codes.h"
#include "score/parts/part_selection.h"
#include "score/stream/score_stream_errors.h"
#include "texts/document.h"

#include <zlib.h>

#include <algorithm>
#include <bit>
#include <cstring>
#include <limits>
#include <string>

namespace {

constexpr char kMagic[] = "\x0FVELLOMAR"; // with its closing zero
// The mark takes 10 bytes, so the version stands at 10, the checksum at 14 and the flags at 18.
constexpr size_t kVersionOffset = sizeof kMagic;
constexpr size_t kFlagsOffset = kVersionOffset + 8; // after the checksum, which is not checked
constexpr uint32_t kOldestVersion = FileVersion(1, 0);
constexpr uint32_t kNewestMajor = 28;
constexpr size_t kBlockSize = 64 * 1024; // of values that are fetched at once
constexpr int kMaxDepth = 512;
constexpr uint32_t kMaxStringBytes = 1u << 26; // of damaged files, which can ask for any

uint32_t BigEndian32(const uint8_t* from) {
    return uint32_t{from[0]} << 24 | uint32_t{from[1]} << 16 | uint32_t{from[2]} << 8 | from[3];
}

const String& CorruptedMessage() {
    static const String text(
        u"This file seems to be corrupted. Look in the Backups folder for recent "
        u"versions of files you have saved.");
    return text;
}

const String& IncompleteMessage() {
    static const String text(u"The file seems to be incomplete - perhaps saving was cancelled or "
                             u"interrupted. Look in the "
                             u"Backups folder for recent versions of files you have saved.");
    return text;
}

} // namespace

// Unpacks the body of a score file block by block.
class ScoreInStream::Inflater {
public:
    // The block has room for what is kept and for kBlockSize new bytes, as Take is asked for no
    // more than that at once. zlib reads straight from packed, which has to stay in place as long
    // as this object lives.
    Inflater(uint8_t* packed, size_t count) : block_(2 * kBlockSize) {
        zlib_.next_in = packed;
        zlib_.avail_in = static_cast<uInt>(count);
        if (inflateInit(&zlib_) != Z_OK) throw OutOfMemoryException();
    }
    ~Inflater() { inflateEnd(&zlib_); }

    // Keeps the bytes from next to end and adds more behind them, until there are `wanted` in all
    // or no more.
    void Fetch(const uint8_t*& next, const uint8_t*& end, size_t wanted) {
        const size_t kept = static_cast<size_t>(end - next);
        if (kept > 0) memmove(block_.data(), next, kept);
        zlib_.next_out = block_.data() + kept;
        zlib_.avail_out = static_cast<uInt>(block_.size() - kept);
        next = block_.data();
        int result = Z_OK;
        // One call can stop short of wanted, so it is repeated. When the packed data ends, fewer
        // bytes are there, and the caller has to compare.
        while (result == Z_OK && static_cast<size_t>(zlib_.next_out - next) < wanted)
            result = inflate(&zlib_, Z_NO_FLUSH);
        Check(result);
        end = zlib_.next_out;
    }

    // The check value of the body stands behind it.
    void CheckRest() {
        // Unpacks what nobody read, as zlib compares the check value only at the very end. This
        // overwrites the block, so nothing can be read afterwards.
        int result = Z_OK;
        while (result == Z_OK) {
            zlib_.next_out = block_.data();
            zlib_.avail_out = static_cast<uInt>(block_.size());
            result = inflate(&zlib_, Z_NO_FLUSH);
        }
        Check(result);
    }

private:
    static void Check(int result) {
        if (result == Z_MEM_ERROR) throw OutOfMemoryException();
        if (result == Z_BUF_ERROR) throw ScoreInException(IncompleteMessage()); // no more input
        if (result != Z_OK && result != Z_STREAM_END) ThrowCorrupted();
    }

    z_stream zlib_{};
    std::vector<uint8_t> block_;
};

ScoreInStream::ScoreInStream(std::vector<uint8_t> source, const ScoreInForm& form)
    : form_(form), source_(std::move(source)) {
    if (HasMagic(source_)) {
        ReadHeader();
        return;
    }
    if (!form_.allowText) ThrowCorrupted();
    std::unique_ptr<TreeNode> root = ReadTreeNodeFromBytes(source_.data(), source_.size());
    if (!root) ThrowCorrupted();
    ReadTree(std::move(root));
}

ScoreInStream::ScoreInStream(std::unique_ptr<TreeNode> root) {
    form_.allowText = form_.intermediate = true;
    ReadTree(std::move(root));
}

// Inflater and TreeNode are complete types here, which unique_ptr needs to delete them.
ScoreInStream::~ScoreInStream() = default;

bool ScoreInStream::HasMagic(const std::vector<uint8_t>& bytes) {
    return bytes.size() >= sizeof kMagic && memcmp(bytes.data(), kMagic, sizeof kMagic) == 0;
}

void ScoreInStream::ReadHeader() {
    uint8_t* const file = source_.data();
    const auto need = [&](size_t size) {
        if (source_.size() < size) throw ScoreInException(IncompleteMessage());
    };

    need(kFlagsOffset + 4);
    AcceptVersion(BigEndian32(file + kVersionOffset));
    flags_ = BigEndian32(file + kFlagsOffset);
    size_t body = kFlagsOffset + 4;
    if (flags_ & Compressed) body += 4;
    if (flags_ & Scrambled) {
        need(body + ScoreScrambler::kPreambleSize);
        scrambler_.Start(BigEndian32(file + body + ScoreScrambler::kSeedOffset));
        body += ScoreScrambler::kPreambleSize;
        // Done in place and before inflate gets the bytes, which it could not unpack otherwise.
        scrambler_.Apply(file + body, source_.size() - body);
    }
    // The first test covered only 22 bytes. A body that is compressed but not scrambled starts at
    // 26, and with a shorter file the sizes below would wrap around.
    need(body);

    if (flags_ & Compressed) {
        inflater_ = std::make_unique<Inflater>(file + body, source_.size() - body);
        next_ = end_ = file;
        return;
    }
    next_ = file + body;
    end_ = file + source_.size();
    // The whole body counts as delivered, so GetPosition starts at 0: its size less the same
    // number of unread bytes.
    delivered_ = static_cast<uint64_t>(end_ - next_);
}

void ScoreInStream::AcceptVersion(uint32_t version) {
    const uint32_t major = version >> 16;
    if (major > kNewestMajor) throw ScoreInVersionTooNewException();
    if (version < kOldestVersion) ThrowCorrupted();
    // Version 28 was given out once for what is 27.21.
    version_ = major == kNewestMajor ? FileVersion(27, 21) : version;
}

void ScoreInStream::ReadTree(std::unique_ptr<TreeNode> root) {
    version_ = SaveFormatVersion(kCurrentSaveKind);
    // 10270027 is version 27.27; the first digits tell apart later ways of counting.
    const int32_t number = root->Label() == u"VmfFileVersion" ? root->ValueAsInt() : 0;
    if (number > 0) {
        // For 10270027 the first division gives 1, then 1027 % 1000 is 27 and the last four digits
        // are 27. 20270027 gives 2 and is refused.
        if (number / 10000000 % 100 > 1) throw ScoreInVersionTooNewException();
        AcceptVersion(FileVersion(static_cast<uint32_t>(number / 10000 % 1000),
                                  static_cast<uint32_t>(number % 10000)));
    }
    // Taken before the move, which leaves root empty. This node stays at the bottom, so Node() has
    // something to return.
    nodes_.push_back(root.get());
    root_ = std::move(root);
}

void ScoreInStream::ThrowCorrupted() {
    throw ScoreInException(CorruptedMessage());
}

void ScoreInStream::Fetch(size_t count) {
    if (!TryToFetch(count)) throw ScoreInException(IncompleteMessage());
}

bool ScoreInStream::TryToFetch(size_t count) {
    if (!inflater_) return false;
    // The Inflater's Fetch changes both pointers, so the unread bytes are counted before it. Only
    // the new ones are added to delivered_, or GetPosition would count some twice.
    const size_t kept = static_cast<size_t>(end_ - next_);
    inflater_->Fetch(next_, end_, count);
    delivered_ += static_cast<size_t>(end_ - next_) - kept;
    return static_cast<size_t>(end_ - next_) >= count;
}

void ScoreInStream::Finish() {
    if (inflater_) inflater_->CheckRest();
}

// The first byte is the highest: 01 2C gives 1, then 256 + 44 = 300.
template <typename T>
T ScoreInStream::TakeBigEndian() {
    const uint8_t* from = Take(sizeof(T));
    T value = 0;
    for (size_t i = 0; i < sizeof(T); ++i)
        value = static_cast<T>(value << (sizeof(T) > 1 ? 8 : 0) | from[i]);
    return value;
}

bool ScoreInStream::ReadBool(bool fallback) {
    if (!root_) return *Take(1) != 0;
    return Node() ? Node()->ValueAsBool() : fallback;
}

// A file's value goes through the unsigned type of the same width: FF FE is 65534 and becomes -2
// as int16_t. A tree's number is cut to the width, so 300 becomes 44 in a uint8_t.
template <typename T>
T ScoreInStream::ReadInteger(T fallback) {
    if (!root_) return static_cast<T>(TakeBigEndian<std::make_unsigned_t<T>>());
    return Node() ? static_cast<T>(Node()->ValueAsInt64()) : fallback;
}

int8_t ScoreInStream::ReadInt8(int8_t fallback) {
    return ReadInteger(fallback);
}
uint8_t ScoreInStream::ReadUInt8(uint8_t fallback) {
    return ReadInteger(fallback);
}
int16_t ScoreInStream::ReadInt16(int16_t fallback) {
    return ReadInteger(fallback);
}
uint16_t ScoreInStream::ReadUInt16(uint16_t fallback) {
    return ReadInteger(fallback);
}
int32_t ScoreInStream::ReadInt32(int32_t fallback) {
    return ReadInteger(fallback);
}
uint32_t ScoreInStream::ReadUInt32(uint32_t fallback) {
    return ReadInteger(fallback);
}
int64_t ScoreInStream::ReadInt64(int64_t fallback) {
    return ReadInteger(fallback);
}

float ScoreInStream::ReadFloat(float fallback) {
    if (root_) return Node() ? Node()->ValueAsFloat() : fallback;
    // Floats have their lowest byte first, unlike the integers: 1.0 is 00 00 80 3F.
    const uint8_t* from = Take(4);
    return std::bit_cast<float>(uint32_t{from[3]} << 24 | uint32_t{from[2]} << 16 |
                                uint32_t{from[1]} << 8 | from[0]);
}

// The texts of files from before Unicode.
String ScoreInStream::ReadWesternText(uint32_t length) {
    constexpr int western = 0;
    std::string bytes;
    // Goes in pieces, as the Inflater's block can't hold a long text at once.
    while (length > 0) {
        const uint32_t count = std::min<uint32_t>(length, kBlockSize);
        const uint8_t* const from = Take(count);
        bytes.append(from, from + count);
        length -= count;
    }
    return DecodeText(bytes.data(), static_cast<int>(bytes.size()), western);
}

String ScoreInStream::ReadString() {
    if (root_) return Node() ? Node()->Value() : String::Empty();

    constexpr uint32_t blockUnits = 512;
    // The length is in bytes for either kind of text: 600 wide units are stored as 1200 and read
    // as 512 and 88.
    uint32_t left = TakeBigEndian<uint32_t>();
    if (left > kMaxStringBytes) ThrowCorrupted();
    if (!(flags_ & WideStrings)) return ReadWesternText(left);
    if (left % 2 != 0) ThrowCorrupted();
    left /= 2;
    String text;
    while (left > 0) {
        const uint32_t count = std::min(left, blockUnits);
        const uint8_t* from = Take(count * 2);
        WChar units[blockUnits];
        for (uint32_t i = 0; i < count; ++i)
            units[i] = static_cast<WChar>(from[2 * i] << 8 | from[2 * i + 1]);
        left -= count;
        if (text.IsEmpty() && left == 0) return String(units, static_cast<int>(count));
        text += TextRef(units, static_cast<int>(count));
    }
    return text;
}

// The lowest bit of a byte says that more follow; the other seven are value, lowest group first:
// 89 and 4 give 44 + 256 = 300. Only a fifth byte can take the number above 32 bits, and then the
// loop ends and the throw follows.
uint32_t ScoreInStream::ReadVarUInt() {
    uint64_t value = 0;
    for (int shift = 0; shift < 35; shift += 7) {
        const uint8_t byte = *Take(1);
        value |= uint64_t{byte} >> 1 << shift;
        if ((byte & 1) == 0 && value <= std::numeric_limits<uint32_t>::max())
            return static_cast<uint32_t>(value);
    }
    ThrowCorrupted();
}

// A packed body that breaks off makes this throw instead of answering -1.
int ScoreInStream::PeekByte() {
    return next_ < end_ || TryToFetch(1) ? *next_ : -1;
}

void ScoreInStream::Text(const WChar* key, String& value) {
    BeginKey(key);
    value = ReadString();
    EndKey();
}

void ScoreInStream::Point16(const WChar* key, int16_t& first, int16_t& second) {
    BeginKey(key);
    if (!root_) {
        first = ReadInt16();
        second = ReadInt16();
    } else if (Node()) {
        const TreeNode::Point point = Node()->ValueAsPoint16();
        first = static_cast<int16_t>(point.x);
        second = static_cast<int16_t>(point.y);
    }
    EndKey();
}

// An array that a tree lacks leaves values as they are.
template <typename T>
void ScoreInStream::ReadArray(const WChar* key, std::vector<T>& values) {
    BeginKey(key);
    if (!root_) {
        values.clear();
        for (uint32_t left = TakeBigEndian<uint32_t>(); left > 0; --left)
            values.push_back(ReadInteger<T>(0));
    } else if (Node()) {
        values.clear();
        // "(3) [1 2 3]"
        const String& text = Node()->Value();
        // Starts at the bracket, so the count before it is ignored. The pieces are "1", "2" and
        // "3]". For "(0) []" the only piece is "]", which is dropped.
        for (int at = text.FindFirst(u'['); at >= 0;) {
            const int start = at + 1;
            at = text.FindFirst(u' ', start);
            const int end = at < 0 ? text.Length() : at;
            const String number = text.Mid(start, end - start);
            if (!number.StartsWith(u"]")) values.push_back(static_cast<T>(number.ToInt()));
        }
    }
    EndKey();
}

void ScoreInStream::Int16Array(const WChar* key, std::vector<int16_t>& values) {
    ReadArray(key, values);
}
void ScoreInStream::Int32Array(const WChar* key, std::vector<int32_t>& values) {
    ReadArray(key, values);
}

bool ScoreInStream::BeginKey(const WChar* name) {
    if (!root_) return true;
    // A missing name pushes null, so EndKey has something to pop and whatever is nested in it
    // counts as missing too.
    nodes_.push_back(Node() ? Node()->FindChild(name) : nullptr);
    return Node() != nullptr;
}

void ScoreInStream::EndKey() {
    if (root_) nodes_.pop_back();
}

bool ScoreInStream::HasKey(const WChar* name) const {
    return root_ && Node() && Node()->FindChild(name);
}

int32_t ScoreInStream::BeginList(const WChar* name) {
    BeginKey(name);
    return ReadListCount();
}

int32_t ScoreInStream::BeginUnnamedList() {
    // The same node once more, for EndList to pop.
    if (root_) nodes_.push_back(Node());
    return ReadListCount();
}

int32_t ScoreInStream::ReadListCount() {
    if (root_) return Node() ? Node()->ChildCount() : 0;
    const int32_t count = ReadInt32();
    if (count < 0) ThrowCorrupted();
    return count;
}

// Does nothing in a file, where items have to be read in full and in order.
void ScoreInStream::BeginListItem(int32_t index) {
    if (root_) nodes_.push_back(Node() ? Node()->GetChild(index) : nullptr);
}

void ScoreInStream::EndListItem() {
    EndKey();
}
void ScoreInStream::EndList() {
    EndKey();
}

// Only a file's type is compared. A tree's object is read even when its type is missing or another
// one.
void ScoreInStream::BeginObject(int expectedType) {
    const int type = ReadObjectType();
    if (!root_ && type != expectedType) throw ScoreInException(ResId(Texts::FileIsDamaged));
}

int ScoreInStream::ReadObjectType() {
    // Objects can hold objects, and their readers call each other as deep as the file says; the
    // limit keeps that from using up the call stack. EndObject takes the level back, so it has to
    // follow this call too.
    if (++depth_ > kMaxDepth) ThrowCorrupted();
    if (!root_) {
        const int type = *Take(1);
        if (flags_ & ObjectsCarryLengths) Take(sizeof(uint32_t));
        return type;
    }
    const TreeNode* type = Node() ? Node()->FindChild(u"Type") : nullptr;
    return type ? TypeCodeFromName(type->Value()) : -1;
}

uint64_t ScoreInStream::BeginSizedSection(uint32_t& size) {
    size = root_ ? 0 : ReadVarUInt();
    // Taken after the size was read, so the size's own bytes don't count as part of the section.
    return GetPosition();
}

void ScoreInStream::SkipUnread(uint64_t start, uint32_t size) {
    if (root_ || stopped_) return;
    const uint64_t end = start + size;
    // With a size of 10 and 6 bytes read, 4 are skipped. When readBody went past the end, nothing
    // is taken back. The steps stay within what one Take can fetch.
    while (GetPosition() < end)
        Take(static_cast<size_t>(std::min<uint64_t>(end - GetPosition(), kBlockSize)));
}

// If the map holds only 2 with 5, part 2 becomes 5, while 3 stays as it is and the answer is
// false. Without a map every number passes unchanged, and the full score does so even with one.
bool ScoreInStream::TranslatePartId(int32_t& part) const {
    if (!partIds_ || part == kFullScore) return true;
    for (const auto& [stored, translated] : *partIds_) {
        if (stored != part) continue;
        part = translated;
        return true;
    }
    return false;
}
