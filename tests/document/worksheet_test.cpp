/*
 * Builds small worksheets in memory and checks what is left when questions are chosen, left out or
 * made into a copy for students or teacher. Build makes a score of one bar a question, with the
 * question in voice 1 and the answer in voice 2, and sets the options that tell the two copies
 * apart. The tests then call KeepQuestions or ChooseQuestions on the music, or MakeWorksheet on
 * the whole score, and look at the bars, texts and layout that come out. These calls alter the
 * score, so a test that needs a fresh one calls Build again, which replaces the score and
 * everything in it.
 */
#include "document/blank_score.h"
#include "document/manuscript_paper.h"
#include "document/score.h"
#include "document/worksheets/worksheet_maker.h"
#include "document/worksheets/worksheet_questions.h"
#include "document/worksheets/worksheet_request.h"
#include "layout/page.h"
#include "score/bars/bar_spacing.h"
#include "score/edits/item_placer.h"
#include "score/housestyle/clef_style.h"
#include "score/lyrics/lyric_item.h"
#include "score/music_extras.h"
#include "score/music_summary.h"
#include "score/notes/beam_groups.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/time_signature.h"
#include "score/staves/stave_state.h"
#include "score/text/system_text_item.h"
#include "support/score_text.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

#include <set>

namespace {

// Counts steps of the scale and not semitones: one more is D4, seven more is C5.
constexpr int kMiddleC = 35;

// A note a question, one step higher each; the answer is the same note in voice 2.
class WorksheetTest : public testing::Test {
protected:
    void Build(int questions, bool hasSourceBox = false, int staves = 1) {
        // References to the music of an earlier Build are no longer valid after this.
        score_ = std::make_unique<Score>();
        Music& music = score_->GetMusic();
        // The source takes a bar of its own before the questions. Build(5, true) makes six bars,
        // with question 1 in bar 2 and question 5 in bar 6.
        BuildEmptyScore(music, staves, questions + hasSourceBox);
        for (int i = 0; i < questions; ++i) {
            Bar& bar = *music.GetStaveAt(0).GetBarAt(1 + i + hasSourceBox);
            // Clears the place for the notes. The item is taken without a check, so the empty
            // score must have one in the bar.
            bar.DeleteItemNoUndo(**bar.Items().begin());
            bar.AddItem(MakeChord(0, {kMiddleC + i}, 1024));
            bar.AddItem(MakeChord(0, {kMiddleC + i}, 1024, 2));
        }
        MusicSummary::Worksheet& sheet = music.GetMusicSummary().worksheet;
        sheet.isDatafile = true;
        sheet.numQuestions = questions;
        sheet.hasSourceBox = hasSourceBox;
        music.GetMusicSummary().Set(MusicSummary::Title, u"C:\\Scales", EditContext());
        WorksheetOptions& options = music.GetExtras().worksheet;
        options.barsPerQuestion = 1;
        // The only difference between the copies: voice 2, the answers, is for the teacher.
        options.studentVoices = {true, false, false, false};
        options.teacherVoices = {true, true, false, false};
    }

    Music& GetMusic() const { return score_->GetMusic(); }
    void Put(int bar, std::shared_ptr<Item> item) const {
        const EditContext edit;
        ItemPlacer(GetMusic(), edit).Add(GetMusic().GetStaveAt(0), bar, std::move(item));
    }
    // Clef, key and length of a bar, and its note.
    std::string Describe(int index) const {
        const StaveState state =
            GetMusic().GetStaveAt(0).GetPartStateAtBar(PartSelection(), index, 0);
        const KeySignature* const key = state.GetKeySignature();
        const ClefStyle* const clef = state.GetClefStyle();
        // The bar must have a note at its start in voice 1, because the result is used without a
        // check. A missing clef or key is written as "-" or 0 instead.
        const Item* const note = GetMusic().GetStaveAt(0).GetBarAt(index)->FindNoteRestItem(0, 1);
        return (clef ? Utf8Buffer(TextRef(clef->GetName())).Chars() : std::string("-")) + " " +
               std::to_string(key ? key->GetSharps(PartSelection()) : 0) + " " +
               std::to_string(GetMusic().GetMeter(index).BarLength()) + " " +
               Utf8Buffer(TextRef(static_cast<const NoteRest*>(note)->GetTopNote().PitchText(true)))
                   .Chars();
    }

