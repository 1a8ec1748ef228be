/*
 * The dialog for saving pages as graphics is created unseen, a target is chosen by its number, and
 * the tests read its fields, which controls are enabled and the options that OK stores. They
 * follow how the resolution is fitted to the height of the staves, which depends on the rules
 * handed in beside the options. Since OK is refused without a file name, the fixture supplies one.
 */
#include "dialogs/files/save_graphics_dialog.h"

#include "gui/application/gui_framework.h"
#include "platform/controls.h"
#include "platform/dialogs.h"
#include "platform/window.h"
#include "score/edit_context.h"
#include "score/options/music_options.h"
#include "support/program_resources.h"

#include <gtest/gtest.h>

namespace {

constexpr int kPageList = 104;
constexpr int kName = 109;
constexpr int kScale = 200;
constexpr int kSomePages = 302;
constexpr int kRectangle = 303;
constexpr int kResolution = 1006;
constexpr int kInColour = 1013;
constexpr int kBlackAndWhite = 1015;
constexpr int kBmp = 16;
constexpr int kEps = 18;

class SaveGraphicsDialogTest : public testing::Test {
protected:
    SaveGraphicsDialogTest() {
        StartGuiFramework();
        UseProgramResources();
        options_.fileName = u"page";
    }

    static bool IsEnabled(const SaveGraphicsDialog& dialog, int control) {
        return IsWindowEnabled(dialog.GetControl(control));
    }

    SaveGraphicsOptions options_;
    MusicOptions rules_; // staves of 7 mm
};

TEST_F(SaveGraphicsDialogTest, StavesAreAsHighAsWholeDots) {
    SaveGraphicsDialog dialog(nullptr, options_, rules_);
    dialog.Create();
    // Staves of 7 mm are 82.7 dots high at 300 dots an inch. They are made 80 dots, and 80 * 25.4
    // / 7 gives the 290.2857 expected below.
    dialog.ChooseTarget(kBmp); // 300 dots an inch
    EXPECT_EQ(dialog.GetControlText(kResolution), String(u"290.2857"));
    EXPECT_EQ(dialog.GetControlText(kScale), String(u"250%"));
    dialog.OnCommand(IDOK, 0, nullptr);
    EXPECT_FLOAT_EQ(dialog.GetOptions().scale, 2.5);
    // The options number the formats in their own way: target 16 is format 1.
    EXPECT_EQ(dialog.GetOptions().format, 1);
}

TEST_F(SaveGraphicsDialogTest, SizesThatFitStay) {
    // Another height than in the test above, so that the resolution has to be fitted anew.
    rules_.SetStaveHeightmm(4.5F, EditContext());
    SaveGraphicsDialog dialog(nullptr, options_, rules_);
    dialog.Create();
    dialog.ChooseTarget(kBmp);
    const String fitted = dialog.GetControlText(kResolution);
    // Going to a target without a resolution and back must give the same number. If a fitted
    // resolution were fitted once more to a different height, it would drift with each change of
    // target.
    dialog.ChooseTarget(kEps);
    dialog.ChooseTarget(kBmp);
    EXPECT_EQ(dialog.GetControlText(kResolution), fitted);
}

TEST_F(SaveGraphicsDialogTest, EveryKindHasItsOptions) {
    SaveGraphicsDialog dialog(nullptr, options_, rules_);
    dialog.Create();
    dialog.ChooseTarget(kEps);
    EXPECT_FALSE(IsEnabled(dialog, kResolution));
    EXPECT_TRUE(IsEnabled(dialog, kInColour));
    // Chosen on the same dialog after the other target, so this also checks that controls are
    // switched both on and off again.
    dialog.ChooseTarget(kBmp);
    EXPECT_TRUE(IsEnabled(dialog, kResolution));
    EXPECT_TRUE(IsEnabled(dialog, kBlackAndWhite));
    EXPECT_FALSE(IsEnabled(dialog, kInColour)); // nothing black and white has colours
    EXPECT_FALSE(IsEnabled(dialog, kRectangle));
    EXPECT_TRUE(IsEnabled(dialog, IDOK));
    dialog.SetControlText(kName, u"");
    // The dialog learns of the empty name through this notification, which the test passes on
    // itself.
    dialog.OnCommand(kName, EN_CHANGE, nullptr);
    EXPECT_FALSE(IsEnabled(dialog, IDOK));
}

TEST_F(SaveGraphicsDialogTest, AListOfPagesIsChosenByTypingIt) {
    SaveGraphicsDialog dialog(nullptr, options_, rules_);
    dialog.Create();
    dialog.SetControlText(kPageList, u"2-3");
    // Typing a list has to choose the button for some pages too, or the list would be there
    // without being in use.
    dialog.OnCommand(kPageList, EN_CHANGE, nullptr);
    EXPECT_TRUE(dialog.IsButtonChecked(kSomePages));
    dialog.OnCommand(IDOK, 0, nullptr);
    EXPECT_EQ(dialog.GetOptions().GetPageRange(), String(u"2-3"));
}

} // namespace
