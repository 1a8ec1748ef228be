#pragma once

#include <cstdint>
#include <optional>

class Item;
class Line;
class TextStyle;
struct PartSelection;

// What stands above and below the notes, from the stave outwards: this is the order in which signs
// find their places.
enum class SignKind : uint8_t {
    Fixed, // the user chose its place: the others keep clear of it
    Fingering,
    Trill,    // and other ornaments
    Pause,    // over an ornament
    Dynamics, // and hairpins
    Lyrics,
    Words,
    OctaveLine,
    Pedal,
    Figures,  // of a bass
    Numerals, // Roman, for the degrees of a key
    Verses,   // as blocks of text
    Chords,
    Diagrams, // of chords
    BarNumber,
    Ending,
    Repeat, // segno, coda, "D.C."
    Tempo,
    RehearsalMark,
    Time,
};

// Which signs of a kind keep one height in a system: none, those that follow each other closely, or
// all.
enum class SignRow : uint8_t { None, Neighbours, All };
SignRow GetSignRow(SignKind kind);

SignKind GetSignKind(const TextStyle& style);
// None for lines that belong to the notes, as slurs do.
std::optional<SignKind> GetSignKind(const Line& line);
// Whether ornaments of an item's voice belong below the stave: an upper voice sounds there, too.
bool BelongsBelow(const Item& item);
// Whether two hands meet on a stave where an item's note sounds, which is the lower one's: what
// belongs to it alone is drawn below, where its stems point.
bool BelongsToLowerHand(const Item& item, const PartSelection& part);
