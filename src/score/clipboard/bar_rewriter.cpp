/*
 * Rewrites the music under one time signature into bars of another length, or, where the commonest
 * bar length is right already, changes just the signature and the beams. PlanBars works out the
 * new lengths and barlines, and DoTupletsFit checks them before anything is touched. The music is
 * then copied, and the helpers adjust the copied entries while the old bars still stand, since
 * they compare old bar numbers and times. New bars are added behind the old ones, the old ones are
 * deleted, and the entries are put back.
 */
#include "score/clipboard/bar_rewriter.h"

#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/repeated_bar.h"
#include "score/bars/songs.h"
#include "score/bars/uncounted_bars.h"
#include "score/clipboard/passage_paster.h"
#include "score/clipboard/rewritten_layout.h"
#include "score/edit_context.h"
#include "score/edits/item_placer.h"
#include "score/edits/next_song.h"
#include "score/edits/pick_up_bar.h"
#include "score/edits/respacer.h"
#include "score/edits/whole_bars.h"
#include "score/lines/lines_over_bars.h"
#include "score/lines/repeat_time_line.h"
#include "score/music.h"
#include "score/notes/beam_groups.h"
#include "score/notes/note_rest.h"
#include "score/playback/repeat_instruction.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/time_signature.h"
#include "score/signatures/tuplet.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"

#include <algorithm>
#include <map>
#include <set>
#include <tuple>
#include <unordered_set>
#include <utility>
#include <vector>

