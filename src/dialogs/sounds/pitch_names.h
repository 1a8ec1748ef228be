#pragma once

#include "core/text/chars.h"

// The keys of an octave, as lists of pitches name them.
constexpr int kPitchCount = 12;
inline constexpr const WChar* kPitchNames[kPitchCount] = {
    u"C", u"C#/Db", u"D", u"D#/Eb", u"E", u"F", u"F#/Gb", u"G", u"G#/Ab", u"A", u"A#/Bb", u"B"};
