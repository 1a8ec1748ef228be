#pragma once

#include <cstdint>
#include <vector>

class Line;
class Music;
class PasteSelection;
class StaveBase;
struct CopiedMusic;

// Octave lines change how the notes under them sound, wherever they begin.

// Those that run on into a passage come along with it.
void AddOctaveLinesInto(const Music& music, CopiedMusic& copied);
// Those over a place of a stave that begin before it.
std::vector<Line*> FindOctaveLinesOver(const StaveBase& stave, int32_t time);
// By how many quarter tones a copied chord sounds higher than it is written.
int GetOctaves(const CopiedMusic& copied, const PasteSelection& chord);