namespace {

// How long most bars are. Shorter ones are upbeats, or parts of a bar that a repeat or an ending
// cut.
int GetUsualLength(const Music& music, int first, int end) {
    // Of two lengths found equally often the longer wins, because the pairs compare the count
    // first and then the length: two bars of 72 and two of 96 give 96. The range needs at least
    // one bar, as the result of max_element is read without a check.
    std::map<int, int> counts;
    for (int bar = first; bar < end; ++bar)
        ++counts[music.GetBarLength(bar)];
    return std::ranges::max_element(
               counts, {}, [](const auto& each) { return std::pair(each.second, each.first); })
        ->first;
}

// Signs, unlike texts, can't say that they mean their own place in a bar.
bool EndsAtJumpSign(const Music& music, int bar) {
    // Texts are passed over here even if they name a jump; LeadsAway, which is asked about the
    // last bar, takes them too.
    return std::ranges::any_of(
        music.GetSystemStave().GetBarAt(bar)->Items(),
        [&](const Item* item) { return !item->IsText() && IsJump(*item, music); });
}

// An end repeat, "D.C." or "Fine": rests that filled the bar would be played before it.
bool LeadsAway(const Music& music, int bar) {
    return std::ranges::any_of(
        music.GetSystemStave().GetBarAt(bar)->Items(), [&](const Item* item) {
            // A special barline is judged by its type alone; any other item is asked whether it is
            // a jump.
            const auto* const barline = As<SpecialBarline>(item);
            return barline ? barline->GetBarlineType() == BarlineType::EndRepeat
                           : IsJump(*item, music);
        });
}

// Behind it another movement begins, which may have no titles.
bool EndsMovement(const Music& music, int bar) {
    const auto* const barline = As<SpecialBarline>(
        music.GetSystemStave().GetBarAt(bar)->FindItem(TypeCode::SpecialBarline, kBarEnd, kBarEnd));
    return music.GetScoreBar(bar).IsSectionEnd(kFullScore) ||
           (barline && barline->GetBarlineType() == BarlineType::Final);
}

// The bars that come in place of those from one to another.
struct NewBars {
    // They add up to the time of the old bars plus added, so what follows moves by just that much.
    std::vector<int> lengths;
    std::set<int32_t> barlines; // their ends
    int added = 0;              // of the last one: what its music leaves empty
};

// A new bar begins behind every short one, so that the music there keeps its accents, and behind
// movements and signs that lead away. The last bar is filled, unless the music goes elsewhere from
// there.
NewBars PlanBars(const Music& music, int first, int end, int length) {
    NewBars bars;
    const int usual = GetUsualLength(music, first, end);
    // The music that has no new bar yet. Two old bars of 96 in a new length of 72 leave 24 after
    // the first and 48 after the second; the third new bar then has 48 of music, and added is 24.
    int time = 0;
    const auto add = [&](int barLength) {
        bars.lengths.push_back(barLength);
        time -= barLength;
    };
    for (int bar = first; bar < end; ++bar) {
        const bool isShort = music.GetBarLength(bar) < usual;
        time += music.GetBarLength(bar);
        // What doesn't fill a new bar goes in front instead of behind. With a usual length of 96
        // and a new one of 72, a first bar of 80 gives 8 and then 72, so the bar after it still
        // begins at a barline.
        if (isShort && bar == first && time % length > 0) add(time % length); // an upbeat
        while (time >= length)
            add(length);
        const bool isLast = bar + 1 == end;
        // The end of a movement isn't asked about in the last bar: with a final barline it is
        // still filled up, unless it is short or leads away.
        const bool endsHere = isShort || EndsAtJumpSign(music, bar) ||
                              (isLast ? LeadsAway(music, bar) : EndsMovement(music, bar));
        // With no time left a new barline falls here by itself, and a bar without length must not
        // be added.
        if (endsHere && time > 0) add(time);
    }
    if (time > 0) {
        // The loop leaves less than one length over, so added is at least 1 here.
        bars.added = length - time;
        bars.lengths.push_back(length);
    }
    // The start of the first bar is left out, so the set holds the end of each new bar, as a time
    // in the whole piece.
    int32_t barline = music.GetBarStartPosition(first);
    for (const int barLength : bars.lengths)
        bars.barlines.insert(barline += barLength);
    return bars;
}

// Whether each tuplet lies within one new bar.
bool DoTupletsFit(const Music& music, int first, int end, const std::set<int32_t>& barlines) {
    const auto fits = [&](const Bar& bar) {
        return std::ranges::all_of(FindSoundingItems(bar), [&](const Item* item) {
            const auto* tuplet = As<Tuplet>(item);
            if (!tuplet) return true;
            const int32_t start = bar.GetStartPosition();
            // The first barline strictly behind the tuplet's start, so one that begins on a
            // barline is measured against the next. A tuplet from 48 to 96 fails with a barline at
            // 72, while one from 48 to 72 passes.
            const auto next = barlines.upper_bound(start + item->Position());
            return next == barlines.end() || *next >= start + tuplet->GetEndPosition();
        });
    };
    for (const auto& stave : music.Staves())
        for (int bar = first; bar < end; ++bar)
            if (!fits(*stave->GetBarAt(bar))) return false;
    return true;
}

// The last bar can be longer than its music. What ended the music ends the bar, too.
void LengthenLastEnding(const Music& music, int lastBar, int32_t time, CopiedMusic& copied) {
    for (PasteSelection& entry : copied.entries) {
        auto* ending = As<RepeatTimeLine>(entry.item);
        if (!ending) continue;
        // The end is exclusive: an ending that stops with lastBar ends where the next bar starts,
        // and end - 1 leads back into it.
        const int32_t end = entry.GetStart() + ending->GetDuration();
        if (music.PositionToBar(end - 1).bar == lastBar)
            ending->SetDurationRaw(ending->GetDuration() + time);
    }
}

// Jumps go on to wait for the barline over whose last notes they were written.
void HoldJumps(const Music& music, const NewBars& bars, std::vector<PasteSelection>& entries) {
    for (PasteSelection& entry : entries) {
        // The next new barline is compared with the end of the old bar. With old bars of 96 and
        // new ones of 72, a jump at 80 finds 144 instead of 96, and is stored at kBarEnd. Where
        // both barlines fall together it keeps its position.
        const auto next = bars.barlines.upper_bound(entry.GetStart());
        const bool isSame =
            next != bars.barlines.end() && *next == entry.barStart + entry.barLength;
        if (!isSame && IsJump(*entry.item, music) && WaitsForBarline(*entry.item))
            entry.item->StorePosition(kBarEnd);
    }
}

constexpr int kPauses = NoteRest::kPlayedArticulations;

// Whether the second chord is the rest of the first one.
bool Holds(const PasteSelection& first, const PasteSelection& second) {
    // Joining drops the second chord, so what is written on it may not get lost: it may have
    // articulations of kPauses alone, which Absorb takes over. The first may have none of these,
    // as they would come to apply to the joined note as a whole.
    const NoteRest& chord = *first.GetChord();
    const NoteRest* const held = second.GetChord();
    return held && second.stave == first.stave && chord.Voices() == held->Voices() &&
           second.GetStart() == first.GetStart() + chord.GetDuration() &&
           (chord.Artic() & kPauses) == 0 && (held->Artic() & ~kPauses) == 0 &&
           std::ranges::all_of(chord.Notes(), &Note::IsHeld) &&
           std::ranges::equal(chord.Notes(), held->Notes(), [](const Note& a, const Note& b) {
               return a.Diat() == b.Diat() && a.Chrom2() == b.Chrom2();
           });
}

// Notes tied across such a place stay apart, because playback can enter or leave between them, or
// a new key begins there.
bool PartsNotes(const Item& item) {
    if (item.TypeId() == TypeCode::KeySignature || item.TypeId() == TypeCode::RepeatTimeLine)
        return true;
    const auto* const barline = As<SpecialBarline>(item);
    if (!barline) return false;
    constexpr BarlineType parting[] = {BarlineType::StartRepeat, BarlineType::EndRepeat,
                                       BarlineType::Double, BarlineType::Final};
    return std::ranges::find(parting, barline->GetBarlineType()) != std::end(parting);
}

// Where one phrase ends and another begins, or playback goes elsewhere.
std::set<int32_t> FindPartings(const std::vector<PasteSelection>& entries) {
    std::set<int32_t> times;
    for (const PasteSelection& entry : entries) {
        if (!PartsNotes(*entry.item)) continue;
        const bool endsBar = entry.item->Position() == kBarEnd && !entry.IsForNextBar();
        // A true endsBar adds 1, so a sign at the end of its own bar parts the notes one unit
        // behind its start. The result is compared with the start of a held note.
        times.insert(entry.GetStart() + endsBar);
        if (const auto* const ending = As<RepeatTimeLine>(entry.item))
            times.insert(entry.GetStart() + ending->GetDuration());
    }
    return times;
}

// Null without one. The entries of a stave stand together, bar after bar.
const PasteSelection* FindHeld(const std::vector<PasteSelection>& entries,
                               const PasteSelection& first) {
    // The search starts at the address behind first, which therefore has to be an element of
    // entries and not a copy.
    for (const PasteSelection* next = &first + 1; next != entries.data() + entries.size(); ++next) {
        if (next->stave != first.stave || next->bar > first.bar + 1) return nullptr;
        if (Holds(first, *next)) return next;
    }
    return nullptr;
}

// Notes are matched by index, which works because Holds has found the same notes in the same order
// in each piece.
void Absorb(NoteRest& chord, const NoteRest& last, int length) {
    // The time in front of the last piece. When 48 and 24 become 72, this is 48, and a last note
    // that was let go after 20 is now let go after 68.
    const int before = length - last.GetDuration();
    chord.StoreDuration(length);
    chord.SetArtic(static_cast<uint16_t>(chord.Artic() | last.Artic()),
                   BarEditContext(EditContext(), 0));
    for (int i = 0; i < chord.NoteCount(); ++i) {
        Note& note = chord.BuildNotes()[i];
        const Note& tail = last.Notes()[i];
        // The ties between the pieces are gone, so whether the joined note is tied on depends on
        // the last piece.
        note.SetTied(tail.IsTied(), tail.IsTiedWithSlide());
        // The last of tied notes says when they were let go.
        const bool isLive =
            tail.HasLiveFlag(Note::UseLiveDuration) && tail.HasLiveFlag(Note::HasLiveDuration);
        if (isLive) note.SetLiveDuration(before + tail.LiveDuration());
        // A live duration left over from the first piece would leave out the rest of the note, so
        // the flag is cleared when the last piece has none.
        note.SetLiveFlag(Note::UseLiveDuration, isLive);
    }
}

// Notes that a barline had cut become one again, with the pieces that the beats had made of them,
// as far as one note value can say it.
void JoinHeldNotes(std::vector<PasteSelection>& entries) {
    const std::set<int32_t> partings = FindPartings(entries);
    // Absorbed entries stay in the list until the end, because last and pieces point into it and
    // erasing one would move those behind it.
    std::unordered_set<const Item*> joined;
    for (PasteSelection& first : entries) {
        if (!first.GetChord() || joined.contains(first.item.get())) continue;
        std::vector<const PasteSelection*> pieces;
        size_t count = 0;
        int length = first.GetChord()->GetDuration();
        int whole = 0;
        bool isCut = false;
        const PasteSelection* last = &first;
        // The chain is followed to its end, and count and whole keep the longest part of it that
        // one note value can say.
        while (const PasteSelection* const held = FindHeld(entries, *last)) {
            if (partings.contains(held->GetStart())) break;
            isCut = isCut || held->bar > last->bar;
            pieces.push_back(held);
            length += held->GetChord()->GetDuration();
            last = held;
            const NoteRest note(0, 1, length);
            // A half note with two eighths tied on, the first behind the barline, gives five
            // eighths, which no single value has, and then six, a dotted half: count goes from 0
            // to 2. A chain that crosses no barline is left as written, and so are lengths that
            // need two dots.
            if (!isCut || note.GetDuration() != length || note.Dots() > 1) continue;
            count = pieces.size();
            whole = length;
        }
        if (count == 0) continue;
        Absorb(static_cast<NoteRest&>(*first.item), *pieces[count - 1]->GetChord(), whole);
        for (size_t i = 0; i < count; ++i)
            joined.insert(pieces[i]->item.get());
    }
    std::erase_if(entries,
                  [&](const PasteSelection& entry) { return joined.contains(entry.item.get()); });
}

// Rests part the last notes from those behind them that they were tied to.
void EndTies(const Music& music, int endBar, std::vector<PasteSelection>& entries) {
    for (PasteSelection& entry : entries) {
        // Only chords that stop right at the start of endBar are looked at. A tie that finds no
        // note of its step there, in its own voices, is kept.
        if (!entry.GetChord() || entry.GetEnd() != music.GetBarStartPosition(endBar)) continue;
        auto& chord = static_cast<NoteRest&>(*entry.item);
        const NoteRest* const behind =
            music.GetStaveAt(entry.stave).GetBarAt(endBar)->FindNoteRestAt(0, chord.Voices());
        for (Note& note : chord.BuildNotes())
            if (behind && note.IsHeld() && behind->Notes().FindStep(note.Diat()) >= 0)
                note.SetTied(false);
    }
}

// The new bars have rests of their own, which follow the beats there and leave empty bars empty.
// Those of a further voice go along where it had nothing else.
void RemovePlainRests(std::vector<PasteSelection>& entries) {
    constexpr uint8_t first = 1;
    // The voices that have notes, by stave and bar. A further voice with nothing but rests in a
    // bar isn't in here, and keeps them.
    std::set<std::tuple<int, int, uint8_t>> sung;
    for (const PasteSelection& entry : entries)
        if (const auto* chord = As<NoteRest>(entry.item); chord && chord->HasNotes())
            sung.emplace(entry.stave, entry.bar, chord->Voices());
    std::erase_if(entries, [&](const PasteSelection& entry) {
        const auto* rest = As<NoteRest>(entry.item);
        if (!rest || entry.isInTuplet) return false;
        // A rest goes if it says nothing but silence. One that has an articulation, is hidden or
        // was moved up or down carries something that plain new rests would lack.
        return rest->IsRest() && !rest->IsGraceNote() &&
               (rest->Voices() == first ||
                sung.contains({entry.stave, entry.bar, rest->Voices()})) &&
               rest->Artic() == 0 && !rest->IsHiddenInScore() && rest->GetDy(PartSelection()) == 0;
    });
}

// The end is the time where the old music stopped, which now lies inside the last bar: 192 of
// music in bars of 72 stops 48 into the third.
void MoveLastBarline(Music& music, const BarPlace& end, const EditContext& edit) {
    SystemStave& system = music.GetSystemStave();
    Item* const barline =
        system.GetBarAt(end.bar)->FindItem(TypeCode::SpecialBarline, end.position, end.position);
    if (barline) ItemPlacer(music, edit).Move(*barline, system, end.bar, kBarEnd);
}

} // namespace

