#pragma once

#include "core/files/wave_file.h"
#include "midi/streamer/shared_keys.h"
#include "platform/synth/synthesiser.h"
#include "playback/player/play_output.h"
#include "playback/player/play_output_listener.h"

#include <deque>
#include <map>
#include <utility>
#include <vector>

class MIDIDeviceType;

// Renders what the player gives it into a sound file, faster than it is heard. Each output of the
// machine gets a group of the synthesiser's channels of its own, so that several devices can't take
// each other's sounds.
class AudioFileOutput : public PlayOutput {
public:
    AudioFileOutput(const String& path, const platform::SynthesiserSettings& settings);

    // After the player was started: one block at a time, until it answers false.
    bool RenderBlock(PlayOutputListener& player);
    // Throws when the file could not be written.
    void Finish(bool letsNotesFade);
    int64_t GetTime() const; // of what is rendered, in 10 microseconds

    void RebuildDeviceTable() override {}
    void OpenDevices(const std::vector<int32_t>&) override {}
    void CloseDevices() override {}
    bool AreDevicesOpen() const override { return true; }
    void SetPlayingOptions(const PlayingOptions& options) override;
    void PrepareToPlay(bool, std::optional<uint32_t>, int speedPercent) override;
    void SendInitialSound(const OutputAddress&, int) override {}
    int GetStartDelay() const override { return -1; }
    void AfterStartDelay() override {}
    void Start() override {}
    void Pause() override {}
    void Stop(bool resetsControllers) override;
    void SetSpeed(int percent) override { speedPercent_ = percent; }
    void SubmitBlock(EventBlock& block) override { blocks_.push_back(&block); }
    TakenBack TakeBackBlocks() override;
    int32_t TicksAt(uint32_t) const override { return 0; }
    uint32_t GetTempo() const override { return tempo_; }
    void SetStaveMute(int staveIndex, StaveOutput output) override;
    void SetStaveVolume(int, int volume, const OutputAddress& address) override;
    void SetStavePan(int, int pan, const OutputAddress& address) override;
    void SetStaveSound(int, const MIDIPatch&) override {}
    void SendToPort(ShortMessage message, int32_t port) override { Send(message, port); }
    void SendSystemExclusive(std::span<const uint8_t> data, bool isPart, int32_t port) override;
    void SendEventToPort(ShortMessage message, int32_t port, const SoundRequest& sound) override;
    void SetOutputEnabled(bool) override {}
    void Audition(const OutputAddress&, const AuditionNotes&) override {}

private:
    void Render(int64_t frames);
    void Play(const EventBlock& block, const EventBlock::Record& record);
    void ChooseSound(int channel, int32_t port, const MIDIPatch& patch);
    void Send(ShortMessage message, int32_t port);
    int FindSamplerChannel(const SoundRequest& sound, const MIDIDeviceType* type);

    platform::Synthesiser synthesiser_;
    WaveFile file_;
    std::deque<EventBlock*> blocks_;
    std::map<int, StaveOutput> staves_;                   // that don't simply sound
    std::map<int32_t, SharedKeys> keys_;                  // by port
    std::vector<SoundRequest> samplerSounds_;             // on the channels from the last one down
    std::map<std::pair<int32_t, int>, MIDIPatch> sounds_; // by port and channel, where known
    bool sendsPrograms_ = true;
    uint32_t tempo_ = 600000; // microseconds to a quarter note
    int speedPercent_ = 100;
    double restOfFrame_ = 0; // that is left over between two events
    int64_t frames_ = 0;
};
