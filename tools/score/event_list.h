#pragma once

class Music;
class String;

// Prints what the renderer makes of a score: a line for each event, with tick, milliseconds, played
// bar, bar, position, stave, port and message. The staves play the sounds of a set; those of
// General MIDI when its file is empty.
void PrintEvents(const Music& music, const String& soundSet);
