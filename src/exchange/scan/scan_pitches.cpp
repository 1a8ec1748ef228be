/*
 * Turns note bytes into notes, either as string and fret or as a height on the stave that clef,
 * key and accidentals make into a pitch. StartBar has to come before the notes of a bar and
 * PassClef at each new clef, since Read relies on the state that they leave.
 */
#include "exchange/scan/scan_pitches.h"

#include "score/housestyle/stave_type.h"
#include "score/items/item.h"
#include "score/notes/note.h"
#include "score/staves/stave.h"

namespace {

constexpr int kMiddleLine = 16;
constexpr int kMiddleC = 35;

// In quarter tones, by the code that a note has; 0 is that of notes without an accidental.
constexpr int kAccidentals[] = {0, 0, 2, -2, 4, -4, 2, -2};

Note ReadFret(const StaveType::Tuning& strings, int noteByte) {
    const int string = noteByte >> 5;
    // Strings beyond the last count as the last. The tuning must not be empty, which Read checks.
    const int known = std::min(string, static_cast<int>(strings.size()) - 1);
    Note note = Note::FromPitch(strings[static_cast<size_t>(known)] + 2 * (noteByte & 0x1F));
    note.SetStringNum(known);
    return note;
}

} // namespace

ScanPitches::ScanPitches(const Stave& stave) : stave_(stave), state_(PartSelection(), &stave) {}

void ScanPitches::StartBar(int bar) {
    state_ = stave_.GetPartStateAtBar(PartSelection(), bar, 0);
    accidentals_.clear();
}

void ScanPitches::PassClef(const Item& clef) {
    clef.ApplyToState(state_, state_.GetBarIndex());
}

Note ScanPitches::Read(int noteByte) {
    const StaveType* const type = state_.GetStaveType();
    if (type && type->GetTuning() && !type->GetTuning()->empty())
        return ReadFret(*type->GetTuning(), noteByte);
    const int height = (noteByte & 0x1F) - kMiddleLine;
    const int heightOfC = state_.GetNoteStavePosition(Note(kMiddleC, NaturalPitch(kMiddleC)));
    // Where middle C stands 6 steps below the middle line, a byte of 16 has height 0 and gives 35
    // + 0 + 6 = 41.
    const int step = FoldStep(kMiddleC + height - heightOfC);
    const int code = noteByte >> 5;
    // A natural is stored as 0, and so overrides the key until StartBar clears it.
    if (code != 0) accidentals_[step] = kAccidentals[code];
    const auto written = accidentals_.find(step);
    const int accidental =
        written == accidentals_.end() ? state_.KeyAccidental(step) : written->second;
    Note note(step, state_.NaturalPitchOf(step) + accidental);
    if (code != 0) note.SetAccidentalStyle(AccidentalStyle::Shown);
    return note;
}
