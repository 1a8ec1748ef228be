/*
 * Keeps a table of twelve pitch class colours that stays changed for the rest of the run once a
 * caller sets one, and a fixed table for voices.
 */
#include "score/painting/note_colours.h"

#include <algorithm>
#include <array>

namespace {

constexpr int kPitchClasses = 12;

uint32_t& ColourOfPitchClass(int pitchClass) {
    static std::array<uint32_t, kPitchClasses> colours = {
        0xFFC922, 0xAC01FF, 0x00C632, 0xE2254E, 0x24BBFF, 0xC28132,
        0x1A28CD, 0x93E92F, 0xFF59EB, 0x008E1E, 0xFF7F00, 0x517BFF};
    const int index = pitchClass % kPitchClasses;
    // The remainder of a negative number is negative: -1 % 12 is -1, which becomes 11.
    return colours[static_cast<size_t>(index < 0 ? index + kPitchClasses : index)];
}

} // namespace

uint32_t GetPitchSpectrumColour(int pitchClass) {
    return ColourOfPitchClass(pitchClass);
}

void SetPitchSpectrumColour(int pitchClass, uint32_t colour) {
    ColourOfPitchClass(pitchClass) = colour;
}

uint32_t GetVoiceColour(int voice) {
    constexpr uint32_t colours[] = {0x0E0E8C, 0x207100, 0xA07000, 0x800080};
    return colours[std::clamp(voice, 0, 3)];
}
