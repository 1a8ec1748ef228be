#pragma once

class Music;

// Prints what the renderer makes of a score: a line for each event, with tick, milliseconds, played
// bar, bar, position, stave, port and message.
void PrintEvents(const Music& music);
