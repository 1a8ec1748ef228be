/*
 * Asks for a name and lets the dialog end with true only when the name fits its purpose. OK copies
 * the text into name_, then FindFault tests it. A refused text stays in name_, so after a cancel
 * GetName may give one that broke the rules.
 */
#include "app/worksheets/worksheet_name_dialog.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"
#include "texts/worksheets.h"

#include <string_view>

namespace {

constexpr int kName = 1005;

} // namespace

bool NameHasNoQuote(const String& name) {
    return name.FindFirst(u'"') < 0;
}

bool IsNameForFile(const String& name) {
    constexpr std::u16string_view forbidden = u"<>:\"/\\|*?";
    // An empty name passes; both callers here test for that themselves.
    for (const WChar c : name)
        if (forbidden.find(c) != forbidden.npos) return false;
    return true;
}

WorksheetNameDialog::WorksheetNameDialog(GuiWindow* parent, Purpose purpose, const String& name)
    : GuiDialog(ResId(purpose == Purpose::AddCategory ? 1091_dialog : 1021_dialog), parent),
      purpose_(purpose), name_(name) {}

void WorksheetNameDialog::BuildControls() {
    SetControlText(kName, name_);
    CentreOnParent();
}

int WorksheetNameDialog::FindFault() const {
    // Only files have to keep to the rules for file names: a category may be "Major/Minor". A
    // double quote is refused for all purposes.
    if (purpose_ == Purpose::RenameFile && !IsNameForFile(name_))
        return Texts::IllegalWorksheetFileName;
    if (name_.IsEmpty()) return Texts::TypeName;
    return NameHasNoQuote(name_) ? 0 : Texts::NameHasDoubleQuotes;
}

bool WorksheetNameDialog::OnCommand(int id, int, HWND) {
    if (id == IDCANCEL) EndModal(false);
    if (id != IDOK) return false;
    name_ = GetControlText(kName);
    if (const int fault = FindFault())
        ShowMessage(ResId(fault));
    else
        EndModal(true);
    return false;
}
