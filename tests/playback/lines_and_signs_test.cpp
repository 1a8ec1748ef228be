/*
 * Plays short scores and checks what lines, signs and stave types do to the notes and messages
 * that come out. PlayedScore holds the music, Render turns it into events, and NotesOf pairs these
 * into notes with start, end, key and velocity. A whole note has 1024 ticks, and notes without a
 * dynamic come with velocity 76. Where repeats matter, a test hands Render its own order of bars,
 * in which bar 0 takes no time; where the device matters, it hands over a small StaveOutputs of
 * its own.
 */
#include "playback/played_score.h"

#include "score/signatures/stave_type_change.h"
#include "sounds/midi_device_type.h"

#include <gtest/gtest.h>

#include <map>

namespace {

using Notes = std::vector<PlayedNote>;
using Keys = std::vector<int>;

// Gathers the messages of one kind with their times. The channel is masked out for the comparison
// but stays in the message returned, so the values expected by the tests are those of channel 0.
std::vector<std::pair<int, ShortMessage>> MessagesOf(const Music& music, int status) {
    std::vector<std::pair<int, ShortMessage>> messages;
    for (const MIDIEvent& event : Render(music))
        if (event.kind == EventKind::Channel &&
            (event.message & 0xf0) == static_cast<unsigned>(status))
            messages.emplace_back(event.time, event.message);
    return messages;
}

} // namespace

TEST(PlayedLines, OctaveLinesMoveWhatTheyCover) {
    PlayedScore score;
    score.Write(0, 1, 1, "c5/4 c5/4 c5/4 c5/4");
    score.AddLine(0, 1, 256, 512, StyleIds::LineStaffOctavaPlus8);
    // The line reaches from 256 to 768, and its end no longer counts: the c5 that begins at 768
    // stays at 72.
    EXPECT_EQ(KeysOf(score.music), (Keys{72, 84, 84, 72}));
}

// One for the right hand holds for the notes that its stave shows.
TEST(PlayedLines, OctaveLinesHoldForTheStaveWhereTheyStand) {
    PlayedScore score(2);
    score.Write(0, 1, 1, "c5/4 c5/4> c5/4 c5/4");
    score.Write(1, 1, 1, "c4/4 c4/4< c4/4< c4/4");
    score.AddLine(0, 1, 0, 768, StyleIds::LineStaffOctavaPlus8);
    // The second c5 is shown on the lower stave and escapes the line, while the two c4 shown on
    // the upper stave are raised to 72. The last notes begin at 768, where the line is over.
    EXPECT_EQ(KeysOf(score.music, 0), (Keys{84, 72, 84, 72}));
    EXPECT_EQ(KeysOf(score.music, 1), (Keys{60, 72, 72, 60}));
}

// Bars 1 to 5 with a first ending in bar 3 and a second one in bar 4, the repeat beginning in
// bar 2.
TEST(PlayedLines, OctaveLinesHoldWhereTheyStandOnEachPass) {
    const std::vector<PerformanceOrderEntry> order{{.bar = 0}, {.bar = 1}, {.bar = 2}, {.bar = 3},
                                                   {.bar = 2}, {.bar = 4}, {.bar = 5}};
    // The keys follow the order of playing, bars 1, 2, 3, 2, 4 and 5. A line over bars 2 to 4
    // therefore raises everything but the first and the last note, and one over bars 1 and 2 also
    // raises the fourth, which is bar 2 again.
    const struct {
        int bar;
        int bars;
        Keys keys;
    } cases[] = {{1, 2, {84, 84, 72, 84, 72, 72}}, // over the start of the repeat
                 {2, 3, {72, 84, 84, 84, 84, 72}}, // to the end of the second ending
                 {3, 2, {72, 72, 84, 72, 84, 72}}, // over both endings
                 {1, 5, {84, 84, 84, 84, 84, 84}}};
    for (const auto& [bar, bars, keys] : cases) {
        PlayedScore score;
        for (int i = 1; i <= 5; ++i)
            score.Write(0, i, 1, "c5/1");
        score.AddLine(0, bar, 0, bars * kWholeNote, StyleIds::LineStaffOctavaPlus8);
        Keys played;
        for (const PlayedNote& note : NotesOf(Render(score.music, order)))
            played.push_back(note.key);
        EXPECT_EQ(played, keys) << bar;
    }
}

