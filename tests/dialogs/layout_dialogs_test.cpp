/*
 * Checks the dialogs for page setup, automatic layout, note spacing and default positions against
 * a score of one stave and four bars. Each test creates a dialog, changes its controls and calls
 * its handlers itself, then looks at the rules, at the items in the bars and at the number of undo
 * steps. Preparations are often made with a context that has no history, so that the steps counted
 * are those of the dialogs. Rules can differ between the full score and a part, and several tests
 * rely on that.
 */
#include "dialogs/layout/auto_layout_dialog.h"
#include "dialogs/layout/default_position_item.h"
#include "dialogs/layout/default_positions_dialog.h"
#include "dialogs/layout/page_properties.h"
#include "dialogs/layout/spacing_table_dialog.h"
#include "document/score.h"
#include "gui/application/gui_framework.h"
#include "gui/controls/gui_list_box.h"
#include "platform/controls.h"
#include "platform/dialogs.h"
#include "platform/window.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/changed_bars.h"
#include "score/bit_mask192.h"
#include "score/chords/guitar_frame.h"
#include "score/edits/item_state.h"
#include "score/housestyle/text_style.h"
#include "score/lines/hairpin.h"
#include "score/lines/lines_in_progress.h"
#include "score/options/music_options.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/text/text_item.h"
#include "support/program_resources.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

constexpr int32_t kPart = 1;

class LayoutDialogs : public testing::Test {
protected:
    LayoutDialogs() {
        StartGuiFramework();
        UseProgramResources();
        BuildEmptyScore(music, 1, 4);
    }

    EditHistory& History() { return music.GetHistory(); }
    // Counts what can be undone; steps that were undone wait in the redo list and aren't included.
    int Steps() { return History().UndoSteps().GetCount(); }

    // The score must stay the first member, since the references below are taken from it in the
    // order of declaration.
    Score score;
    Music& music = score.GetMusic();
    ScoreOptions& options = score.GetScoreOptions();
    MusicOptions& rules = music.GetEngravingRules();
};

// As the user types: the field has the focus, and then the next one.
void Type(PageProperties& dialog, int field, const WChar* text) {
    dialog.SetControlText(field, text);
    // Wraps the control of the same number, so that the dialog learns which field has lost the
    // focus.
    EditControl other(&dialog, nullptr, field);
    dialog.EditLostFocus(&other);
    dialog.OnCommand(0, 0, nullptr);
}

} // namespace

TEST_F(LayoutDialogs, PagesChangeAtOnceAndCancelTakesItBack) {
    enum { Width = 400, Left = 402, RightPageLeft = 407, StaveSize = 408, RightPageRight = 412 };
    enum { Landscape = 424, Mirrored = 1002 };
    {
        const ScopedEdit edit(music, u"Bars");
        // Two bars are added and undone again, which leaves a step in the redo list. A dialog that
        // is cancelled must not clear that list, and the end of the test checks this.
        music.AddBars(1, 2, 1024, edit);
    }
    History().Undo();
    {
        PageProperties dialog(nullptr, score, PartSelection());
        dialog.Create();
        dialog.OnCommand(Landscape, 0, nullptr);
        // The sides of the 210 by 297 mm page have changed places before OK is pressed.
        EXPECT_EQ(rules.GetPageWmm(kFullScore), 297);
        Type(dialog, Left, u"20");
        EXPECT_EQ(rules.GetPageLMarginmm(kFullScore), 20);
        // While pages aren't mirrored, a right page follows the left margin of a left page. Once
        // they are, the 20 mm belong to the outer edge, which is the right one there.
        EXPECT_EQ(dialog.GetControlText(RightPageLeft), u"20");
        dialog.CheckButton(Mirrored, true);
        dialog.OnCommand(Mirrored, 0, nullptr);
        EXPECT_EQ(dialog.GetControlText(RightPageRight), u"20");
        dialog.OnCommand(IDCANCEL, 0, nullptr);
    }
    EXPECT_EQ(rules.GetPageWmm(kFullScore), 210);
    EXPECT_EQ(rules.GetPageLMarginmm(kFullScore), 11);
    // The changes that were shown and taken back leave no step behind.
    EXPECT_EQ(Steps(), 0);
    History().Redo();
    // Four bars and the two of the redone step.
    EXPECT_EQ(music.GetNumBars(), 6);
}

TEST_F(LayoutDialogs, EnterTakesWhatWasJustTyped) {
    constexpr int left = 402;
    PageProperties dialog(nullptr, score, PartSelection());
    dialog.Create();
    dialog.Show();
    // The field keeps the focus when the command of OK arrives, as it does with the Enter key. No
    // loss of focus has announced the 20, so OK has to read the field itself.
    GuiWindow(dialog, left).SetFocus();
    dialog.SetControlText(left, u"20");
    dialog.OnCommand(IDOK, 0, nullptr);
    EXPECT_EQ(rules.GetPageLMarginmm(kFullScore), 20);
}

