#pragma once

#include "core/text/text.h"
#include "playback/libraries/key_switch_table.h"

#include <span>

struct TechniqueWord {
    const WChar* text;
    Technique technique;
};

// By the names of their sounds, in which words of the score ask for them.
std::span<const TechniqueWord> GetTechniqueSounds();
// The words that end them, in small letters. Every row counts: "arco" ends two.
std::span<const TechniqueWord> GetTechniqueEnds();

// Whether the sound is a way to play whatever instrument the stave has. Plucked strings have one
// sound for all of them.
bool IsTechniqueOfAnyInstrument(const String& sound);
