/*
 * Walks a stave's state through its bars while remembering which accidentals hold, including those
 * of notes that visit from another stave. SetBar lists the visitors of the new bar, and
 * ReachPosition, ReachChord and TakeAccidentals merge them in by place as the walk moves on.
 * LeaveBar takes the rest, so positions within a bar must be reached in rising order. Accidentals
 * are kept by sounding step, and the key is turned to those steps before it is compared or
 * restored.
 */
#include "score/staves/stave_state.h"

#include "score/bars/bar.h"
#include "score/housestyle/stave_type.h"
#include "score/notes/note_rest.h"
#include "score/signatures/keys.h"
#include "score/staves/showing_stave.h"
#include "score/staves/stave.h"
#include "score/staves/stave_units.h"

#include <algorithm>
#include <ranges>

// The order matters: LeaveBar must run while the old bar is still set, because a held visitor is
// carried with that bar's end as its limit. The key can only be restored, and visitors looked up,
// once the new bar is in place.
bool StaveState::SetBar(const Bar* bar) {
    LeaveBar();
    const bool forwards = StaveContext::SetBar(bar);
    largestEnd_ = 0;
    ExpireCarried(bar->GetStartPosition());
    ResetAllToKey();
    FindVisitorsOfBar();
    return forwards;
}

void StaveState::Reset() {
    StaveContext::Reset();
    largestEnd_ = 0;
    accidentals_ = {};
    visitors_.clear();
}

bool StaveState::IsSmall() const {
    // The system stave is not a Stave, so it has to be ruled out before the cast.
    if (!stave_ || stave_->IsSystemStave()) return false;
    return static_cast<const Stave*>(stave_)->Small().Get(GetPart());
}

int16_t StaveState::ExtendTo(int16_t end) {
    largestEnd_ = std::max(largestEnd_, end);
    return largestEnd_;
}

bool StaveState::IsOnTablature() const {
    return GetStaveType() && GetStaveType()->IsTab();
}

int StaveState::GetStaveLines() const {
    return GetStaveType() ? GetStaveType()->StaveLines : 0;
}

int StaveState::GetStaveLineSeparation() const {
    return GetStaveType() ? GetStaveType()->StaveLineSeparation : 0;
}

int StaveState::GetNoteHeight(const Note& note) const {
    if (!IsOnTablature()) return GetNoteStavePosition(note) * kHalfSpace;
    const int separation = GetStaveLineSeparation();
    const int height = note.StringNum() * separation - (GetStaveLines() - 1) * separation / 2;
    return GetStaveType()->NotesOnSpaces ? height + separation / 2 : height;
}

// Notes are stored with their sounding steps: the word is turned to them from the written key.
uint32_t StaveState::KeyWord() const {
    return KeyAccidentalWord(GetDisplaySharps(), GetDiatonicShift());
}

int StaveState::KeyAccidental(int step) const {
    return AccidentalOfKeyWord(KeyWord(), step);
}

int StaveState::GetAccidentalInForce(int step) const {
    return accidentals_.Get(step);
}

int StaveState::SetInForce(int step, int accidental) {
    return accidentals_.Set(step, accidental);
}

void StaveState::ResetAllToKey() {
    // Bar 0 is passed over, and so is a state without a bar, whose index also reads as 0.
    if (GetBarIndex() != 0) accidentals_.ResetToKey(KeyWord());
}

void StaveState::ExpireCarried(int32_t position) {
    if (accidentals_.HasCarried()) accidentals_.ExpireCarried(position, KeyWord());
}

void StaveState::ReachPosition(int16_t position) {
    DropEndedTuplets(position);
    TakeVisitorsBefore(GetPlace(position, true));
    // The position can lie outside the bar, as kPastBarEnd may; clamping keeps the carried
    // accidentals from being judged by a point beyond the barline.
    if (const Bar* const bar = GetBar())
        ExpireCarried(bar->GetStartPosition() + std::clamp<int>(position, 0, bar->GetLength()));
}

void StaveState::Carry(int step, int32_t position, int32_t limit) {
    accidentals_.Carry(step, position, limit);
}

void StaveState::FindVisitorsOfBar() {
    visitors_.clear();
    const std::vector<const NoteRest*> chords = FindVisitors(*GetBar(), GetPart(), staves_);
    // Filled back to front, so that the next visitor is at the end of the vector and can be popped
    // cheaply. The end of a held note is measured in its home bar.
    for (const NoteRest* const chord : std::views::reverse(chords)) {
        if (chord->IsHiddenIn(GetPart())) continue;
        const Bar& home = *chord->GetBar();
        const int32_t end = home.GetStartPosition() + home.GetNoteRestEnd(*chord);
        for (const Note& note : chord->Notes())
            visitors_.push_back({GetPlace(chord->Position(), chord->IsGraceNote()),
                                 static_cast<int16_t>(note.Diat()),
                                 static_cast<int16_t>(note.Chrom2()), end, note.IsHeld()});
    }
}

void StaveState::TakeVisitorsBefore(int place) {
    for (; !visitors_.empty() && visitors_.back().place < place; visitors_.pop_back())
        TakeNote(visitors_.back());
}

// A place is twice the position, plus one for an ordinary chord. For a chord at 256 this is 513,
// so visiting grace notes at 256 (512) are taken but a visiting chord there (513) is not.
void StaveState::ReachChord(const NoteRest& chord) {
    TakeVisitorsBefore(GetPlace(chord.Position(), chord.IsGraceNote()));
}

void StaveState::TakeNote(const Visitor& note) {
    if (IsOnTablature()) return;
    // The accidental is what the pitch adds to the natural one: 2 quarter tones for a sharp, -2
    // for a flat.
    SetInForce(note.step, note.pitch - NaturalPitchOf(note.step));
    if (note.isHeld && GetBar())
        Carry(note.step, note.heldTo, GetBarStartPosition() + GetBar()->GetLength());
}

void StaveState::TakeAccidentals(const NoteRest& noteRest) {
    if (IsOnTablature() || noteRest.IsHiddenIn(GetPart()) || FindHost(noteRest, GetPart(), staves_))
        return;
    ReachChord(noteRest);
    for (const Note& note : noteRest.Notes()) {
        const int32_t end = note.IsHeld() && GetBar()
                                ? GetBarStartPosition() + GetBar()->GetNoteRestEnd(noteRest)
                                : 0;
        TakeNote({0, static_cast<int16_t>(note.Diat()), static_cast<int16_t>(note.Chrom2()), end,
                  note.IsHeld()});
    }
}

// The shift leads from the stored step to the written one, and the chromatic interval leads its
// natural pitch back to sound. With a shift of -1 and an interval of -4 quarter tones, a written C
// gives the B flat a step below.
int StaveState::NaturalPitchOf(int step) const {
    return NaturalPitch(step - GetDiatonicShift()) + GetChromaticTransposition();
}
