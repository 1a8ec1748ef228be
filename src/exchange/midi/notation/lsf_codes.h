#pragma once

#include "core/text/utf16_string.h"

#include <cstdint>
#include <vector>

class ClefStyle;
class Line;
class LineStyle;
class SpecialBarline;
class TextStyle;

// The numbers by which XF MIDI files name what scores have styles, symbols and words for. Where a
// file has no name for something, the answer is kNoLSFCode.
constexpr int kNoLSFCode = -1;

int GetLSFClef(const ClefStyle* style);
int GetLSFBarline(const SpecialBarline& barline);

// Slurs and hairpins have a number for either side.
namespace LSFLineKind {
enum : int { SlurAbove = 1, SlurBelow, FirstOctava = 11, LastOctava = 14 };
}
int GetLSFLine(const Line& line, bool isAbove);
int GetLSFPedal(const LineStyle* style);

namespace LSFTextKind {
enum : int { Expression = 0, Metronome = 13 };
}
int GetLSFText(const TextStyle& style);
int GetLSFDynamic(const String& word); // "mf"

// Symbols, by their place in the score's list. They are dynamics and accents, pedal marks,
// ornaments, and marks that say how a note is played.
enum class LSFSymbolKind : uint8_t { None, Dynamic, Pedal, Ornament, Performance };
struct LSFSymbol {
    LSFSymbolKind kind = LSFSymbolKind::None;
    int code = kNoLSFCode;
};
LSFSymbol GetLSFSymbol(int symbol);

// What the articulations of a chord say, in the order of the signs from the highest down.
std::vector<int> GetLSFArticulations(uint16_t above, uint16_t below);
// Over a bar rest.
int GetLSFPause(int pauseType);
// By the number of the sign.
int GetLSFAccidental(int symbol);
