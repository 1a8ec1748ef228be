/*
 * Computes how wide the gaps between the positions of a bar must be, part by part. SpaceBar is the
 * centre: CollectRhythm gathers columns and spans of notes, AddColumns turns them into widths, and
 * MakeRoom widens gaps for what stands on each stave. UpdateBar and ResetRange first move grace
 * notes and signs, because SpaceBar measures items where they then stand, and afterwards carry
 * over widths set by hand. The edits of single signs end in ShiftNeighbours, which shifts offsets
 * and marks the bar for respacing.
 */
#include "score/edits/respacer.h"

#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/changed_bars.h"
#include "score/edits/chord_spacing.h"
#include "score/edits/grace_note_places.h"
#include "score/edits/lyric_spacing.h"
#include "score/engraving/engraved_chord.h"
#include "score/engraving/inner_signs.h"
#include "score/engraving/placed_beat.h"
#include "score/engraving/shown_rhythm.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/notes/note_rest.h"
#include "score/notes/tuplet_list.h"
#include "score/signatures/barline_shape.h"
#include "score/signatures/special_barline.h"
#include "score/staves/showing_stave.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"

#include <algorithm>
#include <climits>
#include <iterator>

namespace {

// What an accidental keeps to the barline, besides the room that every bar has there, to a time
// signature behind it, or to the note before, in 1/32 spaces.
constexpr int kBarlineClearance = 5;
constexpr int kTimeClearance = 28;
constexpr int kNoteClearance = 8;

// How far the items at one position of one stave reach, in 1/32 spaces from the position.
struct Reach {
    int position;
    // Both ends are signed: an item that begins 20 before its position and ends 40 behind it has
    // -20 here and 40 as right.
    int left;
    int right;
};

// Items at one position are folded into one reach by comparing with the last reach alone. The
// result is sorted only if the bar keeps its items in order of position, and Unite depends on that
// order.
std::vector<Reach> MeasureBar(const Bar& bar, const Music& music, const PartSelection& part) {
    std::vector<Reach> reaches;
    const int barIndex = bar.GetIndex();
    const bool isSystem = bar.GetStave().IsSystemStave();
    StaveState state(part, &bar.GetStave());
    // The cast below holds for ordinary staves only, so the system stave gets just the engraving
    // rules.
    if (isSystem)
        state.SetEngravingRules(&music.GetEngravingRules());
    else
        state = static_cast<const Stave&>(bar.GetStave())
                    .GetPartStateAtBar(part, barIndex, kBeforeBarStart);
    for (const Item* item : bar.Items()) {
        if (isSystem && item->TypeId() == TypeCode::KeySignature) continue; // as on the staves
        const auto* const chord = As<NoteRest>(item);
        if (chord && FindHost(*chord, part)) continue; // it needs its room there
        int16_t left = 0;
        int16_t right = 0;
        state.ReachPosition(item->Position());
        const bool isArpeggio = item->TypeId() == TypeCode::ArpeggioLine;
        // GetExtent comes last in the chain because it fills left and right: both stay 0 for an
        // item that an earlier test rules out.
        const bool takesRoom =
            (isArpeggio || item->IsEnabledInPart(part, music.GetEngravingRules(), barIndex)) &&
            !item->IsHiddenIn(part) && item->GetExtent(part, state, left, right);
        // Comes after the measuring, so that an item is measured in the state before it, and ahead
        // of the skipping, so that one that takes no room still counts for those behind it.
        if (!isSystem) item->ApplyToState(state, barIndex);
        const bool isForNextSection = item->Position() == kBarEnd && left == 0 && right == 0;
        if (!takesRoom || isForNextSection) continue;
        const int dx = item->GetDx(part);
        // At the end of the bar, keys stand behind the barline.
        const bool standsBefore =
            item->Position() == kBarEnd && item->TypeId() <= TypeCode::SpecialBarline;
        // Such a sign counts at the bar's length, where MakeRoom makes room for it before the
        // barline. What keeps kBarEnd is given room behind it.
        const int position = standsBefore ? music.GetBarLength(barIndex) : item->Position();
        // The new reach starts inverted, so that the first min and max simply take the item's own
        // numbers.
        if (reaches.empty() || reaches.back().position != position)
            reaches.push_back({position, INT_MAX, INT_MIN});
        reaches.back().left = std::min(reaches.back().left, left + dx);
        reaches.back().right = std::max(reaches.back().right, right + dx);
    }
    return reaches;
}

// What two voices at one place need besides the width of their notes.
int VoiceConflict(const NoteRest& noteRest, const EngravingStyles& styles) {
    const PartSelection& part = styles.GetPart();
    const int movedLeft = std::min<int>(noteRest.GetDx(part), 0);
    const std::vector<const NoteRest*> beat = FindChordsOfBeat(noteRest, part);
    if (beat.size() < 2) return 0;
    // The index is used on the result of PlaceBeat, so that has to keep the order of the beat, and
    // the beat has to contain the note itself.
    const auto place = std::ranges::find(beat, &noteRest) - beat.begin();
    const StaveState state = GetStateWhereShown(noteRest, part);
    return std::max(PlaceBeat(beat, state, styles)[place].offset + movedLeft, 0);
}

// What the user added to a gap, or took from it, counts from the new width, except between two
// positions.
void KeepHandWidths(const SpacingList& old, SpacingList& list, int16_t from = INT16_MAX,
                    int16_t to = INT16_MIN) {
    // When only one of the lists is empty, their gaps do not correspond and nothing is carried
    // over.
    if (old.IsEmpty() != list.IsEmpty()) return;
    // The first and last entries are left out: MakeRoom sets them for what stands at the barlines.
    for (int i = 1; i < old.Count() - 1; ++i) {
        // A gap of 130 whose last automatic space was 100 has 30 by hand: a new gap of 90 becomes
        // 120. With 30 taken away instead, it becomes 60, or the solid width if that is larger.
        const int byHand = old[i].GetGapBefore() - old[i].GetLastAutoSpace();
        // With the default limits, from lies above to and no position is between them, so every
        // change by hand is kept. ResetRange passes real limits, and both of them belong to the
        // range.
        if (byHand == 0 || (old[i].GetPosition() >= from && old[i].GetPosition() <= to)) continue;
        // The old position may be gone from the new list, and its width then goes to a later
        // entry, where several can add up. The cap keeps it off the last entry, which is the room
        // behind the barline.
        Spacing& entry = list[std::min(list.FindFrom(old[i].GetPosition()), list.Count() - 2)];
        const int solid = entry.GetSolidAtStart() + entry.GetSolidAtEnd();
        entry.SetGapBefore(std::max(entry.GetGapBefore() + byHand, solid));
    }
}

// A repeat that begins a system stands clear of its clef and key.
int GetGapBeforeRepeat(const Music& music, int barIndex, const PartSelection& part) {
    const Item* const sign = music.GetSystemStave().GetBarAt(barIndex)->FindItem(
        TypeCode::SpecialBarline, kBarStart, kBarStart);
    const auto* const barline = sign ? As<SpecialBarline>(*sign) : nullptr;
    const bool isRepeat = barline && barline->GetBarlineType() == BarlineType::StartRepeat;
    // The callers store the 0 too, which clears the gap of a repeat that has gone or is now
    // hidden.
    return isRepeat && !barline->IsHiddenIn(part) ? 2 * BarlinePens(music, part).thick : 0;
}

// Parts follow the score where they have no place of their own: they get one before it moves.
void KeepPlaceInParts(Item& item, const EditContext& edit) {
    const StaveBase& stave = item.GetBar()->GetStave();
    for (const int32_t id : stave.GetMusic().GetParts().GetPartsOfStave(stave)) {
        if (id == kFullScore) continue;
        PartSelection part(id);
        part.force = true;
        // The value is the one that the part shows already, so nothing moves in it. From here on
        // it is the part's own and no longer follows the full score.
        item.SetDx(item.GetDx(part), item.GetBar()->Context(EditContext(part, edit)));
    }
}

// What stands at the same positions takes the larger room.
std::vector<Reach> Unite(const std::vector<Reach>& a, const std::vector<Reach>& b) {
    std::vector<Reach> united;
    // Both lists must be sorted by position. The merge then puts equal positions side by side,
    // where the loop folds them.
    std::merge(a.begin(), a.end(), b.begin(), b.end(), std::back_inserter(united),
               [](const Reach& x, const Reach& y) { return x.position < y.position; });
    // The index moves on only past a different position, so a run of more than two at one place is
    // folded as well.
    for (size_t i = 1; i < united.size();) {
        Reach& before = united[i - 1];
        if (before.position != united[i].position) {
            ++i;
            continue;
        }
        // The outermost ends win: {0, -10, 20} and {0, -4, 35} become {0, -10, 35}.
        before.left = std::min(before.left, united[i].left);
        before.right = std::max(before.right, united[i].right);
        united.erase(united.begin() + static_cast<std::ptrdiff_t>(i));
    }
    return united;
}

// Of the notes that visit the bar from the staves beside.
std::vector<Reach> MeasureVisitors(const Bar& bar, const PartSelection& part) {
    std::vector<Reach> reaches;
    for (const NoteRest* const visitor : FindVisitors(bar, part)) {
        if (visitor->IsHiddenIn(part)) continue;
        int16_t left = 0;
        int16_t right = 0;
        StaveState state = GetStateWhereShown(*visitor, part);
        visitor->GetExtent(part, state, left, right);
        const int dx = visitor->GetDx(part);
        // United one at a time, since nothing here says that visitors come in order of position,
        // and a list of one is sorted by itself.
        reaches = Unite(reaches, {{visitor->Position(), left + dx, right + dx}});
    }
    return reaches;
}

// A bar rest stands clear of the signs in its bar: there is room for it before the first one, if no
// other voice has notes there.
void AddBarRest(const Bar& bar, const PartSelection& part, std::vector<Reach>& reaches) {
    constexpr int room = 112;
    const bool hasRest = std::ranges::any_of(bar.Items(), [&](const Item* item) {
        return item->TypeId() == TypeCode::BarRest && !item->IsHiddenIn(part);
    });
    const std::vector<InnerSign> signs = FindInnerSigns(bar, part);
    if (!hasRest || signs.empty()) return;
    // Whatever reaches are found from position 0 up to the first inner sign count as notes. Those
    // at lower positions do not.
    const bool hasNotes = std::ranges::any_of(reaches, [&](const Reach& reach) {
        return reach.position >= 0 && reach.position < signs.front().position;
    });
    if (hasNotes) return;
    // The room hangs on a reach at the start of the bar. If nothing stands there one is made, at
    // the front so that the list stays sorted.
    if (reaches.front().position != kBarStart) reaches.insert(reaches.begin(), {kBarStart, 0, 0});
    // Added to what stands there already: a sign that reaches 60 to the right now reaches 172, and
    // MakeRoom opens that much before the next reach.
    reaches.front().right = std::max(reaches.front().right, 0) + room;
}

} // namespace