    std::unique_ptr<Score> score_;
};

TEST_F(WorksheetTest, KeepsWhatIsInForceAtItsQuestions) {
    Build(6);
    HouseStyle& house = GetMusic().GetHouseStyle();
    const auto clef = [&](const StyleId& id) {
        return std::make_shared<Clef>(house.ClefStyles().Find(id), 0);
    };
    Put(1, clef(StyleIds::ClefTreble));
    Put(2, clef(StyleIds::ClefBass)); // of a question that goes
    // Goes with question 3, but stays in force for 4 and 5, which are kept. Question 4 likewise
    // needs the bass clef from question 2.
    Put(3, std::make_shared<KeySignature>(2));
    Put(5, clef(StyleIds::ClefTreble));
    Put(6, std::make_shared<KeySignature>(-3)); // at the end of the last one that stays
    std::vector<std::string> before;
    // Described before the others go, since questions 1, 4 and 5 are bars 1, 2 and 3 afterwards.
    for (const int question : {1, 4, 5})
        before.push_back(Describe(question));
    KeepQuestions(GetMusic(), {1, 4, 5}, false);
    ASSERT_EQ(GetMusic().GetNumBars(), 3);
    for (int bar = 1; bar <= 3; ++bar)
        EXPECT_EQ(Describe(bar), before[static_cast<size_t>(bar - 1)]) << bar;
    const Bar& last = *GetMusic().GetStaveAt(0).GetBarAt(3);
    // The key of question 6 must not be announced after question 5 when 6 isn't there.
    EXPECT_FALSE(last.FindItem(TypeCode::KeySignature, kBarEnd, kBarEnd));
}

// It says no more than the music does without it, but the library score shows it.
TEST_F(WorksheetTest, KeepsATimeSignatureOfFourFour) {
    // Searches the whole first bar of the system stave, which is another bar once question 1 is
    // gone.
    const auto hasTime = [&] {
        return GetMusic().GetSystemStave().GetBarAt(1)->FindItem(TypeCode::TimeSignature, kBarStart,
                                                                 kBarEnd) != nullptr;
    };
    Build(3);
    KeepQuestions(GetMusic(), {2, 3}, false);
    EXPECT_FALSE(hasTime());
    Build(3);
    // Stands in the bar of question 1, which is left out, so it has to move to question 2.
    GetMusic().GetSystemStave().GetBarAt(1)->AddItem(std::make_shared<TimeSignature>(4, 4));
    KeepQuestions(GetMusic(), {2, 3}, false);
    EXPECT_TRUE(hasTime());
}

// A sheet of one question is whole, but the music that it is about can go.
TEST_F(WorksheetTest, LeavesTheSourceOut) {
    Build(1, true);
    // An empty list stands for all questions, not for none. With the source kept, nothing goes.
    KeepQuestions(GetMusic(), {}, true);
    EXPECT_EQ(GetMusic().GetNumBars(), 2);
    KeepQuestions(GetMusic(), {}, false);
    EXPECT_EQ(BarText(*GetMusic().GetStaveAt(0).GetBarAt(1)), "0 w C4  v2 0 w C4");
}

TEST_F(WorksheetTest, ChoosesNoMoreThanThereIs) {
    Build(10);
    const std::vector<int> some = ChooseQuestions(GetMusic(), 4);
    EXPECT_EQ(some.size(), 4U);
    // A set drops duplicates, so equal sizes mean that no question was chosen twice.
    EXPECT_EQ(std::set<int>(some.begin(), some.end()).size(), 4U);
    EXPECT_TRUE(std::ranges::is_sorted(some));
    GetMusic().GetMusicSummary().worksheet.numQuestions = 1000; // the file lies
    // The bars set the limit: ten bars at one a question make ten questions, whatever number is
    // stored or asked for.
    EXPECT_EQ(ChooseQuestions(GetMusic(), 2000).size(), 10U);
    EXPECT_TRUE(ChooseQuestions(GetMusic(), 0).empty());
    // With no bars to a question there is nothing to count, and the division must not be tried.
    GetMusic().GetExtras().worksheet.barsPerQuestion = 0;
    EXPECT_TRUE(ChooseQuestions(GetMusic(), 4).empty());
}

TEST_F(WorksheetTest, ShowsEachCopyItsOwnVoices) {
    WorksheetRequest request;
    request.paperCode = 9;
    request.keepsSourceBox = true;
    request.datesStudents = request.asksForName = true;
    request.fileName = u"Notes";
    const std::vector<int> questions{2, 3, 5};
    for (const WorksheetCopy copy : {WorksheetCopy::Students, WorksheetCopy::Teacher}) {
        // Inside the loop, because making the first copy has already taken questions and answers
        // out.
        Build(5, true);
        MakeWorksheet(*score_, request, questions, copy);
        const bool isForStudents = copy == WorksheetCopy::Students;
        ASSERT_EQ(GetMusic().GetNumBars(), 4); // with the source
        // Bar 1 is the source, so this is question 2, one step above C4. The text in front of the
        // notes is its number.
        EXPECT_EQ(BarText(*GetMusic().GetStaveAt(0).GetBarAt(2)),
                  isForStudents ? "-1 Text  0 w D4" : "-1 Text  0 w D4  v2 0 w D4");
        int numbers = 0;
        bool namesFile = false;
        for (const int stave : {Music::kSystemStaveNumber, 0}) // numbers stand on the top one
            for (const auto& bar : GetMusic().GetStave(stave).Bars())
                for (const Item* const item : bar->Items()) {
                    const auto* const text = dynamic_cast<const Text*>(item);
                    if (!text) continue;
                    const String& words = text->GetStyledString().GetText();
                    // Counts only when the next number in line is found, so three means that 1, 2
                    // and 3 stand in this order. The questions are numbered anew and don't keep
                    // their 2, 3 and 5.
                    numbers += stave == 0 && words == String(numbers + 1);
                    // The request has the name without its extension. Only the teacher's copy may
                    // show it.
                    namesFile = namesFile || words.Contains(u"Notes.vlm");
                }
        EXPECT_EQ(numbers, 3);
        EXPECT_EQ(namesFile, !isForStudents);
    }
}

// Words under the notes that were given the voice of the answers, which has no notes there.
TEST_F(WorksheetTest, StudentsDontSeeAnswersThatAreWords) {
    for (const WorksheetCopy copy : {WorksheetCopy::Students, WorksheetCopy::Teacher}) {
        Build(1);
        Bar& bar = *GetMusic().GetStaveAt(0).GetBarAt(1);
        // Leaves voice 2 without notes, so the words can't be recognised as an answer by a note
        // that goes with them.
        bar.DeleteItemNoUndo(*bar.FindNoteRestAt(0, 2));
        TextStyle* const verse =
            GetMusic().GetHouseStyle().TextStyles().Find(StyleIds::TextStaffSpaceHypenLyricsVerse1);
        const auto answer = std::make_shared<LyricItem>(0, StyledString(u"do", verse));
        bar.AddItem(answer);
        // Comes after AddItem, for the style of the first verse would leave the words in voice 1,
        // and the voice is set in the context of the bar that holds them.
        answer->SetVoices(2, bar.Context(EditContext()));
        WorksheetRequest request;
        request.paperCode = 9;
        MakeWorksheet(*score_, request, {}, copy);
        // The shared pointer keeps the words alive when they are taken out, so they can still be
        // asked for their bar, which is then null.
        EXPECT_EQ(answer->GetBar() != nullptr, copy == WorksheetCopy::Teacher);
    }
}

// The second verse has a voice of its own, but no other notes.
TEST_F(WorksheetTest, HasRoomForTheWordsOfItsMelody) {
    Build(2, false, 2);
    Music& music = GetMusic();
    for (const auto& stave : music.Staves())
        stave->SetInitialStaveType(music.GetHouseStyle().GetDefaultStaveType());
    TextStyle* const verse =
        music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffSpaceHypenLyricsVerse2);
    Bar& bar = *music.GetStaveAt(0).GetBarAt(1);
    const auto words = std::make_shared<LyricItem>(0, StyledString(u"la", verse));
    bar.AddItem(words);
    // Here the voice comes from the style of the second verse, and nobody gave it to the words as
    // in the test before. They belong to the melody, so students must see them although voice 2 is
    // left out.
    ASSERT_EQ(words->Voices(), 2);
    // Twenty steps above C4 is B6, far above the lower stave, where it gets in the way of the
    // words under the upper one.
    constexpr int highNote = kMiddleC + 20;
    music.GetStaveAt(1).GetBarAt(1)->AddItem(MakeChord(0, {highNote}, 1024));
    WorksheetRequest request;
    request.paperCode = 9;
    MakeWorksheet(*score_, request, {}, WorksheetCopy::Students);
    EXPECT_EQ(words->GetBar(), &bar);
    const System& line = score_->GetPages().GetPage(PartSelection(), 0)->GetSystem(0);
    // The default gap isn't enough for both the words and the high note, so the staves have to
    // move apart.
    EXPECT_GT(line.GetStaves()[0].gapBelow,
              score_->GetScoreOptions().GetDefaultStaveGap(PartSelection()));
}

