#pragma once

class Item;
class MIDIRenderer;
class PlaySet;
class StavePlayState;

// Turns a chord or rest into a ChordEvent with its times and velocity, and what its signs add.
void MakeChordEvents(const Item& noteRest, StavePlayState& state, MIDIRenderer& renderer,
                     PlaySet& effects);

// The rest of a whole bar: a melody begins anew after it.
void FollowBarRest(const Item& barRest, StavePlayState& state, MIDIRenderer& renderer,
                   PlaySet& effects);

// A grace note sounds before the note that it leads to, the earlier the further left it is drawn,
// but the note before keeps half of its time.
int GraceNoteStart(int position, int dx, int voice, const StavePlayState& state,
                   const MIDIRenderer& renderer);