// Tab selects the next field whole, and what is typed takes its place.
TEST_F(LayoutDialogs, AFieldThatKeepsItsValueStaysSelected) {
    enum { Width = 400, Height = 401 };
    PageProperties dialog(nullptr, score, PartSelection());
    dialog.Create();
    const HWND height = dialog.GetControl(Height);
    // Selects all the text, as Tab does on entering a field.
    SendMessage(height, EM_SETSEL, 0, -1);
    Type(dialog, Width, u"200");
    DWORD start = 0, end = 0;
    SendMessage(height, EM_GETSEL, reinterpret_cast<WPARAM>(&start),
                reinterpret_cast<LPARAM>(&end));
    // The three characters of 297 are still selected. Writing the same text into the field again
    // would drop the selection, and what is typed next would then be added to the old number.
    EXPECT_EQ(start, 0u);
    EXPECT_EQ(end, 3u);
}

TEST_F(LayoutDialogs, OnePageSetupIsOneStep) {
    {
        PageProperties dialog(nullptr, score, PartSelection());
        dialog.Create();
        Type(dialog, 408, u"6");
        Type(dialog, 400, u"200.5");
        dialog.OnCommand(IDOK, 0, nullptr);
    }
    EXPECT_EQ(rules.GetStaveHeightmm(kFullScore), 6);
    EXPECT_EQ(rules.GetPageWmm(kFullScore), 200.5f);
    // Two fields were changed one after the other, yet a single undo has to bring both back.
    ASSERT_EQ(Steps(), 1);
    History().Undo();
    EXPECT_EQ(rules.GetStaveHeightmm(kFullScore), 7);
    EXPECT_EQ(rules.GetPageWmm(kFullScore), 210);
    {
        PageProperties dialog(nullptr, score, PartSelection());
        dialog.Create();
        dialog.OnCommand(IDOK, 0, nullptr);
    }
    // A new step would have emptied the redo list, so the one that is left proves that OK without
    // a change records nothing.
    EXPECT_EQ(History().RedoSteps().GetCount(), 1); // nothing new was done
}

TEST_F(LayoutDialogs, StavesThatGetTheirOldSizeBackStandWhereTheyDid) {
    constexpr int staveSize = 408;
    const EditContext unrecorded;
    rules.SetStaveHeightmm(5, unrecorded);
    options.SetBelowBottomStaveGap(128, unrecorded);
    // The size goes from 5 mm to 7 and back. A gap that was scaled and rounded each time would
    // drift: 128 × 5/7 gives 91, and 91 × 7/5 gives 127.
    for (const WChar* const size : {u"7", u"5"}) {
        PageProperties dialog(nullptr, score, PartSelection());
        dialog.Create();
        Type(dialog, staveSize, size);
        dialog.OnCommand(IDOK, 0, nullptr);
    }
    EXPECT_EQ(options.GetBelowBottomStaveGap(kFullScore), 128);
}

TEST_F(LayoutDialogs, PartsThatDifferKeepWhatIsNotTouched) {
    enum { PageBreaks = 1001, BarRests = 101, PageFull = 108, Multirests = 1016 };
    const EditContext unrecorded;
    // Only the part gets these two values, so the dialog opens on settings that differ between the
    // part and the full score.
    options.SetUseAutoPageBreaks(true, EditContext(PartSelection(kPart), unrecorded));
    options.SetAutoPageBreaksMinBarRests(3, EditContext(PartSelection(kPart), unrecorded));
    // Opens the dialog for the full score and the part together, lets the caller look or change
    // something, and accepts.
    const auto visit = [&](const auto& change) {
        AutoLayoutDialog dialog(nullptr, options, music, {kFullScore, kPart});
        dialog.Create();
        change(dialog);
        dialog.OnCommand(IDOK, 0, nullptr);
    };
    visit([](AutoLayoutDialog& dialog) {
        // Where the two differ, the box is undecided and the field empty. Where they agree, the
        // value is shown, here 0.6 as 60 percent.
        EXPECT_TRUE(dialog.IsButtonIndeterminate(PageBreaks));
        EXPECT_TRUE(dialog.GetControlText(BarRests).IsEmpty());
        EXPECT_EQ(dialog.GetControlText(PageFull), u"60");
    });
    // Accepting undecided controls must not write them to either of the two.
    EXPECT_EQ(Steps(), 0);
    visit([](AutoLayoutDialog& dialog) {
        dialog.OnCommand(Multirests, 0, nullptr);
        dialog.OnCommand(PageBreaks, 0, nullptr); // undecided: off
    });
    EXPECT_EQ(Steps(), 1);
    for (const int32_t part : {kFullScore, kPart}) {
        EXPECT_TRUE(options.GetShowMultiRests(part));
        EXPECT_FALSE(options.GetUseAutoPageBreaks(part));
    }
    // The field for this was empty and stayed so, and the part keeps its own 3 although other
    // settings were written to it.
    EXPECT_EQ(options.GetAutoPageBreaksMinBarRests(kPart), 3);
    EXPECT_EQ(options.GetAutoPageBreaksMinPageFull(kFullScore), 0.6f);
}

