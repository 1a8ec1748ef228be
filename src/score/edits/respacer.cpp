#include "score/edits/respacer.h"

#include "score/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/changed_bars.h"
#include "score/edits/grace_note_places.h"
#include "score/edits/lyric_spacing.h"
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
#include <iterator>

namespace {

// What an accidental keeps to the barline, or to the note before it, in 1/32 spaces.
constexpr int kBarlineClearance = 12;
constexpr int kNoteClearance = 8;

// How far the items at one position of one stave reach, in 1/32 spaces from the position.
struct Reach {
    int position;
    int left;
    int right;
};

std::vector<Reach> MeasureBar(const Bar& bar, const Music& music, const PartSelection& part) {
    std::vector<Reach> reaches;
    const int barIndex = bar.GetIndex();
    const bool isSystem = bar.GetStave().IsSystemStave();
    StaveState state(part, &bar.GetStave());
    if (isSystem)
        state.SetEngravingRules(&music.GetEngravingRules());
    else
        state = static_cast<const Stave&>(bar.GetStave())
                    .GetPartStateAtBar(part, barIndex, kBeforeBarStart);
    for (const Item* item : bar.Items()) {
        if (isSystem && item->TypeId() == TypeCode::KeySignature) continue; // as on the staves
        int16_t left = 0;
        int16_t right = 0;
        const bool takesRoom = item->IsEnabledInPart(part, music.GetEngravingRules(), barIndex) &&
                               !item->IsHiddenIn(part) && item->GetExtent(part, state, left, right);
        if (!isSystem) item->ApplyToState(state, barIndex);
        if (!takesRoom) continue;
        const int dx = item->GetDx(part);
        // At the end of the bar, keys stand behind the barline.
        const bool standsBefore =
            item->Position() == kBarEnd && item->TypeId() <= TypeCode::SpecialBarline;
        const int position = standsBefore ? music.GetBarLength(barIndex) : item->Position();
        if (reaches.empty() || reaches.back().position != position)
            reaches.push_back({position, INT_MAX, INT_MIN});
        reaches.back().left = std::min(reaches.back().left, left + dx);
        reaches.back().right = std::max(reaches.back().right, right + dx);
    }
    return reaches;
}

// Gaps that nobody changed by hand go back to what the notes' lengths ask for.
void ForgetRoom(SpacingList& list) {
    for (int i = 1; i < list.Count() - 1; ++i) {
        Spacing& entry = list[i];
        entry.SetSolidAtStart(0);
        entry.SetSolidAtEnd(0);
        const int noteSpace = entry.GetLastNoteSpace();
        if (noteSpace > 0 && entry.GetGapBefore() == entry.GetLastAutoSpace())
            entry.SetGapAndLastSpaces(noteSpace, SpaceKind::Auto, false);
    }
}

// What stands at the same positions takes the larger room.
std::vector<Reach> Unite(const std::vector<Reach>& a, const std::vector<Reach>& b) {
    std::vector<Reach> united;
    std::merge(a.begin(), a.end(), b.begin(), b.end(), std::back_inserter(united),
               [](const Reach& x, const Reach& y) { return x.position < y.position; });
    for (size_t i = 1; i < united.size();) {
        Reach& before = united[i - 1];
        if (before.position != united[i].position) {
            ++i;
            continue;
        }
        before.left = std::min(before.left, united[i].left);
        before.right = std::max(before.right, united[i].right);
        united.erase(united.begin() + static_cast<std::ptrdiff_t>(i));
    }
    return united;
}

} // namespace

std::vector<const Bar*> Respacer::GetBars(int32_t part, int barIndex) const {
    std::vector<const Bar*> bars;
    for (const Stave* stave : music_.GetParts().GetPartStaves(part))
        bars.push_back(stave->GetBarAt(barIndex));
    return bars;
}

