/*
 * Finds where ties lead and keeps them right when the music changes. A tie is a mark on the note
 * it starts from, so its other end is worked out each time from positions, voices and pitches. The
 * functions for held chords and pieces walk from chord to chord in the chord's own voices; those
 * for single notes look at what touches the chord in all voices, and prefer its own. TiesInto
 * remembers pitches before an edit and compares them after it, and TiesAround collects such
 * records for both sides of a chord.
 */
#include "score/notes/held_chord.h"

#include "score/bars/bar.h"
#include "score/bars/songs.h"
#include "score/lines/sounding_octave.h"
#include "score/notes/note_rest.h"
#include "score/notes/tuplet_list.h"
#include "score/signatures/special_barline.h"
#include "score/staves/stave_base.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

static bool HasPitch(const NoteRest& chord, int pitch) {
    return std::ranges::any_of(chord.Notes(),
                               [&](const Note& note) { return note.Chrom2() == pitch; });
}

// Nothing is held from one song into the next.
static bool MayHoldInto(const StaveBase& stave, int bar) {
    // Bar 1 has no bar before it that could hold anything.
    return bar > 1 && !BeginsSong(stave.GetMusic(), bar);
}

// Whether no bar lies between them in which the voice is silent.
static bool IsNext(const NoteRest& before, const NoteRest& after) {
    const Bar& bar = *before.GetBar();
    if (after.GetBar() != &bar && !MayHoldInto(bar.GetStave(), after.GetBar()->GetIndex()))
        return false;
    // Both sides count from the same origin, so they compare across barlines. When a bar starts at
    // 2048 and the chord ends at 768 within it, the next one has to start at 2816, give or take
    // the rounding of tuplets.
    const int end = bar.GetStartPosition() + bar.GetNoteRestEnd(before);
    return std::abs(after.GetStart() - end) <= kTupletRounding;
}

static NoteRest* FindPreviousNoteRest(const NoteRest& noteRest) {
    int bar = noteRest.GetBar()->GetIndex();
    NoteRest* const before =
        noteRest.GetBar()->GetStave().FindPrevNoteRest(&noteRest, noteRest.Voices(), true, bar);
    // The search can pass over a gap in the voice, so its result counts only when it touches this
    // chord.
    return before && IsNext(*before, noteRest) ? before : nullptr;
}

static NoteRest* FindNextNoteRest(const NoteRest& noteRest) {
    int bar = noteRest.GetBar()->GetIndex();
    NoteRest* const next =
        noteRest.GetBar()->GetStave().FindNextNoteRest(&noteRest, noteRest.Voices(), true, bar);
    return next && IsNext(noteRest, *next) ? next : nullptr;
}

bool IsHeldChord(const NoteRest& chord) {
    if (!chord.HasNotes() || !chord.GetBar()) return false;
    const NoteRest* const before = FindPreviousNoteRest(chord);
    return before && IsHeldFrom(*before, chord);
}

// Compares sounding pitches, not spelling. The chord before may have more notes: C, E and G, all
// held, lead into C and E alone, but C and E don't lead into C, E and G. Without the test for
// notes a rest would pass, since all_of() is true for an empty list.
bool IsHeldFrom(const NoteRest& before, const NoteRest& chord) {
    const auto isHeld = [&](const Note& note) {
        return std::ranges::any_of(before.Notes(), [&](const Note& other) {
            return other.IsHeld() && other.Chrom2() == note.Chrom2();
        });
    };
    return chord.HasNotes() && std::ranges::all_of(chord.Notes(), isHeld);
}

// The chord must be in a bar. Each chord is compared with the one directly before it, not with the
// first, so notes may drop out on the way but not come back: after C-E-G, a held C-E and then a
// held C are both found.
std::vector<NoteRest*> FindHeldChords(const NoteRest& chord) {
    std::vector<NoteRest*> held;
    const NoteRest* last = &chord;
    for (NoteRest* next = FindNextNoteRest(chord); next && IsHeldFrom(*last, *next);
         next = FindNextNoteRest(*next)) {
        held.push_back(next);
        last = next;
    }
    return held;
}

// The result always contains the chord itself, also for rests, grace notes and chords outside a
// bar. Unlike in FindHeldChords(), the number of notes must stay the same: a C-E that is held from
// C-E-G is no piece of it.
std::vector<NoteRest*> FindPieces(NoteRest& chord) {
    std::vector<NoteRest*> pieces{&chord};
    if (!chord.HasNotes() || chord.IsGraceNote() || !chord.GetBar()) return pieces;
    const auto isWhole = [](const NoteRest& before, const NoteRest& after) {
        return before.NoteCount() == after.NoteCount() && IsHeldFrom(before, after);
    };
    // Each piece goes to the front, so pieces[0] is the earliest so far and the next candidate is
    // compared with that one.
    for (NoteRest* before = FindPreviousNoteRest(chord); before && isWhole(*before, *pieces[0]);
         before = FindPreviousNoteRest(*before))
        pieces.insert(pieces.begin(), before);
    for (NoteRest* next = FindNextNoteRest(chord); next && isWhole(*pieces.back(), *next);
         next = FindNextNoteRest(*next))
        pieces.push_back(next);
    return pieces;
}

