#pragma once

class NoteRest;

// By how many quarter tones a chord sounds higher than it is written, under the octave lines of the
// stave that shows it.
int GetOctavesOver(const NoteRest& chord);
