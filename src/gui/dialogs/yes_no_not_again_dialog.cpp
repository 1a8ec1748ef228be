#include "gui/dialogs/yes_no_not_again_dialog.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"
#include "texts/gui.h"

namespace {

enum Control { kText = 100, kDoNotAskAgain = 101 };

} // namespace

YesNoNotAgainDialog::YesNoNotAgainDialog(GuiWindow* parent, const String& title,
                                         const String& question, Kind kind)
    : GuiDialog(ResId(1310_dialog), parent), title_(title), question_(question), kind_(kind) {}

bool YesNoNotAgainDialog::OnInitDialog() {
    SetText(title_);
    SetControlText(kText, question_);
    if (kind_ == kNotice) {
        ShowControl(IDNO, false);
        SetControlText(IDOK, ResId(Texts::OK).GetString());
    }
    return true;
}

bool YesNoNotAgainDialog::OnCommand(int id, int, HWND) {
    if (id != IDOK && id != IDNO && id != IDCANCEL) return false;
    wasClosed_ = id == IDCANCEL;
    asksAgain_ = !IsButtonChecked(kDoNotAskAgain);
    EndModal(id == IDOK);
    return true;
}

bool AskOrRemember(GuiWindow* parent, const String& title, const String& question, bool& asks,
                   bool& answer) {
    if (!asks) return answer;
    YesNoNotAgainDialog dialog(parent, title, question);
    const bool isYes = dialog.DoModal();
    asks = dialog.GetAskAgain();
    if (!asks) answer = isYes;
    return isYes;
}
