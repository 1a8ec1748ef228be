#pragma once

class ClickMIDIData;
class MIDIRenderer;
struct Meter;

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