std::vector<int16_t> Respacer::GetSignPositions(std::vector<const Bar*> bars, int barIndex) const {
    std::vector<int16_t> positions;
    bars.push_back(music_.GetSystemStave().GetBarAt(barIndex));
    for (const Bar* bar : bars)
        for (const Item* item : bar->Items())
            if (item->TypeId() != TypeCode::NoteRest &&
                item->IsEnabledInPart(edit_, music_.GetEngravingRules(), barIndex))
                positions.push_back(item->Position());
    std::sort(positions.begin(), positions.end());
    positions.erase(std::unique(positions.begin(), positions.end()), positions.end());
    return positions;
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
    std::stable_sort(rhythm.spans.begin(), rhythm.spans.end(),
                     [](const Span& a, const Span& b) { return a.to - a.from < b.to - b.from; });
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

void Respacer::MakeRoom(SpacingList& list, const std::vector<const Bar*>& bars, int barIndex,
                        int32_t part) const {
    const PartSelection view(part);
    const std::vector<Reach> system =
        MeasureBar(*music_.GetSystemStave().GetBarAt(barIndex), music_, view);
    const bool startsWithSign = !system.empty() && system.front().position == kBarStart;
    list[0].SetGapBefore(startsWithSign ? -std::min(system.front().left, 0) : 0);

    ForgetRoom(list);
    // Signs behind the barline have a room of their own.
    std::vector<std::vector<Reach>> staves;
    int behindBarline = 0;
    for (const Bar* bar : bars) {
        staves.push_back(Unite(MeasureBar(*bar, music_, view), system));
        const std::vector<Reach>& reaches = staves.back();
        if (!reaches.empty() && reaches.back().position == kBarEnd)
            behindBarline = std::max(behindBarline, -reaches.back().left);
    }
    list[list.Count() - 1].SetGapBefore(behindBarline);

    const int length = list.GetBarLength();
    const int startGap = music_.GetHouseStyle().Spacing().GetDefaultStartOfBarGap(part);
    for (const std::vector<Reach>& reaches : staves) {
        // What stands at the edges of the bar reaches into it.
        Reach before{kBarStart, 0, 0};
        const auto makeRoom = [&](const Reach& here) {
            const int right = std::max(before.right, 0);
            int left = std::max(-here.left, 0);
            if (left > 0) left += before.position == kBarStart ? kBarlineClearance : kNoteClearance;
            if (before.position == kBarStart && right > 0) left = std::max(left, startGap);
            if (before.position < here.position)
                list.DistributeWidth(before.position, here.position, right + left, right, left,
                                     SpaceKind::Auto);
            before = here;
        };
        for (Reach here : reaches) {
            if (here.position > length) break;
            if (here.position == length) here.left += behindBarline;
            makeRoom(here);
        }
        if (before.position < length) makeRoom({length, 0, 0});
    }
    MakeRoomForLyrics(list, bars, music_, view);
}

void Respacer::UpdateBar(int barIndex) {
    if (barIndex < 1 || barIndex >= music_.GetNumBarEntries()) return;
    BarSpacing& spacing = music_.GetScoreBar(barIndex);
    for (int32_t part : music_.GetParts().GetPartIds()) {
        const std::vector<const Bar*> bars = GetBars(part, barIndex);
        for (int16_t position : GetSignPositions(bars, barIndex))
            MoveTo(SignColumns(music_, PartSelection(part), barIndex, position).GetCollisions(),
                   part);
        for (const Bar* bar : bars) {
            std::vector<SignColumns::Place> places = GetGraceNotePlaces(*bar, PartSelection(part));
            std::erase_if(places, [&](const SignColumns::Place& place) {
                return place.item->GetDx(PartSelection(part)) <= place.dx;
            });
            MoveTo(places, part);
        }
        const Rhythm rhythm = CollectRhythm(bars);
        spacing.ChangeSpacings(EditContext(PartSelection(part), edit_), [&](SpacingList& list) {
            UpdateColumns(list, rhythm, part);
            MakeRoom(list, bars, barIndex, part);
        });
    }
}

void Respacer::ResetRange(const BarPlace& from, const BarPlace& to) {
    const int last = std::min(to.bar, music_.GetNumBars());
    for (int i = std::max(from.bar, 1); i <= last; ++i) {
        const std::vector<const Bar*> bars = GetBars(edit_.part, i);
        for (int16_t position : GetSignPositions(bars, i))
            MoveTo(SignColumns(music_, edit_, i, position).GetDefaultPlaces(), edit_.part);
        for (const Bar* bar : bars)
            MoveTo(GetGraceNotePlaces(*bar, edit_), edit_.part);
        const Rhythm rhythm = CollectRhythm(bars);
        music_.GetScoreBar(i).ChangeSpacings(edit_, [&](SpacingList& list) {
            list = SpacingList(list.GetBarLength(), SpacingList::kEmptyBarGap);
            UpdateColumns(list, rhythm, edit_.part);
            MakeRoom(list, bars, i, edit_.part);
        });
    }
}

void Respacer::MoveTo(const std::vector<SignColumns::Place>& places, int32_t part) {
    const EditContext edit(PartSelection(part), edit_);
    for (const SignColumns::Place& place : places)
        place.item->SetDx(static_cast<int16_t>(place.dx), place.item->GetBar()->Context(edit));
}

// Others keep the distance that they have from their ordinary places.
void Respacer::PlaceItem(Item& item) {
    ShiftNeighbours(item, true);
}

void Respacer::ReleaseItem(Item& item) {
    ShiftNeighbours(item, false);
}

void Respacer::ShiftNeighbours(Item& item, bool comes) {
    const int barIndex = item.GetBar()->GetIndex();
    if (barIndex < 1 || item.TypeId() == TypeCode::NoteRest) return;
    edit_.Changes().AddRespacedBar(barIndex);
    for (int32_t partId : music_.GetParts().GetPartsOfStave(item.GetBar()->GetStave())) {
        const PartSelection part(partId);
        if (!item.IsEnabledInPart(part, music_.GetEngravingRules(), barIndex)) continue;
        const SignColumns columns(music_, part, barIndex, item.Position());
        std::vector<SignColumns::Place> with = columns.GetDefaultPlaces();
        for (const SignColumns::Place& old : columns.GetDefaultPlaces(&item)) {
            const auto now = std::find_if(with.begin(), with.end(), [&](const auto& place) {
                return place.item == old.item;
            });
            const int shift = comes ? now->dx - old.dx : old.dx - now->dx;
            now->dx = old.item->GetDx(part) + shift;
        }
        if (!comes) std::erase_if(with, [&](const auto& place) { return place.item == &item; });
        MoveTo(with, partId);
    }
}
