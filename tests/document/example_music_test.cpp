// What commands do to the scores that come with the editor.
#include "core/files/disk_file.h"
#include "document/file_clipboard.h"
#include "document/score.h"
#include "document/score_file.h"
#include "score/clipboard/paster.h"
#include "score/edits/selection_editor.h"
#include "score/lines/line.h"
#include "score/lines/lines_over_bars.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/part_enableable.h"
#include "score/signatures/special_barline.h"
#include "score/staves/system_stave.h"
#include "score/text/system_text_item.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

#include <deque>
#include <filesystem>
#include <sstream>

namespace {

std::unique_ptr<Score> Open(const std::filesystem::path& file) {
    ScoreInFile in(DiskFile(String::FromUtf8(file.c_str())));
    return std::make_unique<Score>(in);
}

// The path is relative, so the tests have to start in the directory that holds "data"; a missing
// folder throws while the tests are registered, before one of them runs.
std::vector<std::filesystem::path> GetExamples() {
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::directory_iterator("data/Example Scores"))
        if (entry.path().extension() == ".vlm") files.push_back(entry.path());
    // The iterator promises no order; sorting keeps the order of the tests the same from run to
    // run.
    std::sort(files.begin(), files.end());
    return files;
}

std::string Readable(std::string dump) {
    std::erase(dump, '\0'); // the upper halves of the letters
    return dump;
}

// Walks both dumps in step and returns up to 30 equal lines, then the line of a after "-" and that
// of b after "+". It is for messages only: the tests compare the raw dumps. Dumps that differ just
// in zero bytes, or where one is the start of the other, find no such line and get the last
// answer.
std::string FirstDifference(const std::string& a, const std::string& b) {
    std::istringstream linesA(Readable(a));
    std::istringstream linesB(Readable(b));
    std::deque<std::string> context;
    for (std::string lineA, lineB; std::getline(linesA, lineA) && std::getline(linesB, lineB);) {
        if (lineA != lineB) {
            std::string text;
            for (const std::string& line : context)
                text += "\n  " + line;
            return text + "\n- " + lineA + "\n+ " + lineB;
        }
        context.push_back(lineA);
        constexpr size_t linesShown = 30;
        if (context.size() > linesShown) context.pop_front();
    }
    return "one is longer";
}

// Without the key that the music behind the bar goes back to.
std::string DumpOwnItems(const Bar& bar) {
    std::vector<const Item*> items;
    for (const Item* const item : bar.Items())
        if (!IsForNextBar(*item)) items.push_back(item);
    TextDump dump;
    dump.Records(u"Items", items);
    return dump.Take();
}

// GoogleTest makes a new fixture for each test, so each starts from a freshly loaded score. The
// helpers go in a fixed order: first remove what a copy can't repeat, then CopyToEnd, then
// ExpectCopied, which relies on the copies standing right behind the original bars.
class ExampleMusic : public testing::TestWithParam<std::filesystem::path> {
protected:
    // A piece has its title and its final barline once.
    void RemoveWhatComesOnce() {
        // The inner loop runs over a copy of the item list, because deleting changes the list
        // itself.
        for (const auto& bar : music.GetSystemStave().Bars())
            for (const std::shared_ptr<Item>& item : bar->Items().Copy()) {
                const auto* const text = dynamic_cast<const SystemTextItem*>(item.get());
                const auto* const barline = dynamic_cast<const SpecialBarline*>(item.get());
                if ((text && text->IsOnPage()) ||
                    (barline && barline->GetBarlineType() == BarlineType::Final))
                    bar->DeleteItemNoUndo(*item);
            }
        // Within a section, the time isn't told again.
        music.GetScoreBar(music.GetNumBars()).SetSectionEnd(true, EditContext());
    }
    // Copies the bars from firstStave down to the last stave and pastes them behind the last bar.
    // It all happens in one ScopedEdit, so a single Undo takes the paste back.
    void CopyToEnd(int firstBar, int lastBar, int firstStave) {
        const ScopedEdit edit(music, u"Paste");
        const SelectionRange range(firstStave, firstBar, kBarStart, music.GetNumStaves() - 1,
                                   lastBar, kBarEnd);
        music.GetSelectionList().SelectRange(range, edit);
        CopiedMusic selected;
        // A failed ASSERT leaves this helper but not the test that called it; ExpectCopied then
        // stops at the wrong number of bars.
        ASSERT_TRUE(CopySelection(music, edit, selected));
        // The music takes the way through the clipboard instead of being pasted directly, so what
        // Store and Load do to it is tested too.
        FileClipboard::Get().Store(selected, *score);
        const CopiedMusic copied = FileClipboard::Get().Load(*score, edit);
        music.GetSelectionList().Clear(edit);
        // The target is the bar after the last: 9 in a score of 8 bars, then 10 once a bar has
        // been pasted.
        const Paster::Target end{0, music.GetNumBars() + 1, 0, false};
        EXPECT_TRUE(Paster(music, edit).Paste(copied, end).isPasted);
    }
    // Copies of lines and ties end with the bar, and barlines have other room before another key.
    void RemoveWhatTheNextBarChanges() {
        for (int stave = Music::kSystemStaveNumber; stave < music.GetNumStaves(); ++stave)
            for (const auto& bar : music.GetStave(stave).Bars())
                for (const std::shared_ptr<Item>& item : bar->Items().Copy()) {
                    auto* const chord = dynamic_cast<NoteRest*>(item.get());
                    // A tie leads out of the bar only from a chord that ends with it, so other
                    // chords keep theirs.
                    if (chord && bar->GetNoteRestEnd(*chord) == bar->GetLength())
                        for (Note& note : chord->BuildNotes())
                            note.SetTied(false);
                    const auto* const line = dynamic_cast<const Line*>(item.get());
                    // Items that aren't lines get 0 as their end, so of the conditions below just
                    // the one for barlines can hold for them.
                    const int end = line ? line->Position() + line->GetDuration() : 0;
                    // In a bar of 1024, a line from 768 that lasts 512 ends at 1280 and is
                    // removed. One that lasts 256 ends exactly at 1024 and is removed only if it
                    // ends on a note.
                    if (end > bar->GetLength() || item->TypeId() == TypeCode::SpecialBarline ||
                        (line && EndsOnNote(*line) && end == bar->GetLength()))
                        bar->DeleteItemNoUndo(*item);
                }
    }
    // Bar b is compared with bar bars + b: with 8 bars, 3 with 11 and 8 with 16. The score must
    // therefore have exactly twice its old number of bars.
    void ExpectCopied(int bars, int firstStave) {
        ASSERT_EQ(2 * bars, music.GetNumBars());
        for (int stave = firstStave; stave < music.GetNumStaves(); ++stave) {
            for (int bar = 1; bar <= bars; ++bar) {
                // The last source bar is now followed by the first copy, while the last copy has
                // nothing behind it. What they hold for the next bar may differ, so both are
                // dumped without it.
                const auto dump = bar < bars ? DumpItems : DumpOwnItems;
                const std::string source = dump(*music.GetStave(stave).GetBarAt(bar));
                const std::string copy = dump(*music.GetStave(stave).GetBarAt(bars + bar));
                // EXPECT_EQ would print both dumps in full; comparing here leaves the message to
                // FirstDifference.
                EXPECT_TRUE(source == copy)
                    << "stave " << stave << " bar " << bar << ":" << FirstDifference(source, copy);
            }
        }
    }

