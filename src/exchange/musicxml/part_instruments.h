#pragma once

#include <vector>

class ImportHost;
class Music;
struct ScorePart;

// Gives every part of a file the instrument that its name asks for or that the user chooses, with as
// many staves as it has, and tells it its first one.
void CreateInstruments(Music& music, std::vector<ScorePart>& parts, ImportHost& host);
