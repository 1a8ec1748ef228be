/*
 * Opens the properties dialog on a control's tree node, acts on it like a user and compares the
 * entries that the node holds afterwards. Edited does the whole round: it reads the node from
 * text, creates the dialog, runs the given action, clicks the closing button and writes the
 * entries out in their order. The dialog works on the node itself, so what OK stores and what
 * Cancel leaves alone can be read straight from it.
 */
#include "core/tree/tree_node.h"
#include "core/tree/tree_node_reader.h"
#include "gui/application/gui_framework.h"
#include "platform/controls.h"
#include "platform/dialogs.h"
#include "platform/window.h"
#include "plugins/editor/control_properties_dialog.h"
#include "support/program_resources.h"

#include <gtest/gtest.h>

#include <functional>

namespace {

// What becomes of a control when the user does something with its dialog and ends that.
String Edited(const WChar* control, const std::function<void(GuiDialog&)>& act, int button = IDOK) {
    StartGuiFramework();
    UseProgramResources();
    const auto node = ReadTreeNodeFromString(control);
    const auto dialog = ControlPropertiesDialog::Make(nullptr, *node);
    dialog->Create();
    act(*dialog);
    // SendMessage returns after the click has been handled, so the node can be read at once
    // without a message loop.
    SendMessage(dialog->GetControl(button), BM_CLICK, 0, 0);
    String entries;
    TreeNodeIterator children(*node);
    while (const TreeNode* const child = children.Next())
        entries += child->Label() + u'=' + child->Value() + u' ';
    return entries;
}

void Press(GuiDialog& dialog, int control) {
    SendMessage(dialog.GetControl(control), BM_CLICK, 0, 0);
}

// Pressing this box removes EndDialog from a control that has it and adds it with the value 1 to
// one that lacks it.
constexpr int kEndsDialog = 112;

} // namespace

TEST(ControlPropertiesDialog, KeepsTheEntriesOfAControl) {
    const auto nothing = [](GuiDialog&) {};
    // A control without entries comes out of OK with a full set of defaults, in this order.
    EXPECT_EQ(Edited(u"Edit", nothing), u"Value= Method= SetFocus=0 Title= X=100 Y=100 Width=200 "
                                        "Height=200 ");
    const WChar* const kButton =
        u"Button {\nDefaultButton \"True\"\nEndDialog \"TRUE\"\nX \"7\"\n}";
    // Cancel leaves even the spelling "TRUE" and the missing entries as they were.
    EXPECT_EQ(Edited(kButton, nothing, IDCANCEL), u"DefaultButton=True EndDialog=TRUE X=7 ");
    // OK keeps existing entries in their places, normalizes the truth values to 1, reads -12 out
    // of "-12 mm" and appends the missing defaults behind them.
    EXPECT_EQ(Edited(kButton, [](GuiDialog& dialog) { dialog.SetControlText(101, u"-12 mm"); }),
              u"DefaultButton=1 EndDialog=1 X=-12 Value= Method= SetFocus=0 Title= Y=100 Width=200 "
              "Height=200 ");
    EXPECT_FALSE(Edited(kButton, [](GuiDialog& dialog) {
                     Press(dialog, kEndsDialog);
                 }).Contains(u"EndDialog"));
    EXPECT_TRUE(Edited(u"CheckBox", [](GuiDialog& dialog) {
                    Press(dialog, kEndsDialog);
                }).Contains(u"EndDialog=1 "));
    EXPECT_TRUE(Edited(u"RadioButton", [](GuiDialog& dialog) {
                    Press(dialog, 1004);
                }).Contains(u"StartGroup=1 "));
    EXPECT_TRUE(
        Edited(u"Text", [](GuiDialog& dialog) { Press(dialog, 1006); }).Contains(u"RightAlign=1 "));
    EXPECT_TRUE(Edited(u"ListBox", [](GuiDialog& dialog) {
                    dialog.SetControlText(200, u"Words");
                }).Contains(u"ListVar=Words "));
}
