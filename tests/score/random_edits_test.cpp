/*
 * Runs series of random edits on small scores and checks what must hold whatever the edits were.
 * Scores and bars are compared as text dumps, before and after undo and redo or between source and
 * pasted copy. VoicesAreSound checks the rhythm of a single bar, and spacing is compared with a
 * complete respacing. The series number is passed to RandomEdits and named in most failure
 * messages, so that a failing run can be found again.
 */
#include "score/clipboard/paster.h"
#include "score/edits/respacer.h"
#include "score/undo/edit_history.h"
#include "support/random_edits.h"
#include "support/score_text.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

// No two notes or rests of a voice sound at a time. Gaps are possible: a rest that was moved to
// another voice leaves one.
testing::AssertionResult VoicesAreSound(const Bar& bar) {
    // Voices are bits, so an item that belongs to several voices at once matches none of these
    // values and is skipped.
    for (uint8_t voice : {1, 2, 4, 8}) {
        int end = 0;
        for (const Item* item : bar.Items()) {
            if (!item->IsRhythmic() || item->Voices() != voice) continue;
            if (item->Position() < end - 1) // positions in tuplets are rounded
                return testing::AssertionFailure()
                       << "bar " << bar.GetIndex() << ": " << BarText(bar);
            // A rhythmic item that is no note or rest counts as filling the bar to its end, so a
            // later item of the same voice fails the check above.
            end = item->TypeId() == TypeCode::NoteRest
                      ? bar.GetNoteRestEnd(static_cast<const NoteRest&>(*item))
                      : bar.GetLength();
        }
        if (end > bar.GetLength())
            return testing::AssertionFailure()
                   << "bar " << bar.GetIndex() << " is too short: " << BarText(bar);
    }
    return testing::AssertionSuccess();
}

// Final barlines go on to the new end, and copies of lines end with the passage.
void RemoveWhatBelongsToTheEnd(Music& music) {
    // The start of the bar after the last one is the end of the music.
    const int32_t end = music.GetBarStartPosition(music.GetNumBars() + 1);
    for (int stave = Music::kSystemStaveNumber; stave < music.GetNumStaves(); ++stave)
        for (const auto& bar : music.GetStave(stave).Bars())
            for (const std::shared_ptr<Item>& item : bar->Items().Copy()) {
                // Items are deleted on the way, hence the loop over a copy of the list, whose
                // shared pointers also keep each item alive until its turn is over.
                const auto* const line = dynamic_cast<const Line*>(item.get());
                const auto* const barline = dynamic_cast<const SpecialBarline*>(item.get());
                if (barline && barline->GetBarlineType() == BarlineType::Final)
                    bar->DeleteItemNoUndo(*item);
                // A line that ends exactly at the end of the music goes too, not only one that
                // reaches beyond it.
                if (line && bar->GetStartPosition() + line->Position() + line->GetDuration() >= end)
                    bar->DeleteItemNoUndo(*item);
            }
}

TEST(RandomEditsTest, UndoneAndRedoneExactly) {
    for (unsigned series = 1; series <= 3; ++series) {
        Music music;
        BuildEmptyScore(music, 2, 6);
        const std::string start = DumpScore(music);
        RandomEdits edits(music, series);
        for (int i = 0; i < 500; ++i) {
            edits.MakeOne();
            for (int bar = 1; bar <= music.GetNumBars(); ++bar)
                for (const auto& stave : music.Staves())
                    ASSERT_TRUE(VoicesAreSound(*stave->GetBarAt(bar)))
                        << "after edit " << i << " of series " << series;
        }
        const std::string end = DumpScore(music);
        // Without this, edits that change nothing would let the undo and redo checks pass.
        EXPECT_NE(start, end);

        EditHistory& history = music.GetHistory();
        while (history.UndoSteps().GetCount() > 0)
            history.Undo();
        // A plain comparison keeps two whole score dumps out of the failure message.
        EXPECT_TRUE(start == DumpScore(music));
        while (history.RedoSteps().GetCount() > 0)
            history.Redo();
        EXPECT_TRUE(end == DumpScore(music));
    }
}

