#pragma once

#include <cstdint>

class XMLNode;

// The articulations and pauses of a note, as bits of NoteRest::Artic.
uint16_t ReadArticulations(const XMLNode& notations);
// The same pause over a bar's rest, as bars have it; 0 without.
int GetPauseOfBar(uint16_t marks);