std::vector<const Bar*> Respacer::GetBars(int32_t part, int barIndex) const {
    std::vector<const Bar*> bars;
    for (const Stave* stave : music_.GetParts().GetPartStaves(part))
        bars.push_back(stave->GetBarAt(barIndex));
    return bars;
}

// The list is taken by value because the system stave's bar is added to it. Signs at one position
// are placed together across the staves, so each position comes back once.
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

// A column counts each start and each end that falls on it: two notes in a row, 0 to 256 and 256
// to 512, give the counts 1, 2 and 1. The spans keep the lengths, from which AddColumns takes the
// widths.
Respacer::Rhythm Respacer::CollectRhythm(const std::vector<const Bar*>& bars, int32_t part) const {
    Rhythm rhythm;
    const auto count = [&](int position) {
        // Inserting at the place found keeps the columns sorted, which this search needs and so do
        // the loops that look at two neighbouring columns.
        const auto place = std::lower_bound(
            rhythm.columns.begin(), rhythm.columns.end(), position,
            [](const Column& column, int wanted) { return column.position < wanted; });
        if (place != rhythm.columns.end() && place->position == position)
            ++place->notes;
        else
            rhythm.columns.insert(place, {position, 1});
    };
    const EngravingStyles styles(music_, PartSelection(part));
    const bool separatesVoices =
        music_.GetHouseStyle().Spacing().GetAllowSpaceForVoiceConflicts(part);
    const auto add = [&](const Item& item, const Bar& bar) {
        // What is hidden everywhere keeps its room.
        if (!item.IsMainRhythm() || IsOnlyElsewhere(item, styles.GetPart())) return;
        const auto& noteRest = static_cast<const NoteRest&>(item);
        const int end = bar.GetNoteRestEnd(noteRest);
        count(noteRest.Position());
        count(end);
        rhythm.spans.push_back(
            {noteRest.Position(), end, separatesVoices ? VoiceConflict(noteRest, styles) : 0});
    };
    // A visitor whose own bar is in the list is added from there. Adding it here too would count
    // its start and end twice.
    for (const Bar* bar : bars) {
        for (const Item* item : bar->Items())
            add(*item, *bar);
        // The part can lack the stave that they come from.
        for (const NoteRest* visitor : FindVisitors(*bar, styles.GetPart()))
            if (std::ranges::find(bars, visitor->GetBar()) == bars.end())
                add(*visitor, *visitor->GetBar());
    }
    for (const Bar* bar : bars)
        for (const RestBehindCue& rest : GetRestsBehindCues(*bar, styles.GetPart())) {
            count(rest.position);
            count(rest.end);
            rhythm.spans.push_back({rest.position, rest.end, 0});
        }
    // Where a voice comes in, nothing that ends there has made room before it.
    for (size_t i = 1; i < rhythm.columns.size(); ++i) {
        const int position = rhythm.columns[i].position;
        // With one note from 0 to 512 and another from 256 to 512, no span ends at 256, so one
        // from 0 to 256 is added. This has to come before the columns of the inner signs, which
        // would otherwise get spans, and so time, as well.
        const bool isReached = std::any_of(rhythm.spans.begin(), rhythm.spans.end(),
                                           [&](const Span& span) { return span.to == position; });
        if (!isReached) rhythm.spans.push_back({rhythm.columns[i - 1].position, position, 0});
    }
    // Clefs and keys have columns of their own. They need no time, only their room.
    for (const Bar* bar : bars)
        for (const InnerSign& sign : FindInnerSigns(*bar, styles.GetPart()))
            count(sign.position);
    // Short notes first: what they need often is enough for the longer ones beside them.
    std::stable_sort(rhythm.spans.begin(), rhythm.spans.end(),
                     [](const Span& a, const Span& b) { return a.to - a.from < b.to - b.from; });
    return rhythm;
}

