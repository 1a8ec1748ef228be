#include "score/edits/respacer.h"

#include "score/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/note_rest.h"
#include "score/stave.h"
#include "score/stave_state.h"
#include "score/system_stave.h"
#include "score/tuplet_list.h"

#include <algorithm>
#include <climits>

namespace {

// How far the items at one position of one stave reach, in 1/32 spaces from the position.
struct Reach {
    int position;
    int left;
    int right;
};

std::vector<Reach> MeasureBar(const Bar& bar, const Music& music, const PartSelection& part) {
    std::vector<Reach> reaches;
    if (bar.GetStave().IsSystemStave()) return reaches;
    const auto& stave = static_cast<const Stave&>(bar.GetStave());
    const int barIndex = bar.GetIndex();
    StaveState state = stave.GetPartStateAtBar(part, barIndex, kBeforeBarStart);
    for (const Item* item : bar.Items()) {
        int16_t left = 0;
        int16_t right = 0;
        const bool takesRoom = item->IsEnabledInPart(part, music.GetEngravingRules(), barIndex) &&
                               !item->IsHiddenIn(part) && item->GetExtent(part, state, left, right);
        item->ApplyToState(state, barIndex);
        if (!takesRoom) continue;
        const int dx = item->GetDx(part);
        if (reaches.empty() || reaches.back().position != item->Position())
            reaches.push_back({item->Position(), INT_MAX, INT_MIN});
        reaches.back().left = std::min(reaches.back().left, left + dx);
        reaches.back().right = std::max(reaches.back().right, right + dx);
    }
    return reaches;
}

} // namespace

std::vector<const Bar*> Respacer::GetBars(int32_t part, int barIndex) const {
    std::vector<const Bar*> bars;
    for (const Stave* stave : music_.GetParts().GetPartStaves(part))
        bars.push_back(stave->GetBarAt(barIndex));
    return bars;
}

Respacer::Rhythm Respacer::CollectRhythm(const std::vector<const Bar*>& bars) const {
    Rhythm rhythm;
    const auto count = [&](int position) {
        const auto place = std::lower_bound(
            rhythm.columns.begin(), rhythm.columns.end(), position,
            [](const Column& column, int wanted) { return column.position < wanted; });
        if (place != rhythm.columns.end() && place->position == position)
            ++place->notes;
        else
            rhythm.columns.insert(place, {position, 1});
    };
    for (const Bar* bar : bars) {
        for (const Item* item : bar->Items()) {
            if (!item->IsMainRhythm()) continue;
            const int end = bar->GetNoteRestEnd(static_cast<const NoteRest&>(*item));
            count(item->Position());
            count(end);
            rhythm.spans.push_back({item->Position(), end, 0});
        }
    }
    // Short notes first: what they need often is enough for the longer ones beside them.
    std::stable_sort(rhythm.spans.begin(), rhythm.spans.end(), [](const Span& a, const Span& b) {
        return a.to - a.from < b.to - b.from;
    });
    return rhythm;
}

void Respacer::UpdateColumns(SpacingList& list, const Rhythm& rhythm, int32_t part) const {
    const SpacingTable& table = music_.GetHouseStyle().Spacing();
    std::vector<int> changed;
    for (int i = list.Count() - 1; i >= 0; --i) {
        const int position = list[i].GetPosition();
        const bool isWanted =
            std::any_of(rhythm.columns.begin(), rhythm.columns.end(),
                        [&](const Column& column) { return column.position == position; });
        if (list[i].IsFixed() || isWanted) continue;
        changed.push_back(position);
        list[i].SetCount(1);
        list.RemovePosition(position, part, table);
    }
    for (const Column& column : rhythm.columns) {
        if (!list.FindAt(column.position)) {
            changed.push_back(column.position);
            list.AddPosition(column.position, part, table);
        }
        Spacing& entry = list[list.FindFrom(column.position)];
        if (!entry.IsFixed()) entry.SetCount(column.notes);
    }
    // Spans that keep their ends keep their widths.
    for (const Span& span : rhythm.spans) {
        const bool isNew = std::any_of(changed.begin(), changed.end(), [&](int position) {
            return position >= span.from && position <= span.to;
        });
        if (isNew) list.ApplyNoteSpace(span.from, span.to, span.conflict, part, table);
    }
}

