#pragma once

#include "score/instruments/instrument.h"

class Stave;
class Transposition;

// What a player has at a change of the instrument: null for the one that the stave began with.
const DefaultInstrument* FindTakenInstrument(const Transposition* change);

// What the player can play there, and play with ease, in quarter tones.
struct InstrumentRange {
    uint8_t bottom;
    uint8_t top;
    uint8_t comfBottom;
    uint8_t comfTop;
};
InstrumentRange GetRangeInForce(const Instrument& player, const Transposition* change);

// The name at the left of systems while the player has that instrument. "Flute 2" is a piccolo
// then; "Reed 2" and Anna keep their names.
String GetNameWithInstrument(const Instrument& player, Instrument::NameKind name,
                             const DefaultInstrument& taken, const PartSelection& part);
// At the left of a system that begins with the bar, whatever the player has there.
String GetNameAtBar(const Instrument& player, Instrument::NameKind name, const Stave& stave,
                    int bar, const PartSelection& part);
