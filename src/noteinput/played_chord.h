#pragma once

#include "noteinput/entered_notes.h"
#include "sounds/midi_in_event.h"

#include <optional>
#include <vector>

struct KeyboardPreferences;

// Gathers what is played on a MIDI keyboard into chords: keys that go down together, until the
// first one comes up.
class PlayedChord {
public:
    explicit PlayedChord(const KeyboardPreferences& preferences) : preferences_(preferences) {}

    // Answers the chord that the event completes, if it does. Notes that the input filter rejects
    // are none.
    std::optional<EnteredNotes> Take(const MIDIInEvent& event);
    void Clear() { keys_.clear(); }

private:
    std::optional<EnteredNotes> Finish();
    void Press(const MIDIInEvent& event);

    const KeyboardPreferences& preferences_;
    std::vector<EnteredNotes::Key> keys_;
    MIDIInEvent last_; // the key that went down last
};
