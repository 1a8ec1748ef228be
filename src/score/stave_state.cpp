/*
 * Tracks what holds at the current place of a walk along one stave: the accidentals in force, the
 * bar it came from, the item passed last and the furthest end reached. SetBar opens a bar by
 * letting carried accidentals expire and resetting to the key, ReachPosition moves on within it,
 * and TakeAccidentals records what a chord sets, so chords have to be taken in the order in which
 * they are passed. Where tracksAccidentals_ is off, the accidental methods change nothing and
 * answer 0.
 */
#include "score/stave_state.h"

#include "score/bar.h"
#include "score/housestyle/stave_type.h"
#include "score/note_rest.h"
#include "score/signatures/keys.h"
#include "score/stave.h"
#include "score/stave_units.h"

#include <algorithm>
#include <cstdlib>

namespace {

// The two voices of a pair: 0 and 1, 2 and 3.
bool ShareStemPair(int voiceIndex, int otherIndex) {
    // In C++ -1 / 2 is 0, so without the two checks a negative index would pair with voice 0.
    return voiceIndex >= 0 && otherIndex >= 0 && voiceIndex / 2 == otherIndex / 2;
}

const NoteRest* AsChordAt(const Item* item, int16_t position) {
    if (!item || item->TypeId() != TypeCode::NoteRest || item->Position() != position)
        return nullptr;
    const auto* noteRest = static_cast<const NoteRest*>(item);
    return noteRest->IsGraceNote() ? nullptr : noteRest;
}

} // namespace

bool StaveState::SetBar(const Bar* bar) {
    // Done ahead of the base call, while GetBar() still gives the bar being left. Setting the same
    // bar again keeps the earlier previousBar_.
    if (bar != GetBar()) previousBar_ = GetBar();
    const bool forwards = StaveContext::SetBar(bar);
    largestEnd_ = 0;
    ExpireCarried(bar->GetStartPosition());
    ResetAllToKey();
    return forwards;
}

void StaveState::Reset() {
    StaveContext::Reset();
    previousBar_ = nullptr;
    rhythmItem_ = nullptr;
    largestEnd_ = 0;
    accidentals_ = {};
}

bool StaveState::IsSmall() const {
    // Also makes the cast below valid, since the system stave is no Stave.
    if (!stave_ || stave_->IsSystemStave()) return false;
    return static_cast<const Stave*>(stave_)->Small().Get(GetPart());
}

// The end only grows until SetBar or Reset puts it back to 0: once 480 is reached, ExtendTo(240)
// still returns 480.
int16_t StaveState::ExtendTo(int16_t end) {
    largestEnd_ = std::max(largestEnd_, end);
    return largestEnd_;
}

bool StaveState::HasStaveTypeKind2() const {
    return GetStaveType() && GetStaveType()->IsTab();
}

int StaveState::GetStaveLines() const {
    return GetStaveType() ? GetStaveType()->StaveLines : 0;
}

int StaveState::GetStaveLineSeparation() const {
    return GetStaveType() ? GetStaveType()->StaveLineSeparation : 0;
}

// Steps count from the middle of the stave. With lines two steps apart, five lines have them on
// even steps, 0, 2 and 4 either way, and four lines on odd ones, 1 and 3. Without leger lines,
// step 6 of a five-line stave is refused by the distance check although it is even.
bool StaveState::IsStepOnLine(int step) const {
    const StaveType* const type = GetStaveType();
    if (!type) return false;
    const int lines = type->StaveLines;
    const int separation = type->StaveLineSeparation;
    // Leger lines go on like the lines of the stave.
    if (!type->LegerLines && std::abs(step) * kHalfSpace > lines / 2 * separation) return false;
    const int stepsBetweenLines = separation / kHalfSpace;
    // A separation below a half space would make the remainder divide by zero.
    if (stepsBetweenLines == 0) return true;
    return (step % stepsBetweenLines == 0) == (lines % 2 != 0);
}

int StaveState::GetNoteHeight(const Note& note) const {
    if (!HasStaveTypeKind2()) return GetNoteStavePosition(note) * kHalfSpace;
    const int separation = GetStaveLineSeparation();
    // Centres the strings on the middle of the stave: with six lines and a separation of 10,
    // string 0 lies at -25 and string 5 at 25. NotesOnSpaces moves each by 5 more.
    const int height = note.StringNum() * separation - (GetStaveLines() - 1) * separation / 2;
    return GetStaveType()->NotesOnSpaces ? height + separation / 2 : height;
}

