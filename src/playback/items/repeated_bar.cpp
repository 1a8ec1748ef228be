/*
 * Works out what sounds in a bar that may hold a sign to repeat earlier music. FindRepeatedBar
 * follows such signs back to a bar that is written out, and FindSoundingItems adds the fitting
 * items of that bar to the bar's own. Items taken over are not copied, so they still name the bar
 * they were written in.
 */
#include "playback/items/repeated_bar.h"

#include "score/bars/bar.h"
#include "score/bars/bar_rest.h"
#include "score/staves/stave_base.h"

#include <algorithm>

namespace {

bool IsRepeatSign(const Item& item) {
    const auto* rest = As<BarRest>(item);
    return rest && rest->GetRepeatedBars() > 0;
}

// How far back the bar is that sounds again; 0: the bar is written out.
int GetRepeatDistance(const Bar& bar) {
    // The first sign in the bar decides.
    const auto sign =
        std::ranges::find_if(bar.Items(), [](const Item* item) { return IsRepeatSign(*item); });
    return sign == bar.Items().end() ? 0 : static_cast<const BarRest*>(*sign)->GetRepeatedBars();
}

// Dynamics go on as they are.
bool SoundsAgain(const Item& item, int barLength) {
    switch (item.TypeId()) {
    case TypeCode::NoteRest:
        // If the repeated bar is longer than this one, notes from this bar's end onwards are
        // dropped.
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
    const Bar* written = &bar;
    // Signs can point at bars with signs: if bars 8 and 7 each repeat one bar, the search ends at
    // 6. Each distance is above 0, so it moves backwards and must end. A sign that points before
    // bar 1 gives null.
    while (const int distance = GetRepeatDistance(*written)) {
        const int index = written->GetIndex() - distance;
        written = index > 0 ? bar.GetStave().GetBarAt(index) : nullptr;
        if (!written) return nullptr;
    }
    return written == &bar ? nullptr : written;
}

std::vector<const Item*> FindSoundingItems(const Bar& bar) {
    std::vector<const Item*> found(bar.Items().begin(), bar.Items().end());
    const Bar* const repeated = FindRepeatedBar(bar);
    if (!repeated) return found;
    uint8_t ownVoices = 0;
    // The repeat sign is a rest itself; counted here, it would keep its own voices from sounding
    // again.
    for (const Item* const item : bar.Items())
        if (item->IsRhythmic() && !IsRepeatSign(*item)) ownVoices |= item->Voices();
    for (const Item* const item : repeated->Items())
        if (!(item->Voices() & ownVoices) && SoundsAgain(*item, bar.GetLength()))
            found.push_back(item);
    // Stable, so at the same position the bar's own items stay before those taken over.
    std::ranges::stable_sort(found, {}, &Item::Position);
    return found;
}
