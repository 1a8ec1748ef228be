#pragma once

struct MIDIInEvent;

// Hears what is played on the MIDI keyboard, on the thread of the windows.
class MIDIInPlayCallback {
public:
    virtual void OnMIDIIn(const MIDIInEvent& event) = 0;

protected:
    ~MIDIInPlayCallback() = default;
};
