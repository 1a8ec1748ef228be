/*
 * Compares two patches by program first and then by both halves of the bank; whether they are
 * defined plays no part.
 */
#include "score/playback/midi_patch.h"

MIDIPatch::Likeness MIDIPatch::Compare(const MIDIPatch& other) const {
    if (program != other.program) return Likeness::Different;
    const auto given = [](uint8_t bank) { return bank == kNoBank ? 0 : bank; };
    const bool sameBank =
        given(bankHigh) == given(other.bankHigh) && given(bankLow) == given(other.bankLow);
    return sameBank ? Likeness::Same : Likeness::OtherBank;
}
