#pragma once

class String;

// Pitches of files, as notes have them: steps count from the C of octave -1, alterations are
// quarter tones. What is out of range comes back by octaves.
int ReadStep(const String& letter, int octave);
int ReadAlteration(float semitones);
