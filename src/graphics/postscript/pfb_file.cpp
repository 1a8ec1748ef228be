#include "graphics/postscript/pfb_file.h"

#include "core/res_id.h"
#include "core/resource_number.h"
#include "core/text_buffer.h"
#include "core/text_files.h"
#include "graphics/postscript/font_exception.h"
#include "graphics/postscript/postscript_text.h"

namespace {

enum SegmentType : uint8_t { Text = 1, Bytes = 2, End = 3 };
constexpr uint8_t kSegmentMark = 128;

class SegmentReader {
public:
    explicit SegmentReader(const TextBuffer& file)
        : rest_(reinterpret_cast<const uint8_t*>(file.Chars()), file.Length()) {}

    std::span<const uint8_t> Read(size_t count) {
        if (rest_.empty()) throw FontException(ResId(25017_text));
        if (count > rest_.size()) throw FontException(ResId(25018_text));
        const std::span<const uint8_t> read = rest_.first(count);
        rest_ = rest_.subspan(count);
        return read;
    }
    uint8_t ReadByte() { return Read(1)[0]; }
    std::span<const uint8_t> ReadSegment() {
        size_t length = 0; // the low byte first
        for (int shift = 0; shift < 32; shift += 8)
            length |= static_cast<size_t>(ReadByte()) << shift;
        return Read(length);
    }

private:
    std::span<const uint8_t> rest_;
};

} // namespace

void PFBFile::WritePFA(PostScriptText& out) const {
    TextBuffer file;
    if (!ReadFileBytes(file_.GetPathString(), file)) throw FontException(ResId(25014_text));
    SegmentReader reader(file);
    while (true) {
        const uint8_t mark = reader.ReadByte();
        if (mark != kSegmentMark) throw FontException(ResId(25015_text), mark);
        const uint8_t type = reader.ReadByte();
        if (type == End) return;
        if (type == Text)
            out.AppendBytes(reader.ReadSegment());
        else if (type == Bytes)
            out.AppendHex(reader.ReadSegment());
        else
            throw FontException(ResId(25016_text), type);
    }
}
