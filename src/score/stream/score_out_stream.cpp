/*
 * Turns named values into either an indented text or a binary body that is compressed and then
 * scrambled. Values are appended to body_ through Room. FlushBody sends the waiting bytes through
 * the compressor and the scrambler, or straight on for text, and Emit sums them and hands them to
 * WriteToSink. An open sized section holds back flushing, because its length is filled in
 * afterwards. WriteHeader has to run first, as it starts the scrambler and creates the compressor,
 * and Finish last.
 */
#include "score/stream/score_out_stream.h"

#include "core/text/text.h"

#include "score/items/type_codes.h"
#include "score/stream/score_stream_errors.h"

#include <zlib.h>

#include <bit>
#include <cstring>

namespace {

constexpr size_t kBlockSize = 256 * 1024; // of the body that is compressed at once

// Has to agree with StoreVarUInt on the number of bytes: 127 takes one, 128 two, 16384 three.
int VarUIntSize(uint32_t value) {
    int size = 1;
    for (; value >= 128; value >>= 7)
        ++size;
    return size;
}

// Seven bits go into each byte, lowest first, above a low bit that is 1 while more bytes follow:
// 300 becomes 59 04 in hex.
void StoreVarUInt(uint8_t* to, uint32_t value) {
    for (; value >= 128; value >>= 7)
        *to++ = static_cast<uint8_t>(value << 1 | 1);
    *to = static_cast<uint8_t>(value << 1);
}

} // namespace

// The body is one zlib stream to the end of the file.
class ScoreOutStream::Compressor {
public:
    explicit Compressor(int level) { Check(deflateInit(&stream_, level)); }
    ~Compressor() { deflateEnd(&stream_); }

    // A piece that fills output_ may have more behind it, so the loop goes on until one leaves
    // space. The emit callback may change the bytes where they stand.
    template <typename Emit>
    void Deflate(uint8_t* bytes, size_t count, int flush, Emit emit) {
        stream_.next_in = bytes;
        stream_.avail_in = static_cast<uInt>(count);
        do {
            stream_.next_out = output_;
            stream_.avail_out = sizeof output_;
            Check(deflate(&stream_, flush));
            emit(output_, sizeof output_ - stream_.avail_out);
        } while (stream_.avail_out == 0);
    }

private:
    static void Check(int result) {
        if (result == Z_MEM_ERROR) throw OutOfMemoryException();
        // Z_BUF_ERROR only says that there was nothing left to do.
        if (result < 0 && result != Z_BUF_ERROR) throw ScoreOutException();
    }

    // Zeroed, because deflateInit reads the allocator pointers from it, and null there selects
    // zlib's own.
    z_stream stream_{};
    uint8_t output_[64 * 1024];
};

ScoreOutStream::ScoreOutStream(const ScoreOutForm& form) : form_(form) {
    flags_ = Scrambled | Compressed | WideStrings | WrittenByEditor;
    version_ = SaveFormatVersion(form.saveKind);
    body_.resize(1024);
}

ScoreOutStream::~ScoreOutStream() = default;

void ScoreOutStream::WriteHeader() {
    if (form_.text) {
        constexpr WChar byteOrderMark = 0xFEFF;
        return PutText(&byteOrderMark, 1);
    }

    // Bytes 14 to 17 stay zero for the checksum, and the seed lands at 32. The header bypasses
    // body_, so it is neither compressed nor scrambled.
    uint8_t header[26 + ScoreScrambler::kPreambleSize] = {0x0F};
    const auto putBigEndian = [&](int offset, uint32_t value) {
        for (int i = 0; i < 4; ++i)
            header[offset + i] = static_cast<uint8_t>(value >> (24 - 8 * i));
    };
    memcpy(header + 1, form_.webViewer ? "CCPELLUX" : "VELLOMAR", 8);
    putBigEndian(10, version_);
    putBigEndian(18, flags_);
    putBigEndian(26 + ScoreScrambler::kSeedOffset, ScoreScrambler::kSeed);
    Emit(header, sizeof header);
    scrambler_.Start(ScoreScrambler::kSeed);
    compressor_ =
        std::make_unique<Compressor>(form_.isForNow ? Z_BEST_SPEED : Z_DEFAULT_COMPRESSION);
}

void ScoreOutStream::Finish() {
    FlushBody(true);
    compressor_.reset();
}

void ScoreOutStream::FlushBody(bool last) {
    if (form_.text) {
        Emit(body_.data(), used_);
    } else {
        // The scrambler's state runs on from piece to piece, so each piece must pass through it
        // once and in file order.
        compressor_->Deflate(body_.data(), used_, last ? Z_FINISH : Z_NO_FLUSH,
                             [this](uint8_t* bytes, size_t count) {
                                 scrambler_.Apply(bytes, count);
                                 Emit(bytes, count);
                             });
    }
    used_ = 0;
}