TEST(PlayedLines, ThePedalIsDownAlongItsLineOnEachPass) {
    PlayedScore score;
    score.Write(0, 1, 1, "c4/1");
    score.Write(0, 2, 1, "c4/1");
    // It starts at 256 in bar 1 and, being a whole note long, ends at 256 in bar 2, which is 1280
    // when played as written.
    score.AddLine(0, 1, 256, kWholeNote, StyleIds::LineStaffPedal);
    const auto findPedal = [&](const std::vector<PerformanceOrderEntry>& order) {
        std::vector<std::pair<int, int>> pedal;
        for (const MIDIEvent& event : Render(score.music, order))
            if ((event.message & 0xffff) == PackMessage(kControlChange, 64))
                pedal.emplace_back(event.time, event.message >> 16);
        return pedal;
    };
    using Pedal = std::vector<std::pair<int, int>>;
    EXPECT_EQ(findPedal(WrittenOrder(score.music)), (Pedal{{256, 127}, {1280, 0}}));
    // The second pass of bar 2 starts in the middle of the line, so the pedal is pressed anew at
    // 2048 and lifted 256 later. In the case below, the jump at 1024 lifts and presses it at once;
    // half a bar follows, bar 2 begins at 1536, and the pedal goes up at 1792.
    EXPECT_EQ(findPedal({{.bar = 0}, {.bar = 1}, {.bar = 2}, {.bar = 2}}),
              (Pedal{{256, 127}, {1280, 0}, {2048, 127}, {2304, 0}}));
    // Back to the middle of the bar where it began.
    EXPECT_EQ(findPedal({{.bar = 0}, {.bar = 1}, {.bar = 1, .start = 512}, {.bar = 2}}),
              (Pedal{{256, 127}, {1024, 0}, {1024, 127}, {1792, 0}}));
}

TEST(PlayedLines, TheLastNoteOfASlurIsLetGoEarly) {
    PlayedScore score;
    score.Options().SetNormalNoteLength(90, EditContext());
    score.Write(0, 1, 1, "c4/4 d4/4 e4/4 f4/4");
    score.AddLine(0, 1, 0, 512, StyleIds::LineStaffSlurUp);
    // Notes inside the slur last their full 256. The e4 that ends it is let go 42 ticks early, at
    // 726, and the f4 outside has about 90 percent of its length, 231 ticks, which leads to 999.
    EXPECT_EQ(
        NotesOf(score.music),
        (Notes{{0, 256, 60, 76}, {256, 512, 62, 76}, {512, 726, 64, 76}, {768, 999, 65, 76}}));
}

// Short playing changes a long note by a limited time only, and a slur within a slur once.
TEST(PlayedLines, NotesUnderSlursLastAsLongAsWrittenWhereOthersAreShort) {
    PlayedScore score;
    score.Options().SetNormalNoteLength(50, EditContext());
    score.Write(0, 1, 1, "c4/2 d4/4 e4/4");
    score.Write(0, 2, 1, "f4/1");
    // The outer slur ends at the start of bar 2, so the f4 is its last note; the inner one ends at
    // 512, on the d4.
    score.AddLine(0, 1, 0, kWholeNote, StyleIds::LineStaffSlurUp);
    score.AddLine(0, 1, 0, 512, StyleIds::LineStaffSlurUp);
    // The d4 loses 42 ticks as the end of the inner slur, and the e4 keeps all of its 256 as it
    // still lies within the outer one. The f4 also loses just 42, from 2048 to 2006; half its
    // length would have ended it at 1536.
    EXPECT_EQ(
        NotesOf(score.music),
        (Notes{{0, 512, 60, 76}, {512, 726, 62, 76}, {768, 1024, 64, 76}, {1024, 2006, 65, 76}}));
}

