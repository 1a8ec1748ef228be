#pragma once

class MIDIRenderer;
class PlaySet;
class Text;

// A text such as "10''" tells how long a fermata there takes, or what is left of a bar of open
// music. Others make no effect.
void MakeTimedMusicEffect(const Text& text, const MIDIRenderer& renderer, PlaySet& effects);
