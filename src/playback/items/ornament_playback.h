#pragma once

class Item;
class MIDIRenderer;
class PlaySet;
class StavePlayState;

// Trills, turns and mordents that stand above a note. Other symbols are silent.
void MakeOrnamentEffect(const Item& symbol, StavePlayState& state, MIDIRenderer& renderer,
                        PlaySet& effects);
