/*
 * Keeps one voice mask for the whole program, at first 1.
 */
#include "view/tools/remembered_voice.h"

static uint8_t rememberedVoice = 1;

uint8_t GetRememberedVoice() {
    return rememberedVoice;
}

void SetRememberedVoice(uint8_t voice) {
    rememberedVoice = voice;
}