// Positions go in first, because the widths that follow are spread over the entries between two
// positions.
void Respacer::AddColumns(SpacingList& list, const Rhythm& rhythm, int32_t part) const {
    const SpacingTable& table = music_.GetHouseStyle().Spacing();
    for (const Column& column : rhythm.columns) {
        if (!list.FindAt(column.position)) list.AddPosition(column.position, part, table);
        const int index = list.FindFrom(column.position);
        if (index == list.Count()) break; // notes of damaged files can end behind any bar
        if (!list[index].IsFixed()) list[index].SetCount(column.notes);
    }
    // Where rhythms interlock, no note lasts from one column to the next: the gap gets its share of
    // the shortest one that goes over it.
    for (size_t i = 1; i < rhythm.columns.size(); ++i) {
        const int from = rhythm.columns[i - 1].position;
        const int to = rhythm.columns[i].position;
        // The spans are sorted by length, so the first one that covers the gap is the shortest.
        const auto over = std::ranges::find_if(
            rhythm.spans, [&](const Span& span) { return span.from <= from && span.to >= to; });
        // A span that fits the gap exactly needs no share: ApplyNoteSpace gives it its width
        // below.
        if (over == rhythm.spans.end() || over->to - over->from == to - from) continue;
        // A span from 0 to 384 with a width of 90 gives a gap of 128 within it 90 * 128 / 384 =
        // 30. The multiplication has to come first: 128 / 384 is 0 in whole numbers.
        const int width =
            table.GetWidth(part, over->from, over->to) * (to - from) / (over->to - over->from);
        for (const SpaceKind kind : {SpaceKind::Note, SpaceKind::Auto})
            list.DistributeWidth(from, to, width, 0, 0, kind);
    }
    for (const Span& span : rhythm.spans)
        list.ApplyNoteSpace(span.from, span.to, span.conflict, part, table);
    // Signs alone leave a silent bar its width.
    if (rhythm.spans.empty() && !list.IsEmpty())
        list.DistributeWidth(kBarStart, list.GetBarLength(), SpacingList::kEmptyBarGap, 0, 0,
                             SpaceKind::Note);
}