TEST(PlayedLines, ArpeggiosSpreadTheirChord) {
    PlayedScore score;
    score.AddSystemText(1, 0, u"q = 60");
    score.Write(0, 1, 1, "c4+e4+g4/2 c4+e4/2");
    score.AddLine(0, 1, 0, 0, StyleIds::LineStaffArpeggioDown);
    // The line points down, so the g4 comes first and the others follow 20 ticks apart, about 78
    // milliseconds at 256 ticks a second. All three end together at 512. The second chord has no
    // line and is struck at once.
    EXPECT_EQ(NotesOf(score.music), (Notes{{0, 512, 67, 76},
                                           {20, 512, 64, 76},
                                           {40, 512, 60, 76},
                                           {512, 1024, 60, 76},
                                           {512, 1024, 64, 76}}));
}

TEST(PlayedLines, AnArpeggioOverBothStavesRollsTheirChordsAsOne) {
    PlayedScore score(2);
    score.JoinAsPiano();
    score.AddSystemText(1, 0, u"q = 60");
    score.Write(0, 1, 1, "e4+g4/1");
    score.Write(1, 1, 1, "c3+g3/1");
    Line& line = score.AddLine(0, 1, 0, 0, StyleIds::LineStaffArpeggioUp);
    constexpr int16_t onTheStaveBelow = -400;
    // Pulls one end of the line down onto the lower stave, which makes the chords of both staves
    // one roll.
    line.SetDy(onTheStaveBelow, BarEditContext(EditContext(), 1));
    const auto findStarts = [&](int stave) {
        std::vector<int> starts;
        for (const PlayedNote& note : NotesOf(score.music, stave))
            starts.push_back(note.start);
        return starts;
    };
    // The roll goes up through all four notes: c3 and g3 at 0 and 20, then e4 and g4 of the upper
    // stave at 40 and 60.
    EXPECT_EQ(findStarts(1), (std::vector<int>{0, 20}));
    EXPECT_EQ(findStarts(0), (std::vector<int>{40, 60}));
}

// As the line tool makes them beside the chords of two voices.
TEST(PlayedLines, ArpeggiosRollWhatTheyStandBefore) {
    struct Case {
        bool isUpper;
        bool isLower;
        std::vector<int> starts; // of the notes from the lowest
    };
    // Starts are listed for c4, e4, g4, c5 and e5. With two lines each chord rolls by itself, so
    // both lowest notes begin at 0 and the upper chord does not wait for the lower.
    const Case cases[] = {{true, false, {0, 0, 0, 20, 40}},
                          {false, true, {0, 20, 0, 0, 0}},
                          {true, true, {0, 20, 0, 20, 40}}};
    for (const Case& each : cases) {
        PlayedScore score;
        score.AddSystemText(1, 0, u"q = 60");
        score.Write(0, 1, 1, "g4+c5+e5/1");
        score.Write(0, 1, 2, "c4+e4/1");
        const BarEditContext building(EditContext(), 1);
        const auto addLine = [&](int lowest, int highest) {
            // A step and a half beyond the outer heads, which must not touch the other chord. The
            // upper line reaches down to -32 - 24 = -56 and misses the e4 at -64; the lower one
            // reaches up to -64 + 24 = -40 and misses the g4 at -32.
            constexpr int pastHeads = 24;
            Line& line = score.AddLine(0, 1, 0, 0, StyleIds::LineStaffArpeggioUp);
            line.SetDy(static_cast<int16_t>(lowest - pastHeads), building);
            line.SetRhDy(static_cast<int16_t>(highest + pastHeads), building);
        };
        constexpr int step = 16; // heights count from the middle line, b4
        if (each.isUpper) addLine(-2 * step, 3 * step);
        if (each.isLower) addLine(-6 * step, -4 * step);
        std::vector<PlayedNote> notes = NotesOf(score.music);
        // Notes that start together can come in any order, while the expected starts go from the
        // lowest key up.
        std::ranges::sort(notes, {}, &PlayedNote::key);
        std::vector<int> starts;
        for (const PlayedNote& note : notes)
            starts.push_back(note.start);
        EXPECT_EQ(starts, each.starts) << each.isUpper << each.isLower;
    }
}