// Null before the first bar, and for a bar that isn't in its stave yet.
static Bar* GetBarBefore(const Bar& bar) {
    const StaveBase& stave = bar.GetStave();
    const int index = bar.GetIndex();
    // The index alone proves nothing, as another bar may stand at that place in the stave. Hence
    // the comparison of addresses.
    const bool isInStave = index < stave.GetNumBarEntries() && stave.GetBarAt(index) == &bar;
    return isInStave && MayHoldInto(stave, index) ? stave.GetBarAt(index - 1) : nullptr;
}

// The chords and rests of all voices that begin where a chord ends, or end where it begins. Only
// those that may count: few do, and where they end is not known at once.
template <typename MayCount>
static std::vector<NoteRest*> FindAdjacent(const NoteRest& chord, bool behind, MayCount mayCount) {
    // First the place to look at is settled. At a barline it moves over: where the chord ends at
    // 1024 in a bar of that length, the search goes to position 0 of the next bar, and backwards
    // from 0 to the full length of the one before. Without such a bar nothing is found.
    const Bar* bar = chord.GetBar();
    int position = behind ? bar->GetNoteRestEnd(chord) : chord.Position();
    if (behind && position >= bar->GetLength()) {
        const int next = bar->GetIndex() + 1;
        bar = MayHoldInto(bar->GetStave(), next) ? bar->GetStave().GetBarAt(next) : nullptr;
        position = 0;
    } else if (!behind && position <= 0) {
        bar = GetBarBefore(*bar);
        position = bar ? bar->GetLength() : 0;
    }
    std::vector<NoteRest*> found;
    if (!bar) return found;
    for (Item* const item : bar->Items()) {
        if (!item->IsMainRhythm()) continue;
        // Damaged notes can be so short that they end where they begin.
        const int way = item->Position() - chord.Position();
        // The chord itself has a distance of 0 and drops out here, too. Positions in different
        // bars don't compare, so the test is limited to its own bar.
        if (bar == chord.GetBar() && (behind ? way <= 0 : way >= 0)) continue;
        auto& other = static_cast<NoteRest&>(*item);
        if (!mayCount(other)) continue;
        const int edge = behind ? other.Position() : bar->GetNoteRestEnd(other);
        if (std::abs(edge - position) <= kTupletRounding) found.push_back(&other);
    }
    return found;
}

static std::vector<NoteRest*> FindAdjacent(const NoteRest& chord, bool behind) {
    return FindAdjacent(chord, behind, [](const NoteRest&) { return true; });
}

// Those that ties can lead to from a chord, or come from: of its own voice, or of others where that
// has nothing.
static std::vector<NoteRest*> FindNeighbours(const NoteRest& chord, bool behind) {
    std::vector<NoteRest*> found = FindAdjacent(chord, behind);
    // A rest in the own voice counts as well: it alone is returned then, and the other voices are
    // not asked.
    const auto own = std::ranges::find_if(
        found, [&](const NoteRest* other) { return other->SharesVoice(chord.Voices()); });
    return own == found.end() ? found : std::vector<NoteRest*>{*own};
}

// The note of another chord that has its pitch; -1 without any. Under an octave line it is written
// in another octave.
static int FindSameNote(const NoteRest& chord, const Note& note, const NoteRest& other) {
    // Distances are in quarter tones, so notes an octave apart differ by a multiple of 24 and are
    // candidates at first.
    const auto distanceTo = [&](int i) { return other.Notes()[i].Chrom2() - note.Chrom2(); };
    std::vector<int> found;
    for (int i = 0; i < other.NoteCount(); ++i)
        if (distanceTo(i) % kQuarterTonesInOctave == 0) found.push_back(i);
    if (found.empty()) return -1;
    if (found.size() == 1 && distanceTo(found[0]) == 0) return found[0];
    // The lines decide among the candidates. If the difference is 24 because only the first chord
    // is under a line, the other note must be written 24 higher to sound the same.
    const int octaves = GetOctavesOver(chord) - GetOctavesOver(other);
    const auto same = std::ranges::find(found, octaves, distanceTo);
    return same == found.end() ? -1 : *same;
}