// A sheet of one's own, saved as a worksheet, brings the texts that it was made with.
TEST_F(WorksheetTest, HasItsTextsOnce) {
    WorksheetRequest request;
    request.paperCode = 9;
    request.datesStudents = request.asksForName = true;
    Build(3);
    GetMusic().GetExtras().worksheet.exerciseInstructions = u"Name the notes.";
    MakeWorksheet(*score_, request, {}, WorksheetCopy::Students);
    const auto countTexts = [&] {
        int texts = 0;
        // Goes over the system stave and the only other one, as the texts are spread over both.
        for (int stave = Music::kSystemStaveNumber; stave < 1; ++stave)
            for (const auto& bar : GetMusic().GetStave(stave).Bars())
                for (const Item* const item : bar->Items())
                    texts += item->IsText();
        return texts;
    };
    const int texts = countTexts();
    EXPECT_EQ(texts, 2 + 1 + 2 + 3); // titles, instructions, date and name, numbers
    // The same score again, with its texts already there. They must be replaced: if they were
    // added once more, there would be up to sixteen.
    MakeWorksheet(*score_, request, {}, WorksheetCopy::Students);
    EXPECT_EQ(countTexts(), texts);
}

// Four questions are asked for in a line, but so many notes have no room there.
TEST_F(WorksheetTest, QuestionsStayWholeAndCanBeRead) {
    // A bar of 1024 units has sixteen notes of 64. The least width is the distance between two
    // notes in the units of the layout.
    constexpr int length = 2, sixteenth = 64, leastWidth = 32;
    Build(8);
    for (int bar = 1; bar <= 8; ++bar) {
        Bar& place = *GetMusic().GetStaveAt(0).GetBarAt(bar);
        // Goes over a copy of the list, because deleting changes the list itself.
        for (const std::shared_ptr<Item>& item : place.Items().Copy())
            place.DeleteItemNoUndo(*item);
        for (int i = 0; i < 16; ++i)
            place.AddItem(MakeChord(i * sixteenth, {kMiddleC + i % 5}, sixteenth));
    }
    GetMusic().GetExtras().worksheet.barsPerQuestion = length;
    // Four questions of two bars would put all eight bars, with 128 notes, in one line.
    GetMusic().GetExtras().worksheet.questionsPerSystem = 4;
    WorksheetRequest request;
    request.paperCode = 9;
    MakeWorksheet(*score_, request, {}, WorksheetCopy::Students);
    const auto startOf = [&](int bar) {
        return GetMusic().GetScoreBar(bar).GetXForPosition(kFullScore, 0, false);
    };
    for (int bar = 1; bar <= 8; ++bar) {
        // The first bar of the question that this bar belongs to: for bar 4, 3 / 2 * 2 + 1 = 3,
        // and for bar 3 it is 3 itself.
        const int first = (bar - 1) / length * length + 1;
        // A bar in a new line starts at the left again, so a question that was broken in two would
        // have its second bar before its first.
        EXPECT_GE(startOf(bar), startOf(first)) << bar;
        const BarSpacing& spacing = GetMusic().GetScoreBar(bar);
        for (int note = 1; note < 16; ++note)
            EXPECT_GE(spacing.GetXForPosition(kFullScore, note * sixteenth, false) -
                          spacing.GetXForPosition(kFullScore, (note - 1) * sixteenth, false),
                      leastWidth)
                << bar << ' ' << note;
    }
}