TEST(PlayedLines, GlissandiRunOverTheKeysBetweenTheirNotes) {
    PlayedScore score;
    score.Write(0, 1, 1, "c5/2 g4/2");
    score.Write(0, 2, 1, "a4/1");
    score.AddLine(0, 1, 0, 512, StyleIds::LineStaffGlissStraight);
    score.AddLine(0, 1, 512, 512, StyleIds::LineStaffGlissStraight);
    // The first line runs down from 72 to 68 and the g4 follows as 67. The second crosses the
    // barline with 68 as its one key in between, and the a4 follows as 69. No target is struck
    // twice.
    EXPECT_EQ(KeysOf(score.music), (Keys{72, 71, 70, 69, 68, 67, 68, 69}));
}

TEST(PlayedLines, APortamentoBendsItsWay) {
    PlayedScore score;
    score.Write(0, 1, 1, "c5/2 f5/2");
    score.AddLine(0, 1, 0, 512, StyleIds::LineStaffPortStraight);
    // Both written notes become one: the f5 is played from near the beginning to the end of the
    // bar, and the bend makes it start as c5.
    EXPECT_EQ(NotesOf(score.music), (Notes{{20, 1024, 77, 76}}));
    const auto bends = MessagesOf(score.music, kPitchBend);
    // The bend is sent at 10, before the key at 20, so the note is already low when it starts.
    // From the lowest value it rises to 64, no bend, by 512, where the f5 is written.
    EXPECT_EQ(bends.front(), (std::pair<int, ShortMessage>{10, PackMessage(kPitchBend, 0, 0)}));
    EXPECT_EQ(bends.back(), (std::pair<int, ShortMessage>{512, PackMessage(kPitchBend, 0, 64)}));
    for (size_t i = 1; i < bends.size(); ++i)
        EXPECT_GE(bends[i].second >> 16, bends[i - 1].second >> 16) << i;
}

TEST(PlayedSigns, TremolosRepeatAndAlternate) {
    PlayedScore score;
    score.Write(0, 1, 1, "c4/4* r/4 c4/4% e4/4");
    const Notes notes = NotesOf(score.music);
    // The first c4 gives 8 strokes and the pair 16, each 32 ticks after the one before. The pair
    // starts with index 8 at 512, its even indices are c4 and its odd ones e4, and the last stroke
    // is at 512 + 15 * 32 = 992.
    ASSERT_EQ(notes.size(), 24U); // eight strokes a crotchet
    EXPECT_EQ(notes[1], (PlayedNote{32, 57, 60, 76}));
    EXPECT_EQ(notes[8], (PlayedNote{512, 537, 60, 76}));
    EXPECT_EQ(notes[9], (PlayedNote{544, 569, 64, 76}));
    EXPECT_EQ(notes.back(), (PlayedNote{992, 1017, 64, 76}));
    PlayedScore quavers; // their beam is a stroke, too
    quavers.Write(0, 1, 1, "c4/8 e4/8");
    constexpr int strokes = 2;
    quavers.music.GetStaveAt(0).GetBarAt(1)->FindNoteRestAt(0, 1)->SetDoubleTremolos(
        strokes, BarEditContext(EditContext(), 1));
    // Two strokes and the beam make three, which is demisemiquavers of 32 ticks. Without the beam
    // the second note would come at 64.
    EXPECT_EQ(NotesOf(quavers.music)[1].start, 32);
}