void ScoreOutStream::Emit(const uint8_t* bytes, size_t count) {
    if (count == 0) return;
    // The sum of everything from the checksum's own place on, where zeros stand so far.
    const size_t skipped = emitted_ < kChecksumOffset ? kChecksumOffset - emitted_ : 0;
    // The header comes as one piece of 42 bytes, of which the first 14 are left out and 28 summed.
    for (size_t i = skipped; i < count; ++i)
        checksum_ += bytes[i];
    emitted_ += count;
    WriteToSink(bytes, count);
}

// The returned pointer holds only until the next call, which may move body_ or empty it. The block
// size is tested before the new bytes are added, so a block can grow beyond kBlockSize.
uint8_t* ScoreOutStream::Room(size_t count) {
    const bool mayCompress = openSections_ == 0 && !form_.compressesAtEnd;
    if (used_ >= kBlockSize && mayCompress) FlushBody(false);
    if (used_ + count > body_.size()) body_.resize(std::max(body_.size() * 2, used_ + count));
    used_ += count;
    return body_.data() + used_ - count;
}

// The length goes before the section, into the byte kept free for it; long sections are moved up.
size_t ScoreOutStream::BeginSizedSection() {
    if (form_.text) return 0;
    // Taken before the section counts as open: a flush may still happen here, but not between this
    // byte and the section's end, so the returned offset stays valid.
    Room(1);
    ++openSections_;
    return used_;
}

void ScoreOutStream::EndSizedSection(size_t start) {
    if (form_.text) return;
    const size_t size = used_ - start;
    const int prefix = VarUIntSize(static_cast<uint32_t>(size));
    // With start at 101 and 300 bytes, the length needs two bytes: the section moves from 101 to
    // 102, and the length fills 100 and 101.
    if (prefix > 1) {
        Room(prefix - 1);
        memmove(body_.data() + start - 1 + prefix, body_.data() + start, size);
    }
    StoreVarUInt(body_.data() + start - 1, static_cast<uint32_t>(size));
    // Closed only now, since the Room call above must not flush a section whose length is still
    // missing.
    --openSections_;
}

// 0x1234 goes out as 12 34, whatever the machine's own byte order.
template <typename T>
void ScoreOutStream::PutBigEndian(T value) {
    uint8_t* to = Room(sizeof value);
    for (size_t i = 0; i < sizeof value; ++i)
        to[i] = static_cast<uint8_t>(value >> (8 * (sizeof value - 1 - i)));
}

void ScoreOutStream::WriteBool(bool value) {
    if (form_.text) return PutQuoted(value ? u"True" : u"False");
    *Room(1) = value;
}

void ScoreOutStream::WriteInt8(int8_t value) {
    WriteInteger(static_cast<uint8_t>(value), value);
}
void ScoreOutStream::WriteUInt8(uint8_t value) {
    WriteInteger(value, value);
}
void ScoreOutStream::WriteInt16(int16_t value) {
    WriteInteger(static_cast<uint16_t>(value), value);
}
void ScoreOutStream::WriteUInt16(uint16_t value) {
    WriteInteger(value, value);
}
void ScoreOutStream::WriteInt32(int32_t value) {
    WriteInteger(static_cast<uint32_t>(value), value);
}
void ScoreOutStream::WriteUInt32(uint32_t value) {
    WriteInteger(value, value);
}
void ScoreOutStream::WriteInt64(int64_t value) {
    WriteInteger(static_cast<uint64_t>(value), value);
}

// The width of stored sets the number of bytes in the file, while shown keeps the sign for the
// text: an int16_t of -2 gives FF FE or "-2".
template <typename T>
void ScoreOutStream::WriteInteger(T stored, int64_t shown) {
    if (form_.text) return PutQuoted(String::FromInt(shown));
    PutBigEndian(stored);
}

// Unlike all integers, reals are little-endian.
void ScoreOutStream::WriteFloat(float value) {
    if (form_.text) return PutQuoted(String::FromReal(value, 4, true));
    const uint32_t bits = std::bit_cast<uint32_t>(value);
    // 1.0f has the bits 3F800000 and is stored as 00 00 80 3F.
    uint8_t* to = Room(sizeof bits);
    for (int i = 0; i < 4; ++i)
        to[i] = static_cast<uint8_t>(bits >> (8 * i));
}

void ScoreOutStream::WriteString(const String& value) {
    if (form_.text) return PutQuoted(value);
    const int length = value.Length();
    // The length counts bytes, not characters: "Ab" gives 00 00 00 04 00 41 00 62.
    PutBigEndian(static_cast<uint32_t>(length) * 2);
    uint8_t* to = Room(static_cast<size_t>(length) * 2);
    for (WChar unit : value) {
        *to++ = static_cast<uint8_t>(unit >> 8);
        *to++ = static_cast<uint8_t>(unit);
    }
}