TEST_F(WorksheetTest, QuestionsAreEquallyWide) {
    WorksheetRequest request;
    request.paperCode = 9;
    // Asks for the music at each call, so it also works on the score of the second Build.
    const auto widthOf = [&](int bar) {
        const BarSpacing& spacing = GetMusic().GetScoreBar(bar);
        const auto& layout = spacing.GetLayout(kFullScore);
        return spacing.GetSpacings(kFullScore).BarEnd().GetX() - layout.x + layout.leadIn;
    };
    constexpr int quarterSpace = 8;
    for (const int questions : {6, 8}) { // a short last line, and a full one
        Build(questions);
        // Seven sharps in one bar only. Bar 2 must not become wider than the others for it.
        if (questions == 6) Put(2, std::make_shared<KeySignature>(7)); // takes room
        GetMusic().GetSystemStave().GetBarAt(1)->AddItem(std::make_shared<TimeSignature>(4, 4));
        MakeWorksheet(*score_, request, {}, WorksheetCopy::Students);
        // Bars are compared with bar 1 over the ends of lines too, so a short last line must not
        // be stretched to the full width.
        for (int bar = 2; bar <= questions; ++bar)
            EXPECT_NEAR(widthOf(bar), widthOf(1), quarterSpace) << bar << " of " << questions;
    }
}

} // namespace
