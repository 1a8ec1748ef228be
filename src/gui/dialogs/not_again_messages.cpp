#include "gui/dialogs/not_again_messages.h"

#include "gui/application/gui_application.h"
#include "gui/dialogs/message_check_dialog.h"
#include "gui/dialogs/yes_no_not_again_dialog.h"

namespace {

void CopyChildren(const TreeNode& parent, TreeNode& section) {
    if (const TreeNode* const stored = parent.FindChild(section.Label()))
        section.CopyChildren(*stored);
}

} // namespace

void NotAgainMessages::Load(const TreeNode& preferences) {
    CopyChildren(preferences, messages_);
    CopyChildren(preferences, answers_);
}

void NotAgainMessages::Store(TreeNode& preferences) const {
    preferences.SetChild(std::make_unique<TreeNode>(messages_));
    preferences.SetChild(std::make_unique<TreeNode>(answers_));
}

void NotAgainMessages::ShowNotAgainMessage(const String& text, const String& key) {
    const String& label = key.IsEmpty() ? text : key;
    if (messages_.FindChild(label)) return;
    MessageCheckDialog dialog(&owner_, GuiApplication::GetMessageCaption(), text);
    dialog.DoModal();
    if (!dialog.KeepShowing()) messages_.AddChild(label);
}

bool NotAgainMessages::AskYesNoNotAgain(const String& question, const String& key,
                                        bool remembersNo) {
    const String& label = key.IsEmpty() ? question : key;
    if (const TreeNode* const known = answers_.FindChild(label)) return known->ValueAsInt() != 0;
    YesNoNotAgainDialog dialog(&owner_, GuiApplication::GetMessageCaption(), question);
    const bool isYes = dialog.DoModal();
    if (!dialog.GetAskAgain() && (isYes || remembersNo)) answers_.AddChild(label, isYes ? 1 : 0);
    return isYes;
}

std::optional<ManagedWindow::Answer> NotAgainMessages::AskUntilSilenced(const String& question) {
    if (answers_.FindChild(question)) return std::nullopt;
    YesNoNotAgainDialog dialog(&owner_, GuiApplication::GetMessageCaption(), question);
    const bool isYes = dialog.DoModal();
    if (dialog.WasClosed()) return ManagedWindow::kCancel;
    if (!dialog.GetAskAgain()) answers_.AddChild(question, isYes);
    return isYes ? ManagedWindow::kYes : ManagedWindow::kNo;
}

void NotAgainMessages::ResetNotAgainMessages() {
    messages_.DeleteChildren();
    answers_.DeleteChildren();
}