TEST(PlayedSigns, EachVoiceAlternatesBetweenItsOwnNotes) {
    PlayedScore score;
    score.Write(0, 1, 1, "c5/4% e5/4 r/2");
    score.Write(0, 1, 2, "c4/4% e4/4 r/2");
    std::map<int, int> strokes;
    for (const PlayedNote& note : NotesOf(score.music))
        ++strokes[note.key];
    // Each pair fills 512 ticks with 16 strokes, 8 for either note. If a voice took its partner
    // from the other one, these counts would shift.
    EXPECT_EQ(strokes, (std::map<int, int>{{60, 8}, {64, 8}, {72, 8}, {76, 8}}));
}

// What an effect sounds before its second chord ends no tie that leads there in another voice.
TEST(PlayedSigns, TremolosAndGlissandiLeaveTheTiesOfOtherVoices) {
    for (const bool isTremolo : {true, false}) {
        PlayedScore score;
        score.Options().SetTiesBetweenVoices(true, EditContext());
        score.Write(0, 1, 1, isTremolo ? "r/2 c4/4% e4/4" : "r/2 c4/4 e4/4");
        // The tie starts at 640 and leads to the c4 at 768, while the first voice keeps striking
        // keys from its own c4 at 512 towards the e4 at 768.
        score.Write(0, 1, 2, "r/2 r/8 c4/8~ c4/4");
        if (!isTremolo) score.AddLine(0, 1, 512, 256, StyleIds::LineStaffGlissStraight);
        const Notes notes = NotesOf(score.music);
        // A start of -1 marks a release without a press and an end of -1 a press without a
        // release. Either would show that the tied c4 was cut off by the other voice.
        EXPECT_EQ(std::ranges::count(notes, -1, &PlayedNote::start), 0) << isTremolo;
        EXPECT_EQ(std::ranges::count(notes, -1, &PlayedNote::end), 0) << isTremolo;
    }
}

TEST(PlayedSigns, ATrillGoesOnUnderATie) {
    PlayedScore score;
    score.Write(0, 1, 1, "c5/1~");
    score.Write(0, 2, 1, "c5/4 r/4 r/2");
    score.AddLine(0, 1, 0, kWholeNote + kQuarterNote, StyleIds::LineStaffTrill);
    const Notes notes = NotesOf(score.music);
    // At 35 ticks a note, the first bar has room for 30, the last of them at 1015. More than that
    // shows that the trill goes on through the tied crotchet, up to 1280.
    ASSERT_GT(notes.size(), 30U);
    for (size_t i = 0; i < notes.size(); ++i) {
        EXPECT_EQ(notes[i].key, i % 2 ? 73 : 72) << i;
        EXPECT_EQ(notes[i].start, static_cast<int>(i) * 35) << i; // a twelfth of a second
    }
    EXPECT_LE(notes.back().end, 1280);
}

TEST(PlayedSigns, TextsSendMessages) {
    PlayedScore score;
    score.Write(0, 1, 1, "c4/1");
    score.AddText(0, 1, 0, u"~P5 C64,127", StyleIds::TextStaffTechnique);
    score.AddText(0, 1, 512, u"~C64,128", StyleIds::TextStaffTechnique);
    std::vector<ShortMessage> sent;
    for (const MIDIEvent& event : Render(score.music))
        if (event.bar == 1 && event.kind == EventKind::Channel && !event.IsNoteOff())
            sent.push_back(event.message);
    // The controller goes out before the program, though the text names them the other way round.
    // The text at 512 sends nothing, since 128 is beyond the 127 that a data byte can hold.
    EXPECT_EQ(sent, (std::vector<ShortMessage>{PackMessage(kControlChange, 64, 127),
                                               PackMessage(kProgramChange, 5),
                                               PackMessage(kNoteOn, 60, 76)}));
}

