#pragma once

#include "playback/order/performance_order.h"
#include "playback/render/click_notes.h"
#include "playback/render/expressive_time_map.h"
#include "playback/render/quarter_tones.h"
#include "playback/render/stave_outputs.h"
#include "playback/states/meter_play_state.h"
#include "playback/states/stave_play_state.h"
#include "score/playback/playback_dictionary.h"
#include "sounds/midi_event.h"

#include <map>
#include <memory>
#include <random>
#include <vector>

class Item;
class PlayingOptions;
class PreparedLibraries;
class TracedBars;

// Turns a score into timed events, one played bar after the other. The items of the bars do it
// through their effects, which call the operations below.
//
// Times are ticks, 256 to a quarter note; positions count from the start of the bar that is being
// rendered and may lie outside it. Tempi are quarter notes a minute.
class MIDIRenderer {
public:
    enum class Purpose {
        Playing,
        Tempo, // nothing but the changes of tempo; traces are the bars whose staves make some
        File,
    };
    enum class Mode {
        Normal,
        Chase, // the states follow the music, nothing is emitted
        TempoOnly,
    };

    // The music and the outputs have to outlive it.
    MIDIRenderer(const Music& music, const StaveOutputs& outputs, Purpose purpose);
    MIDIRenderer(const MIDIRenderer&) = delete;
    MIDIRenderer& operator=(const MIDIRenderer&) = delete;
    virtual ~MIDIRenderer();

    const Music& GetMusic() const { return music_; }
    const StaveOutputs& GetOutputs() const { return outputs_; }
    const PlayingOptions& GetOptions() const { return options_; }
    Purpose GetPurpose() const { return purpose_; }
    Mode GetMode() const { return mode_; }

    // What staves of sample libraries play differently in the order, null when none does. It has to
    // outlive the renderer.
    void SetLibraries(PreparedLibraries* libraries) { libraries_ = libraries; }
    PreparedLibraries* GetLibraries() const { return libraries_; }

    // Rendering (midi_renderer_bars.cpp). After BeginRender and PrepareStart, RenderBar renders the
    // current entry of the order and answers how much later the next one begins; AdvanceEntry goes
    // on to it.
    void BeginRender(const std::vector<PerformanceOrderEntry>& order);
    // What the music before the start leaves behind is worked out there. Bars that are counted in
    // come first.
    void PrepareStart(int entry, int16_t position, const TracedBars& traces, int countInBars = 0);
    int RenderBar(int16_t startPosition = kBarStart);
    void AdvanceEntry() { ++entry_; }
    bool IsAtEnd() const { return entry_ >= static_cast<int>(order_.size()); }
    int GetEntry() const { return entry_; }
    const PerformanceOrderEntry& GetSpan() const { return order_[entry_]; }
    // When the bar at hand begins, since playing began.
    int32_t GetBarStartTick() const { return tickOffset_ - startPosition_; }
    int GetStartPosition() const { return startPosition_; } // of the bar at hand
    int32_t GetTime() const { return tickOffset_; }         // up to which all is rendered
    // From there on, bars that are still to be rendered can bring notes: a glissando sounds only
    // when the note is known to which it leads.
    int32_t GetWaitingTick() const;
    // What is rendered next comes so much later.
    void AdvanceTime(int32_t ticks) { tickOffset_ += ticks; }

    // For both, before the start. The metronome clicks in every bar.
    void SetClick(const ClickStyle& style) {
        click_ = style;
        hasClick_ = true;
    }
    const ClickStyle& GetClickStyle() const { return click_; }
    // Cue notes help players to come in; songs that are sung along do without them.
    void SetPlaysCueNotes(bool on) { playsCueNotes_ = on; }
    bool PlaysCueNotes() const { return playsCueNotes_; }
    // Voices that say nothing, by stave: they are being recorded anew.
    void SetSilentVoices(std::map<int, uint8_t> voices) { silentVoices_ = std::move(voices); }
    bool IsSilent(const Item& item) const;
    // Marks where the frames of a time code begin. The times are in 1/100000 seconds, that of the
    // start on the score's clock.
    void SetTimeCode(int64_t framePeriod, int64_t startTime);

    // Brings a state of its own past a stretch of a bar, whatever is being rendered.
    void Follow(StavePlayState& state, const PerformanceOrderEntry& span);

    // Events that wait to be sent, in order once a bar is rendered.
    std::vector<MIDIEvent>& GetPending() { return pending_; }

    MeterPlayState& GetMeterState() { return meter_; }

    const PlaybackDictionary& GetStaveWords() const { return staveWords_; }
    const PlaybackDictionary& GetSystemWords() const { return systemWords_; }

    // Notes. Pitches are quarter tones, velocities go up to 127.
    struct TimedNote {
        uint8_t pitch = 0;
        int velocity = 0;
        int start = 0;
        int end = 0;
        const Item* source = nullptr;
        OtherSound sound = {};
    };
    void AddTimedNote(const TimedNote& note);
    int AddNoteOn(const TimedNote& note); // AddNoteOff has to follow; answers when it is played
    void AddNoteOff(uint8_t pitch, int position, const OtherSound& sound);

