/*
 * Rebuilds the menus that list the text styles and stave types of a score. Both functions work
 * alike: they empty the sub-menus of what an earlier call put there, walk through a range of
 * commands, look up the style that the command set ties to each, and insert an item under its name
 * in the score. Shortcuts are added at the end. The menus keep no link to the score, so they must
 * be updated again when its styles change.
 */
#include "app/mainwindow/style_menus.h"

#include "app/mainwindow/menu_places.h"
#include "commands/command.h"
#include "commands/command_table.h"
#include "commands/vellomar_command_set.h"
#include "gui/menus/gui_menu.h"
#include "gui/menus/menu_text.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/text_style.h"

#include <algorithm>
#include <iterator>

namespace {

struct CommandRange {
    int first;
    int last;
    bool Contains(int command) const { return command >= first && command <= last; }
};
constexpr CommandRange kTextStyles{Command::FirstTextStyle, Command::LastTextStyle};
constexpr CommandRange kStaveTypes{Command::FirstStaveType, Command::LastStaveType};
// The first number is above the last, so Contains is false for any command and RemoveOtherItems
// empties the menu.
constexpr CommandRange kNothing{0, -1};
// Ranges go by number: a command placed between these two in the enumeration becomes a fixed item
// too.
constexpr CommandRange kFixedPageTexts{Command::Copyright, Command::FooterOnInsideEdge};
constexpr CommandRange kFixedSpecialTexts{Command::PageNumbers, Command::InstrumentNameAtTopLeft};

void RemoveOtherItems(GuiMenu& menu, CommandRange fixed) {
    // Runs backwards because deleting moves the later items up. After item 3 of 5 goes, the old
    // item 4 takes its place, but that one has already been checked.
    for (int i = menu.ItemCount() - 1; i >= 0; --i)
        if (!fixed.Contains(CommandTable::Get().FindCommandById(menu.ItemIdAt(i))))
            menu.DeleteItemAt(i);
}

} // namespace

void UpdateTextStyleMenu(GuiMenu& menu, const HouseStyle& style, const VellomarCommandSet& set) {
    GuiMenu* const staveTexts = menu.GetSubMenuAt(menu.PositionOfSubMenu(MenuPlace::kStaveTexts));
    GuiMenu* const pageTexts = menu.GetSubMenuAt(menu.PositionOfSubMenu(MenuPlace::kPageTexts));
    GuiMenu* const specialTexts =
        menu.GetSubMenuAt(menu.PositionOfSubMenu(MenuPlace::kSpecialTexts));
    // Checked before anything is removed, so a menu that lacks one of the three is left as it was.
    if (!staveTexts || !pageTexts || !specialTexts) return;
    RemoveOtherItems(*staveTexts, kNothing);
    RemoveOtherItems(*pageTexts, kFixedPageTexts);
    RemoveOtherItems(*specialTexts, kFixedSpecialTexts);

    for (int command = kTextStyles.first; command <= kTextStyles.last; ++command) {
        const CommandState* const entry = set.GetCommandState(command);
        const TextStyle* const text =
            entry ? style.TextStyles().Find(entry->GetStyleId()) : nullptr;
        if (!text) continue;
        const int id = CommandTable::Get().GetId(command);
        // In Windows menus, & makes the character after it the access key, here the first of the
        // name.
        const String name = u'&' + ToMenuText(text->GetName());
        if (menu.HasItem(id))
            menu.SetItemText(id, name);
        else if (text->HasFlag(TextStyle::MusicFont))
            specialTexts->InsertItemSorted(id, name);
        else
            (text->IsStaffText() ? staveTexts : pageTexts)->InsertItemSorted(id, name);
    }
    // The names set above carry no shortcuts, so these can be added only after the loop.
    menu.ShowAcceleratorTexts(set.GetShortcutMap());
}

void UpdateStaveTypeMenu(GuiMenu& menu, const HouseStyle& style, const VellomarCommandSet& set) {
    constexpr StaveType::Kind kinds[] = {StaveType::Pitched, StaveType::Tab, StaveType::Percussion};
    GuiMenu* menus[std::size(kinds)];
    // Sub-menus are found by position, so their order in the menu must match kinds.
    for (int i = 0; i < static_cast<int>(std::size(kinds)); ++i) {
        menus[i] = menu.GetSubMenuAt(i);
        if (!menus[i]) return;
        RemoveOtherItems(*menus[i], kNothing);
    }
    for (int command = kStaveTypes.first; command <= kStaveTypes.last; ++command) {
        const CommandState* const entry = set.GetCommandState(command);
        if (!entry || !entry->GetStyleId().IsSet()) continue;
        const StaveType* const type = style.StaveTypes().Find(entry->GetStyleId());
        if (!type) continue;
        // The position in kinds is also the index in menus: Percussion is at 2 and goes into the
        // third sub-menu. A type of another category gets no item.
        const auto place = std::find(std::begin(kinds), std::end(kinds), type->Category);
        if (place != std::end(kinds))
            menus[place - kinds]->InsertItemSorted(CommandTable::Get().GetId(command),
                                                   u'&' + ToMenuText(type->GetName()));
    }
    menu.ShowAcceleratorTexts(set.GetShortcutMap());
}