TEST_F(LayoutDialogs, NotesMoveWithTheirRule) {
    // Bars count from 1 here, staves from 0.
    Bar& bar = *music.GetStaveAt(0).GetBarAt(1);
    {
        const ScopedEdit edit(music, u"Notes");
        bar.RemoveItem(*bar.Items().At(0), edit);
        // Four quarter notes at 0, 256, 512 and 768 fill the bar of 1024 units. What stood in the
        // empty bar has to go first.
        for (int position = 0; position < 1024; position += 256)
            bar.InsertItem(MakeChord(position, {35}), edit, false);
        // Marks the bar as one to be spaced anew, so that the first width already belongs to the
        // four notes.
        edit.Changes().AddRespacedBar(1);
    }
    // Adds up the gaps before all columns of the bar in the full score, so the sum grows when
    // notes move apart.
    const auto width = [&] {
        int sum = 0;
        for (const Spacing& column : music.GetScoreBar(1).GetSpacings(kFullScore))
            sum += column.GetGapBefore();
        return sum;
    };
    const int before = width();
    {
        constexpr int quarter = 105;
        SpacingTableDialog dialog(nullptr, music, PartSelection());
        dialog.Create();
        dialog.SetControlText(quarter, u"6");
        dialog.OnCommand(IDOK, 0, nullptr);
    }
    EXPECT_GT(width(), before);
    // One undo must restore the spacing of the bars along with the table, or the notes would stay
    // where the new rule put them.
    History().Undo();
    EXPECT_EQ(width(), before);
}

TEST_F(LayoutDialogs, SeveralPlacesChangeTogether) {
    enum { List = 1000, Dy = 1002, Threshold = 1005, Texts = 2010 };
    const StyleTable<TextStyle>& styles = music.GetHouseStyle().TextStyles();
    // A copy taken beforehand, to show at the end that a type which wasn't selected keeps its
    // steps.
    const PositionSteps ofStaveText = GetPositionSteps()[TypeCode::Text];
    DefaultPositionsDialog dialog(nullptr, music);
    dialog.Create();
    GuiListBox list(&dialog, nullptr, List);
    const String names[] = {styles.Find(StyleIds::TextSystemBarnumber)->GetName(),
                            styles.Find(StyleIds::TextSystemRehearsalmarks)->GetName()};
    for (int row = 0; row < list.GetCount(); ++row)
        list.SetItemSelected(row, list.GetText(row) == names[0] || list.GetText(row) == names[1]);
    // Selecting rows from code sends no notice, so the dialog has to be told before its fields are
    // filled in.
    dialog.OnListSelectionChanged(&list);
    dialog.SetControlText(Dy, u"3.5");
    dialog.SetControlText(Threshold, u"2");
    {
        const ScopedEdit edit(music, u"Positions");
        dialog.ApplyAll(edit);
    }
    for (const StyleId& id : {StyleIds::TextSystemBarnumber, StyleIds::TextSystemRehearsalmarks})
        EXPECT_EQ(styles.Find(id)->GetDefaultPosition().DefaultDy, 112);
    EXPECT_EQ(Steps(), 1);
    EXPECT_EQ(GetPositionSteps()[TypeCode::SystemTextItem].Threshold.x, 64);
    EXPECT_TRUE(GetPositionSteps()[TypeCode::Text] == ofStaveText);
}

