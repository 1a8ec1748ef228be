#pragma once

class TextStyle;

// Whether texts of the style tell how fast the music goes: "Allegro", or a metronome mark.
bool SaysTempo(const TextStyle* style);
