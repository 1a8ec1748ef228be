/*
 * Replaces one note of a chord, the top or the lowest, by a chain of shorter notes that together
 * fill the same time. ProcessChord turns away other voices, rests and grace notes, fits one step
 * length to the note and lays the pieces end to end; the chord then sounds as usual.
 */
#include "playback/effects/ornament_effect.h"

#include <algorithm>

bool OrnamentEffect::ProcessChord(ChordEvent& chord, StavePlayState&, MIDIRenderer&, bool) {
    if (!(values_.voices >> chord.voice & 1) || chord.IsRest() || chord.isGrace) return false;
    const auto [lowest, highest] = std::ranges::minmax_element(chord.notes, {}, &NoteEvent::pitch);
    const auto place = values_.isOfTopNote ? highest : lowest;
    const NoteEvent note = *place;
    const int count = static_cast<int>(values_.steps.size());
    const int length = note.isTiedOn ? chord.length : note.length;
    // What comes at the end leaves the note itself the first half.
    const int room = values_.isAtEnd ? length / 2 : length;
    // Three steps of 16 ticks fit a note of 256, but in one of 30 each gets 30 / 3 = 10. A note of
    // 2 ticks gives 0 and stays whole. There must be at least one step to divide by.
    const int step = std::min(values_.stepLength, room / count);
    if (step <= 0) return false;

    chord.notes.erase(place);
    int start = 0;
    const auto play = [&](int interval, int end) {
        constexpr int highestPitch = 255;
        NoteEvent played = note;
        played.pitch = static_cast<uint8_t>(std::clamp(note.pitch + interval, 0, highestPitch));
        // Only the piece that reaches the end may be tied to what follows.
        played.isTiedOn = note.isTiedOn && end == length;
        played.offset += start;
        played.length = end - start;
        chord.notes.push_back(played);
        start = end;
    };
    if (values_.isAtEnd) play(0, length - count * step);
    for (int i = 0; i < count; ++i) {
        const int way = values_.steps[i];
        play(way > 0   ? values_.above
             : way < 0 ? -values_.below
                       : 0,
             i + 1 < count ? start + step : length);
    }
    return false;
}
