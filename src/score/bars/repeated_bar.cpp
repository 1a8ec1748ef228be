/*
 * Resolves bars that hold a repeat sign. FindRepeatedBar follows the signs back to a bar that is
 * written out, FindSoundingItems merges what sounds there with the bar's own items, and
 * WriteOutRepeat puts clones of the merged items in place of the sign. The lists returned point to
 * items that the bars still hold, so they must not outlive a change to those bars.
 */
#include "score/bars/repeated_bar.h"

#include "score/bars/bar.h"
#include "score/bars/bar_rest.h"
#include "score/signatures/tuplet.h"
#include "score/staves/stave_base.h"

#include <algorithm>

namespace {

int CountRepeatedBars(const Item& item) {
    const auto* rest = As<BarRest>(item);
    return rest ? rest->GetRepeatedBars() : 0;
}

// Null when the bar is written out.
Item* FindRepeatSign(const Bar& bar) {
    const auto sign = std::ranges::find_if(
        bar.Items(), [](const Item* item) { return CountRepeatedBars(*item) > 0; });
    return sign == bar.Items().end() ? nullptr : *sign;
}

// Dynamics go on as they are.
bool SoundsAgain(const Item& item, int barLength) {
    switch (item.TypeId()) {
    case TypeCode::NoteRest:
        return item.Position() < barLength;
    case TypeCode::Tuplet:
        // A tuplet has to fit whole, while a note need only start before the end of a shorter bar.
        return static_cast<const Tuplet&>(item).GetEndPosition() <= barLength;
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
    while (const Item* const sign = FindRepeatSign(*written)) {
        // A sign for 2 bars in bar 8 leads to 6, and another such sign there to 4. The count is
        // above 0, so the index falls each time and the loop ends.
        const int index = written->GetIndex() - CountRepeatedBars(*sign);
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
    for (const Item* const item : bar.Items())
        if (item->IsRhythmic() && CountRepeatedBars(*item) == 0) ownVoices |= item->Voices();
    for (const Item* const item : repeated->Items())
        if (!(item->Voices() & ownVoices) && SoundsAgain(*item, bar.GetLength()))
            found.push_back(item);
    // Has to be stable: the bar's own items were put in first and stay first at equal positions.
    std::ranges::stable_sort(found, {}, &Item::Position);
    return found;
}

void WriteOutRepeat(Bar& bar, const EditContext& edit) {
    if (!FindRepeatedBar(bar)) return;
    std::vector<std::shared_ptr<Item>> written;
    for (const Item* const item : FindSoundingItems(bar))
        if (item->GetBar() != &bar) written.push_back(item->Clone());
    bar.RemoveItem(*FindRepeatSign(bar), edit);
    for (std::shared_ptr<Item>& item : written)
        bar.AddItemUndoable(std::move(item), edit);
}