// Spacing the score anew finds no gap that is too narrow.
TEST(RandomEditsTest, NotesAndSignsHaveTheirRoomAtOnce) {
    for (unsigned series = 1; series <= 20; ++series) {
        Music music;
        BuildEmptyScore(music, 3, 8);
        RandomEdits edits(music, series);
        for (int i = 0; i < 40; ++i) {
            edits.MakeOne();
            // The gaps as the edit left them are copied before the respacing overwrites them. The
            // list is indexed by bar number below, which relies on ScoreBars() starting with a bar
            // 0.
            std::vector<SpacingList> spaced;
            for (const auto& bar : music.ScoreBars())
                spaced.push_back(bar->GetSpacings(kFullScore));
            Respacer(music, EditContext())
                .ResetRange({1, kBarStart}, {music.GetNumBars(), kBarEnd});
            // A gap may be wider than the new spacing asks for, but not narrower. Each position in
            // the new spacing must also have an entry in the old one, as the result of FindAt is
            // dereferenced.
            for (int bar = 1; bar <= music.GetNumBars(); ++bar)
                for (const Spacing& entry : music.GetScoreBar(bar).GetSpacings(kFullScore))
                    ASSERT_GE(spaced[bar].FindAt(entry.GetPosition())->GetGapBefore(),
                              entry.GetGapBefore())
                        << "bar " << bar << " after edit " << i << " of series " << series;
        }
    }
}

TEST(RandomEditsTest, AShortHistoryLosesNothingButItself) {
    Music music;
    // With 500 edits against a limit of 50, the history has to drop old steps while undo and redo
    // go on.
    music.GetHistory().SetMaxActions(50);
    BuildEmptyScore(music, 2, 4);
    RandomEdits edits(music, 2);
    for (int i = 0; i < 500; ++i) {
        edits.MakeOne();
        // At 0, 14, 28 the undo is followed by a redo; at 7, 21, 35 it stands, so the next edit is
        // made with an undone step still pending.
        if (i % 7 == 0) music.GetHistory().Undo();
        if (i % 14 == 0) music.GetHistory().Redo();
    }
    for (int bar = 1; bar <= music.GetNumBars(); ++bar)
        EXPECT_TRUE(VoicesAreSound(*music.GetStaveAt(0).GetBarAt(bar)));
}

TEST(RandomEditsTest, CopiedBarsEqualTheirSource) {
    for (unsigned series = 1; series <= 20; ++series) {
        Music music;
        BuildEmptyScore(music, 2, 6);
        RandomEdits edits(music, series);
        for (int i = 0; i < 60; ++i)
            edits.MakeOne();
        Bar& first = *music.GetSystemStave().GetBarAt(1); // the copy begins with the same time
        if (!first.FindItem(TypeCode::TimeSignature, kBarStart, kBarEnd))
            first.AddItem(std::make_shared<TimeSignature>(4, 4));

        // Counted before pasting, as the number of bars doubles then and the source must stay bars
        // 1 to this one.
        const int bars = music.GetNumBars();
        RemoveWhatBelongsToTheEnd(music);
        const ScopedEdit edit(music, u"Paste");
        music.GetScoreBar(bars).SetSectionEnd(true, edit); // else the time isn't told again
        // The range starts at the system stave, so time signatures and other items there are
        // copied along with the staves.
        const SelectionRange all(Music::kSystemStaveNumber, 1, kBarStart, music.GetNumStaves() - 1,
                                 bars, kBarEnd);
        music.GetSelectionList().SelectRange(all, edit);
        CopiedMusic copied;
        ASSERT_TRUE(CopySelection(music, edit, copied));
        music.GetSelectionList().Clear(edit);
        // Pasting at the bar after the last one appends the copy: with 6 bars, bar 1 is compared
        // with bar 7 and bar 6 with bar 12.
        Paster(music, edit).Paste(copied, {0, bars + 1, 0, false});
        ASSERT_EQ(2 * bars, music.GetNumBars());
        for (int stave = Music::kSystemStaveNumber; stave < music.GetNumStaves(); ++stave) {
            for (int bar = 1; bar <= bars; ++bar) {
                const Bar& source = *music.GetStave(stave).GetBarAt(bar);
                const Bar& copy = *music.GetStave(stave).GetBarAt(bars + bar);
                if (source.Items().IsEmpty()) continue; // the copy has a rest
                EXPECT_TRUE(DumpItems(source) == DumpItems(copy))
                    << "series " << series << " bar " << bar << "\n"
                    << BarText(source) << "\n"
                    << BarText(copy);
            }
        }
    }
}

} // namespace
