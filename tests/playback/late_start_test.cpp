/*
 * Checks that music which starts somewhere in the middle sounds as if it had been played up to
 * there. TracedBars is brought up to date and handed to PrepareStart, which follows BeginRender;
 * after that RenderBar, AdvanceTime and AdvanceEntry take turns until the order ends. The
 * PlayStates tests put the same question to a ScorePlayStateCache, which answers for a stave, a
 * bar and a position and has to be told of edits through OnScoreChanged.
 */
#include "playback/played_score.h"

#include "playback/states/play_state_cache.h"
#include "score/bars/changed_bars.h"
#include "score/playback/keyword_edits.h"
#include "score/playback/playback_data.h"
#include "score/undo/edit_history.h"
#include "sounds/midi_device_type.h"

#include <gtest/gtest.h>

#include <set>

namespace {

// A device that knows a sound by name.
class StringsOutput : public StaveOutputs {
public:
    // General MIDI has its plucked strings here when programs are counted from 0, as they are
    // sent.
    static constexpr uint8_t kPizzicato = 45;

    StringsOutput() {
        type_.EditPatches().push_back(std::make_unique<MIDINamedPatch>(
            MIDIPatch{.program = kPizzicato}, String(u"Pizzicato Strings")));
    }
    const MIDIDeviceType* GetDeviceType(const StaveChannel&) const override { return &type_; }

private:
    MIDIDeviceType type_{u"Strings"};
};

// What sounds from a bar on, and the programs in force there.
struct Played {
    // These times count from the start of the heard bar, so two runs that began in different
    // places can be compared as a whole.
    std::vector<PlayedNote> notes;
    int program = 0;
    bool operator==(const Played&) const = default;
};

// Plays the written order from one of its entries to the end and keeps the notes from heardBar on.
// As the order begins with bar 0, the number of an entry is also that of its bar.
Played PlayFrom(const Music& music, int startEntry, int heardBar, int16_t position = kBarStart) {
    const StringsOutput outputs;
    TracedBars traces(music);
    traces.Update();
    MIDIRenderer renderer(music, outputs, MIDIRenderer::Purpose::Playing);
    std::vector<PerformanceOrderEntry> order = WrittenOrder(music);
    order[startEntry].start = position;
    renderer.BeginRender(order);
    renderer.PrepareStart(startEntry, position, traces);
    for (; !renderer.IsAtEnd(); renderer.AdvanceEntry())
        renderer.AdvanceTime(renderer.RenderBar());

    Played played;
    std::vector<MIDIEvent> heard;
    for (const MIDIEvent& event : renderer.GetPending()) {
        // The status is in the lowest byte and the program in the next. Later messages overwrite
        // earlier ones, so what remains is the last program of the first stave up to the heard
        // bar, or 0 if none was sent.
        if ((event.message & 0xf0) == kProgramChange && event.staveIndex == 0 &&
            event.bar <= heardBar)
            played.program = event.message >> 8;
        if (event.bar >= heardBar) heard.push_back(event);
    }
    // Bar 0 takes no time, hence the 1 as the least start. Reached from entry 0, bar 110 begins at
    // 109 whole notes; started at entry 110, it begins at 0. This holds as long as the bars last a
    // whole note.
    const int32_t start = (heardBar - std::max(startEntry, 1)) * kWholeNote;
    for (MIDIEvent& event : heard)
        event.time -= start;
    played.notes = NotesOf(heard);
    return played;
}

} // namespace

TEST(LateStart, SoundsAsWhenItIsReachedFromTheBeginning) {
    constexpr int bars = 120;
    PlayedScore score(2);
    for (int bar = 1; bar <= bars; ++bar)
        score.Write(0, bar, 1, "c4/4 d4/8 e4/8 f4/4 g4/4");
    score.AddText(0, 3, 0, u"pp");
    score.AddLine(0, 4, 0, kWholeNote, StyleIds::LineStaffHairpinCrescendo);
    score.AddText(0, 5, 512, u"pizz.");
    // The line is as long as the whole score and begins in bar 7, so it is still open in bar 110,
    // where it lifts the first c4 from 60 to 72.
    score.AddLine(0, 7, 0, bars * kWholeNote, StyleIds::LineStaffOctavaPlus8);
    score.SetClef(0, StyleIds::ClefBass, 9);

    const Played reached = PlayFrom(score.music, 0, 110);
    EXPECT_EQ(reached.program, StringsOutput::kPizzicato);
    EXPECT_EQ(reached.notes.front().key, 72);
    // The resulting 35 is meant on a scale of 100, which gives 44 of 127.
    EXPECT_EQ(reached.notes.front().velocity, 44); // 25 and 10 more
    EXPECT_EQ(PlayFrom(score.music, 110, 110), reached);
}

