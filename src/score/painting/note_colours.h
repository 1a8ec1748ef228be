#pragma once

#include <cstdint>

// How views colour noteheads.
enum class NoteColours : uint8_t { None, OutOfRange, Pitches, Voices };

// The colour of a pitch class, C being 0, as 0x00RRGGBB. Any number is taken for its pitch class.
uint32_t GetPitchSpectrumColour(int pitchClass);
void SetPitchSpectrumColour(int pitchClass, uint32_t colour);
// Of the voices 0 to 3; the nearest for any other.
uint32_t GetVoiceColour(int voice);
