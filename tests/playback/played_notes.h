/*
 * Turns a score into MIDI events and the events back into notes that a test can compare. A score
 * is rendered in an order of bars, by default the written one, and NotesOf then pairs the key
 * presses of one stave with their releases. Each rendering builds its own traces and renderer, so
 * a score may be edited between two calls.
 */
#pragma once

#include "playback/render/midi_renderer.h"
#include "playback/states/traced_bars.h"
#include "support/score_sketch.h"

#include <algorithm>
#include <ostream>
#include <vector>

// A key that is pressed and let go. Times are in ticks.
struct PlayedNote {
    int start;
    int end;
    int key;
    int velocity = 0;

    // Compares velocity too, so an expected note written without one matches only a velocity of 0.
    bool operator==(const PlayedNote&) const = default;
    friend std::ostream& operator<<(std::ostream& out, const PlayedNote& note) {
        return out << note.start << '-' << note.end << " key " << note.key << " at "
                   << note.velocity;
    }
};

inline std::vector<PerformanceOrderEntry> WrittenOrder(const Music& music) {
    std::vector<PerformanceOrderEntry> order;
    // Bar 0 is included and the last bar too, hence the <=.
    for (int bar = 0; bar <= music.GetNumBars(); ++bar)
        order.push_back({.bar = bar});
    return order;
}

inline std::vector<MIDIEvent> Render(const Music& music,
                                     const std::vector<PerformanceOrderEntry>& order,
                                     const StaveOutputs& outputs = StaveOutputs()) {
    TracedBars traces(music);
    // The traces have to be up to date before PrepareStart reads the state of the score from them.
    traces.Update();
    MIDIRenderer renderer(music, outputs, MIDIRenderer::Purpose::Playing);
    renderer.BeginRender(order);
    for (renderer.PrepareStart(0, kBarStart, traces); !renderer.IsAtEnd(); renderer.AdvanceEntry())
        renderer.AdvanceTime(renderer.RenderBar());
    return std::move(renderer.GetPending());
}

inline std::vector<MIDIEvent> Render(const Music& music) {
    return Render(music, WrittenOrder(music));
}

// The notes of a stave by their start. A key that nobody lets go ends at -1; one that is let go
// without having been pressed starts there.
inline std::vector<PlayedNote> NotesOf(const std::vector<MIDIEvent>& events, int stave = 0) {
    std::vector<PlayedNote> notes;
    for (const MIDIEvent& event : events) {
        if (event.staveIndex != stave || event.kind != EventKind::Channel) continue;
        // The status is in the lowest byte, the key in the next and the velocity in the third:
        // 0x4C3C90 presses key 60 at velocity 76.
        const int key = event.message >> 8 & 0xff;
        if (event.IsNoteOff()) {
            // Finds the earliest note of this key still open, so when a key is pressed twice the
            // first press is closed first.
            const auto open = std::find_if(notes.begin(), notes.end(), [&](const auto& note) {
                return note.key == key && note.end == -1;
            });
            if (open == notes.end())
                notes.push_back({-1, event.time, key});
            else
                open->end = event.time;
        } else if ((event.message & 0xf0) == kNoteOn) {
            notes.push_back({event.time, -1, key, static_cast<int>(event.message >> 16 & 0xff)});
        }
    }
    return notes;
}

inline std::vector<PlayedNote> NotesOf(const Music& music, int stave = 0) {
    return NotesOf(Render(music), stave);
}
