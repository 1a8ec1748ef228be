/*
 * Shows messages and yes/no questions that users can switch off, and remembers which ones they
 * did. Both kinds run through one modal dialog procedure, which fills an Answer on the caller's
 * stack. The memory is two tree sections, messages_ and answers_, whose children are labelled by
 * key or by text. Load fills them from the preferences and Store writes copies back, so a new
 * choice lasts beyond the session only if Store runs after it.
 */
#include "app/mainwindow/not_again_messages.h"

#include "core/resource_number.h"
#include "gui/application/gui_application.h"
#include "gui/gui_window.h"
#include "platform/controls.h"
#include "platform/dialogs.h"
#include "platform/messages.h"
#include "platform/window.h"

namespace {

// The two dialogs have the same controls.
enum Control { kText = 100, kNotAgain = 101 };

struct Answer {
    const String& text;
    bool isYes = false;
    bool isLast = false; // the user does not want to see this again
};

// The address of the Answer arrives with WM_INITDIALOG alone, so it is kept in the dialog's user
// data for the later WM_COMMAND.
intptr_t DialogProcedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG) {
        SetWindowLong(dialog, DWL_USER, lParam);
        SetWindowText(dialog, GuiApplication::GetMessageCaption().Chars());
        SetDlgItemText(dialog, kText, reinterpret_cast<const Answer*>(lParam)->text.Chars());
        return TRUE;
    }
    const int button = LOWORD(wParam);
    // Windows sends IDCANCEL for Escape and for closing the window too, so both count as "no".
    if (message != WM_COMMAND || (button != IDOK && button != IDCANCEL)) return FALSE;
    auto* const answer = reinterpret_cast<Answer*>(GetWindowLong(dialog, DWL_USER));
    answer->isYes = button == IDOK;
    answer->isLast = IsDlgButtonChecked(dialog, kNotAgain) == BST_CHECKED;
    EndDialog(dialog, 0);
    return TRUE;
}

Answer RunDialog(int number, const GuiWindow& owner, const String& text) {
    Answer answer{text};
    // The call returns only once the dialog has ended, so a local Answer can be handed over. If no
    // dialog can be created, both flags stay false: the question counts as "no" and nothing is
    // remembered.
    DialogBoxParam(nullptr, number, owner.GetHandle(), DialogProcedure,
                   reinterpret_cast<LPARAM>(&answer));
    return answer;
}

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
    // Without a key the text itself is the label, so a reworded message is shown again.
    const String& label = key.IsEmpty() ? text : key;
    if (messages_.FindChild(label)) return;
    if (RunDialog(1360_dialog, owner_, text).isLast) messages_.AddChild(label);
}

bool NotAgainMessages::AskYesNoNotAgain(const String& question, const String& key,
                                        bool remembersNo) {
    const String& label = key.IsEmpty() ? question : key;
    if (const TreeNode* const known = answers_.FindChild(label)) return known->ValueAsInt() != 0;
    const Answer answer = RunDialog(1310_dialog, owner_, question);
    // With remembersNo false, a ticked box and "no" store nothing: the call returns false and the
    // next one asks again.
    if (answer.isLast && (answer.isYes || remembersNo))
        answers_.AddChild(label, answer.isYes ? 1 : 0);
    return answer.isYes;
}

void NotAgainMessages::ResetNotAgainMessages() {
    messages_.DeleteChildren();
    answers_.DeleteChildren();
}
