#include "view/edit/context_menu.h"

#include "commands/command.h"
#include "commands/command_table.h"
#include "commands/vellomar_command_set.h"
#include "core/res_id.h"
#include "core/resource_number.h"
#include "gui/menus/gui_menu.h"
#include "gui/menus/menu_owner.h"
#include "view/commands/score_view_commands.h"
#include "view/commands/visibility_commands.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"

namespace {

class SelectionMenuOwner : public MenuOwner {
public:
    explicit SelectionMenuOwner(ScoreView& view) : view_(view) {}

    bool MenuCommand(GuiMenu*, int id) override {
        const int command = CommandTable::Get().FindCommandById(id);
        return command >= 0 && DoViewCommand(view_, command);
    }

private:
    ScoreView& view_;
};

} // namespace

void ShowSelectionMenu(ScoreView& view) {
    SelectionMenuOwner owner(view);
    GuiMenu menu(ResId(240_menu), &owner);
    menu.SetItemText(CommandTable::Get().GetId(Command::HideOrShow),
                     ResId(IsSelectionHidden(view) ? 4302_text : 4301_text).GetString());
    if (const VellomarCommandSet* const set = view.GetOwner().GetCommandSet())
        menu.ShowAcceleratorTexts(set->GetShortcutMap());
    menu.ShowSubMenuPopup(view, 0);
}
