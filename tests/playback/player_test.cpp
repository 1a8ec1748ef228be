/*
 * Plays scores through the player into an output that makes no sound, and compares what arrives
 * there. The player submits blocks of events ahead of time; the collector holds them until a test
 * plays one, notes its keys, clicks and tempi, and reports it back, which lets the player go on.
 * Time therefore moves only when a test asks for it. The fixture owns score, output and player,
 * and a test may attach a score of its own instead.
 */
#include "playback/player/midi_play.h"

#include "playback/playback_preferences.h"
#include "playback/played_score.h"
#include "playback/player/stave_mix.h"
#include "score/instruments/stave_channel.h"
#include "score/playback/playback_data.h"
#include "sounds/midi_device_type.h"
#include "sounds/midi_equipment.h"

#include <gtest/gtest.h>

#include <set>

namespace {

// Keeps what it is given, and says that it was played when it is told to.
class BlockCollector : public PlayOutput {
public:
    void RebuildDeviceTable() override {}
    void OpenDevices(const std::vector<int32_t>&) override {}
    void CloseDevices() override {}
    bool AreDevicesOpen() const override { return true; }
    void SetPlayingOptions(const PlayingOptions&) override {}
    // Ticks count from 0 again at each start, but the lists of keys and clicks are kept; a test
    // that plays twice must clear them itself.
    void PrepareToPlay(bool, std::optional<uint32_t>, int) override { time_ = 0; }
    void SendInitialSound(const OutputAddress&, int) override {}
    int GetStartDelay() const override { return -1; }
    void AfterStartDelay() override {}
    void Start() override {}
    void Pause() override {}
    void Stop(bool) override { blocks_.clear(); }
    void SetSpeed(int) override {}
    // Only the address is kept. The block stays with the player, and PlayBlock empties it before
    // reporting it.
    void SubmitBlock(EventBlock& block) override { blocks_.push_back(&block); }
    // The front block counts as the one now sounding, so it stays; those behind it are emptied and
    // dropped, and their number is returned. At least one block must be waiting.
    TakenBack TakeBackBlocks() override {
        const TakenBack taken{blocks_.front(), static_cast<int>(blocks_.size()) - 1};
        for (size_t i = 1; i < blocks_.size(); ++i)
            blocks_[i]->Clear();
        blocks_.resize(1);
        return taken;
    }
    // Ignores the moment it is asked about: a test sets the clock by writing to now.
    int32_t TicksAt(uint32_t) const override { return now; }
    uint32_t GetTempo() const override { return 500000; }
    void SetStaveMute(int stave, StaveOutput output) override {
        if (output == StaveOutput::Silent) silent.push_back(stave);
    }
    void SetStaveVolume(int stave, int volume, const OutputAddress&) override {
        volumes.push_back({stave, volume});
    }
    void SetStavePan(int, int pan, const OutputAddress&) override { pans.push_back(pan); }
    void SetStaveSound(int, const MIDIPatch&) override {}
    void SendToPort(ShortMessage, int32_t) override {}
    void SendSystemExclusive(std::span<const uint8_t> data, bool, int32_t) override {
        // The first byte is enough to show that something was sent, and in which order among the
        // short messages.
        sentAtOnce.push_back(data[0]);
    }
    void SendEventToPort(ShortMessage message, int32_t, const SoundRequest&) override {
        sentAtOnce.push_back(message);
    }
    void SetOutputEnabled(bool) override {}
    void Audition(const OutputAddress&, const AuditionNotes&) override {}

