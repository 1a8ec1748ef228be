#pragma once

class Item;
class MIDIRenderer;
class NoteRest;
class PlaySet;
class StavePlayState;

// Trills, turns and mordents that stand above a note. Other symbols are silent.
void MakeOrnamentEffect(const Item& symbol, StavePlayState& state, MIDIRenderer& renderer,
                        PlaySet& effects);

// The seconds by which a chord is let go early, since a breath mark stands behind one that ends
// with it. While it sounds.
double FindBreathAfter(const NoteRest& chord, const MIDIRenderer& renderer);
