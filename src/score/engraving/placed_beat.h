#pragma once

#include <span>
#include <vector>

class Bar;
class EngravingStyles;
class NoteRest;
class StaveState;
struct ChordLayout;
struct EngravedChord;
struct PartSelection;

// The chords that show at one place of a stave, whichever they live on: a grace note and a hidden
// chord are alone there, and previews, which stand in no bar.
std::vector<const NoteRest*> FindChordsOfBeat(const NoteRest& noteRest, const PartSelection& part);
// Other notes under its beam, and voices that still sound, can turn the stem: heads of seconds then
// stand on its other side. The state is the one where the chord stands.
void TurnAsInBar(ChordLayout& chord, const Bar* bar, const StaveState& state,
                 const EngravingStyles& styles);
// As they stand beside each other, for the room that they ask for. The state is the one there.
std::vector<EngravedChord> PlaceBeat(std::span<const NoteRest* const> chords,
                                     const StaveState& state, const EngravingStyles& styles);
