#pragma once

class MIDIRenderer;
class NoteRest;

// Whether the chord is there to be read alone, for a player who waits to come in: small notes that
// only the parts show, or that another player has at the same moment.
bool IsCue(const NoteRest& chord, const MIDIRenderer& renderer);