    // "0 C4 1024": when each key is pressed, and which.
    bool PlayBlock(MIDIPlay& player) {
        if (blocks_.empty()) return false;
        EventBlock& block = *blocks_.front();
        // The block leaves the queue before it is played, so that afterwards the front is the next
        // one, which a change of direction treats as sounding.
        blocks_.erase(blocks_.begin());
        for (; const EventBlock::Record* const record = block.GetCurrent(); block.MoveOn()) {
            // Records hold the distance from the one before; the sum runs on across blocks.
            time_ += record->delta;
            if (record->kind == EventKind::Meta && record->metaType == MetaType::TimeCode)
                player.OnTimeCode(record->value, false);
            // The value is in microseconds a quarter note, so 375000 becomes 160.
            if (record->kind == EventKind::Meta && record->metaType == MetaType::Tempo)
                tempi.insert(static_cast<int>(60000000 / record->value));
            // A note-on with velocity 0 is a release in MIDI and does not count as a press.
            const bool isNoteOn = record->kind == EventKind::Channel &&
                                  (record->message & 0xf0) == kNoteOn &&
                                  record->message >> 16 & 0xff;
            // Negative staves carry the click. Leaving the loop body here keeps its keys out of
            // the lists of notes and out of keysDown.
            if (record->staveIndex < 0) {
                if (isNoteOn) clicks.push_back(time_);
                continue;
            }
            if (record->kind == EventKind::Channel && isNoteOn)
                keys.push_back({time_, static_cast<int>(record->message >> 8 & 0xff)});
            if (record->kind == EventKind::Channel && isNoteOn)
                velocities.insert(static_cast<int>(record->message >> 16 & 0xff));
            if (record->kind == EventKind::Channel && !isNoteOn && IsOff(*record))
                released.push_back(time_);
            // Back at 0 once the presses and releases balance, which shows that no key is left
            // hanging.
            keysDown += record->kind != EventKind::Channel ? 0
                        : isNoteOn                         ? 1
                        : IsOff(*record)                   ? -1
                                                           : 0;
        }
        // The label is taken out before the block is emptied. The player is told last, when it can
        // have the block back.
        const EventBlock::Label label = block.label;
        block.Clear();
        player.OnBlockPlayed(label);
        return true;
    }
    size_t GetWaiting() const { return blocks_.size(); }

    std::vector<std::pair<int, int>> keys; // tick and key
    std::vector<int> clicks;               // ticks
    std::vector<int> released;
    int32_t now = 0; // tick
    std::set<int> velocities;
    std::set<int> tempi; // quarter notes a minute
    int keysDown = 0;
    std::vector<int> silent;
    std::vector<std::pair<int, int>> volumes; // of staves, as the mixer sends them
    std::vector<int> pans;
    std::vector<ShortMessage> sentAtOnce;

private:
    // Also true for a note-on, so it is right only after presses with a velocity have been ruled
    // out, as PlayBlock does.
    static bool IsOff(const EventBlock::Record& record) {
        const int status = record.message & 0xf0;
        return status == kNoteOff || status == kNoteOn;
    }

    std::vector<EventBlock*> blocks_;
    int time_ = 0;
};

// One output, with a harp of a sample library.
class HarpMachine : public EquipmentSource {
public:
    // Registers the device type for the whole program and then reads the equipment with this
    // object as its source. The pointer to the type must be set before that, since ListOutputs
    // hands it on.
    HarpMachine() {
        auto type = std::make_unique<MIDIDeviceType>(u"Library");
        type->library = SoundLibrary::GPO;
        auto harp = std::make_unique<MIDINamedPatch>(MIDIPatch{}, u"Harp");
        // These two settings account for what the tests see: playing styles chosen by extra low
        // keys, and volume sent as a controller.
        harp->keySwitchType = KeySwitchType::GPOHarp;
        harp->volumeType = VolumeType::ModWheel;
        type->EditPatches().push_back(std::move(harp));
        type_ = &GetMIDIDeviceTypes().Add(std::move(type));
        GetEquipment().Read(nullptr, *this);
    }
    ~HarpMachine() override {
        // The equipment goes first, because its output still points to the type that is removed
        // next.
        GetEquipment().Clear();
        GetMIDIDeviceTypes().Remove(*type_);
    }
    std::vector<MIDIEquipment> ListOutputs() override {
        MIDIEquipment output;
        output.portId = 0;
        output.type = type_;
        return {output};
    }
    std::vector<MIDIInputEquipment> ListInputs() override { return {}; }

private:
    const MIDIDeviceType* type_;
};

class Player : public testing::Test {
protected:
    // Each bar is a semibreve, a step above the one before.
    void Write(int bars) {
        const char* const notes[] = {"c4/1", "d4/1", "e4/1", "f4/1",
                                     "g4/1", "a4/1", "b4/1", "c5/1"};
        // The eight pitches start over after bar 8, so bar 9 would be c4 again.
        for (int bar = 1; bar <= bars; ++bar)
            sketch_.Write(0, bar, 1, notes[(bar - 1) % 8]);
        player_.SetOutput(output_);
        player_.AttachScore(&sketch_.music);
    }
    PerformanceOrder Order() const { return PerformanceOrder(sketch_.music, false); }

