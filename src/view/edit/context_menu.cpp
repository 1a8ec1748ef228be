/*
 * Chooses a point in the view, shows the menu that fits the selection there, and runs what is
 * picked. Both entry points hand their point to ShowMenuAt, which turns it into a screen point and
 * branches: blank paper gets the owner's menu, a selection gets one whose texts are adjusted
 * before it is tracked. Picked entries come back through SelectionMenuOwner as commands on the
 * same view.
 */
#include "view/edit/context_menu.h"

#include "commands/command.h"
#include "commands/command_table.h"
#include "commands/vellomar_command_set.h"
#include "core/resources/res_id.h"
#include "core/resources/resource_number.h"
#include "gui/menus/gui_menu.h"
#include "gui/menus/menu_owner.h"
#include "platform/menus.h"
#include "score/music.h"
#include "score/selection/music_selection_list.h"
#include "texts/editing.h"
#include "view/click_area_info.h"
#include "view/commands/score_view_commands.h"
#include "view/commands/visibility_commands.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"

#include <algorithm>
#include <optional>
#include <unordered_set>
#include <vector>

namespace {

class SelectionMenuOwner : public MenuOwner {
public:
    explicit SelectionMenuOwner(ScoreView& view) : view_(view) {}

    bool MenuCommand(GuiMenu*, int id) override {
        const int command = CommandTable::Get().FindCommandById(id);
        // An id that yields a negative command is answered with false and does not reach the view.
        return command >= 0 && DoViewCommand(view_, command);
    }

private:
    ScoreView& view_;
};

// Null when nothing that is selected shows.
std::optional<POINT> FindSelectionCorner(const ScoreView& view) {
    std::unordered_set<const Editable*> objects;
    MusicSelectionListIterator walk(view.GetPart(), view.GetMusic().GetSelectionList());
    while (const Selection* entry = walk.Next())
        objects.insert(entry->GetObject());
    const std::vector<ClickAreaInfo> areas = view.GetItemRectangles(objects);
    if (areas.empty()) return std::nullopt;
    // Starting from 0 keeps the corner inside the window when everything lies to the left of it or
    // above. Areas ending at (300, 120) and (250, 400) give (300, 400), which a window of 800 by
    // 350 cuts to (300, 350).
    POINT corner{0, 0};
    for (const ClickAreaInfo& area : areas)
        corner = {std::max(corner.x, area.rectangle.right),
                  std::max(corner.y, area.rectangle.bottom)};
    const RECT window = view.GetClientRectangle();
    return POINT{std::min(corner.x, window.right), std::min(corner.y, window.bottom)};
}

void ShowMenuAt(ScoreView& view, POINT inView) {
    const POINT onScreen = view.ClientToScreenPoint(inView);
    if (!view.GetFirstSelected()) return view.GetOwner().ShowBlankPaperMenu(view, onScreen);
    // Declared before the menu that gets its address, so it is destroyed after it.
    SelectionMenuOwner owner(view);
    GuiMenu menu(ResId(240_menu), &owner);
    menu.SetItemText(CommandTable::Get().GetId(Command::HideOrShow),
                     ResId(IsSelectionHidden(view) ? Texts::Show : Texts::Hide).GetString());
    if (const VellomarCommandSet* const set = view.GetOwner().GetCommandSet())
        menu.ShowAcceleratorTexts(set->GetShortcutMap());
    if (GuiMenu* const commands = menu.GetSubMenuAt(0))
        commands->TrackPopup(view, TPM_LEFTALIGN, TPM_RIGHTBUTTON, onScreen.x, onScreen.y);
}

} // namespace

void ShowSelectionMenu(ScoreView& view) {
    ShowMenuAt(view, view.GetCursorPosition());
}

void ShowMenuAtSelection(ScoreView& view) {
    ShowMenuAt(view, FindSelectionCorner(view).value_or(view.GetCursorPosition()));
}
