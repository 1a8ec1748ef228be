/*
 * Adds tempo words and chord diagrams to a small empty score and checks how far the words move.
 * LiftWordsOver starts from a new diagram and LiftOverDiagrams from the words; both work within
 * one edit, through which the offsets are also read back.
 */
#include "score/edits/diagram_clearance.h"

#include "score/chords/frame_measures.h"
#include "score/chords/guitar_frame.h"
#include "score/text/system_text_item.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

class DiagramClearanceTest : public testing::Test {
protected:
    DiagramClearanceTest() { BuildEmptyScore(music, 2, 4); }

    SystemTextItem& AddTempo(int bar, const String& words) {
        TextStyle* const style = music.GetHouseStyle().TextStyles().Find(StyleIds::TextSystemTempo);
        const StyledString text(words, style);
        return static_cast<SystemTextItem&>(*music.GetSystemStave().GetBarAt(bar)->AddItem(
            std::make_shared<SystemTextItem>(0, text)));
    }
    // The bar keeps the shared item and AddItem answers it as a plain item, so the cast only
    // restores the type made here.
    GuitarFrame& AddDiagram(int stave, int bar) {
        HouseStyle& house = music.GetHouseStyle();
        StaveType* const guitar = house.StaveTypes().Find(StyleId(u"stafftype.tab.6.guitar"));
        return static_cast<GuitarFrame&>(*music.GetStaveAt(stave).GetBarAt(bar)->AddItem(
            std::make_shared<GuitarFrame>(guitar, ChordName(), house)));
    }

    Music music;
};

TEST_F(DiagramClearanceTest, WordsOfTheSystemStandAboveDiagrams) {
    SystemTextItem& tempo = AddTempo(1, u"Gently");
    SystemTextItem& elsewhere = AddTempo(2, u"Faster");
    const int before = tempo.GetDy(PartSelection());
    const ScopedEdit edit(music, u"Diagram");
    // Nothing moves, because the words stand over the top stave and not between the staves.
    LiftWordsOver(AddDiagram(1, 1), edit); // of the lower stave
    EXPECT_EQ(tempo.GetDy(edit), before);

    GuitarFrame& diagram = AddDiagram(0, 1);
    LiftWordsOver(diagram, edit);
    const FrameMeasures measures(music.GetEngravingRules(), diagram.GetNumStrings(), false);
    // The top of the grid is counted from the diagram's own offset, with y rising upwards.
    const int top = diagram.GetDy(edit) + GuitarFrame::kGridAbovePoint + measures.GridTop();
    // Four spaces of 32 units are the height of a stave with five lines.
    const int height = 4 * 32;
    EXPECT_GT(tempo.GetTextStyle()->GetDefaultY(edit, height) + tempo.GetDy(edit), top);
    EXPECT_EQ(elsewhere.GetDy(edit), before);

    const int lifted = tempo.GetDy(edit);
    // Lifting again must add nothing, or words would climb with each edit.
    LiftOverDiagrams(tempo, edit); // it is clear of them now
    EXPECT_EQ(tempo.GetDy(edit), lifted);
}

} // namespace
