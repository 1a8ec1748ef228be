/*
 * Tests menus, the table of shortcuts and the names of keys. Commands plays the program: it turns
 * menu ids into commands and says which keys a menu may show. ShortcutTable finds the command of a
 * key, and ShowAcceleratorTexts brings both together to write the key behind each item's text.
 */
#include "core/files/disk_file.h"
#include "core/files/disk_folder.h"
#include "core/resources/res_id.h"
#include "gui/menus/gui_menu.h"
#include "gui/menus/shortcut_table.h"
#include "platform/keys.h"
#include "platform/menus.h"

#include <gtest/gtest.h>

namespace {

constexpr KeyCode kCtrlS(KeyCode::kCtrl | 'S');
constexpr KeyCode kF2(VK_F1 + 1);
// Both Enter keys have the code VK_RETURN; the extended flag tells the keypad's from the other.
constexpr KeyCode kKeypadEnter(VK_RETURN | KeyCode::kExtended);

// Menu item 100 + n runs command n. F2 is never shown.
class Commands : public CommandLookupCallback {
public:
    String GetCommandName(int command) const override { return u"Command " + String(command); }
    int FindCommand(int number) const override { return number >= 100 ? number - 100 : -2; }
    bool MayShowKey(KeyCode key, int) const override { return !(key == kF2); }
};

String TextOf(GuiMenu& menu, int position) {
    return menu.ItemTextAt(position);
}

} // namespace

TEST(GuiMenu, KeepsSortedItemsAndSubMenusWhereTheyBelong) {
    GuiMenu menu(true);
    // The ids follow the order of adding, 1 to 4, while the positions follow the text: Adagio 2,
    // Largo 1, Largo 4, Vivace 3.
    for (const WChar* text : {u"Largo", u"Adagio", u"Vivace", u"Largo"})
        menu.InsertItemSorted(menu.ItemCount() + 1, text);
    EXPECT_EQ(menu.ItemIdAt(1), 1);
    EXPECT_EQ(menu.ItemIdAt(2), 4); // equal texts in the order they came
    EXPECT_EQ(menu.PositionOfId(3), 3);
    EXPECT_EQ(menu.PositionOfId(9), -1);

    auto popup = std::make_unique<GuiMenu>(true);
    popup->AppendItem(20, u"Inner");
    // Kept because popup is given away below. The bare handle can still be asked about after
    // RemoveItemAt has destroyed the submenu, when wrapper must no longer be used.
    const HMENU inner = popup->GetHandle();
    menu.InsertPopup(0, std::move(popup), u"More");
    EXPECT_TRUE(IsMenu(inner));
    GuiMenu* const wrapper = menu.GetSubMenuAt(0);
    ASSERT_TRUE(wrapper);
    EXPECT_EQ(wrapper, menu.GetSubMenuAt(0));
    EXPECT_TRUE(menu.HasItem(20));
    EXPECT_FALSE(menu.GetSubMenuAt(1));
    menu.RemoveItemAt(0);
    EXPECT_FALSE(IsMenu(inner));
    EXPECT_EQ(menu.ItemCount(), 4);
}

TEST(GuiMenu, ShowsTheKeysOfItsCommands) {
    const Commands commands;
    ShortcutTable keys(&commands);
    keys.Add(kF2, 1); // comes before Ctrl+S, but is not for menus
    keys.Add(kCtrlS, 1);
    keys.Add(kCtrlS, 2); // taken
    EXPECT_EQ(keys.FindCommand(kCtrlS), 1);
    EXPECT_EQ(keys.FindCommand(KeyCode('S')), -1);

    GuiMenu menu(true);
    menu.AppendItem(101, u"&Save\tF9");
    menu.AppendItem(102, u"&Open\tCtrl+O");
    menu.CheckItem(101);
    // Replaces what follows the tab. Save loses F9 and gets Ctrl+S, as F2 may not be shown; Open
    // loses its old key and gets none, since Ctrl+S already belongs to command 1.
    menu.ShowAcceleratorTexts(keys);
    EXPECT_EQ(TextOf(menu, 0), u"&Save\tCtrl+S");
    EXPECT_EQ(TextOf(menu, 1), u"&Open");
    // The new text must not cost the item its check mark.
    EXPECT_TRUE(GetMenuState(menu.GetHandle(), 101, MF_BYCOMMAND) & MF_CHECKED);
}

TEST(ShortcutTable, ReadsWhatItWroteAndRenumbersOldSets) {
    const Commands commands;
    const DiskFile file = DiskFile::CreateTemporary(u"xml");
    file.Delete();
    ShortcutTable::RemapTable remap;
    ShortcutTable written(&commands);
    // The file was deleted, so there is nothing to read; the call gives the table the place that
    // Save, which takes no name, writes to.
    written.Load(FileName(file.GetPathString()), remap, ResId());
    written.Add(kKeypadEnter, 7);
    written.Add(kCtrlS, 1);
    ASSERT_TRUE(written.Save());

    // A set that was just written is not an old one, so command 7 stays 7 although the map has 70
    // for it.
    remap.Set(7, 70);
    ShortcutTable read(&commands);
    read.Load(FileName(file.GetPathString()), remap, ResId());
    EXPECT_EQ(read.FindCommand(kKeypadEnter), 7);
    // The plain Enter key must not run the keypad's shortcut, although their codes differ just in
    // the flag.
    EXPECT_EQ(read.FindCommand(KeyCode(VK_RETURN)), -1);
    EXPECT_EQ(read.FindCommand(kCtrlS), 1);
    file.Delete();
}

TEST(KeyCode, NamesKeysAsUsersKnowThem) {
    // The extended flag means different things for different keys: it makes Enter the keypad's,
    // but Page Up the one outside the keypad, which gets no "Num".
    const struct {
        uint32_t value;
        const WChar* name;
    } cases[] = {
        {KeyCode::kCtrl | KeyCode::kShift | VK_PRIOR | KeyCode::kExtended, u"Ctrl+Shift+Page Up"},
        {VK_RETURN, u"Enter"},
        {VK_RETURN | KeyCode::kExtended, u"Num enter"},
        {KeyCode::kAlt | 'A', u"Alt+A"},
        {VK_MULTIPLY, u"Num *"},
    };
    for (const auto& each : cases)
        EXPECT_EQ(KeyCode(each.value).ToString(), each.name);
}