TEST(LateStart, TheEndOfATremoloBeginsNoOther) {
    PlayedScore score;
    score.Write(0, 1, 1, "c4/4% e4/4% g4/2");
    // Playing starts at 256, on the second chord of the tremolo. The e4 has a tremolo mark too,
    // but as the end of a pair it opens no new one with the g4, so both are struck once.
    const Played played = PlayFrom(score.music, 1, 1, 256);
    ASSERT_EQ(played.notes.size(), 2U);
    EXPECT_EQ(played.notes[0].key, 64);
    EXPECT_EQ(played.notes[1].key, 67);
}

TEST(LateStart, ALineThatIsOpenKeepsThePedalDown) {
    PlayedScore score;
    for (int bar = 1; bar <= 5; ++bar)
        score.Write(0, bar, 1, "c4/1");
    score.AddLine(0, 1, 0, 3 * kWholeNote + 512, StyleIds::LineStaffPedal);
    TracedBars traces(score.music);
    traces.Update();
    const StaveOutputs outputs;
    MIDIRenderer renderer(score.music, outputs, MIDIRenderer::Purpose::Playing);
    renderer.BeginRender(WrittenOrder(score.music));
    renderer.PrepareStart(3, 256, traces);
    // Starting at 256 leaves 768 ticks of bar 3, and AdvanceTime moves the clock by what RenderBar
    // returns. Without it the events of bar 4 would be counted from 0 as well.
    renderer.AdvanceTime(renderer.RenderBar(256));
    renderer.AdvanceEntry();
    renderer.RenderBar();
    std::vector<std::pair<int, int>> pedal;
    for (const MIDIEvent& event : renderer.GetPending())
        if ((event.message & 0xffff) == PackMessage(kControlChange, 64))
            pedal.emplace_back(event.time, event.message >> 16);
    // The pedal line began two bars earlier, so it has to be pressed at once. It ends at 512 in
    // bar 4, which is 768 + 512 = 1280 after the start.
    EXPECT_EQ(pedal, (std::vector<std::pair<int, int>>{{0, 127}, {768 + 512, 0}}));
}

TEST(LateStart, WhatStandsBeforeItInItsBarCounts) {
    constexpr int pizzicato = 45;
    PlayedScore score;
    score.Write(0, 1, 1, "c4/2 c4/2");
    score.AddText(0, 1, 0, u"~P45 C11,90");
    TracedBars traces(score.music);
    traces.Update();
    const StaveOutputs outputs;
    MIDIRenderer renderer(score.music, outputs, MIDIRenderer::Purpose::Playing);
    renderer.BeginRender(WrittenOrder(score.music));
    // The text stands at 0 and playing begins at 512, so its program and controller reach the
    // device through the preparation.
    renderer.PrepareStart(1, 512, traces);
    renderer.RenderBar(512);
    std::vector<ShortMessage> sent;
    for (const MIDIEvent& event : renderer.GetPending()) {
        if (event.staveIndex != 0 || event.kind != EventKind::Channel) continue;
        sent.push_back(event.message);
        if ((event.message & 0xf0) == kNoteOn) {
            EXPECT_EQ(event.patch.program, pizzicato);
        }
    }
    // Exactly one of each: the messages must neither be lost nor be sent again when the bar is
    // rendered.
    EXPECT_EQ(std::count(sent.begin(), sent.end(), PackMessage(kProgramChange, pizzicato)), 1);
    EXPECT_EQ(std::count(sent.begin(), sent.end(), PackMessage(kControlChange, 11, 90)), 1);
}

// So does a note that is typed there.
TEST(PlayStates, TheNextSongBeginsWithoutTheDynamicsBefore) {
    PlayedScore score;
    score.AddBars(40);
    score.AddText(0, 2, 0, u"pp");
    score.AddText(0, 32, 0, u"f");
    score.BeginSong(31);
    ScorePlayStateCache cache(score.music, std::make_unique<StaveOutputs>());
    // Position 1 lies just behind the start of the bar, so a text at 0 already counts.
    const auto volumeAt = [&](int bar) {
        return cache.GetPlayState(0, bar, 1).GetVoice(0).volume;
    };
    EXPECT_EQ(volumeAt(30), 25);
    // The new song falls back to the usual 60, not to the 25 left by the pp, until the f of bar 32
    // brings 79.
    EXPECT_EQ(volumeAt(31), 60);
    EXPECT_EQ(volumeAt(35), 79);
}