// Doesn't ask whether the note is tied: that is up to the caller. A match in the chord's own voice
// wins at once; one in another voice is only kept in case none follows, and the first of those
// stays.
TieEnd FindEndOfTie(const NoteRest& chord, int note) {
    TieEnd inOtherVoice;
    if (!chord.GetBar()) return inOtherVoice;
    for (const NoteRest* const next : FindAdjacent(chord, true)) {
        const int same = FindSameNote(chord, chord.Notes()[note], *next);
        if (same < 0) continue;
        if (next->SharesVoice(chord.Voices())) return {next, same};
        if (!inOtherVoice.chord) inOtherVoice = {next, same};
    }
    return inOtherVoice;
}

const NoteRest* FindStartOfTie(const NoteRest& chord, const Note& note, const PartSelection& part) {
    if (!chord.GetBar() || chord.IsGraceNote()) return nullptr;
    // The spelling has to match, too: a C sharp that is held into a D flat draws no tie here.
    const auto isHeldHere = [&](const Note& tied) {
        return tied.IsHeld() && tied.Diat() == note.Diat() && tied.Chrom2() == note.Chrom2();
    };
    const auto holds = [&](const NoteRest& before) {
        return std::ranges::any_of(before.Notes(), isHeldHere);
    };
    for (const NoteRest* const before : FindAdjacent(chord, false, holds)) {
        const Bar& bar = *before->GetBar();
        // Within the same bar no repeat can come between the two chords, so only a chord from the
        // bar before is asked for one.
        if (before->IsHiddenIn(part) || (&bar != chord.GetBar() && FindEndRepeat(bar))) continue;
        // The way is checked from the other end as well. When two voices strike the same C and
        // only the first held it before, that tie ends in the first voice, and the C of the second
        // has no start.
        for (int i = 0; i < before->NoteCount(); ++i)
            if (isHeldHere(before->Notes()[i]) && FindEndOfTie(*before, i).chord == &chord)
                return before;
    }
    return nullptr;
}

void ChangeHeldNotes(const NoteRest& chord, const Note& before, const Note& after,
                     const EditContext& edit, const IsNoteKept& isKept) {
    // A new string alone is not passed on to the tied notes.
    if (after.Chrom2() == before.Chrom2() && after.Diat() == before.Diat()) return;
    // Answers whether the note there is held on, too; nothing where the chord has none like it.
    const auto change = [&](NoteRest& other, bool onlyHeld) -> std::optional<bool> {
        const NoteList& notes = other.Notes();
        const auto found = std::ranges::find_if(notes, [&](const Note& note) {
            return note.Diat() == before.Diat() && note.Chrom2() == before.Chrom2();
        });
        // On the way back only a note that is tied on leads here. On the way forward the last one
        // has no tie of its own, and still belongs to the rest.
        if (found == notes.end() || (onlyHeld && !found->IsHeld())) return std::nullopt;
        const int index = static_cast<int>(found - notes.begin());
        // False and not nothing: the walk ends at a kept note instead of trying another neighbour.
        if (isKept && isKept(other, index)) return false;
        // Working on a copy keeps the tie and the other marks of the note that is found.
        Note note = *found;
        note.SetPitch(after.Diat(), after.Chrom2());
        note.SetStringNum(after.StringNum());
        other.ReplaceNote(index, note, other.GetBar()->Context(edit));
        return note.IsHeld();
    };
    // Walks one way from the chord, whose own note is neither read nor changed here, so the caller
    // has to change it. Backwards the first step is always tried; forwards only if the note was
    // held. With three tied notes C and the middle one becoming D, the walk forward changes the
    // third and stops, as that isn't held on, and the walk back changes the first and looks for
    // one before it.
    const auto follow = [&](bool behind) {
        const NoteRest* last = &chord;
        for (bool goesOn = !behind || before.IsHeld(); goesOn;) {
            goesOn = false;
            for (NoteRest* const other : FindNeighbours(*last, behind)) {
                const std::optional<bool> isHeld = change(*other, !behind);
                if (!isHeld) continue;
                last = other;
                goesOn = *isHeld;
                break;
            }
        }
    };
    follow(true);
    follow(false);
}

// The first piece says it.
static void DropReminder(Note& note) {
    // A hidden accidental stays hidden.
    if (note.GetAccidentalStyle() != AccidentalStyle::Hidden)
        note.SetAccidentalStyle(AccidentalStyle::Automatic);
}

void AddToPieces(const std::vector<NoteRest*>& pieces, const Note& note, const EditContext& edit) {
    for (NoteRest* const piece : pieces) {
        const bool isThere = std::ranges::any_of(piece->Notes(), [&](const Note& other) {
            return other.Diat() == note.Diat() && other.Chrom2() == note.Chrom2();
        });
        if (isThere) continue;
        Note added = note;
        // Of three pieces, the first and second get a tie, and the third stays as the note came;
        // the second and third drop the reminder. A single piece is both first and last and gets
        // the note unchanged. Pieces that have the note already keep the tie they have.
        if (piece != pieces.back()) added.SetTied(true);
        if (piece != pieces.front()) DropReminder(added);
        piece->AddNote(added, piece->GetBar()->Context(edit));
    }
}

