/*
 * Repeats a copy over the selected passage by running a new Paster for each place. The outer loop
 * goes down the staves in steps of the height of the copy, the inner one along the time in steps
 * of its length. What each run reports is gathered in filled_ and picked_, and the first refusal
 * ends the work with its text kept in refusal_.
 */
#include "score/clipboard/passage_filler.h"

#include "core/progress_callback.h"
#include "score/clipboard/paste_room.h"
#include "score/music.h"
#include "score/selection/music_selection_list.h"
#include "score/selection/passage_edge.h"

#include <algorithm>
#include <vector>

PassageFiller::PassageFiller(Music& music, const CopiedMusic& copied, const EditContext& edit)
    : music_(music), copied_(copied), edit_(edit), range_(music.GetSelectionList().GetRange()) {}

bool PassageFiller::Fill(const Paster::Target& first, ProgressCallback* progress) {
    const int32_t length = copied_.GetEnd() - copied_.GetStart();
    const int32_t start = music_.GetBarStartPosition(first.bar) + first.position;
    const int32_t end = GetEndOfPassage(music_, range_);
    const StaveSet shown = range_.FilteredStaves(music_, edit_);
    const std::vector<int> staves(shown.begin(), shown.end());
    const size_t height = GetHeight();
    if (progress) {
        const auto rows = static_cast<int>(std::max<size_t>(staves.size() / height, 1));
        progress->SetRange(0, rows * std::max((end - start) / std::max(length, 1), 1));
    }
    // The first copy is made even if it is higher than the selection; further ones have to fit
    // whole. With 5 staves and a height of 2 they begin at staves 0 and 2.
    for (size_t top = 0; top == 0 || top + height <= staves.size(); top += height) {
        // The same holds for the time: a copy of 1000 in a passage of 2500 is made at 0 and 1000.
        // The step is at least 1, so an empty length cannot keep the loop in place.
        for (int32_t at = start; at == start || at + length <= end; at += std::max(length, 1)) {
            const BarPlace place = music_.PositionToBar(at);
            Paster::Target target = first;
            target.bar = place.bar;
            target.position = place.position;
            if (top > 0) target.stave = staves[top];
            target.isForFurtherStaves = top > 0;
            const Paster::Result pasted = Paster(music_, edit_).Paste(copied_, target);
            refusal_ = pasted.refusal;
            if (!pasted.isPasted) return false;
            picked_.insert(picked_.end(), pasted.picked.begin(), pasted.picked.end());
            AddCopy(target, pasted.staves);
            if (progress) progress->Advance(1);
            // Picked items come once for each group of staves, not side by side.
            if (!copied_.isPassage || length <= 1) break;
        }
    }
    return true;
}

void PassageFiller::AddCopy(const Paster::Target& target, const std::vector<int>& staves) {
    const int16_t start = target.position == 0 ? kBarStart : target.position;
    const SelectionRange copy = copied_.range.MovedTo(music_, target.stave, target.bar, start);
    // The start comes from the first copy alone, while the end follows the latest one.
    if (filled_.Staves().IsEmpty()) filled_.SetStart(target.bar, start);
    filled_.SetEnd(copy.GetEndBar(), copy.GetEndSr());
    for (const int stave : staves)
        filled_.AddStave(stave, false);
}

size_t PassageFiller::GetHeight() const {
    if (copied_.isPassage) return std::max<size_t>(copied_.staves.size(), 1);
    const int lowest = copied_.GetLowestStave();
    int highest = lowest;
    for (const PasteSelection& entry : copied_.entries)
        highest = std::max<int>(highest, entry.stave);
    return static_cast<size_t>(highest - lowest + 1);
}
