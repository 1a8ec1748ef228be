/*
 * Decides which items of a copied passage are dropped at their new place. Each of the three
 * questions is asked of one item and changes nothing: whether the piece has that title already,
 * whether a sign belongs to another instrument, and whether tablature makes it needless. They look
 * at the score as it is at the time of the call, so the answer can change while pasting goes on.
 */
#include "score/clipboard/left_out_items.h"

#include "score/bars/bar.h"
#include "score/clipboard/paste_selection.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/stave_type.h"
#include "score/lines/line.h"
#include "score/music.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "score/symbols/symbol_item.h"
#include "score/text/system_text_item.h"

#include <algorithm>

namespace {

// Their code may differ: that of copied texts is tidy.
bool HaveSameWords(const Item& item, const Item& other) {
    // The casts rely on the caller having compared the types of both items first.
    const auto& text = static_cast<const SystemTextItem&>(item);
    const auto& there = static_cast<const SystemTextItem&>(other);
    const PartSelection part;
    return there.GetTextStyle() == text.GetTextStyle() &&
           there.GetStyledString().GetPlainText(part) == text.GetStyledString().GetPlainText(part);
}

bool TellsStringsOrFrets(const Item& item, const HouseStyle& house) {
    if (item.TypeId() == TypeCode::OctavaLine) return true;
    if (const auto* line = As<Line>(item)) {
        const LineStyle* const style = line->GetLineStyle();
        return style && style->GetId().Text().StartsWith(u"line.staff.string.");
    }
    if (item.TypeId() == TypeCode::SymbolItem) {
        constexpr int firstString = 440;
        constexpr int lastString = 447;
        const Symbol* const symbol = static_cast<const SymbolItem&>(item).GetSymbolDef();
        const int number = symbol ? house.Symbols().PositionOf(*symbol) : -1;
        return number >= firstString && number <= lastString;
    }
    return item.TypeId() == TypeCode::Text && static_cast<const Text&>(item).IsFingering();
}

} // namespace

bool IsTitleOfPiece(const Item& item, const Music& music, int firstBar) {
    const auto* text = As<SystemTextItem>(item);
    // Bar 0 or less means that there is no first bar to compare with, and the text is kept.
    if (firstBar <= 0 || !text || !text->IsOnPage()) return false;
    // A title with other words or another style than those found in this bar is no repetition and
    // is kept.
    const ItemList& head = music.GetSystemStave().GetBarAt(firstBar)->Items();
    return std::ranges::any_of(head, [&](const Item* other) {
        return other->TypeId() == item.TypeId() && HaveSameWords(item, *other);
    });
}

bool IsForOtherPlayer(const PasteSelection& entry, const Stave& stave) {
    const int type = entry.item->TypeId();
    // Other kinds of items pass whatever the instrument is.
    return (type == TypeCode::Transposition || type == TypeCode::StaveTypeChange) &&
           entry.instrument != GetInstrumentName(stave);
}

bool IsToldByTab(const PasteSelection& entry, const Stave& stave, const BarPlace& place) {
    if (entry.isOnTab || !TellsStringsOrFrets(*entry.item, stave.GetMusic().GetHouseStyle()))
        return false;
    // Asked for the exact position, as a stave can change its type within a bar.
    const StaveType* const type = stave.GetStaveTypeAt(place.bar, place.position, PartSelection());
    return type && type->IsTab();
}