// Each stave asks for its own gaps in the one list, with the signs of the system stave united into
// it. Items on different staves of the part are thus not held apart from each other.
void Respacer::MakeRoom(SpacingList& list, const std::vector<const Bar*>& bars, int barIndex,
                        int32_t part) const {
    const PartSelection view(part);
    const std::vector<Reach> system =
        MeasureBar(*music_.GetSystemStave().GetBarAt(barIndex), music_, view);
    // Only what reaches left of the bar's start counts: a left of -30 gives 30, and one of 5 gives
    // 0.
    const auto getRoomBefore = [](const std::vector<Reach>& reaches) {
        const bool startsWithSign = !reaches.empty() && reaches.front().position == kBarStart;
        return startsWithSign ? -std::min(reaches.front().left, 0) : 0;
    };

    // Signs behind the barline have a room of their own.
    std::vector<std::vector<Reach>> staves;
    // Asked here as well because the loop does not run when the part has no staves.
    int atStart = getRoomBefore(system);
    int behindBarline = 0;
    for (const Bar* bar : bars) {
        staves.push_back(
            Unite(Unite(MeasureBar(*bar, music_, view), MeasureVisitors(*bar, view)), system));
        std::vector<Reach>& reaches = staves.back();
        // Comes after the union, so that notes of visitors also keep the room from being added.
        AddBarRest(*bar, view, reaches);
        if (!reaches.empty() && reaches.back().position == kBarEnd)
            behindBarline = std::max(behindBarline, -reaches.back().left);
        atStart = std::max(atStart, getRoomBefore(reaches));
    }
    // The first entry holds the room before the bar's start and the last one that behind the
    // barline. Both are set outright, to what the neediest stave asks for.
    list[0].SetGapBefore(atStart);
    list[list.Count() - 1].SetGapBefore(behindBarline);

    const int length = list.GetBarLength();
    const SpacingTable& table = music_.GetHouseStyle().Spacing();
    const int startGap = table.GetDefaultStartOfBarGap(part);
    const int leastAtStart = table.GetMinSpaceAtStartOfBar(part);
    for (const std::vector<Reach>& reaches : staves) {
        // What stands at the edges of the bar reaches into it.
        Reach before{kBarStart, 0, 0};
        // Asks for the room between two neighbours: what the earlier one reaches right, what this
        // one reaches left, and a clearance. In mid-bar, 60 to the right and 20 to the left need
        // 60 + 20 + 8 = 88.
        const auto makeRoom = [&](const Reach& here) {
            const int right = std::max(before.right, 0);
            int left = std::max(-here.left, 0);
            const bool isFirst = before.position == kBarStart;
            // What does not reach left of its position gets no clearance. For the first item the
            // clearance depends on whether something at the bar's start reaches right, as a time
            // signature does, or only the barline is before it.
            if (left > 0)
                left += !isFirst    ? kNoteClearance
                        : right > 0 ? kTimeClearance
                                    : kBarlineClearance + leastAtStart;
            // Behind a sign at the bar's start this is the least distance, even for an item that
            // reaches nothing to the left.
            if (isFirst && right > 0) left = std::max(left, startGap);
            // The first reach can itself be at kBarStart. There is no gap to widen then, and it
            // only takes the place of the empty one.
            if (before.position < here.position)
                list.DistributeWidth(before.position, here.position, right + left, right, left,
                                     SpaceKind::Auto);
            before = here;
        };
        for (Reach here : reaches) {
            if (here.position > length) break;
            // The last entry already holds the room behind the barline, so only the rest is asked
            // for: a left of -50 with 30 there becomes -20.
            if (here.position == length) here.left += behindBarline;
            makeRoom(here);
        }
        // Something at the bar's length has asked for the last gap already.
        if (before.position >= length) continue;
        const int right = std::max(before.right, 0);
        // The space at the end keeps the last item off the barline. With nothing behind the bar's
        // start there is none to keep off.
        const int atEnd = before.position == kBarStart ? 0 : table.GetMinSpaceAtEndOfBar(part);
        list.DistributeWidth(before.position, length, right + atEnd, right, atEnd, SpaceKind::Auto);
    }
    MakeRoomForLyrics(list, bars, music_, view);
    MakeRoomForChords(list, bars, music_, view);
}

