#include "view/edit/context_menu.h"

#include "commands/command.h"
#include "core/res_id.h"
#include "core/resource_number.h"
#include "gui/menus/gui_menu.h"
#include "gui/menus/menu_owner.h"
#include "view/commands/score_view_commands.h"
#include "view/commands/visibility_commands.h"
#include "view/score_view.h"

namespace {

// The items of the menu and the commands that they stand for.
struct MenuItem {
    int id;
    int command;
};
constexpr MenuItem kItems[] = {{1218, Command::Cut},        {1217, Command::Copy},
                               {1318, Command::Paste},      {1210, Command::Delete},
                               {4821, Command::HideOrShow}, {1251, Command::SelectAll}};
constexpr int kHideItem = 4821;

class SelectionMenuOwner : public MenuOwner {
public:
    explicit SelectionMenuOwner(ScoreView& view) : view_(view) {}

    bool MenuCommand(GuiMenu*, int id) override {
        for (const MenuItem& item : kItems)
            if (item.id == id) return DoViewCommand(view_, item.command);
        return false;
    }

private:
    ScoreView& view_;
};

} // namespace

void ShowSelectionMenu(ScoreView& view) {
    SelectionMenuOwner owner(view);
    GuiMenu menu(ResId(240_menu), &owner);
    menu.SetItemText(kHideItem, ResId(IsSelectionHidden(view) ? 4302_text : 4301_text).GetString());
    menu.ShowSubMenuPopup(view, 0);
}
