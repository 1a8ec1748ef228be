#pragma once

#include "midi/input/midi_in_play.h"

#include <vector>

// What controllers and start buttons of a MIDI device order.
struct RemoteCommand {
    enum class Kind { Volume, Pan, Reverb, Speed, Transport };
    enum Transport { Play = 0, Stop = 2, Rewind = 3, FastForward = 4 };

    Kind kind = Kind::Transport;
    int first = 0;  // of volume and pan: the channel; else the value or the order
    int second = 0; // the value; of Rewind and FastForward: 1 begins, 0 ends

    bool operator==(const RemoteCommand&) const = default;
};

class MIDIInRemoteCallback {
public:
    // False leaves it to the next one.
    virtual bool OnRemoteCommand(const RemoteCommand& command) = 0;

protected:
    ~MIDIInRemoteCallback() = default;
};

class MIDIInRemote : private MIDIInPlayCallback {
public:
    explicit MIDIInRemote(MIDIInPlay& input);
    ~MIDIInRemote();
    MIDIInRemote(const MIDIInRemote&) = delete;
    MIDIInRemote& operator=(const MIDIInRemote&) = delete;

    void AddRemoteListener(MIDIInRemoteCallback& listener) { listeners_.push_back(&listener); }
    void RemoveRemoteListener(MIDIInRemoteCallback& listener);

private:
    void OnMIDIIn(const MIDIInEvent& event) override;

    MIDIInPlay& input_;
    std::vector<MIDIInRemoteCallback*> listeners_;
};
