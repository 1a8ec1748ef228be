/*
 * Reads raw tables of installed fonts through GDI and keeps them for whoever uses the same face at
 * the time. Get() finds or makes the shared object, and GetTable() fills it on demand.
 */
#include "graphics/postscript/font_tables.h"

#include "core/resources/res_id.h"
#include "core/text/text.h"
#include "graphics/measuring_context.h"
#include "graphics/postscript/font_exception.h"
#include "platform/fonts.h"
#include "texts/pictures.h"

#include <tuple>

namespace {

constexpr DWORD kMissing = ~0u;

std::vector<uint8_t> ReadTable(const GuiFont& font, TableTag tag) {
    // GDI wants the first character in the lowest byte: "CFF " is 0x43464620 as a tag and becomes
    // 0x20464643.
    const DWORD bytes = __builtin_bswap32(tag); // as they lie in the file
    const MeasuringContext context(font.GetHFONT(1));
    const DWORD size = GetFontData(context.GetDC(), bytes, 0, nullptr, 0);
    if (size == kMissing)
        throw FontException(ResId(Texts::FontTableMissing), static_cast<int>(tag));
    std::vector<uint8_t> table(size);
    if (GetFontData(context.GetDC(), bytes, 0, table.data(), size) != size)
        throw FontException("GetFontData() failed when getting TT data", static_cast<int>(tag));
    return table;
}

} // namespace

std::shared_ptr<FontTables> FontTables::Get(const GuiFont& font) {
    using Face = std::tuple<String, bool, bool>;
    // Weak pointers let the tables go with their last user; the next Get() for that face then
    // makes them anew in the same entry.
    static std::map<Face, std::weak_ptr<FontTables>> known;
    std::weak_ptr<FontTables>& shared =
        known[{font.GetResolvedFaceName(), font.IsBold(), font.IsItalic()}];
    std::shared_ptr<FontTables> tables = shared.lock();
    if (!tables) shared = tables = std::make_shared<FontTables>(font);
    return tables;
}

FontBytes FontTables::GetTable(TableTag tag) {
    auto found = tables_.find(tag);
    // Nodes of a std::map stay in place, so bytes handed out earlier remain valid when further
    // tables are added. A read that throws adds no entry, and the next call tries again.
    if (found == tables_.end()) found = tables_.emplace(tag, ReadTable(font_, tag)).first;
    return found->second;
}