// Starts from an empty list, so the widths that the bar has now play no part. The callers bring
// back those set by hand, which KeepHandWidths tells by the last spaces stored at the end here.
SpacingList Respacer::SpaceBar(int barIndex, int32_t part) const {
    SpacingList list(music_.GetBarLength(barIndex), SpacingList::kEmptyBarGap);
    const std::vector<const Bar*> bars = GetBars(part, barIndex);
    AddColumns(list, CollectRhythm(bars, part), part);
    MakeRoom(list, bars, barIndex, part);
    // What differs from this later was changed by hand.
    for (int i = 1; i < list.Count() - 1; ++i)
        list[i].SetLastSpaces(list[i].GetGapBefore(), SpaceKind::Auto, false);
    return list;
}

void Respacer::UpdateBar(int barIndex) {
    if (barIndex < 1 || barIndex >= music_.GetNumBarEntries()) return;
    BarSpacing& spacing = music_.GetScoreBar(barIndex);
    for (int32_t part : music_.GetParts().GetPartIds()) {
        const std::vector<const Bar*> bars = GetBars(part, barIndex);
        for (const Bar* bar : bars) {
            MoveTo(GetGraceNoteCollisions(*bar, PartSelection(part)), part);
        }
        // They stand before the grace notes.
        for (int16_t position : GetSignPositions(bars, barIndex)) {
            const SignColumns columns(music_, PartSelection(part), barIndex, position);
            // As a rule a column gets just the moves that GetCollisions returns, and other offsets
            // stay. One that ends with a key goes back to its default places if the signs of the
            // bar have changed.
            const bool isOther = columns.EndsWithKey() && edit_.Changes().HasChangedSigns(barIndex);
            MoveTo(isOther ? columns.GetDefaultPlaces() : columns.GetCollisions(), part);
        }
        spacing.ChangeSpacings(EditContext(PartSelection(part), edit_), [&](SpacingList& list) {
            // The moves above have to be done by now, because the reaches are measured with the
            // items' offsets.
            SpacingList spaced = SpaceBar(barIndex, part);
            KeepHandWidths(list, spaced);
            if (!(spaced == list)) list = std::move(spaced); // else it keeps its places on the page
        });
        spacing.SetExtraGapAtStartOfSystem(
            GetGapBeforeRepeat(music_, barIndex, PartSelection(part)),
            EditContext(PartSelection(part), edit_));
    }
}

