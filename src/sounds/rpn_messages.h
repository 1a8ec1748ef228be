#pragma once

#include "sounds/midi_message.h"

#include <vector>

// Messages that set how a channel is tuned, in the order in which they have to be sent. Channels
// count from 0.
using RPNMessages = std::vector<ShortMessage>;

// How far the pitch wheel bends; the cents are added to the semitones.
RPNMessages PitchBendSensitivityRPN(int channel, int semitones, double cents = 0);
RPNMessages FineTuningRPN(int channel, double cents);   // -100 to 100
RPNMessages CoarseTuningRPN(int channel, double cents); // whole semitones of it
