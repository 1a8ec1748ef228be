/*
 * Turns a Type 1 font file into text. The whole file is loaded, and its first two characters
 * decide the way: with "%!" it is split by searching for words, otherwise a reader walks through
 * marked segments, each with its type and length. On both ways text is copied and bytes become
 * hexadecimal digits. What was appended before an exception stays in the output.
 */
#include "graphics/postscript/pfb_file.h"

#include "core/files/text_files.h"
#include "core/resources/res_id.h"
#include "core/text/text_buffer.h"
#include "graphics/postscript/font_exception.h"
#include "graphics/postscript/postscript_text.h"
#include "texts/pictures.h"

#include <string_view>

namespace {

enum SegmentType : uint8_t { Text = 1, Bytes = 2, End = 3 };
constexpr uint8_t kSegmentMark = 128;

// A view that shrinks from the front with each read. It doesn't own the bytes, so the buffer has
// to outlive it.
class SegmentReader {
public:
    explicit SegmentReader(const TextBuffer& file)
        : rest_(reinterpret_cast<const uint8_t*>(file.Chars()), file.Length()) {}

    // With nothing left even a count of 0 throws, which is how a file without an end segment is
    // noticed.
    std::span<const uint8_t> Read(size_t count) {
        if (rest_.empty()) throw FontException(ResId(Texts::FontProgramIncomplete));
        if (count > rest_.size()) throw FontException(ResId(Texts::FontDataOutOfBounds));
        const std::span<const uint8_t> read = rest_.first(count);
        rest_ = rest_.subspan(count);
        return read;
    }
    uint8_t ReadByte() { return Read(1)[0]; }
    std::span<const uint8_t> ReadSegment() {
        size_t length = 0; // the low byte first
        // The bytes 10 02 00 00 (hexadecimal) give 16 + 512 = 528. The cast comes before the
        // shift, or a high last byte would reach the sign bit of an int.
        for (int shift = 0; shift < 32; shift += 8)
            length |= static_cast<size_t>(ReadByte()) << shift;
        return Read(length);
    }

private:
    std::span<const uint8_t> rest_;
};

// The bytes stand between the word "eexec" and a tail of zeros. They can be text already.
void WriteUnmarkedParts(std::string_view file, PostScriptText& out) {
    constexpr std::string_view start = "eexec";
    constexpr std::string_view blanks = " \t\r\n";
    const size_t word = file.find(start);
    const size_t end = file.rfind("cleartomark");
    if (word == file.npos || end == file.npos || end < word)
        throw FontException(ResId(Texts::FontProgramIncomplete));
    const size_t first = file.find_first_not_of(blanks, word + start.size());
    size_t tail = end;
    // Goes back from "cleartomark" over zeros and the blanks among them. The limit of 512 keeps
    // zeros that end the data itself from being taken for the tail.
    for (int zeros = 512; tail > first && zeros > 0; --tail) {
        const char before = file[tail - 1];
        if (before != '0' && blanks.find(before) == blanks.npos) break;
        zeros -= before == '0';
    }
    const auto bytes = [&](size_t from, size_t to) {
        return std::span(reinterpret_cast<const uint8_t*>(file.data()) + from, to - from);
    };
    // Four hexadecimal digits at the start mean text; one other character among them means bytes.
    const bool isText =
        file.substr(first, 4).find_first_not_of("0123456789abcdefABCDEF") == std::string_view::npos;
    out.AppendBytes(bytes(0, word + start.size()));
    if (isText) {
        out << '\n';
        out.AppendBytes(bytes(first, tail));
    } else {
        out.AppendHex(bytes(first, tail));
    }
    out << '\n';
    out.AppendBytes(bytes(tail, file.size()));
}

} // namespace

void PFBFile::WritePFA(PostScriptText& out) const {
    TextBuffer file;
    if (!ReadFileBytes(file_.GetPathString(), file))
        throw FontException(ResId(Texts::CannotReadFontFile));
    const std::string_view whole(file.Chars(), file.Length());
    if (whole.starts_with("%!")) return WriteUnmarkedParts(whole, out);
    SegmentReader reader(file);
    while (true) {
        const uint8_t mark = reader.ReadByte();
        if (mark != kSegmentMark) throw FontException(ResId(Texts::FontSegmentMarkMissing), mark);
        const uint8_t type = reader.ReadByte();
        // The end segment has no length, so none is read, and whatever follows it is ignored.
        if (type == End) return;
        if (type == Text)
            out.AppendBytes(reader.ReadSegment());
        else if (type == Bytes)
            out.AppendHex(reader.ReadSegment());
        else
            throw FontException(ResId(Texts::UnknownFontSegment), type);
    }
}