TEST(PlayStates, AnyPlaceOfAStaveCanBeAsked) {
    PlayedScore score;
    score.AddBars(100);
    score.AddText(0, 5, 0, u"f");
    score.AddText(0, 59, 512, u"pp");
    ScorePlayStateCache cache(score.music, std::make_unique<StaveOutputs>());
    const auto volumeAt = [&](int bar, int position) {
        return cache.GetPlayState(0, bar, static_cast<int16_t>(position)).GetVoice(0).volume;
    };
    EXPECT_EQ(volumeAt(59, 0), 79);
    EXPECT_EQ(volumeAt(59, 513), 25);
    EXPECT_EQ(volumeAt(60, 0), 25);
    EXPECT_EQ(volumeAt(31, kBarStart), 79);
    // A state describes what holds before its position: at 0 in bar 5 the f standing there does
    // not count yet. In the same way the pp at 512 in bar 59 shows at 513.
    EXPECT_EQ(volumeAt(5, 0), 60);
    EXPECT_EQ(volumeAt(0, kBarStart), 60);
    EXPECT_EQ(volumeAt(500, 0), 25); // the last bar answers
    // Asking twice gives the same object, so the state is kept and not built again.
    EXPECT_EQ(&cache.GetPlayState(0, 70, 0), &cache.GetPlayState(0, 70, 0));

    // An edit counts from its bar on.
    score.AddText(0, 45, 0, u"mp");
    const EditContext edit;
    // The edit names bar 45 as changed. States from there on have to be worked out anew, which
    // gives bar 50 the 50 of the mp, while bar 44 still has the 79 of the f.
    edit.Changes().AddRedrawStave(45);
    cache.OnScoreChanged(edit);
    EXPECT_EQ(volumeAt(50, 0), 50);
    EXPECT_EQ(volumeAt(44, 0), 79);
}

TEST(PlayStates, ForgetWordsThatLeaveTheDictionary) {
    PlayedScore score;
    score.AddBars(3);
    score.AddText(0, 1, 0, u"pp");
    score.AddText(0, 2, 0, u"ff");
    ScorePlayStateCache cache(score.music, std::make_unique<StaveOutputs>());
    const auto volumeIn = [&](int bar) {
        return cache.GetPlayState(0, bar, kBarEnd).GetVoice(0).volume;
    };
    const int usual = volumeIn(0);
    EXPECT_EQ(volumeIn(1), 25);
    {
        ScopedEdit edit(score.music, u"Dictionary");
        ReplaceKeywords(score.music.GetPlaybackData().staveKeywords, {}, edit);
        // The cache has to hear of this before the history is cleared below. The words removed
        // from the dictionary live on in the history until then, and a state that still referred
        // to one would be left with a dangling pointer.
        cache.OnScoreChanged(edit);
    }
    score.music.GetHistory().Clear(); // frees them
    EXPECT_EQ(volumeIn(1), usual);
    EXPECT_EQ(volumeIn(2), usual);
}

// Dragging shows what it does while it goes on: only at its end others hear of it.
TEST(LateStart, KnowsOfAWordThatWasDraggedToAnotherBar) {
    PlayedScore score;
    for (int bar = 1; bar <= 5; ++bar)
        score.Write(0, bar, 1, "c4/1");
    score.AddText(0, 1, 0, u"ff");
    TracedBars traces(score.music);
    traces.Update();
    Bar& from = *score.music.GetStaveAt(0).GetBarAt(1);
    const EditContext edit;
    // This relies on the ff being the first item of bar 1, ahead of the note at the same position.
    std::shared_ptr<Item> word = from.DetachItem(*from.Items().At(0), edit);
    score.music.GetStaveAt(0).GetBarAt(3)->InsertItem(std::move(word), edit, false);
    // Forgets which bars the two steps above have marked and leaves just the news that playback
    // has changed. The traces have to find out by themselves that bar 1 lost the word and bar 3
    // gained it.
    edit.Changes().Reset();
    edit.Changes().SetPlaybackChanged();
    traces.OnEdit(edit.Changes());
    traces.Update();
    EXPECT_FALSE(traces.HasTraces(0, 1));
    EXPECT_TRUE(traces.HasTraces(0, 3));
}
