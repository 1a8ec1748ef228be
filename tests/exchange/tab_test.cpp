/*
 * Builds a small guitar score in memory, lets TabWriter turn it into text and compares the rows of
 * characters. The fixture prepares the paper so that columns can be predicted; Add then puts
 * single notes on chosen strings and frets, and Write or WriteString runs the writer over the
 * score as it stands. Notes, lyrics and lines must therefore be in place before either is called.
 * The expected rows rest on a crotchet taking four columns.
 */
#include "exchange/tab/tab_writer.h"

#include "core/settings/configuration_file.h"
#include "document/manuscript_paper.h"
#include "document/score.h"
#include "score/bars/bar.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/default_instrument_list.h"
#include "score/lines/slur.h"
#include "score/lyrics/lyric_item.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/signatures/special_barline.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "support/program_folder.h"
#include "support/real_texts.h"

#include <gtest/gtest.h>

#include <sstream>

// Guitar tablature in the usual tuning, without titles.
class ASCIITab : public testing::Test {
protected:
    // The instrument list outlives a single test, so it is read only while it is still empty. It
    // has to be filled before the paper is made, because the paper is asked for by an instrument's
    // name.
    ASCIITab() {
        if (GetDefaultInstruments().Count() == 0) {
            const std::string path = ProgramFile("../../../resources/trees/142-instruments.tree");
            LoadDefaultInstruments(ReadConfigurationFile(String::FromUtf8(path.c_str())).get());
        }
        score_ = MakeManuscriptPaper({u"Classical Gtr Standard tuning (no rhythms) [tab]"}, 2);
        // The time takes room over the first bar.
        Bar& first = *score_->GetMusic().GetSystemStave().GetBarAt(1);
        first.DeleteItemNoUndo(*first.FindItem(TypeCode::TimeSignature, kBarStart, kBarEnd));
    }

    Bar& GetBar(int index) { return *score_->GetMusic().GetStaveAt(0).GetBarAt(index); }
    // A bar rest has to go before the first note comes in; the items are copied because deleting
    // changes the list being walked. The string index counts from the lowest string, and a fret
    // adds two units to the pitch, so fret 5 adds 10. The note returned already lies in the bar,
    // and a test can still tie it or change its head.
    NoteRest& Add(int bar, int position, int duration, int string, int fret, uint8_t voice = 1) {
        for (const auto& item : GetBar(bar).Items().Copy())
            if (item->TypeId() == TypeCode::BarRest) GetBar(bar).DeleteItemNoUndo(*item);
        const auto& tuning = *score_->GetMusic().GetStaveAt(0).GetInitialStaveType()->GetTuning();
        auto chord = std::make_shared<NoteRest>(static_cast<int16_t>(position), voice, duration);
        Note note = Note::FromPitch(tuning[string] + 2 * fret);
        note.SetStringNum(string);
        chord->BuildNotes().Insert(note);
        return static_cast<NoteRest&>(*GetBar(bar).AddItem(std::move(chord)));
    }
    // Gives the first matching row from the name onwards, so whatever stands before the name
    // doesn't count. Without a match the result is empty and the caller's comparison fails.
    std::string WriteString(const char* name) {
        for (const std::string& row : Write())
            if (const size_t at = row.find(name); at != std::string::npos) return row.substr(at);
        return {};
    }
    // From the first row that has something.
    std::vector<std::string> Write() {
        std::istringstream text(Utf8Buffer(TextRef(TabWriter(score_->GetMusic()).Write())).Chars());
        std::vector<std::string> rows;
        // Once one row is kept, later empty ones stay too, so the rows keep their distance from
        // each other and a test can step from a string to the row above it.
        for (std::string row; std::getline(text, row);)
            if (!rows.empty() || !row.empty()) rows.push_back(row);
        return rows;
    }

    // Declared before the score, so the texts are there first and are destroyed after it.
    RealTexts texts_;
    std::unique_ptr<Score> score_;
};

