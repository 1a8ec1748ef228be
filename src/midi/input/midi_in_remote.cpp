/*
 * Turns controller and system messages of a keyboard into commands and offers them to its
 * listeners. It hears the events as a listener of MIDIInPlay, on the thread that runs
 * MIDIInPlay::OnPost, and registers itself for as long as it lives, so the input must outlive it.
 * Events that stand for no command are dropped.
 */
#include "midi/input/midi_in_remote.h"

#include <optional>

namespace {

using Kind = RemoteCommand::Kind;

std::optional<RemoteCommand> ReadSystemMessage(int status) {
    constexpr int kStart = 0xfa, kContinue = 0xfb, kStop = 0xfc;
    if (status == kStart || status == kContinue)
        return RemoteCommand{Kind::Transport, RemoteCommand::Play};
    if (status == kStop) return RemoteCommand{Kind::Transport, RemoteCommand::Stop};
    return std::nullopt;
}

std::optional<RemoteCommand> ReadCommand(const MIDIInEvent& event) {
    constexpr int kReverb = 91, kSpeed = 28, kStop = 14, kPlay = 15, kRewind = 16, kForward = 17;
    constexpr int kPressed = 64;
    // For anything but a control change the whole low byte counts, since system messages have no
    // channel in it; a note such as 0x90 matches none of them and gives nothing.
    if (event.GetStatus() != kControlChange)
        return ReadSystemMessage(static_cast<int>(event.message & 0xff));
    const int value = event.GetVelocity();
    switch (event.GetKey()) {
    case kVolumeController:
        return RemoteCommand{Kind::Volume, event.GetChannel(), value};
    case kPanController:
        return RemoteCommand{Kind::Pan, event.GetChannel(), value};
    case kReverb:
        return RemoteCommand{Kind::Reverb, value};
    case kSpeed:
        return RemoteCommand{Kind::Speed, value};
    case kStop:
        return RemoteCommand{Kind::Transport, RemoteCommand::Stop};
    case kPlay:
        return RemoteCommand{Kind::Transport, RemoteCommand::Play};
    case kRewind:
        // The value tells press from release: 127 gives 1 and begins, 0 or 63 gives 0 and ends.
        return RemoteCommand{Kind::Transport, RemoteCommand::Rewind, value >= kPressed};
    case kForward:
        return RemoteCommand{Kind::Transport, RemoteCommand::FastForward, value >= kPressed};
    default:
        return std::nullopt;
    }
}

} // namespace

MIDIInRemote::MIDIInRemote(MIDIInPlay& input) : input_(input) {
    input_.AddListener(*this);
}

MIDIInRemote::~MIDIInRemote() {
    input_.RemoveListener(*this);
}

void MIDIInRemote::RemoveRemoteListener(MIDIInRemoteCallback& listener) {
    std::erase(listeners_, &listener);
}

void MIDIInRemote::OnMIDIIn(const MIDIInEvent& event) {
    const std::optional<RemoteCommand> command = ReadCommand(event);
    if (!command) return;
    // Listeners are asked in the order in which they were added, and the first that returns true
    // keeps the command from the rest.
    for (MIDIInRemoteCallback* const listener : listeners_)
        if (listener->OnRemoteCommand(*command)) return;
}
