#pragma once

class String;

// Whether a text asks for a gradual change: 1 for "cresc.", -1 for "dim." and "decresc.", else 0.
int FindVolumeSlope(const String& text);