TEST(PlayedSigns, QuarterTonesAreBentWhereNothingElseSounds) {
    PlayedScore score;
    Bar& bar = score.Write(0, 1, 1, "c4/4 d4/4 e4/4 f4/4");
    for (const int index : {1, 2}) {
        Note& note = static_cast<NoteRest&>(*bar.Items().At(index)).BuildNotes()[0];
        note = Note(note.Diat(), note.Chrom2() + 1);
    }
    constexpr int raised = 80; // 64 is no bend
    // The d4 at 256 brings the bend and the f4 at 768 takes it back. The e4 at 512 needs the same
    // bend as the note before, so nothing is sent for it.
    EXPECT_EQ(MessagesOf(score.music, kPitchBend),
              (std::vector<std::pair<int, ShortMessage>>{{256, PackMessage(kPitchBend, 0, raised)},
                                                         {768, PackMessage(kPitchBend, 0, 64)}}));
    score.Write(0, 1, 2, "c3/1");
    // A bend changes the whole channel and would put the long c3 out of tune, so none is sent once
    // it sounds along.
    EXPECT_TRUE(MessagesOf(score.music, kPitchBend).empty());
}

TEST(PlayedSigns, GlissandiArriveAtQuarterTones) {
    PlayedScore score;
    Bar& bar = score.Write(0, 1, 1, "c4/2 g4/4 c4/4");
    Note& target = static_cast<NoteRest&>(*bar.Items().At(1)).BuildNotes()[0];
    target = Note(target.Diat(), target.Chrom2() + 1);
    score.AddLine(0, 1, 0, 512, StyleIds::LineStaffPortStraight);
    const auto bends = MessagesOf(score.music, kPitchBend);
    // Makes sure that the access to the last but one element below stays within the vector.
    ASSERT_GT(bends.size(), 3U);
    constexpr int raised = 80; // of two semitones; 64 is no bend
    constexpr int sevenOfEightSemitones = 8;
    // The written g4 lies seven semitones above c4. With a range of eight, each semitone is worth
    // 8 of the 64 steps downwards, so the bend begins at 64 - 56 = 8.
    EXPECT_EQ(bends.front(), (std::pair<int, ShortMessage>{
                                 10, PackMessage(kPitchBend, 0, sevenOfEightSemitones)}));
    EXPECT_GT(bends[1].first, 20) << "bent anew where the note begins";
    // On arrival the range is two semitones again: the quarter tone is a fourth of 64, hence 64 +
    // 16 = 80. The c4 at 768 then takes the bend back.
    EXPECT_EQ(bends.end()[-2],
              (std::pair<int, ShortMessage>{512, PackMessage(kPitchBend, 0, raised)}));
    EXPECT_EQ(bends.back(), (std::pair<int, ShortMessage>{768, PackMessage(kPitchBend, 0, 64)}));
}

TEST(PlayedSigns, PercussionStavesPlayTheirDrums) {
    PlayedScore score;
    StaveType* const drumSet =
        score.music.GetHouseStyle().StaveTypes().Find(StyleId(u"stafftype.percussion.5.drumset"));
    score.music.GetStaveAt(0).SetInitialStaveType(drumSet);
    Bar& bar = score.Write(0, 1, 1, "f4/4 c5/4 g5/4 e4/4");
    static_cast<NoteRest&>(*bar.Items().At(2)).BuildNotes()[0].SetNoteStyle(1);
    // A snare is a snare, whatever its head.
    static_cast<NoteRest&>(*bar.Items().At(1)).BuildNotes()[0].SetNoteStyle(2);

    class Kit : public StaveOutputs {
    public:
        Kit() {
            auto kit = std::make_unique<MIDINamedPatch>(MIDIPatch(), String(u"Kit"));
            // The drums are found by these names, so the keys come from this table and not from
            // the written pitches.
            kit->ownDrumNotes = {
                {u"Bass Drum 1", 36}, {u"Acoustic Snare", 38}, {u"Closed Hi-Hat", 42}};
            type_.EditPatches().push_back(std::move(kit));
        }
        const MIDIDeviceType* GetDeviceType(const StaveChannel&) const override { return &type_; }

    private:
        MIDIDeviceType type_{u"Drums"};
    };
    Keys keys;
    for (const PlayedNote& note : NotesOf(Render(score.music, WrittenOrder(score.music), Kit())))
        keys.push_back(note.key);
    EXPECT_EQ(keys, (Keys{36, 38, 42, 36})); // the drum next to the last one
}

