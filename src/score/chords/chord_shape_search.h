#pragma once

#include "score/chords/frame_string.h"

#include <cstdint>
#include <vector>

class ChordName;

// All ways to play a chord on the strings of a tuning with four fingers: those with its root first,
// among them those with the lowest bass. `span`: frets that a hand reaches over. The same question
// is answered from memory the next time; the answer stays valid until another one is asked.
const std::vector<FrameStringArray>& FindChordShapes(const ChordName& chord,
                                                     const std::vector<uint8_t>& tuning, int span);
