#include "playback/items/repeated_bar.h"

#include "score/bar.h"
#include "score/bar_rest.h"
#include "score/stave_base.h"

#include <algorithm>

namespace {

bool IsRepeatSign(const Item& item) {
    return item.TypeId() == TypeCode::BarRest &&
           static_cast<const BarRest&>(item).GetSymbol() == BarRest::kVisibleSymbol;
}

bool HasRepeatSign(const Bar& bar) {
    return std::ranges::any_of(bar.Items(), [](const Item* item) { return IsRepeatSign(*item); });
}

// Dynamics go on as they are.
bool SoundsAgain(const Item& item, int barLength) {
    switch (item.TypeId()) {
    case TypeCode::NoteRest:
        return item.Position() < barLength;
    case TypeCode::ArpeggioLine:
    case TypeCode::GlissandoLine:
    case TypeCode::OctavaLine:
    case TypeCode::PedalLine:
    case TypeCode::Slur:
    case TypeCode::SymbolItem: // turns and mordents
    case TypeCode::Trill:
        return !item.ChangesDrawState(static_cast<int16_t>(barLength));
    default:
        return false;
    }
}

} // namespace

const Bar* FindRepeatedBar(const Bar& bar) {
    if (!HasRepeatSign(bar)) return nullptr;
    for (int index = bar.GetIndex() - 1; index > 0; --index) {
        const Bar* const before = bar.GetStave().GetBarAt(index);
        if (before && !HasRepeatSign(*before)) return before;
    }
    return nullptr;
}

std::vector<const Item*> FindRepeatedItems(const Bar& bar, const Bar& repeated) {
    uint8_t ownVoices = 0;
    for (const Item* const item : bar.Items())
        if (item->IsRhythmic() && !IsRepeatSign(*item)) ownVoices |= item->Voices();
    std::vector<const Item*> found;
    for (const Item* const item : repeated.Items())
        if (!(item->Voices() & ownVoices) && SoundsAgain(*item, bar.GetLength()))
            found.push_back(item);
    return found;
}