// On the channel that has them, and so is the end of a note that rings on.
TEST(PlayedSigns, DrumsOfAPlayerOfPitchedNotesAreHeardAsDrums) {
    // Declared before the score and so destroyed after it, because the stave type change in bar 3
    // points to it.
    StaveType pitched;
    PlayedScore score;
    HouseStyle& house = score.music.GetHouseStyle();
    score.Write(0, 1, 1, "c5/1");
    Bar& bar = score.Write(0, 2, 1, "b4/1");
    static_cast<NoteRest&>(*bar.Items().At(0)).BuildNotes()[0].SetTied(true);
    score.Write(0, 3, 1, "c5/1");
    bar.AddItem(
        std::make_shared<StaveTypeChange>(house.StaveTypes().FindByName(u"1 line (triangle)"_s)));
    score.music.GetStaveAt(0).GetBarAt(3)->AddItem(std::make_shared<StaveTypeChange>(&pitched));

    constexpr int drumChannel = 9;
    class WithDrums : public StaveOutputs {
    public:
        WithDrums() {
            auto kit = std::make_unique<MIDINamedPatch>(MIDIPatch(), String(u"Kit"));
            kit->channelMask = 1 << drumChannel;
            kit->ownDrumNotes = {{u"Open Triangle", 81}};
            // The raw pointer has to be taken before the next line moves the kit away. The patch
            // itself stays where it is, so the pointer remains good.
            type_.EditBestSounds().push_back({u"Drum Set", {kit.get()}});
            type_.EditPatches().push_back(std::move(kit));
        }
        const MIDIDeviceType* GetDeviceType(const StaveChannel&) const override { return &type_; }

    private:
        MIDIDeviceType type_{u"Device"};
    };
    std::vector<std::pair<int, int>> keys; // with their channels
    // Of the channel messages just note-off and note-on are this low, so each note shows up twice,
    // pressed and released.
    for (const MIDIEvent& event : Render(score.music, WrittenOrder(score.music), WithDrums()))
        if (event.kind == EventKind::Channel && (event.message & 0xf0) <= kNoteOn)
            keys.emplace_back(event.message & 0xf, event.message >> 8 & 0xff);
    constexpr std::pair c5(0, 72), triangle(drumChannel, 81);
    // The triangle is tied to nothing that could carry it on, as bar 3 has pitched lines again.
    // Its release must still go to the drum channel and not to that of the stave.
    EXPECT_EQ(keys, (std::vector{c5, c5, triangle, triangle, c5, c5}));
}