    // Must be declared before music, which refers into it: members are initialised in this order.
    std::unique_ptr<Score> score = Open(GetParam());
    Music& music = score->GetMusic();
};

TEST_P(ExampleMusic, CopiesOfAllBarsEqualThem) {
    const int bars = music.GetNumBars();
    RemoveWhatComesOnce();
    // Taken after the removals, since the Undo below takes back just the paste.
    const std::string before = DumpScore(music);
    CopyToEnd(1, bars, Music::kSystemStaveNumber);
    ExpectCopied(bars, Music::kSystemStaveNumber);
    music.GetHistory().Undo();
    EXPECT_EQ(before, DumpScore(music));
}

TEST_P(ExampleMusic, CopiesOfBarsEqualThemOneByOne) {
    const int bars = music.GetNumBars();
    RemoveWhatComesOnce();
    RemoveWhatTheNextBarChanges();
    // The number of bars was read before the first paste, so the loop ends although the score
    // grows. Each pass adds one bar, which puts the copy of bar b at bars + b, where ExpectCopied
    // looks for it.
    for (int bar = 1; bar <= bars; ++bar)
        CopyToEnd(bar, bar, Music::kSystemStaveNumber);
    ExpectCopied(bars, Music::kSystemStaveNumber);
}

TEST_P(ExampleMusic, TransposedUpAndDownAgainItIsTheSame) {
    const auto transpose = [&](int direction) {
        const ScopedEdit edit(music, u"Transpose");
        SelectionRange all;
        all.SelectAll(music);
        music.GetSelectionList().SelectRange(all, edit);
        // One step of four quarter tones is a major second, upwards for 1 and downwards for -1.
        SelectionEditor(music, edit)
            .Transpose(
                {.steps = direction, .quarterTones = 4 * direction, .doubleAccidentals = true});
    };
    const auto dumpAllItems = [&] { // staves may stand further apart
        std::string items;
        for (int stave = Music::kSystemStaveNumber; stave < music.GetNumStaves(); ++stave)
            for (const auto& bar : music.GetStave(stave).Bars())
                items += DumpItems(*bar);
        return items;
    };
    const std::string before = dumpAllItems();
    transpose(1);
    // Without this, a transposition that did nothing would pass the comparison at the end.
    EXPECT_NE(before, dumpAllItems());
    transpose(-1);
    const std::string after = dumpAllItems();
    EXPECT_TRUE(before == after) << FirstDifference(before, after);
}

TEST_P(ExampleMusic, WhatIsResetAgainMakesNoStep) {
    SelectionRange all;
    all.SelectAll(music);
    music.GetSelectionList().SelectRange(all, EditContext());
    const auto reset = [&] {
        {
            // The inner block closes the edit before the undo steps are counted.
            const ScopedEdit edit(music, u"Reset");
            SelectionEditor editor(music, edit);
            editor.ResetPositions();
            editor.ResetDesign();
        }
        return music.GetHistory().UndoSteps().GetCount();
    };
    // The first reset may add a step, as the scores can hold moved or restyled items. The second
    // finds nothing left to change, so the count must stay.
    const int steps = reset();
    EXPECT_EQ(steps, reset());
}

// GoogleTest takes letters, digits and underscores in these names, so blanks and other signs are
// dropped. The results must still differ: files called "A 1" and "A1" would clash.
INSTANTIATE_TEST_SUITE_P(All, ExampleMusic, testing::ValuesIn(GetExamples()), [](const auto& info) {
    std::string name = info.param.stem();
    std::erase_if(name, [](char c) { return !std::isalnum(c); });
    return name;
});

} // namespace