void KeepMarksOfPiece(NoteRest& piece, bool isFirst, bool isLast) {
    constexpr int pauses = NoteRest::kPlayedArticulations;
    // The first piece keeps all but the pauses, the last one only these, and one in the middle
    // nothing. When a piece is both, the two masks together make up all bits.
    const int marks = (isFirst ? ~pauses : 0) | (isLast ? pauses : 0);
    piece.SetArtic(static_cast<uint16_t>(piece.Artic() & marks), BarEditContext(EditContext(), 0));
    if (isFirst || piece.IsRest()) return;
    for (Note& note : piece.BuildNotes())
        DropReminder(note);
}

// At a position above 0 the chord before is sought in the same bar, otherwise in the bar before.
// This reads position_, which therefore has to be declared ahead of barBefore_. Where there is no
// chord, no bar before or no tie into it, pitches_ stays empty, and the other methods do nothing.
TiesInto::TiesInto(Bar& bar, int position, uint8_t voice)
    : position_(static_cast<int16_t>(std::max(position, 0))), voice_(voice),
      barBefore_(position_ > 0 ? &bar : GetBarBefore(bar)) {
    const NoteRest* const chord = bar.FindNoteRestAt(position_, voice);
    if (!chord || chord->IsGraceNote() || !barBefore_) return;
    before_ = FindBefore();
    if (!before_) return;
    for (const Note& note : before_->Notes()) {
        if (!note.IsHeld()) continue;
        if (HasPitch(*chord, note.Chrom2()))
            pitches_.push_back(note.Chrom2());
        else
            hasOthers_ = true;
    }
}

NoteRest* TiesInto::FindBefore() const {
    // For a chord at the start of a bar, the search begins behind the end of the bar before.
    return barBefore_->FindNoteRest(position_ > 0 ? position_ : kPastBarEnd, voice_);
}

const NoteRest* TiesInto::FindChord() const {
    // The chord is looked up again, as the edit may have replaced it or its whole bar. The way to
    // it leads over the bar before, which is still there when the other one is gone.
    const Bar* const bar =
        position_ > 0 ? barBefore_ : barBefore_->GetStave().GetBarAt(barBefore_->GetIndex() + 1);
    return bar ? bar->FindNoteRestAt(position_, voice_) : nullptr;
}

// The chord before must still exist, since before_ is used as it was found.
void TiesInto::EndLoose(const EditContext& edit) const {
    if (pitches_.empty()) return;
    const NoteRest* const chord = FindChord();
    for (int i = 0; i < before_->NoteCount(); ++i) {
        const Note& note = before_->Notes()[i];
        const int pitch = note.Chrom2();
        const bool isGone = !chord || chord->IsGraceNote() || !HasPitch(*chord, pitch);
        // If C and G were held but only C led into the chord, G rings on and is left alone, while
        // C ends when the chord becomes D. If all ties led there, every held note counts, whatever
        // its pitch is now.
        const bool wasHeld = !hasOthers_ || std::ranges::find(pitches_, pitch) != pitches_.end();
        if (note.IsHeld() && isGone && wasHeld)
            before_->SetTie(i, false, false, barBefore_->Context(edit));
    }
}

void TiesInto::TieAgain(const EditContext& edit) const {
    // Pitches are only there with a bar before, so this test has to come ahead of FindChord().
    const NoteRest* const chord = pitches_.empty() ? nullptr : FindChord();
    if (!chord || chord->IsGraceNote() || FindBefore() != before_) return;
    for (int i = 0; i < before_->NoteCount(); ++i) {
        const int pitch = before_->Notes()[i].Chrom2();
        const bool wasHeld = std::ranges::find(pitches_, pitch) != pitches_.end();
        if (wasHeld && HasPitch(*chord, pitch))
            before_->SetTie(i, true, false, barBefore_->Context(edit));
    }
}

// Call this before the pitches change. The ties out of a chord are those into the next one, so
// they become a second record, at the place of that chord.
void TiesAround::Add(const NoteRest& chord) {
    if (!chord.HasNotes() || chord.IsGraceNote() || !chord.GetBar()) return;
    ties_.emplace_back(*chord.GetBar(), chord.Position(), chord.Voices());
    const bool isTied = std::ranges::any_of(chord.Notes(), &Note::IsHeld);
    const NoteRest* const next = isTied ? FindNextNoteRest(chord) : nullptr;
    if (next) ties_.emplace_back(*next->GetBar(), next->Position(), next->Voices());
}

void TiesAround::EndLoose(const EditContext& edit) const {
    for (const TiesInto& each : ties_)
        each.EndLoose(edit);
}