// Notes are stored with their sounding steps: the word is turned to them from the written key.
uint32_t StaveState::KeyWord() const {
    return KeyAccidentalWord(GetDisplaySharps(), GetDiatonicShift());
}

int StaveState::KeyAccidental(int step) const {
    return tracksAccidentals_ ? AccidentalOfKeyWord(KeyWord(), step) : 0;
}

int StaveState::GetAccidentalInForce(int step) const {
    return tracksAccidentals_ ? accidentals_.Get(step) : 0;
}

int StaveState::SetInForce(int step, int accidental) {
    return tracksAccidentals_ ? accidentals_.Set(step, accidental) : 0;
}

void StaveState::ResetAllToKey() {
    // Entry 0 leaves the accidentals as they are; resets begin with the first real bar.
    if (tracksAccidentals_ && GetBarIndex() != 0) accidentals_.ResetToKey(KeyWord());
}

void StaveState::ExpireCarried(int32_t position) {
    if (tracksAccidentals_ && accidentals_.HasCarried())
        accidentals_.ExpireCarried(position, KeyWord());
}

void StaveState::ReachPosition(int16_t position) {
    DropEndedTuplets(position);
    // Positions outside the bar count as its nearest edge, so nothing expires by a place beyond
    // this bar.
    if (const Bar* const bar = GetBar())
        ExpireCarried(bar->GetStartPosition() + std::clamp<int>(position, 0, bar->GetLength()));
}

void StaveState::Carry(int step, int32_t position, int32_t limit) {
    if (tracksAccidentals_) accidentals_.Carry(step, position, limit);
}

void StaveState::TakeAccidentals(const NoteRest& noteRest) {
    if (!tracksAccidentals_ || HasStaveTypeKind2()) return;
    for (const Note& note : noteRest.Notes()) {
        // The accidental is the distance from the natural pitch: where that is 60, a Chrom2() of
        // 61 puts 1 in force and 59 puts -1.
        SetInForce(note.Diat(), note.Chrom2() - NaturalPitchOf(note.Diat()));
        if (!note.IsTied() || !GetBar()) continue;
        const int32_t barStart = GetBarStartPosition();
        // Both places are counted from the start of the score, as in ExpireCarried. A chord ending
        // at 1024 in a bar that starts at 4096 gives 5120.
        Carry(note.Diat(), barStart + GetBar()->GetNoteRestEnd(noteRest),
              barStart + GetBar()->GetLength());
    }
}

int StaveState::NaturalPitchOf(int step) const {
    return NaturalPitch(step - GetDiatonicShift()) + GetChromaticTransposition();
}

const NoteRest* StaveState::FindAdjacentVoiceChord(const NoteRest& noteRest) const {
    if (noteRest.IsGraceNote()) return nullptr;
    const int16_t position = noteRest.Position();
    const NoteRest* const last = AsChordAt(rhythmItem_, position);
    // Voice masks 2 and 4 also differ by a factor of two, but their voices belong to different
    // pairs, so ShareStemPair has to agree too.
    if (last && noteRest.Voices() == last->Voices() * 2 &&
        ShareStemPair(noteRest.GetSingleVoiceIndex(), last->GetSingleVoiceIndex()))
        return last;
    if (!GetBar()) return nullptr;

    const ItemList& items = GetBar()->Items();
    const int index = items.IndexOf(&noteRest);
    // The first item has none before it, and Count() stands for a chord that isn't in this bar's
    // list.
    if (index == 0 || index == items.Count()) return nullptr;
    const NoteRest* const before = AsChordAt(items.At(index - 1), position);
    return before && before->Voices() == noteRest.Voices() * 2 ? before : nullptr;
}

bool StaveState::IsTiedInto(const NoteRest& noteRest, int step) const {
    const Bar* bar = GetBar();
    int16_t position = noteRest.Position();
    // A chord at the start of a bar can only be tied from the bar before. After a jump, say from
    // bar 5 to bar 8, previousBar_ isn't that bar and the answer is false.
    if (position <= 0) {
        if (!bar || !previousBar_ || previousBar_->GetIndex() + 1 != bar->GetIndex()) return false;
        bar = previousBar_;
        position = kBarEnd;
    }
    const NoteRest* const before = bar ? bar->FindNoteRest(position, noteRest.Voices()) : nullptr;
    if (!before) return false;
    return std::any_of(before->Notes().begin(), before->Notes().end(), [&](const Note& note) {
        return note.Diat() == step && note.IsTied() && !note.IsTiedWithSlide();
    });
}