void Respacer::MakeRoom(SpacingList& list, const std::vector<const Bar*>& bars,
                        int32_t part) const {
    for (const Bar* bar : bars) {
        // What stands at the edges of the bar reaches into it.
        Reach before{kBarStart, 0, 0};
        const auto makeRoom = [&](const Reach& here) {
            const int right = std::max(before.right, 0);
            const int left = std::max(-here.left, 0);
            if (before.position < here.position && right + left > 0)
                list.DistributeWidth(before.position, here.position, right + left, right, left,
                                     SpaceKind::Neither);
            before = here;
        };
        for (Reach here : MeasureBar(*bar, music_, PartSelection(part))) {
            if (here.position == kBarEnd) here.position = bar->GetLength();
            makeRoom(here);
        }
        makeRoom({bar->GetLength(), 0, 0});
    }
}

void Respacer::UpdateBar(int barIndex) {
    if (barIndex < 1 || barIndex >= music_.GetNumBarEntries()) return;
    BarSpacing& spacing = music_.GetScoreBar(barIndex);
    for (int32_t part : music_.GetParts().GetPartIds()) {
        const std::vector<const Bar*> bars = GetBars(part, barIndex);
        const Rhythm rhythm = CollectRhythm(bars);
        spacing.ChangeSpacings(EditContext(PartSelection(part), edit_), [&](SpacingList& list) {
            UpdateColumns(list, rhythm, part);
            MakeRoom(list, bars, part);
        });
    }
}

void Respacer::ResetRange(const BarPlace& from, const BarPlace& to) {
    const int last = std::min(to.bar, music_.GetNumBars());
    for (int i = std::max(from.bar, 1); i <= last; ++i) {
        const std::vector<const Bar*> bars = GetBars(edit_.part, i);
        const Rhythm rhythm = CollectRhythm(bars);
        music_.GetScoreBar(i).ChangeSpacings(edit_, [&](SpacingList& list) {
            list = SpacingList(list.GetBarLength(), SpacingList::kEmptyBarGap);
            UpdateColumns(list, rhythm, edit_.part);
            MakeRoom(list, bars, edit_.part);
        });
    }
}

void Respacer::PlaceItem(Item& item, const StaveBase& stave, int barIndex) {
    if (barIndex < 1 || item.TypeId() == TypeCode::NoteRest || stave.IsSystemStave()) return;
    const Bar& bar = *stave.GetBarAt(barIndex);
    for (int32_t partId : music_.GetParts().GetPartsOfStave(stave)) {
        const PartSelection part(partId);
        if (!item.IsEnabledInPart(part, music_.GetEngravingRules(), barIndex)) continue;
        StaveState state =
            static_cast<const Stave&>(stave).GetPartStateBefore(part, barIndex, item);
        int16_t left = 0;
        int16_t right = 0;
        if (!item.GetExtent(part, state, left, right)) continue;

        int limit = INT_MAX;
        item.ApplyToState(state, barIndex);
        const ItemList& items = bar.Items();
        for (int i = items.IndexOf(&item) + 1; i < items.Count(); ++i) {
            const Item& next = *items.At(i);
            if (next.Position() != item.Position()) break;
            int16_t nextLeft = 0;
            int16_t nextRight = 0;
            if (next.IsEnabledInPart(part, music_.GetEngravingRules(), barIndex) &&
                next.GetExtent(part, state, nextLeft, nextRight))
                limit = std::min(limit, nextLeft + next.GetDx(part) -
                                            next.ExtraSpaceAfter(part, item, music_));
        }
        const int dx = limit == INT_MAX ? 0 : std::min(limit - right, 0);
        item.SetDx(static_cast<int16_t>(dx), bar.Context(EditContext(part, edit_)));
    }
}
