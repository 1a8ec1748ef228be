#include "playback/effects/line_effects.h"

#include "playback/effects/chord_event.h"
#include "playback/render/midi_renderer.h"
#include "score/staves/showing_stave.h"

#include <algorithm>

bool SustainPedalEffect::PerformOnStave(StavePlayState& state, MIDIRenderer& renderer,
                                        bool sounds) {
    const int32_t end = GetTime().Total() + GetLength();
    if (sounds)
        renderer.AddSustain(true, state.GetTime().position);
    else if (end > state.GetBarTime() + renderer.GetStartPosition()) // a repeat begins under it
        ResumeOnStave(state, renderer);
    return true;
}

void SustainPedalEffect::FinishOnStave(StavePlayState& state, MIDIRenderer& renderer, bool) {
    // After a jump the line is left where the jump went.
    const int left = GetTime().Total() + GetLength() - state.GetBarTime();
    const int now = state.GetTime().position;
    renderer.AddSustain(false, std::clamp(left, 0, now));
}

void SustainPedalEffect::ResumeOnStave(StavePlayState&, MIDIRenderer& renderer) {
    renderer.AddSustain(true, renderer.GetStartPosition());
}

// A chord that visits another stave goes by the lines there: it has got their octaves already.
bool TransposeEffect::ProcessChord(ChordEvent& chord, StavePlayState&, MIDIRenderer&, bool) {
    if (FindHost(*chord.source, PartSelection(), StavesInForce::All)) return false;
    constexpr int highestPitch = 255;
    for (NoteEvent& note : chord.notes)
        note.pitch = static_cast<uint8_t>(std::clamp(note.pitch + quarterTones_, 0, highestPitch));
    return false;
}
