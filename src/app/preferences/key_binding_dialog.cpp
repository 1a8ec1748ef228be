/*
 * Takes one key press for a command and binds it in the given set. OnHotKey keeps the last key and
 * switches OK on; Accept asks before it takes the key from its holder. The set changes in memory,
 * and writing it is left to the caller.
 */
#include "app/preferences/key_binding_dialog.h"

#include "commands/vellomar_command_set.h"
#include "core/resources/resource_number.h"
#include "gui/message_box.h"
#include "platform/dialogs.h"
#include "platform/keys.h"
#include "texts/preferences.h"

namespace {

enum Control { kCommand = 105, kKey = 103 };

bool IsModifier(int key) {
    return key == VK_SHIFT || key == VK_CONTROL || key == VK_MENU;
}

} // namespace

KeyBindingDialog::KeyBindingDialog(GuiWindow* parent, VellomarCommandSet& set, int command)
    : GuiDialog(ResId(1330_dialog), parent), set_(set), command_(command) {}

void KeyBindingDialog::BuildControls() {
    const CommandState& command = *set_.GetCommandState(command_);
    SetControlText(kCommand, command.HasStyle() ? command.GetStyleName() : command.GetName());
    field_ = std::make_unique<HotKeyControl>(this, kKey, this);
    // Shows the first key but does not put it in key_, so OK stays off until one is pressed.
    if (!command.GetHotKeys().empty()) field_->SetHotKey(command.GetHotKeys().front());
    EnableControl(IDOK, false);
    CentreOnParent();
}

LRESULT KeyBindingDialog::OnHotKey(HotKeyControl*, KeyCode key, int) {
    // For Ctrl+K the Ctrl arrives first and is passed over; the K then counts.
    if (IsModifier(key.GetKey())) return 0;
    key_ = key;
    field_->SetHotKey(key);
    EnableControl(IDOK, true);
    return 0;
}

void KeyBindingDialog::Accept() {
    const int holder = set_.GetShortcutMap().FindCommand(key_);
    if (holder >= 0) {
        const String question = ResId(Texts::KeyBelongsTo).GetString() +
                                set_.GetCommandName(holder) + ResId(Texts::TakeKey).GetString();
        constexpr UINT kind = MB_YESNO | MB_ICONQUESTION;
        // After a No the dialog stays open for another key.
        if (ShowMessageBox(GetHandle(), question, kind) != IDYES) return;
    }
    set_.BindKey(key_, command_);
    EndModal(true);
}