    PlayedScore sketch_;
    BlockCollector output_;
    const PlaybackPreferences preferences_;
    // Declared last and so destroyed first, while the score, output and preferences it works with
    // still exist.
    MIDIPlay player_{preferences_};
};

using Keys = std::vector<std::pair<int, int>>;

} // namespace

TEST_F(Player, KeepsAFewBarsAheadAndStopsAfterTheLast) {
    Write(8);
    ASSERT_TRUE(player_.Play(Order(), {}, 100));
    // Five bars wait before anything has sounded. The loop below checks that playing a block never
    // lets the queue grow beyond that.
    EXPECT_EQ(output_.GetWaiting(), 5U);
    while (output_.PlayBlock(player_))
        EXPECT_LE(output_.GetWaiting(), 5U);
    EXPECT_EQ(output_.keys, (Keys{{0, 60},
                                  {1024, 62},
                                  {2048, 64},
                                  {3072, 65},
                                  {4096, 67},
                                  {5120, 69},
                                  {6144, 71},
                                  {7168, 72}}));
    EXPECT_EQ(output_.keysDown, 0);
    EXPECT_EQ(player_.GetState(), PlayerState::Stopped);
}

TEST_F(Player, PlaysFromOnePlaceToAnother) {
    Write(8);
    MIDIPlay::Range range;
    range.from = {3, 3, 0};
    // Tick 1024 is the end of bar 4, so that bar is still heard in full. The ticks in the output
    // count from the start of playing, not of the score.
    range.until = PlayPosition{4, 4, 1024};
    player_.Play(Order(), range, 100);
    while (output_.PlayBlock(player_)) {
    }
    EXPECT_EQ(output_.keys, (Keys{{0, 64}, {1024, 65}}));
    // A start beyond the last bar is refused by the return value.
    range.from = {99, 99, 0};
    EXPECT_FALSE(player_.Play(Order(), range, 100));
}

TEST_F(Player, LeavesTheLineAtTheEndOfTheMusic) {
    class Line : public MIDIPlayCallback {
    public:
        void OnPlayPosition(const PlayPosition& place, bool) override { last = place; }
        PlayPosition last;
    } line;
    Write(2);
    player_.AddCallback(line);
    player_.Play(Order(), {}, 100);
    while (output_.PlayBlock(player_)) {
    }
    // A late report must not move the line back: the last place stays the end of bar 2.
    player_.OnPosition(1, 1, 0, true); // was on its way when the music stopped
    EXPECT_EQ(line.last, (PlayPosition{2, 2, 1024}));
    // The callback is a local object and would be gone before the player of the fixture.
    player_.RemoveCallback(line);
}

TEST_F(Player, TellsTheTimeWhileANoteLasts) {
    class Clock : public MIDIPlayCallback {
    public:
        void OnPlayTime(int64_t time) override { times.push_back(time); }
        std::vector<int64_t> times;
    } clock;
    Write(2);
    player_.AddCallback(clock);
    MIDIPlay::Range range;
    // Starts halfway through a semibreve, so no key is pressed while the time passes.
    range.from = {2, 2, 512};
    range.startTime = 360000;
    range.framePeriod = 50000;
    player_.Play(Order(), range, 100);
    while (output_.PlayBlock(player_)) {
    }
    // Times fall on multiples of the frame period, not on steps from the start: after 360000 comes
    // 400000 and not 410000.
    EXPECT_EQ(clock.times, (std::vector<int64_t>{400000, 450000}));
    player_.RemoveCallback(clock);
}