void Respacer::ResetRange(const BarPlace& from, const BarPlace& to) {
    const int last = std::min(to.bar, music_.GetNumBars());
    for (int i = std::max(from.bar, 1); i <= last; ++i) {
        // A range that starts at position 0 also takes in the signs at the start of the bar.
        const int16_t first = i == from.bar && from.position > 0 ? from.position : kBarStart;
        const int16_t behind = i == to.bar ? to.position : kPastBarEnd;
        const auto isWithin = [&](int position) { return position >= first && position <= behind; };
        const std::vector<const Bar*> bars = GetBars(edit_.part, i);
        for (const Bar* bar : bars) {
            // Grace notes get computed places, while rhythm items without notes go back to an
            // offset of 0. What lies outside the range is dropped from the list afterwards.
            std::vector<SignColumns::Place> places = GetGraceNotePlaces(*bar, edit_);
            for (Item* item : bar->Items())
                if (auto* rhythm = As<RhythmItem>(item); rhythm && rhythm->NoteCount() == 0)
                    places.push_back({item, 0});
            std::erase_if(places, [&](const SignColumns::Place& place) {
                return !isWithin(place.item->Position());
            });
            MoveTo(places, edit_.part);
        }
        for (int16_t position : GetSignPositions(bars, i))
            if (isWithin(position))
                MoveTo(SignColumns(music_, edit_, i, position).GetDefaultPlaces(), edit_.part);
        BarSpacing& spacing = music_.GetScoreBar(i);
        SpacingList list = SpaceBar(i, edit_.part);
        // The list is new for the whole bar, so the widths by hand outside the range have to be
        // brought back, while those within it are given up.
        KeepHandWidths(spacing.GetSpacings(edit_.part), list, first, behind);
        spacing.SetSpacings(std::move(list), edit_);
        spacing.SetExtraGapAtStartOfSystem(GetGapBeforeRepeat(music_, i, edit_), edit_);
    }
}

