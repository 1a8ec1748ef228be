/*
 * Notes which signs count as moved before a change, and afterwards nudges those that no longer do
 * until they count again. A sign is noted once for each place and view where it was moved, as its
 * height can differ between score and parts.
 */
#include "score/edits/moved_signs.h"

#include "score/edits/each_item.h"
#include "score/edits/item_state.h"
#include "score/lines/system_line.h"
#include "score/music_parts.h"
#include "score/staves/stave_state.h"

namespace {

// Objects of the whole system have a height at each place. Others have one, and the place is
// ignored.
int GetHeight(Item& item, const PartSelection& view, int place) {
    const SystemItemPositions* const places = item.GetYPositions();
    return places ? places->GetDy(view, place) : item.GetDy(view);
}

void MoveByLeastStep(Item& item, int place, const BarEditContext& context) {
    // Both ends of a line go up by the same step, so its slant stays.
    const int dy = GetHeight(item, context, place) + 1;
    if (auto* const ofSystem = dynamic_cast<SystemLine*>(&item)) {
        ofSystem->SetEndDy(place, ofSystem->GetEnds().GetDy(context, place) + 1, context);
        return item.GetYPositions()->SetDy(item, place, dy, context);
    }
    if (auto* const line = As<Line>(item))
        line->SetRhDy(static_cast<int16_t>(line->GetRhDy(context) + 1), context);
    item.SetDy(static_cast<int16_t>(dy), context);
}

} // namespace

bool StaysWhereMoved(const Item& item, const PartSelection& view, int place) {
    const int type = item.TypeId();
    if (item.IsRhythmic() || type == TypeCode::LyricItem || type == TypeCode::SystemSymbolItem)
        return false;
    return item.IsMoved(GetStateAt(item, view), place);
}

MovedSigns::MovedSigns(const Music& music) : music_(music) {
    ForEachItem(music, [this](Item& item) { Add(item); });
}

void MovedSigns::Add(Item& item) {
    const auto addIfMoved = [&](const PartSelection& view, int place) {
        // The shared pointer keeps the sign alive even if the change takes it out of its bar.
        // KeepMoved then skips it.
        if (StaysWhereMoved(item, view, place))
            signs_.push_back({item.GetBar()->Items().Share(&item), view.part, place});
    };
    const int places = item.GetYPositions() ? SystemItemPositions::kPlaces : 1;
    for (int place = 0; place < places; ++place) {
        const PartSelection score;
        addIfMoved(score, place);
        for (const int32_t part : music_.GetParts().GetPartIds()) {
            const PartSelection view(part);
            // A part with the same height as the score needs no entry of its own.
            if (GetHeight(item, view, place) != GetHeight(item, score, place))
                addIfMoved(view, place);
        }
    }
}

void MovedSigns::KeepMoved(const EditContext& edit) const {
    constexpr int mostSteps = 8; // several places of a style can lie side by side
    for (const auto& [item, part, place] : signs_) {
        if (!item->GetBar()) continue;
        const PartSelection view(part);
        const BarEditContext context = item->GetBar()->Context(EditContext(view, edit));
        // Tested before each step, so a sign that still counts as moved is not touched. Eight
        // steps are at most a quarter of a space.
        for (int i = 0; i < mostSteps && !StaysWhereMoved(*item, view, place); ++i)
            MoveByLeastStep(*item, place, context);
    }
}