TEST_F(ASCIITab, PutsFretsWhereTheySound) {
    constexpr int highE = 5;
    const int frets[] = {0, 2, 3, 5};
    for (int i = 0; i < 4; ++i)
        Add(1, i * kQuarterNote, kQuarterNote, highE, frets[i]);
    Add(2, 0, kQuarterNote / 4, highE, 12);
    Add(2, kQuarterNote / 4, kQuarterNote / 4, highE, 3);
    const std::vector<std::string> rows = Write();
    // The first row with E|- is the high string. If there is none, top equals the number of rows
    // and the assertion below stops the test before top is used as an index.
    const size_t top =
        std::find_if(rows.begin(), rows.end(),
                     [](const auto& row) { return row.find("E|-") != std::string::npos; }) -
        rows.begin();
    ASSERT_LT(top + 5, rows.size());
    // A crotchet is its digit and three dashes. The semiquavers stand closer, with one dash behind
    // the two digits of 12.
    EXPECT_NE(rows[top].find("E|-0---2---3---5---|-12-3"), std::string::npos) << rows[top];
    // The low string has no notes, but its bar starts in the same column and is as wide: one
    // leading dash and four times four columns make 17.
    EXPECT_EQ(rows[top + 5].find("E|-----------------|"), rows[top].find("E|-"));
    const size_t first = rows[top].find('0');
    for (int i = 0; i < 4; ++i)
        EXPECT_EQ(rows[top - 1][first + 4 * i], 'Q');
}

// Accents take one column, and long words push the notes apart.
TEST_F(ASCIITab, MakesRoomForWords) {
    for (int i = 0; i < 2; ++i)
        Add(1, i * 2 * kQuarterNote, 2 * kQuarterNote, 5, i);
    // Spelling out the first pair settles the element type, so that the second can be plain
    // braces.
    for (const auto& [position, word] : {std::pair(0, u"f\u00fcr"), {512, u"Donaudampfer"}})
        GetBar(1).AddItem(
            std::make_shared<LyricItem>(static_cast<int16_t>(position), StyledString(word)));
    const std::vector<std::string> rows = Write();
    std::string frets;
    for (const std::string& row : rows)
        if (frets.empty() && row.find("E|-") != std::string::npos) frets = row;
    // Two minims would lie eight columns apart; the words push the second one to nine.
    EXPECT_NE(frets.find("|-0--------1"), std::string::npos) << frets;
    EXPECT_TRUE(std::ranges::any_of(rows, [](const std::string& row) {
        return row.find("f\u00fcr Donaudampfer") != std::string::npos;
    }));
}

TEST_F(ASCIITab, MarksHeldAndDeadNotes) {
    constexpr int d = 2;
    constexpr int half = 2 * kQuarterNote;
    // This fret is both tied and under a slur, yet it gets a single plus sign. The sign takes the
    // place of a dash, so the next 5 still stands eight columns on.
    Add(1, 0, half, d, 5).BuildNotes()[0].SetTied(true);
    Add(1, half, half, d, 5);
    GetBar(1).AddItem(std::make_shared<Slur>(int16_t{0}, uint8_t{1}, half, nullptr, int16_t{0},
                                             int16_t{0}, int16_t{0}, int16_t{0}));
    Add(2, 0, half, d, 2).BuildNotes()[0].SetNoteStyle(1); // a cross
    EXPECT_TRUE(WriteString("D|").starts_with("D|-5+------5-------|-X-")) << WriteString("D|");
}

// Above the strings stand the times from one fret to the next, whoever plays them.
TEST_F(ASCIITab, LengthsOfTwoVoicesFillTheBar) {
    // The lower voice has minims at 0 and 2q, where the upper voice starts notes too, so they add
    // no lengths of their own. The upper voice gives 1.5 + 0.5 + 1 + 1 crotchets, which reads Q. E
    // Q Q.
    constexpr int q = kQuarterNote;
    for (int i = 0; i < 2; ++i)
        Add(1, 2 * i * q, 2 * q, 0, i, 2);
    Add(1, 0, q + q / 2, 5, 3);
    Add(1, q + q / 2, q / 2, 5, 5);
    Add(1, 2 * q, q, 5, 7);
    Add(1, 3 * q, q, 5, 8);
    const std::vector<std::string> rows = Write();
    const auto top = std::ranges::find_if(
        rows, [](const auto& row) { return row.find("E|-3") != std::string::npos; });
    // The lengths stand one row above the match, so the match must not be the first row.
    ASSERT_TRUE(top != rows.end() && top != rows.begin());
    std::string lengths = *(top - 1);
    // Blanks and bar lines depend on the spacing; without them just the sequence of lengths is
    // compared.
    std::erase_if(lengths, [](char c) { return c == ' ' || c == '|'; });
    EXPECT_EQ(lengths, "Q.EQQ");
}

TEST_F(ASCIITab, ShowsRepeats) {
    auto& system = score_->GetMusic().GetSystemStave();
    system.GetBarAt(1)->AddItem(std::make_shared<SpecialBarline>(BarlineType::EndRepeat, kBarEnd));
    const std::vector<std::string> rows = Write();
    // The dots stand on two of the six strings, so rows are counted, not signs.
    const auto dots = std::ranges::count_if(
        rows, [](const auto& row) { return row.find("*|") != std::string::npos; });
    EXPECT_EQ(dots, 2);
}
