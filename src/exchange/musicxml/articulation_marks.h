#pragma once

#include <cstdint>

class XMLNode;

// The articulations and pauses of a note, as bits of NoteRest::Artic.
uint16_t ReadArticulations(const XMLNode& notations);
