#pragma once

#include "arranging/section_staves.h"
#include "arranging/stream_assignment.h"

#include <span>

// Lines that share a voice with others are heard only where those rest, although another player of
// the section may rest, or double somebody, just then. That player gets the note when nobody else
// has it and the instrument plays it with ease.
void GiveLeftNotesToFreePlayers(std::span<const StreamAssignment> assignments,
                                std::span<const StaveMatch> players);