TEST_F(Player, GraceNotesComeBeforeTheirBarline) {
    Write(2);
    Bar& bar = sketch_.Write(0, 2, 1, "g:b4/16 c5/1");
    // Moves the grace note to the left of its barline. It is written in bar 2 but has to be heard
    // while bar 1 still lasts.
    bar.Items().At(0)->SetDx(-48, BarEditContext(EditContext(), 2));
    player_.Play(Order(), {}, 100);
    while (output_.PlayBlock(player_)) {
    }
    ASSERT_EQ(output_.keys.size(), 3U);
    EXPECT_LT(output_.keys[1].first, 1024);
    // The main note keeps its place on the barline; the grace note takes its time from bar 1.
    EXPECT_EQ(output_.keys[2], std::pair(1024, 72));
}

TEST_F(Player, AGlissandoTakesItsTimeAfterATieOverBars) {
    Write(5);
    for (const int bar : {1, 2, 3})
        sketch_.Write(0, bar, 1, bar < 3 ? "c4/1~" : "c4/1");
    sketch_.AddLine(0, 1, 0, 3 * kWholeNote, StyleIds::LineStaffGlissStraight);
    player_.Play(Order(), {}, 100);
    while (output_.PlayBlock(player_)) {
    }
    // From key 60 to 65 there are five steps in the 3072 ticks of the tie, 614.4 each. Fractions
    // are dropped, so the third key, at 1228.8, comes at 1228.
    EXPECT_EQ(
        output_.keys,
        (Keys{{0, 60}, {614, 61}, {1228, 62}, {1843, 63}, {2457, 64}, {3072, 65}, {4096, 67}}));
}

TEST_F(Player, TurnsRoundWhileItPlays) {
    Write(8);
    MIDIPlay::Range range;
    range.from = {4, 4, 0};
    player_.Play(Order(), range, 100);
    output_.PlayBlock(player_); // bar 5 sounds now
    // Bar 5 is already sounding and is finished forwards in the list below; the bars waiting
    // behind it are replaced by bar 4 and bar 3.
    player_.SetDirection(true);
    output_.PlayBlock(player_);
    output_.PlayBlock(player_);
    player_.SetDirection(false); // while bar 3 sounds
    while (output_.PlayBlock(player_)) {
    }
    // Bars 4, 5, 4, 3 and then 4 to 8. The bar that sounds at a turn is not repeated, and the
    // ticks run on without a gap.
    EXPECT_EQ(output_.keys, (Keys{{0, 65},
                                  {1024, 67},
                                  {2048, 65},
                                  {3072, 64},
                                  {4096, 65},
                                  {5120, 67},
                                  {6144, 69},
                                  {7168, 71},
                                  {8192, 72}}));
}

TEST_F(Player, TurnsRoundAtTheTempoAndVolumeOfThePlace) {
    PlayedScore score;
    for (int bar = 1; bar <= 6; ++bar)
        score.Write(0, bar, 1, "c4/1");
    // Both signs stand in bar 1, which is not reached here. Going backwards from bar 5, the player
    // has to know what holds at each bar without having passed the signs.
    score.AddSystemText(1, 0, u"q = 160");
    score.AddText(0, 1, 0, u"pp");
    player_.SetOutput(output_);
    player_.AttachScore(&score.music);
    MIDIPlay::Range range;
    range.from = {5, 5, 0};
    player_.Play(PerformanceOrder(score.music, false), range, 100);
    player_.SetDirection(true);
    // Three blocks: bars 5, 4 and 3.
    for (int bar = 5; bar > 2; --bar)
        output_.PlayBlock(player_);
    constexpr int beatsPerMinute = 160;
    EXPECT_EQ(output_.tempi, (std::set<int>{beatsPerMinute}));
    // One velocity in the whole set means that the dynamic was the same in the three bars.
    EXPECT_EQ(output_.velocities.size(), 1U);
    // The score is local and ends before the player, so it is detached first. The same holds for
    // the quartet below.
    player_.AttachScore(nullptr);
}

