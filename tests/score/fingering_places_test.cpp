/*
 * Checks that fingerings are moved beside the heads of their notes and that a filter can pick them
 * out of a selection. Both tests write a bar from a short text, add digits at chosen positions,
 * select the bar and run one operation on that selection within a ScopedEdit.
 */
#include "score/edits/fingering_places.h"

#include "score/housestyle/text_style.h"
#include "score/selection/music_selection_list.h"
#include "score/selection/selection_filter.h"
#include "score/symbols/symbol_item.h"
#include "score/text/text_item.h"
#include "score/undo/edit_history.h"
#include "support/score_sketch.h"

#include <gtest/gtest.h>

namespace {

// Adds the digit to the first bar outside any ScopedEdit of its own. The returned pointer shares
// the item with the bar, so a test can read its offsets after later edits.
std::shared_ptr<Text> AddFingering(ScoreSketch& score, int position, const WChar* digit, int dy) {
    TextStyle* const style =
        score.music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffSpaceFingering);
    auto text = std::make_shared<Text>(static_cast<int16_t>(position), StyledString(digit, style),
                                       uint8_t{1}, int16_t{0}, static_cast<int16_t>(dy));
    score.music.GetStaveAt(0).GetBarAt(1)->AddItem(text);
    return text;
}

} // namespace

TEST(FingeringPlaces, DigitsStandLeftOfTheirHeads) {
    ScoreSketch score;
    score.Write(0, 1, 1, "c5+g5/4 c5/4 f#5/4 r/4");
    const auto lower = AddFingering(score, 0, u"1", 100);
    const auto upper = AddFingering(score, 0, u"4", 140);
    const auto plain = AddFingering(score, 256, u"2", 100);
    const auto sharp = AddFingering(score, 512, u"3", 100);
    const auto overRest = AddFingering(score, 768, u"0", 100);
    {
        // The braces end this edit before the offsets are read and before Undo takes it back as
        // one step.
        const ScopedEdit edit(score.music, u"Align");
        score.music.GetSelectionList().SelectRange(SelectionRange(0, 1, kBarStart, 0, 1, kBarEnd),
                                                   edit);
        PutFingeringsBesideNotes(score.music, edit);
    }
    const PartSelection part;
    constexpr int fourSteps = 64;
    // From c5 to g5 is four steps of 16 units each. The digit that began higher, at 140 against
    // 100, ends beside the higher head.
    EXPECT_EQ(upper->GetDy(part) - lower->GetDy(part), fourSteps);
    EXPECT_EQ(plain->GetDy(part), lower->GetDy(part));
    EXPECT_LT(plain->GetDx(part), 0);
    EXPECT_LT(sharp->GetDx(part), plain->GetDx(part)) << "past the accidental";
    // A rest has no head to stand beside, so this digit keeps its height.
    EXPECT_EQ(overRest->GetDy(part), 100);
    score.music.GetHistory().Undo();
    EXPECT_EQ(upper->GetDy(part), 140);
}

TEST(FingeringPlaces, TheFilterKeepsStringsAndDigits) {
    ScoreSketch score;
    Music& music = score.music;
    Bar& bar = score.Write(0, 1, 1, "c5/4 c5/4 c5/2");
    const auto digit = AddFingering(score, 0, u"1", 100);
    constexpr int thirdString = 442;
    const auto string = std::make_shared<SymbolItem>(
        &music.GetHouseStyle().Symbols().At(thirdString), int16_t{256});
    bar.AddItem(string);
    const ScopedEdit edit(music, u"Select");
    MusicSelectionList& selection = music.GetSelectionList();
    selection.SelectRange(SelectionRange(0, 1, kBarStart, 0, 1, kBarEnd), edit);
    ASSERT_TRUE(FilterSelection(music, {.hasFingerings = true}, edit));
    // The three notes are gone. Two entries, and both items found below, mean that nothing else
    // was kept.
    EXPECT_EQ(selection.GetNumEntries(), 2);
    EXPECT_TRUE(selection.FindEntry(edit, *digit) && selection.FindEntry(edit, *string));
}
