#pragma once

#include "midi/streamer/device_slot.h"
#include "midi/streamer/playback_clock.h"
#include "midi/streamer/playback_notifications.h"
#include "midi/streamer/playback_thread.h"
#include "playback/player/play_output.h"
#include "sounds/event_block.h"

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <vector>

// Sends the player's blocks of events to the MIDI devices, each event in its time, and tells the
// player what has been heard. Devices that sound late are sent their notes earlier than others, so
// that all sound together.
class MIDIDeviceStreamer : public PlayOutput {
public:
    // Tests bring a clock of their own, and call Tick in place of the thread.
    using Now = StreamTime (*)();
    explicit MIDIDeviceStreamer(PlayOutputListener& listener, Now testClock = nullptr);
    ~MIDIDeviceStreamer() override;

    void RebuildDeviceTable() override;
    void OpenDevices(const std::vector<int32_t>& ports) override;
    void CloseDevices() override;
    bool AreDevicesOpen() const override;
    void SetPlayingOptions(const PlayingOptions& options) override;

    void PrepareToPlay(bool reportsEveryPosition, std::optional<uint32_t> endTime,
                       int speedPercent) override;
    void SendInitialSound(const OutputAddress& address, int program) override;
    int GetStartDelay() const override;
    void AfterStartDelay() override;
    void Start() override;
    void Pause() override;
    void Stop(bool resetsControllers) override;
    void SetSpeed(int percent) override;

    void SubmitBlock(EventBlock& block) override;
    TakenBack TakeBackBlocks() override;

    int32_t TicksAt(uint32_t time) const override;
    uint32_t GetTempo() const override;

    void SetStaveMute(int staveIndex, StaveOutput output) override;
    void SetStaveVolume(int staveIndex, int volume, const OutputAddress& address) override;
    void SetStavePan(int staveIndex, int pan, const OutputAddress& address) override;
    void SetStaveSound(int staveIndex, const MIDIPatch& patch) override;

    void SendToPort(ShortMessage message, int32_t port) override;
    void SendSystemExclusive(std::span<const uint8_t> data, bool isPart, int32_t port) override;
    void SendEventToPort(ShortMessage message, int32_t port, const SoundRequest& sound) override;
    void SetOutputEnabled(bool on) override;
    void Audition(const OutputAddress& address, const AuditionNotes& notes) override;

    // For devices that hang: all notes end, also those that nobody began here.
    void ResetSounds();

    // Plays a scale on a device, which takes two seconds. The mask has a bit for each channel that
    // has the sound, 0 for all. Throws a MIDIException when the device cannot be opened.
    void TestDevice(int32_t port, const MIDIPatch& patch, uint16_t channelMask);

    // Sends what is due; answers when something is next.
    StreamTime Tick();
    PlaybackNotifications& GetNotifications() { return notifications_; }

private:
    using Record = EventBlock::Record;

    // What the mixer says about a stave; -1 is the system stave.
    struct StaveMix {
        int level = 100;                // percent; 0 when muted
        int volume = 100;               // of a stave that has no channel of its own
        std::optional<MIDIPatch> sound; // in place of the written ones
        SoundRequest lastRequest;
        // Pedals that it has down, and keys that its texts have pressed: by port, as messages
        // without a value.
        std::set<std::pair<int32_t, ShortMessage>> held{};
    };

    // What leaves later than its place in the music: a message, or a notification when there is no
    // port.
    struct PendingEvent {
        int port = -1;
        ShortMessage message = 0;
        std::optional<SoundRequest> sound{};
        PlaybackNotification notification{};
    };

    struct SoundingNotes {
        StreamTime end = kNever;
        OutputAddress address;
        SoundRequest sound;
        std::vector<uint8_t> keys;
    };

    // Something that the player does: holds the lock, and lets the thread look anew at what is due.
    class Operation {
    public:
        explicit Operation(MIDIDeviceStreamer& streamer)
            : streamer_(streamer), lock_(streamer.mutex_) {
            streamer.time_ = streamer.now_();
        }
        ~Operation() {
            lock_.unlock();
            if (streamer_.thread_) streamer_.thread_->Wake();
        }

    private:
        MIDIDeviceStreamer& streamer_;
        std::unique_lock<std::mutex> lock_;
    };

    void SendFader(int staveIndex, int controller, int value, const OutputAddress& address);

    // All below need the lock.

    DeviceSlot* FindSlot(int32_t port); // null without an open device
    DeviceSlot* FindSlot(const OutputAddress& address);
    const Record* GetRecord(); // that comes next; reports blocks that have been played
    void PlayDue(StreamTime now);
    void Play(const Record& record);
    void PlayMeta(const Record& record);
    void PlayMessage(const Record& record);
    bool LetsGo(const Record& record, bool isSilent);
    void ChooseSound(const Record& record, StreamTime delay);
    int Scale(int staveIndex, int value) const;
    void SendToStave(ShortMessage message, int32_t port, const SoundRequest& sound,
                     StreamTime delay = 0);
    int GetVolume(const Record& record);

    using Kind = PlaybackNotification::Kind;
    void Notify(PlaybackNotification notification); // when the sound is heard
    void NotifyValue(Kind kind, int64_t value);
    void NotifyPosition(const Record& record);
    void NotifyTempo();

    // Both leave out what the channel has been told before.
    void Send(ShortMessage message, int32_t port, StreamTime delay = 0);
    void SendPatch(const MIDIPatch& patch, const OutputAddress& address, StreamTime delay = 0);
    // The device chooses whether it takes the sound too.
    void SendNote(ShortMessage message, int32_t port, const SoundRequest& sound,
                  StreamTime delay = 0);
    void SendEvent(const PendingEvent& event, StreamTime delay = 0);
    void SendSysEx(std::span<const uint8_t> data, bool isPart, int32_t port);
    using DeviceCall = std::function<void(MIDIOutputDevice&)>;
    void CallDevice(int32_t port, const DeviceCall& call);

    void SendPending(StreamTime now);
    void EndPending(); // all of it at once, but no notes begin
    void EndAudition();
    void AllNotesOff();
    void SendPedals(int32_t port, bool areDown);
    void ResetAllControllers();
    void PlayTestScale(MIDIOutputDevice& device, const MIDIPatch& patch, uint16_t channelMask);
    void ForgetSounds();
    void SetPriority(bool isPlaying);

    const Now now_;
    PlaybackNotifications notifications_;
    mutable std::mutex mutex_;

    std::vector<DeviceSlot> slots_; // by port
    std::vector<std::unique_ptr<MIDIOutputDevice>>
        goneDevices_; // until there is time to close them
    bool areDevicesOpen_ = false;
    bool isOutputEnabled_ = true;
    SoundChangeOptions soundChanges_;
    std::map<int, StaveMix> mix_; // by stave

    PlaybackClock clock_;
    std::deque<EventBlock*> blocks_;
    StreamTime time_ = 0; // of what is being played
    bool isPaused_ = true;
    bool isRecordTimed_ = false; // the next one waits for the clock to reach its end
    bool isPositionArmed_ = false;
    bool reportsEveryPosition_ = false;
    int beatLength_ = 256; // ticks
    StreamTime longestLatency_ = 0;
    std::multimap<StreamTime, PendingEvent> pending_;
    SoundingNotes audition_;

    std::unique_ptr<PlaybackThread> thread_; // last: it uses all else
};