// Where the next time signature stands, or another song begins.
static int FindEndOfTime(const Music& music, int bar) {
    return std::min(music.GetSystemStave().GetNextTimeSignatureBar(bar), FindSong(music, bar).end);
}

bool HasNotesInTime(const Music& music, int fromBar) {
    const int end = FindEndOfTime(music, fromBar);
    for (int bar = fromBar; bar < end; ++bar)
        for (const auto& stave : music.Staves())
            if (stave->GetBarAt(bar)->FindNoteRestItem(0, kAllVoices)) return true;
    return false;
}

// After a signature was taken away there may be none to find, and the selection is left as it is.
static void SelectTime(const Music& music, int bar, const EditContext& edit) {
    SystemStave& system = music.GetSystemStave();
    Bar& place = *system.GetBarAt(bar);
    if (Item* const time = place.FindItem(TypeCode::TimeSignature, kBarStart, kBarStart))
        music.GetSelectionList().SelectItem(system, place, *time, 0, edit);
}

// Reads the meter of each bar, so it has to run after the new signature is in place.
static void BeamBars(const Music& music, int first, int end, const EditContext& edit) {
    for (const auto& stave : music.Staves())
        for (int bar = first; bar < end; ++bar)
            for (Item* const item : stave->GetBarAt(bar)->Items())
                if (item->IsMainRhythm())
                    BarEditor(*stave->GetBarAt(bar), music.GetMeter(bar), edit)
                        .UpdateBeams(static_cast<NoteRest&>(*item));
}

