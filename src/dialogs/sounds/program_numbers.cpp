/*
 * Turns program numbers from 0 to 127 into the numbers a user reads and back, and writes half a
 * bank number as text.
 */
#include "dialogs/sounds/program_numbers.h"

#include "core/resources/res_id.h"
#include "score/playback/midi_patch.h"
#include "texts/sound_sets.h"

#include <algorithm>

namespace {

constexpr int kLastProgram = 127;
constexpr int kNothing = 0xffff;

} // namespace

int ToShownProgram(int program, bool countsFrom0) {
    return countsFrom0 ? program : program + 1;
}

// Counting from 1, 128 gives 127, while 0 would give -1 and is held at 0.
int FromShownProgram(int number, bool countsFrom0) {
    return std::clamp(countsFrom0 ? number : number - 1, 0, kLastProgram);
}

String BankNumberText(int bank) {
    return bank == MIDIPatch::kNoBank || bank == kNothing ? String(ResId(Texts::NoBankOrProgram))
                                                          : String(bank);
}