TEST_F(Player, CountsInBeforeTheMusic) {
    Write(4);
    MIDIPlay::Range range;
    range.from = {3, 3, 512};
    range.countInBars = 1;
    range.hasClick = true;
    player_.Play(Order(), range, 100);
    EXPECT_EQ(output_.silent, std::vector<int>{}); // whatever the mixer says of the click
    const auto at = [&](int tick) {
        output_.now = tick;
        return player_.GetPositionAt(0);
    };
    // The count-in lasts 1024 ticks, during which the place stands still at the start. After that,
    // tick 1124 is 100 ticks further, at 612.
    EXPECT_EQ(at(1000), (PlayPosition{3, 3, 512}));
    EXPECT_TRUE(player_.IsCountingIn(0));
    EXPECT_EQ(at(1024 + 100), (PlayPosition{3, 3, 612}));
    EXPECT_FALSE(player_.IsCountingIn(0));
    EXPECT_EQ(at(1024 + 512 + 3), (PlayPosition{4, 4, 3}));
    // 512 ticks on is exactly the barline, which is given as the start of bar 4 and not as tick
    // 1024 of bar 3.
    EXPECT_EQ(player_.GetPositionAfter({3, 3, 512}, 2 * 256), (PlayPosition{4, 4, 0}));
    while (output_.PlayBlock(player_)) {
    }
    // The semibreve of bar 3 began before the starting place and is not struck. Bar 4 follows the
    // count-in and half a bar, at 1536.
    EXPECT_EQ(output_.keys, (Keys{{1024 + 512, 65}}));
    // Four clicks of the count-in, two for the rest of bar 3 and four for bar 4.
    EXPECT_EQ(output_.clicks,
              (std::vector<int>{0, 256, 512, 768, 1024, 1280, 1536, 1792, 2048, 2304}));
}

TEST_F(Player, TiedNotesEndWhereTheMusicTurnsRound) {
    Write(8);
    sketch_.Write(0, 4, 1, "f4/1~");
    sketch_.Write(0, 5, 1, "f4/1");
    MIDIPlay::Range range;
    range.from = {4, 4, 0};
    player_.Play(Order(), range, 100);
    // Turned before the first block is played, so bar 4 sounds once and bar 3 comes next.
    player_.SetDirection(true);
    output_.PlayBlock(player_);
    output_.PlayBlock(player_);
    EXPECT_EQ(output_.keys, (Keys{{0, 65}, {1024, 64}}));
    // The tie leads to bar 5, which no longer follows, so the key must come up at the end of bar 4
    // and not stay down.
    EXPECT_EQ(output_.released, (std::vector<int>{1024, 2048}));
    player_.Stop();
}

TEST_F(Player, OnlyChosenStavesAreHeard) {
    ScoreSketch quartet(4);
    for (int stave = 0; stave < 4; ++stave)
        quartet.Write(stave, 1, 1, "c4/1");
    player_.SetOutput(output_);
    player_.AttachScore(&quartet.music);
    MIDIPlay::Range range;
    range.staves = {2};
    player_.Play(PerformanceOrder(quartet.music, false), range, 100);
    // Besides the three other staves the click is silenced, as the range does not ask for it.
    EXPECT_EQ(output_.silent, (std::vector<int>{0, 1, 3, -1}));
    player_.AttachScore(nullptr);
}

