#pragma once

#include "sounds/midi_message.h"

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

class EventBlock;
class PlayingOptions;

// What becomes of a stave's notes.
enum class StaveOutput { Silent, Dimmed, Sounds };

// Where a stave's sound goes: a port of the MIDI system, -1 for none, and a channel from 0 to 15.
struct OutputAddress {
    int32_t port = -1;
    int32_t channel = 0;

    bool operator==(const OutputAddress&) const = default;
};

// What the player asks of whatever makes its blocks of events heard: the streamer, which sends them
// to devices in time, or the export, which renders them into a file. Errors of devices are thrown.
class PlayOutput {
public:
    virtual ~PlayOutput() = default;

    // After the devices of the machine, or what is chosen of them, have changed.
    virtual void RebuildDeviceTable() = 0;
    virtual void OpenDevices(const std::vector<int32_t>& ports) = 0;
    virtual void CloseDevices() = 0;
    virtual bool AreDevicesOpen() const = 0;
    virtual void SetPlayingOptions(const PlayingOptions& options) = 0;

    // Positions are reported as notes begin, or only as the system stave tells them.
    // The end of what is to be played is told in milliseconds at speed 100.
    virtual void PrepareToPlay(bool reportsEveryPosition, std::optional<uint32_t> endTime,
                               int speedPercent) = 0;
    virtual void SendInitialSound(const OutputAddress& address, int program) = 0;
    // In milliseconds; negative when nobody listens and there is nothing to wait for.
    virtual int GetStartDelay() const = 0;
    virtual void AfterStartDelay() = 0;
    virtual void Start() = 0; // also after a pause
    virtual void Pause() = 0;
    virtual void Stop(bool resetsControllers) = 0;
    virtual void SetSpeed(int percent) = 0;

    // The block is the output's until it is reported as played, or taken back, or Stop.
    virtual void SubmitBlock(EventBlock& block) = 0;
    struct TakenBack {
        EventBlock* current = nullptr; // goes on sounding
        int count = 0;
    };
    // All blocks after the one that sounds.
    virtual TakenBack TakeBackBlocks() = 0;

    // Times are those of the precise clock, in milliseconds.
    virtual int32_t TicksAt(uint32_t time) const = 0;
    virtual uint32_t GetTempo() const = 0; // microseconds to a quarter note

    virtual void SetStaveMute(int staveIndex, StaveOutput output) = 0;
    virtual void SetStaveVolume(int staveIndex, int volume, const OutputAddress& address) = 0;
    // As its controller has it, from 0 to 127.
    virtual void SetStavePan(int staveIndex, int pan, const OutputAddress& address) = 0;
    virtual void SetStaveSound(int staveIndex, const MIDIPatch& patch) = 0;

    virtual void SendToPort(ShortMessage message, int32_t port) = 0;
    // A part goes on with what was sent before.
    virtual void SendSystemExclusive(std::span<const uint8_t> data, bool isPart, int32_t port) = 0;
    virtual void SendEventToPort(ShortMessage message, int32_t port, const SoundRequest& sound) = 0;
    virtual void SetOutputEnabled(bool on) = 0;

    struct AuditionNotes {
        std::vector<uint8_t> keys;
        int velocity = 100;
        int duration = 200; // ms
        int staveIndex = 0;
        MIDIPatch patch;
    };
    // Sounds now, whether the score is played or not, and ends by itself.
    virtual void Audition(const OutputAddress& address, const AuditionNotes& notes) = 0;
};
