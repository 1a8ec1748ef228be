#pragma once

#include <cstdint>

// The voice that new notes go to, as the user chose it last: on the keypad, or by what was selected
// when a tool was made. A mask of one voice.
uint8_t GetRememberedVoice();
void SetRememberedVoice(uint8_t voice);
