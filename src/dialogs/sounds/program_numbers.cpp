#include "dialogs/sounds/program_numbers.h"

#include "core/resources/res_id.h"
#include "playback/playback_preferences.h"
#include "score/playback/midi_patch.h"
#include "texts/sound_sets.h"

#include <algorithm>

namespace {

constexpr int kLastProgram = 127;
constexpr int kNothing = 0xffff;

int FirstProgramNumber() {
    return GetPlaybackPreferences().programNumbersFrom0 ? 0 : 1;
}

} // namespace

String ProgramNumberText(int program) {
    return String(program + FirstProgramNumber());
}

int ParseProgramNumber(const String& text) {
    const int number = std::clamp(text.ToInt(), 0, kLastProgram + 1);
    return std::clamp(number - FirstProgramNumber(), 0, kLastProgram);
}

String BankNumberText(int bank) {
    return bank == MIDIPatch::kNoBank || bank == kNothing ? String(ResId(Texts::NoBankOrProgram))
                                                          : String(bank);
}