// Where the stave's channel has only drums.
TEST(PlayedSigns, ADrummerWhoChangesToPitchedLinesIsHeardInTune) {
    StaveType pitched;
    PlayedScore score;
    HouseStyle& house = score.music.GetHouseStyle();
    score.music.GetStaveAt(0).SetInitialStaveType(
        house.StaveTypes().Find(StyleId(u"stafftype.percussion.5.drumset")));
    score.Write(0, 1, 1, "c5/1");
    score.Write(0, 2, 1, "c5/1").AddItem(std::make_shared<StaveTypeChange>(&pitched));

    constexpr int drumChannel = 9;
    constexpr uint8_t marimba = 12;
    class Device : public StaveOutputs {
    public:
        Device() {
            auto kit = std::make_unique<MIDINamedPatch>(MIDIPatch(), String(u"Kit"));
            kit->channelMask = 1 << drumChannel;
            kit->ownDrumNotes = {{u"Acoustic Snare", 38}};
            auto mallets =
                std::make_unique<MIDINamedPatch>(MIDIPatch{.program = marimba}, String(u"Marimba"));
            // One bit for each channel: the marimba may be played on 1 and 2, but not on the 9 of
            // the drums.
            mallets->channelMask = 1 << 1 | 1 << 2;
            type_.EditBestSounds().push_back({u"Drum Set", {kit.get()}});
            type_.EditBestSounds().push_back({u"Marimba", {mallets.get()}});
            type_.EditPatches().push_back(std::move(kit));
            type_.EditPatches().push_back(std::move(mallets));
        }
        const MIDIDeviceType* GetDeviceType(const StaveChannel&) const override { return &type_; }

    private:
        MIDIDeviceType type_{u"Device"};
    };
    // Sets the channel of the stave and plays the score again. The setting stays in the score, so
    // each call has to name the channel it wants.
    const auto keysOn = [&](int channel) {
        score.music.GetStaveAt(0).GetChannel().SetChannelNumber(channel, EditContext());
        std::vector<std::array<int, 3>> keys; // channel, key and program
        for (const MIDIEvent& event : Render(score.music, WrittenOrder(score.music), Device()))
            if (event.kind == EventKind::Channel && (event.message & 0xf0) == kNoteOn)
                keys.push_back({static_cast<int>(event.message & 0xf),
                                static_cast<int>(event.message >> 8 & 0xff), event.patch.program});
        return keys;
    };
    using KeysPlayed = std::vector<std::array<int, 3>>;
    // The second note cannot stay on channel 9. It moves to 1, the lowest channel in the mask of
    // the marimba, as key 72 with program 12.
    EXPECT_EQ(keysOn(drumChannel), (KeysPlayed{{drumChannel, 38, 0}, {1, 72, marimba}}));
    EXPECT_EQ(keysOn(5).back(), (std::array{5, 72, 0})); // its user chose another sound
}

TEST(PlayedSigns, EveryKeyThatIsPressedIsLetGo) {
    PlayedScore score;
    const auto graceNotes = [&](int bar) {
        const EditContext edit;
        // Raised by 32 before each use, so the two grace notes stand at -64 and -32, in their
        // order to the left of the main note.
        int16_t dx = -96;
        for (Item* item : score.music.GetStaveAt(0).GetBarAt(bar)->Items())
            if (item->TypeId() == TypeCode::NoteRest && static_cast<NoteRest*>(item)->IsGraceNote())
                item->SetDx(dx += 32, BarEditContext(edit, bar));
    };
    score.Write(0, 1, 1, "g:d4/8 g:e4/8 c4/4 e4/4* f4/4% a4/4~");
    graceNotes(1);
    score.Write(0, 2, 1, "a4/4 c4/2 c5/4~");
    score.Write(0, 3, 1, "c5/2~ c5/2~");
    score.AddLine(0, 2, 256, 512, StyleIds::LineStaffTrill);
    score.AddLine(0, 2, 768, 256, StyleIds::LineStaffGlissWavy);
    // After the first pass of bar 2 comes bar 1, not bar 3. The tie from its last c5 then finds no
    // note to hold on to, and the key has to be let go all the same.
    const auto events =
        Render(score.music, {{.bar = 1}, {.bar = 2}, {.bar = 1}, {.bar = 2}, {.bar = 3}});
    std::map<int, int> pressed;
    for (const PlayedNote& note : NotesOf(events)) {
        // Fails for a key left hanging, whose end is not after its start, and for a note of less
        // than two ticks.
        EXPECT_GE(note.end, note.start + 2) << note;
        ++pressed[note.key];
    }
    EXPECT_EQ(pressed.count(74), 0U);
    EXPECT_GT(pressed[60], 1);
}
