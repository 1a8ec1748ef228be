/*
 * Picks one subtable of a font's cmap and looks up glyphs in it. The constructor reads the list of
 * encodings, tries them by platform and keeps the first that MakeSubtable accepts, or throws;
 * GlyphIndex can therefore rely on having one.
 */
#include "graphics/postscript/ttf_cmap.h"

#include "core/resources/res_id.h"
#include "graphics/postscript/embedded_glyph.h"
#include "graphics/postscript/font_exception.h"
#include "texts/pictures.h"

namespace {

struct EncodingRecord {
    int platform;
    int encoding;
    uint32_t offset;
};

// The best tables are those of Windows, then those without a system, then the Macintosh's.
constexpr int kPlatforms[] = {3, 0, 1};

std::vector<EncodingRecord> ReadRecords(ByteReader reader) {
    // Skips the version, which comes before the number of records.
    reader.SetPosition(2);
    std::vector<EncodingRecord> records(reader.ReadWord());
    for (EncodingRecord& record : records)
        record = {reader.ReadWord(), reader.ReadWord(), reader.ReadLong()};
    return records;
}

// Null for one that a font of this kind can't use.
std::unique_ptr<CmapSubtable> MakeSubtable(FontBytes bytes, bool isCjk) {
    // Every subtable begins with its format. A null result lets the search go on, while an unknown
    // format ends it with an exception.
    const int format = ByteReader(bytes).WordAt(0);
    switch (format) {
    case 0:
        return isCjk ? nullptr : std::make_unique<CmapFormat0>(bytes);
    case 4:
        return std::make_unique<CmapFormat4>(bytes);
    case 6:
        return std::make_unique<CmapFormat6>(bytes);
    default:
        throw FontException(ResId(Texts::UnknownCharacterMapFormat), format);
    }
}

} // namespace

TTF_cmap::TTF_cmap(const GuiFont& font, bool isCjk) : TTFTable(font, MakeTableTag("cmap")) {
    constexpr int windows = 3, unicode = 1;
    const std::vector<EncodingRecord> records = ReadRecords(GetReader());
    // The order of platforms counts before the order in the file: a Macintosh table is reached
    // only when the platforms before it gave nothing usable.
    for (const int platform : kPlatforms)
        for (const EncodingRecord& record : records) {
            const bool isBest = record.platform == windows && record.encoding == unicode;
            if (record.platform != platform && !isBest) continue;
            // Offsets count from the start of the cmap table.
            subtable_ = MakeSubtable(GetReader().SliceFrom(record.offset), isCjk);
            if (subtable_) return;
        }
    throw FontException(ResId(Texts::NoCharacterMap));
}

int TTF_cmap::GlyphIndex(const EmbeddedGlyph& shown) const {
    return subtable_->GlyphIndex(shown.code, shown.character);
}