// Silent bars stay as long as the music beside them has them.
static void PutInTime(Music& music, int bar, std::shared_ptr<TimeSignature> time,
                      const EditContext& edit) {
    // The object for the next song is made before the signature changes and used after it, so it
    // can compare with what held before.
    Bar& place = *music.GetSystemStave().GetBarAt(bar);
    Respacer respacer(music, edit);
    const NextSong next(music, bar);
    if (time) {
        time->StorePosition(kBarStart);
        respacer.PlaceItem(*place.AddItemUndoable(std::move(time), edit));
    } else if (Item* const old = place.FindItem(TypeCode::TimeSignature, kBarStart, kBarStart)) {
        respacer.ReleaseItem(*old);
        place.RemoveItem(*old, edit);
    }
    next.KeepSigns(music, edit);
}

static void AddNewBars(Music& music, int index, const std::vector<int>& lengths,
                       const EditContext& edit) {
    // Runs of equal lengths are added in one call: 24, 72, 72, 48 become one bar at index, two at
    // index + 1 and one at index + 3.
    for (size_t i = 0, end = 0; i < lengths.size(); i = end) {
        while (end < lengths.size() && lengths[end] == lengths[i])
            ++end;
        music.AddBars(index + static_cast<int>(i), static_cast<int>(end - i), lengths[i], edit,
                      Music::Lines::Stay);
    }
}

