/*
 * Finds the signs that stand where their style puts them, and puts them there again once styles
 * have changed. It must be constructed before the change, and Follow called after it. Texts are
 * compared with the three usual heights of their style; for other signs a reset is tried out and
 * taken back.
 */
#include "score/edits/unmoved_signs.h"

#include "score/bars/changed_bars.h"
#include "score/bit_mask192.h"
#include "score/edits/each_item.h"
#include "score/edits/item_state.h"
#include "score/engraving/sign_kind.h"
#include "score/lines/line.h"
#include "score/staves/stave_state.h"
#include "score/text/text_item.h"
#include "score/undo/transaction.h"

#include <algorithm>
#include <array>

namespace {

const PartSelection kScore;

std::array<int, 3> GetPlaces(const Text& text) {
    const StaveState state = GetStateAt(text, kScore);
    // Five lines have four spaces between them; on a single line the height is 0.
    const int height = (state.GetStaveLines() - 1) * state.GetStaveLineSeparation();
    return text.GetTextStyle()->GetUsualHeights(kScore, height);
}

bool HasHeightOfStyle(const Item& item) {
    switch (item.TypeId()) {
    case TypeCode::GuitarFrame:
    case TypeCode::SystemSymbolItem:
        return true;
    default:
        const auto* line = As<Line>(item);
        return line && GetSignKind(*line);
    }
}

void PutAtHeightOfStyle(Item& item, const EditContext& edit) {
    item.ResetPosition(BitMask192::All(), GetStateAt(item, kScore), item.GetBar()->Context(edit),
                       false, true);
}

} // namespace

UnmovedSigns::UnmovedSigns(const Music& music) : music_(music), moved_(music) {
    ForEachItem(music, [this](Item& item) { Add(item); });
}

void UnmovedSigns::Add(Item& item) {
    if (item.TypeId() == TypeCode::Text) {
        const auto& text = static_cast<const Text&>(item);
        if (!text.GetTextStyle()) return;
        const std::array<int, 3> places = GetPlaces(text);
        const auto* const place = std::ranges::find(places, text.GetDy(kScore));
        // The index is kept and not the height, since the changed style can give the same place
        // another height.
        if (place != places.end())
            signs_.push_back(
                {item.GetBar()->Items().Share(&item), static_cast<size_t>(place - places.begin())});
        return;
    }
    if (!HasHeightOfStyle(item)) return;
    // The reset runs in a transaction of its own. If it records nothing, the sign stood at its
    // default height already; otherwise it is undone, so that looking leaves the score as it was.
    Transaction tried(String{});
    PutAtHeightOfStyle(item, EditContext(kFullScore, &tried));
    if (tried.GetCount() == 0)
        signs_.push_back({item.GetBar()->Items().Share(&item)});
    else
        tried.Undo(EditContext());
}

void UnmovedSigns::Follow(const EditContext& edit) const {
    // Without a recorded action nothing has changed that signs could follow.
    if (edit.GetActionCount() == 0) return;
    const EditContext inScore(kScore, edit);
    for (const auto& [item, place] : signs_) {
        // The change may have taken the sign out of its bar.
        if (!item->GetBar()) continue;
        if (item->TypeId() != TypeCode::Text) {
            PutAtHeightOfStyle(*item, inScore);
            continue;
        }
        auto& text = static_cast<Text&>(*item);
        if (text.GetTextStyle())
            text.SetDy(static_cast<int16_t>(GetPlaces(text)[place]),
                       text.GetBar()->Context(inScore));
    }
    // Last, when the signs above have their new heights.
    moved_.KeepMoved(edit);
    edit.Changes().RedrawAllStaves();
}
