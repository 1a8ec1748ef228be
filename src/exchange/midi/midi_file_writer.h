#pragma once

#include "core/text/text.h"
#include "playback/order/performance_order.h"
#include "playback/playback_preferences.h"
#include "score/signatures/meter.h"
#include "sounds/midi_event.h"

#include <array>
#include <cstdint>
#include <string>
#include <vector>

class DiskFile;
class Music;

// Writes a score as a standard MIDI file that sounds as it is played here: a track for what
// concerns all, and one for every instrument that isn't muted.
class MIDIFileWriter {
public:
    MIDIFileWriter(const Music& music, const PlaybackPreferences& preferences)
        : MIDIFileWriter(music, preferences, preferences.exportResolution, Tracks::OfInstruments) {}
    virtual ~MIDIFileWriter() = default;

    // Throws when the file can't be written; one that was there is still the old one then.
    void Write(const DiskFile& file);

protected:
    enum class Tracks { OfInstruments, One };
    // The resolution is in ticks a crotchet.
    MIDIFileWriter(const Music& music, const PlaybackPreferences& preferences, int resolution,
                   Tracks tracks);

    const Music& GetMusic() const { return music_; }
    const PerformanceOrder& GetOrder() const { return order_; }
    int GetEntryCount() const { return entryCount_; }
    void SetEntryCount(int count) { entryCount_ = count; } // no more of the order is written
    int32_t GetUpbeatOffset() const { return upbeatOffset_; }
    bool IsSilent(int stave) const { return isSilent_[static_cast<size_t>(stave)]; }

    virtual void WriteStart();
    // Events of a bar beside those that sound.
    virtual void AddSigns(const PerformanceOrderEntry&, int32_t, std::vector<MIDIEvent>&) const {}
    virtual void WriteEvents(std::vector<MIDIEvent>& events); // all of them, by time
    virtual std::string MakeMoreChunks() const { return {}; } // behind the tracks
    void WriteMeter();                                        // that of the start
    void WriteEvent(const MIDIEvent& event);
    // When the music begins, by the time of the file.
    void SetOffset(int32_t offset) { offset_ = offset; }

private:
    static constexpr int kUnknown = -1;
    // What a channel was told last, so that nothing is said twice.
    struct ChannelSound {
        int bankHigh = kUnknown;
        int bankLow = kUnknown;
        int program = kUnknown;
    };
    using ChannelSounds = std::array<ChannelSound, 16>;
    // Its events, as they stand in the file.
    struct Track {
        String name;
        std::string bytes;
        int64_t lastTick = 0;
        ChannelSounds sounds; // as the track alone tells them
    };

    std::vector<MIDIEvent> Render();
    void ChooseCodePage(const std::vector<MIDIEvent>& events);
    void MakeTracks();
    void AddMeter(const PerformanceOrderEntry& span, int32_t time, std::vector<MIDIEvent>& events);
    bool IsWritten(const MIDIEvent& event) const;
    size_t GetTrack(const MIDIEvent& event) const;
    void WriteSound(Track& track, int32_t time, int channel, const MIDIPatch& patch);
    void WriteChannelMessage(Track& track, int32_t time, const MIDIEvent& event);
    void WriteMessage(Track& track, int32_t time, ShortMessage message);
    bool IsNews(ShortMessage message, ChannelSounds& sounds) const;
    void Append(Track& track, int32_t time, const std::string& message) const;

    const Music& music_;
    const PlaybackPreferences preferences_;
    int resolution_;
    Tracks layout_;
    int keyStave_; // whose keys are written
    PerformanceOrder order_;
    int entryCount_;
    int32_t upbeatOffset_; // what an upbeat lacks to a whole bar stands before it as a rest
    int32_t offset_;
    Meter meter_;               // the last one in the file
    std::vector<Track> tracks_; // the first is for what concerns all
    ChannelSounds sounds_;
    std::vector<int> trackOfStave_;
    std::vector<bool> isSilent_; // muted staves, which are left out
    int codePage_ = 0;           // of all texts
};