// They say where new signs go. Those that stand already stay, and still give way to notes.
TEST_F(LayoutDialogs, NewPlacesLeaveWhatIsWrittenAlone) {
    const HouseStyle& house = music.GetHouseStyle();
    TextStyle* const technique = house.TextStyles().Find(StyleIds::TextStaffTechnique);
    LineStyle* const crescendo = house.LineStyles().Find(StyleIds::LineStaffHairpinCrescendo);
    Bar& bar = *music.GetStaveAt(0).GetBarAt(1);
    // Adds the item to the bar and puts it at its default place. The state is asked for at the
    // item, so the item must be in the bar before.
    const auto add = [&](std::shared_ptr<Item> item) -> Item& {
        Item& added = *bar.AddItem(std::move(item));
        const StaveState state = GetStateAt(added, PartSelection());
        added.ResetPosition(BitMask192::All(), state, bar.Context(EditContext()), true, true);
        return added;
    };
    const Item& words = add(std::make_shared<Text>(0, StyledString(u"pizz.", technique)));
    const Item& moved = add(std::make_shared<Text>(0, StyledString(u"arco", technique)));
    const auto& hairpin =
        static_cast<const Line&>(add(std::make_shared<Hairpin>(0, 1, 512, crescendo)));
    const auto& frame = static_cast<const GuitarFrame&>(
        add(std::make_shared<GuitarFrame>(house.StaveTypes().begin()->get())));
    // Puts the second text 40 units away from the first one, which makes it the one item that
    // counts as moved by hand.
    const_cast<Item&>(moved).SetDy(static_cast<int16_t>(words.GetDy(PartSelection()) + 40),
                                   bar.Context(EditContext()));

    const auto isFree = [](const Item& item) {
        return !item.IsMoved(GetStateAt(item, PartSelection()), 0);
    };
    std::map<const Item*, int> heights;
    for (const Item* const item :
         {&words, &moved, &static_cast<const Item&>(hairpin), &static_cast<const Item&>(frame)})
        heights[item] = item->GetDy(PartSelection());

    // One place of each kind: that of a text style, that of a line style, and that of an item
    // type, kept in the engraving rules.
    std::unique_ptr<DefaultPositionItem> places[] = {
        std::make_unique<TextStylePositionItem>(*technique),
        std::make_unique<LineStylePositionItem>(*crescendo),
        std::make_unique<EditablePositionItem>(TypeCode::GuitarFrame, u"Chord diagram",
                                               rules.GetDefaultPosition(TypeCode::GuitarFrame))};
    // The same change is made twice. The second pass starts from items that the first one already
    // had to hold in place, so an error in that shows here.
    for (const int further : {16, 16}) {
        const ScopedEdit edit(music, u"Positions");
        for (const auto& place : places) {
            EditableTypeOptions position = place->GetPosition();
            position.DefaultDy += further;
            place->SetPosition(position);
            place->Apply(music, edit);
        }
    }
    for (const auto& [item, height] : heights) {
        EXPECT_EQ(item->GetDy(PartSelection()), height) << item->TypeId();
        // Holding an item at its height must not mark it as moved, or it would no longer give way
        // to notes.
        EXPECT_EQ(isFree(*item), item != &moved) << item->TypeId();
    }
    // The words stood at the old default, so the new one is two times 16 above that number.
    EXPECT_EQ(technique->GetDefaultPosition().DefaultDy, heights[&words] + 32);
}

// New ones go where he put this one, and give way to notes there. It doesn't.
TEST_F(LayoutDialogs, SignsThatSomebodyPlacedStayAmongNewOnes) {
    enum { List = 1000, Dy = 1002 };
    TextStyle* const technique =
        music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffTechnique);
    // Four spaces of 32 units.
    constexpr int staveHeight = 128;
    constexpr int16_t chosen = 48;
    const Item& placed = *music.GetStaveAt(0).GetBarAt(1)->AddItem(std::make_shared<Text>(
        int16_t{0}, StyledString(u"pizz.", technique), kAllVoices, int16_t{0}, chosen));

    DefaultPositionsDialog dialog(nullptr, music);
    dialog.Create();
    GuiListBox list(&dialog, nullptr, List);
    for (int row = 0; row < list.GetCount(); ++row)
        list.SetItemSelected(row, list.GetText(row) == technique->GetName());
    dialog.OnListSelectionChanged(&list);
    // 1.5 × 32 = 48, exactly the height at which the text was placed by hand.
    dialog.SetControlText(Dy, u"1.5");
    {
        const ScopedEdit edit(music, u"Positions");
        dialog.ApplyAll(edit);
    }
    EXPECT_EQ(technique->GetDefaultPosition().DefaultDy, chosen);
    const int dy = placed.GetDy(PartSelection());
    // At the new default the text could no longer be told from one that nobody moved. It may
    // therefore shift by one unit, but must still count as placed.
    EXPECT_NEAR(dy, chosen, 1);
    EXPECT_FALSE(technique->IsDefaultY(PartSelection(), staveHeight, dy));
    History().Undo();
    // Undo has to take back that small shift as well, so this check allows no difference.
    EXPECT_EQ(placed.GetDy(PartSelection()), chosen);
}
