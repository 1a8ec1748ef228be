/*
 * Runs the import dialog with given options and checks the page it returns: the page of the file
 * unless another paper is chosen.
 */
#include "dialogs/files/musicxml_import_dialog.h"

#include "gui/application/gui_framework.h"
#include "platform/controls.h"
#include "platform/dialogs.h"
#include "platform/window.h"
#include "support/program_resources.h"

#include <gtest/gtest.h>

namespace {

constexpr int kPaper = 1002;
constexpr int kPortrait = 1012;
constexpr int kLandscape = 1013;
constexpr int kA3 = 6; // its place in the list

MusicXMLOptions Choose(const MusicXMLOptions& options, int paper, bool isLandscape) {
    StartGuiFramework();
    UseProgramResources();
    MusicXMLImportDialog dialog(nullptr, options);
    dialog.Create();
    // A negative number leaves the list as the dialog filled it. Selecting from code sends no
    // notice, so the dialog has to read the list when OK comes.
    if (paper >= 0) SendMessage(dialog.GetControl(kPaper), CB_SETCURSEL, paper, 0);
    if (isLandscape) {
        dialog.CheckButton(kPortrait, false);
        dialog.CheckButton(kLandscape, true);
    }
    dialog.OnCommand(IDOK, 0, nullptr);
    return dialog.GetOptions();
}

} // namespace

TEST(MusicXMLImportDialog, KeepsThePageOfTheFileUntilAnotherIsChosen) {
    MusicXMLOptions options;
    options.page.page = {.width = 210, .height = 297, .left = 8, .right = 9};
    PageGeometry page = Choose(options, -1, false).page.page;
    EXPECT_EQ(page.left, 8);
    EXPECT_EQ(page.right, 9);

    page = Choose(options, kA3, true).page.page;
    // A3 is 297 by 420 mm, and landscape puts the longer side first.
    EXPECT_EQ(page.width, 420);
    EXPECT_EQ(page.height, 297);
    // The options gave no margins for right pages; the outer one now matches that of left pages.
    EXPECT_EQ(page.left, page.rightPageRight);

    options.page.page = {.width = 300, .height = 200};
    page = Choose(options, -1, false).page.page; // a size of its own
    EXPECT_EQ(page.width, 300);
}