TEST_F(Player, TheMixerSendsOnlyWhatHasChanged) {
    Write(2);
    MIDIPlay::Range range;
    range.hasClick = true;
    player_.Play(Order(), range, 100);
    const int click = GetMixChannel(sketch_.music, kClickStave).GetVolume();
    EXPECT_EQ(output_.volumes, (Keys{{kClickStave, click}})); // of which the music says nothing
    output_.pans.clear();
    // Nothing has changed since the start, so this call must send nothing.
    player_.SendStaveMix(0);
    GetMixChannel(sketch_.music, 0).SetVolume(60, EditContext());
    // Twice, to show that the new volume goes out once and is then remembered.
    for (int i = 0; i < 2; ++i)
        player_.SendStaveMix(0);
    EXPECT_EQ(output_.volumes, (Keys{{kClickStave, click}, {0, 60}}));
    EXPECT_EQ(output_.pans, std::vector<int>{});
    player_.Stop();
}

TEST_F(Player, InstrumentsOfLibrariesEndInTheirOrdinaryWay) {
    const HarpMachine machine;
    sketch_.Write(0, 1, 1, "c4/2!7 c4/2");
    player_.SetOutput(output_);
    player_.AttachScore(&sketch_.music);
    player_.Play(Order(), {}, 100);
    while (output_.PlayBlock(player_)) {
    }
    constexpr int ordinary = 0;
    constexpr int harmonic = 2;
    // The low keys choose the way of playing: the ordinary one at the start, the harmonic before
    // the first note, and the ordinary one again before the second.
    EXPECT_EQ(output_.keys,
              (Keys{{0, ordinary}, {0, harmonic}, {0, 60}, {512, ordinary}, {512, 60}}));
    ASSERT_GE(output_.sentAtOnce.size(), 2U);
    // After the last note the ordinary key is pressed and released directly, outside the blocks,
    // so that the instrument is not left in another way of playing.
    EXPECT_EQ(*(output_.sentAtOnce.end() - 2), PackMessage(kNoteOn, ordinary, 1));
    EXPECT_EQ(output_.sentAtOnce.back(), PackMessage(kNoteOff, ordinary, 1));
    const size_t sent = output_.sentAtOnce.size();
    player_.Stop();
    // Playing has already ended by itself, so stopping again must not send the key a second time.
    EXPECT_EQ(output_.sentAtOnce.size(), sent);
}

TEST_F(Player, NotesThatAreTriedOutSoundWithLibrariesToo) {
    const HarpMachine machine;
    Bar& bar = sketch_.Write(0, 1, 1, "c4/1");
    player_.SetOutput(output_);
    player_.AttachScore(&sketch_.music);
    player_.PlayNoteRestNow(static_cast<const NoteRest&>(*bar.Items().At(0)),
                            StavePlayState(sketch_.music.GetStaveAt(0)));
    constexpr int modulationWheel = 1;
    // The note itself goes to Audition, which the collector ignores. What remains is the volume,
    // sent as a controller because the harp takes it that way.
    EXPECT_EQ(output_.sentAtOnce,
              (std::vector<ShortMessage>{PackMessage(kControlChange, modulationWheel, 100)}));
}

// A line that goes on from before, added after the music was played once.
TEST_F(Player, KnowsOfSignsThatCameSinceTheLastTime) {
    Write(4);
    const auto playFromThirdBar = [&] {
        // The collector keeps the keys of earlier runs, and front() has to be the first of this
        // one.
        output_.keys.clear();
        MIDIPlay::Range range;
        range.from = {3, 3, 0};
        EXPECT_TRUE(player_.Play(Order(), range, 100));
        while (output_.PlayBlock(player_)) {
        }
        return output_.keys.front().second;
    };
    EXPECT_EQ(playFromThirdBar(), 64);
    const EditContext edit;
    // The line starts in bar 1 and reaches over four bars, while playing starts in bar 3; the
    // player must find a sign that begins before its starting place.
    sketch_.AddLine(0, 1, 0, 4 * kWholeNote, StyleIds::LineStaffOctavaPlus8);
    edit.Changes().AddRedrawStave(1);
    // The player is told of the edit, so that the second run does not rest on what it knew from
    // the first.
    player_.ScoreChanged(edit.Changes());
    // An octave above the 64 heard before: 64 + 12.
    EXPECT_EQ(playFromThirdBar(), 76);
}