void Respacer::MoveTo(const std::vector<SignColumns::Place>& places, int32_t part) {
    // The offsets are written for the given part, not for that of the edit, since UpdateBar goes
    // through all parts with one Respacer.
    const EditContext edit(PartSelection(part), edit_);
    for (const SignColumns::Place& place : places)
        place.item->SetDx(static_cast<int16_t>(place.dx), place.item->GetBar()->Context(edit));
}

// Others keep the distance that they have from their ordinary places.
void Respacer::PlaceItem(Item& item) {
    ShiftNeighbours(item, true, music_.GetParts().GetPartsOfStave(item.GetBar()->GetStave()));
}

void Respacer::ReleaseItem(Item& item) {
    ShiftNeighbours(item, false, music_.GetParts().GetPartsOfStave(item.GetBar()->GetStave()));
}

void Respacer::ReleaseItemInPart(Item& item) {
    ShiftNeighbours(item, false, {edit_.part});
}

// Compares the default places with and without the item, which must be in its bar both when it
// comes and when it goes. Each neighbour moves by the difference: if its default is -20 without
// the item and -50 with it, one that stands at -25 goes to -55 when the item comes, and back to
// -25 when it goes.
void Respacer::ShiftNeighbours(Item& item, bool comes, const PartIdSet& parts) {
    const int barIndex = item.GetBar()->GetIndex();
    if (barIndex < 1 || item.TypeId() == TypeCode::NoteRest) return;
    edit_.Changes().AddRespacedBar(barIndex);
    for (int32_t partId : parts) {
        const PartSelection part(partId);
        if (!item.IsEnabledInPart(part, music_.GetEngravingRules(), barIndex)) continue;
        const SignColumns columns(music_, part, barIndex, item.Position());
        std::vector<SignColumns::Place> with = columns.GetDefaultPlaces();
        for (const SignColumns::Place& old : columns.GetDefaultPlaces(&item)) {
            // Each place in the list without the item needs its match in the full one, as the
            // result is used at once.
            const auto now = std::find_if(with.begin(), with.end(), [&](const auto& place) {
                return place.item == old.item;
            });
            const int shift = comes ? now->dx - old.dx : old.dx - now->dx;
            now->dx = old.item->GetDx(part) + shift;
        }
        // An item that comes has no entry in the old list and so keeps its default place. One that
        // goes needs no move.
        if (!comes) std::erase_if(with, [&](const auto& place) { return place.item == &item; });
        // All parts have to get their own places before MoveTo writes the first offset of the full
        // score.
        for (const SignColumns::Place& place : with)
            if (partId == kFullScore && place.dx != place.item->GetDx(part))
                KeepPlaceInParts(*place.item, edit_);
        MoveTo(with, partId);
    }
}
