/*
 * Hands a new metre or key to the renderer when the music sounds; the metre also goes into the
 * meter state while the music is only followed.
 */
#include "playback/effects/signature_effects.h"

#include "playback/render/midi_renderer.h"

bool TimeSignatureEffect::PerformOnMeter(MeterPlayState& state, MIDIRenderer& renderer,
                                         bool sounds) {
    if (sounds) renderer.AddTimeSignature(meter_, GetTime().position);
    state.SetMeter(meter_);
    return false;
}

bool KeySignatureEffect::PerformOnStave(StavePlayState&, MIDIRenderer& renderer, bool sounds) {
    if (sounds) renderer.AddKeySignature(sharps_, isMajor_, GetTime().position);
    return false;
}
