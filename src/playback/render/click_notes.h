#pragma once

#include "core/text/utf16_string.h"

class ClickMIDIData;
class MIDIRenderer;
struct Meter;

// How the metronome sounds, unless the score has sounds of its own for it.
struct ClickStyle {
    bool hasOffbeats = true;
    bool usesGroups = true;              // of beats
    String highSound = u"Hi Wood Block"; // a name of the drum notes
    String lowSound = u"Low Wood Block";
};

// A metronome, on the stave that is being rendered: a click on every beat or group of beats from
// `start` to `end`, and softer ones on what lies between. `bar` is the time from one accented click
// to the next. Positions count from the start of a full bar; in a shorter one, which begins
// `upbeat` later, the beats before that are left out.
struct ClickSpan {
    int start = 0;
    int end = 0;
    int bar = 0;
    int upbeat = 0;
};
void RenderClicks(const ClickSpan& span, const Meter& meter, const ClickMIDIData& data,
                  MIDIRenderer& renderer);