void ScoreOutStream::Text(const WChar* key, const String& value) {
    WriteKeyName(key);
    WriteString(value);
    EndLine();
}

void ScoreOutStream::Point16(const WChar* key, int16_t first, int16_t second) {
    WriteKeyName(key);
    // The text has one quoted value, such as "3,-5", where the file has two separate numbers.
    if (form_.text) {
        PutQuoted(String::FromInt(first) + u"," + String::FromInt(second));
    } else {
        WriteInt16(first);
        WriteInt16(second);
    }
    EndLine();
}

template <typename T>
void ScoreOutStream::WriteArray(const WChar* key, const std::vector<T>& values) {
    WriteKeyName(key);
    // Three values read "(3) [1 2 3]" in the text; the file has a four-byte count and then each
    // value in its own width.
    if (form_.text) {
        String text = u"(" + String::FromInt(static_cast<int64_t>(values.size())) + u") [";
        for (size_t i = 0; i < values.size(); ++i) {
            if (i > 0) text += u' ';
            text += String::FromInt(values[i]);
        }
        PutQuoted(text + u"]");
    } else {
        PutBigEndian(static_cast<uint32_t>(values.size()));
        for (T value : values)
            PutBigEndian(static_cast<std::make_unsigned_t<T>>(value));
    }
    EndLine();
}

void ScoreOutStream::Int16Array(const WChar* key, const std::vector<int16_t>& values) {
    WriteArray(key, values);
}
void ScoreOutStream::Int32Array(const WChar* key, const std::vector<int32_t>& values) {
    WriteArray(key, values);
}

// Copies the code units in the machine's byte order, unlike WriteString; the byte order mark tells
// a reader which it is. The form is not tested here, so callers must do that.
void ScoreOutStream::PutText(const WChar* text, int length) {
    memcpy(Room(static_cast<size_t>(length) * 2), text, static_cast<size_t>(length) * 2);
}

// A quote inside a value is doubled; everything else stands as it is.
void ScoreOutStream::PutQuoted(const String& value) {
    const String escaped = value.Replace(u"\"", u"\"\"");
    PutText(u"\"", 1);
    PutText(escaped.Chars(), escaped.Length());
    // The space keeps several values on one line apart.
    PutText(u"\" ", 2);
}

void ScoreOutStream::WriteIndent() {
    if (!form_.text) return;
    for (int i = 0; i < level_; ++i)
        PutText(u" ", 1);
}

void ScoreOutStream::EndLine() {
    if (form_.text) PutText(u"\n", 1);
}

void ScoreOutStream::WriteKeyName(const WChar* name) {
    if (!form_.text) return;
    WriteIndent();
    // Without a name, the indentation and the space are still written.
    if (name) PutText(name, WStrLength(name));
    PutText(u" ", 1);
}

void ScoreOutStream::OpenBlock() {
    EndLine();
    WriteIndent();
    PutText(u"{\n", 2);
}

void ScoreOutStream::CloseBlock() {
    WriteIndent();
    PutText(u"}\n", 2);
}

void ScoreOutStream::BeginObject(int typeCode) {
    // The file marks only the start of an object, with one byte, so type codes have to fit into 0
    // to 255.
    if (!form_.text) {
        *Room(1) = static_cast<uint8_t>(typeCode);
        return;
    }
    // Raised before the brace here, but after it in BeginUnnamedList: an object's braces stand as
    // deep as its values, a list's one level less. EndObject and EndList mirror this.
    ++level_;
    OpenBlock();
    WriteKeyName(u"Type");
    PutQuoted(TypeNameFromCode(typeCode));
    EndLine();
}

void ScoreOutStream::EndObject() {
    if (!form_.text) return;
    CloseBlock();
    --level_;
}

void ScoreOutStream::BeginList(const WChar* name, size_t count) {
    if (form_.text) WriteKeyName(name);
    BeginUnnamedList(count);
}

void ScoreOutStream::BeginUnnamedList(size_t count) {
    if (!form_.text) return PutBigEndian(static_cast<uint32_t>(count));
    OpenBlock();
    ++level_;
}

void ScoreOutStream::EndList() {
    if (!form_.text) return;
    --level_;
    CloseBlock();
}

// Compares addresses, not contents, so a copy of a listed object is not found. Before SetList has
// run for the list, everything gives -1.
int32_t ScoreOutStream::FindPosition(ScoreList list, const void* object) const {
    const auto& positions = positions_[static_cast<int>(list)];
    const auto found = positions.find(object);
    return found == positions.end() ? -1 : found->second;
}