    // The sound of the stave.
    void AddProgramChange(const MIDIPatch& patch, int position);
    void FollowSound(const MIDIPatch& patch) { patch_ = patch; } // its device was told before
    void AddControlChange(int controller, int value, int position);
    void AddVolume(int value, int position) {
        AddControlChange(kVolumeController, value, position);
    }
    void AddPan(int value, int position); // -100 to 100
    void AddReverb(int value, int position);
    void AddSustain(bool on, int position);
    std::optional<MIDIPatch> FindSound(const String& name) const;
    static constexpr int kOrdinaryBendRange = 2; // semitones
    void SetBendRange(int semitones, int position);
    void AddPitchBend(double amount, int position); // -1 to 1, of the range
    // Sample libraries change their sound when a key is touched that plays no note.
    void AddKeySwitch(int key, int position);
    // Any other message of the stave's channel.
    void AddMessage(int status, int data1, int data2, int position);
    void AddSystemExclusive(bool isPart, std::vector<uint8_t> bytes, int position);

    // What the music says.
    void SetTempo(double quartersPerMinute, int position, const Item* source = nullptr);
    double GetTempo(int position) const;
    int ToTicks(double seconds, int position) const;
    // The music rests on what ends there, for so many seconds.
    void AddTempoHold(double seconds, int end);
    // So many of its last ticks are stretched.
    static int GetHoldLength(double seconds);
    void AddTimeSignature(const Meter& meter, int position);
    void AddKeySignature(int sharps, bool isMajor, int position);
    void AddText(MetaType type, const String& text, int position); // in files alone

    // Between 0 and 1. Two renderings of a score are equal: every start begins anew.
    double Random() { return std::generate_canonical<double, 24>(random_); }
    double NormalDeviate(); // mean 0, standard deviation 1

private:
    void SelectStave(int index); // -1: the system stave
    double FindTempoAtStart();
    void CountIn(int bars);
    bool PausesAfter(const PerformanceOrderEntry& span) const;
    bool EndsSong(const PerformanceOrderEntry& span) const;
    void AddBarClicks(const PerformanceOrderEntry& span);
    void AddBarMarkers(const PerformanceOrderEntry& span);
    void AddFrameMarkers(int barEnd);
    void SortNewEvents();
    void BendQuarterTones();
    void FollowBar(bool isLast);
    void TakeTempoOfBar(const PerformanceOrderEntry& span);
    void TakeMeterOfBar(int bar);
    void TakeExpressionOfBar(const PerformanceOrderEntry& span);
    void BeginSong(StavePlayState& state, const PerformanceOrderEntry& span);
    void TakeExpression(StavePlayState& state, const StavePlayState::Expression& expression,
                        const PerformanceOrderEntry& span);
    void TakeLinesOfBar(const PerformanceOrderEntry& span);
    bool GoesBack(int entry) const;
    void SendInitialSounds();
    void RenderSystemStave(const PerformanceOrderEntry& span);
    void RenderStaves(const PerformanceOrderEntry& span);

    MIDIEvent MakeEvent(int position, ShortMessage message) const;
    void AddEvent(MIDIEvent event);
    void AddKey(ShortMessage message, int position, int time, const TimedNote& note);
    int Express(int position); // where a note is played that is written there
    void AddMarker(MetaType type, int position);
    void AddTempoEvent(double microsecondsPerQuarter, int position, const Item* source);
    void PlayTempoHolds();
    int FindGraceNotesBefore(int position) const;

    const Music& music_;
    const PlayingOptions& options_;
    const StaveOutputs& outputs_;
    const Purpose purpose_;
    Mode mode_ = Mode::Normal;

    PlaybackDictionary staveWords_;
    PlaybackDictionary systemWords_;

    std::vector<PerformanceOrderEntry> order_;
    const TracedBars* traces_ = nullptr;
    PreparedLibraries* libraries_ = nullptr;
    int entry_ = 0;
    int startPosition_ = 0; // of the bar at hand
    int32_t tickOffset_ = 0;

    MeterPlayState meter_;
    std::vector<std::unique_ptr<StavePlayState>> staves_;
    std::vector<MIDIEvent> pending_;
    size_t firstNew_ = 0; // of the pending events, the first that the bar at hand has made
    QuarterTones quarterTones_;
    bool hasQuarterTones_ = false;

    const StaveChannel* channel_ = nullptr; // of the stave at hand
    OutputAddress address_;
    int staveIndex_ = -1;
    MIDIPatch patch_;

    struct TempoChange {
        int position;
        double tempo;
    };
    std::vector<TempoChange> tempi_; // of the bar at hand; the first is the one that it begins with
    // What the bars began with when they were played first.
    struct BarTempo {
        double tempo;
        double marked;
        const SwingPattern* swing;
    };
    std::map<int, BarTempo> barTempi_;
    // The same of the staves, for bars that the music comes back to; empty before it was there.
    std::map<int, std::vector<StavePlayState::Expression>> expressions_;
    struct TempoHold {
        int end;
        double seconds;
    };
    std::vector<TempoHold> holds_;               // the same
    std::unique_ptr<ExpressiveTimeMap> timeMap_; // null: the notes come as the tempo says
    std::minstd_rand random_;

    ClickStyle click_;
    bool hasClick_ = false; // in the bars; those that are counted in always have it
    bool playsCueNotes_ = true;
    std::map<int, uint8_t> silentVoices_;
    int64_t framePeriod_ = 0; // 0: no time code
    int64_t clock_ = 0;       // at the start of the bar at hand
    int64_t frameTempo_ = 0;  // there, in microseconds a quarter note
};
