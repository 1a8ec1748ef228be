#include "score/playback/midi_patch.h"

MIDIPatch MIDIPatch::FromBankAndProgram(int bank, int program, bool programsCountFrom0) {
    const int first = program > 0 && !programsCountFrom0 ? 1 : 0;
    return {static_cast<uint8_t>(program - first), static_cast<uint8_t>(bank >> 8),
            static_cast<uint8_t>(bank), true};
}

MIDIPatch::Likeness MIDIPatch::Compare(const MIDIPatch& other) const {
    if (program != other.program) return Likeness::Different;
    const auto given = [](uint8_t bank) { return bank == kNoBank ? 0 : bank; };
    const bool sameBank =
        given(bankHigh) == given(other.bankHigh) && given(bankLow) == given(other.bankLow);
    return sameBank ? Likeness::Same : Likeness::OtherBank;
}