bool ChangeTime(Music& music, int bar, std::shared_ptr<TimeSignature> time, const EditContext& edit,
                bool keepsFingering) {
    // Without a signature of its own the passage takes the length of the bar before, so there has
    // to be one.
    const int length = time ? time->GetBarLength() : music.GetMeter(bar - 1).BarLength();
    const int end = FindEndOfTime(music, bar);
    // From 3/4 to 6/8, for example, the barlines stay and the beams alone change. Shorter bars in
    // between stay short.
    if (GetUsualLength(music, bar, end) == length) {
        PutInTime(music, bar, std::move(time), edit);
        BeamBars(music, bar, end, edit);
        SelectTime(music, bar, edit);
        return true;
    }
    const NewBars bars = PlanBars(music, bar, end, length);
    // The last point at which the call can be refused, so nothing may be changed above it.
    if (!DoTupletsFit(music, bar, end, bars.barlines)) return false;

    // The range copied below begins at kBarStart of the system stave, so the signature must stand
    // there first to go along.
    PutInTime(music, bar, std::move(time), edit);
    const int32_t start = music.GetBarStartPosition(bar);
    const int32_t total = music.GetBarStartPosition(end) - start;
    const int count = static_cast<int>(bars.lengths.size());
    // A sign that repeats the bar before would mean other music once the barlines have moved.
    for (const auto& stave : music.Staves())
        for (int i = bar; i < end; ++i)
            WriteOutRepeat(*stave->GetBarAt(i), edit);
    // Kept as times, because the bar numbers won't hold once the bars are replaced.
    std::vector<int32_t> uncounted;
    for (int i = bar; i < end; ++i)
        if (IsUncounted(music, i)) uncounted.push_back(music.GetBarStartPosition(i));
    LengthenLinesOver(music, end, bars.added, edit);
    MusicSelectionList& selection = music.GetSelectionList();
    selection.SelectRange(SelectionRange(Music::kSystemStaveNumber, bar, kBarStart,
                                         music.GetNumStaves() - 1, end - 1, kBarEnd),
                          edit);
    CopiedMusic copied;
    CopySelection(music, PartSelection(), copied);
    selection.Clear(edit);
    // The bar before isn't deleted, so entries from it would be there twice. Bar numbers of
    // uncounted bars are dropped, since LeaveUncounted deals with those bars again below.
    std::erase_if(copied.entries, [&](const PasteSelection& entry) {
        return entry.bar < bar || (entry.item->TypeId() == TypeCode::BarNumber &&
                                   std::ranges::count(uncounted, entry.barStart) > 0);
    });
    // Joining comes before EndTies, which needs the final end and ties of each chord.
    HoldJumps(music, bars, copied.entries);
    JoinHeldNotes(copied.entries);
    RemovePlainRests(copied.entries);
    // This and EndTies look up times in the old bars, and so come before the new ones are added.
    if (bars.added > 0) LengthenLastEnding(music, end - 1, bars.added, copied);
    if (bars.added > 0 && end <= music.GetNumBars()) EndTies(music, end, copied.entries);

    // With bar 5, end 8 and count 4, the new bars are first 8 to 11, signs for the next bar go
    // from 7 to 11, and deleting 5 to 7 makes the new ones 5 to 8. The old bars stay until
    // TakeLayout has run.
    AddNewBars(music, end, bars.lengths, edit);
    MoveSignsForNextBar(music, end - 1, end + count - 1, edit);
    TakeLayout(music, {bar, end, count}, edit);
    music.DeleteBars(bar, end - bar, edit, Music::Lines::Stay);
    // The new bars now begin at the time where the old ones did, so the times of the entries hold
    // again.
    PassagePaster(music, copied, edit, keepsFingering).PutBack();
    FillSilentUpbeats(music, bar, count, edit);
    // A bar stays uncounted if a new one begins at just its old time; where the time falls inside
    // a bar, nothing is done.
    for (const int32_t time : uncounted)
        if (const BarPlace place = music.PositionToBar(time); place.position == 0)
            LeaveUncounted(music, place.bar, edit);
    if (bars.added > 0) MoveLastBarline(music, music.PositionToBar(start + total), edit);
    SelectTime(music, bar, edit); // views that follow the selection stay there
    return true;
}
