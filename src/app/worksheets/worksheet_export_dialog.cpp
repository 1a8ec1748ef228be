/*
 * Asks for a parent folder and a name, and joins them into the path of the folder to export to.
 * The controls start with the constructor's values. Accept changes folder_ only when all checks
 * pass, so GetFolder gives the starting folder until the dialog ends with true.
 */
#include "app/worksheets/worksheet_export_dialog.h"

#include "app/worksheets/worksheet_name_dialog.h"
#include "core/resources/resource_number.h"
#include "gui/dialogs/folder_chooser.h"
#include "platform/dialogs.h"
#include "texts/worksheets.h"

namespace {

enum Control { kBrowse = 1004, kName = 1005, kFolder = 1050 };

} // namespace

WorksheetExportDialog::WorksheetExportDialog(GuiWindow* parent, const String& name,
                                             const DiskFolder& scores)
    : GuiDialog(ResId(1022_dialog), parent), name_(name), folder_(scores) {}

void WorksheetExportDialog::BuildControls() {
    SetControlText(kFolder, folder_.GetPathString());
    SetControlText(kName, name_);
    CentreOnParent();
}

void WorksheetExportDialog::Browse() {
    FolderChooser chooser(*this, ResId(Texts::ChooseExportFolder));
    chooser.SetPath(GetControlText(kFolder));
    if (chooser.Run()) SetControlText(kFolder, chooser.GetPath());
}

void WorksheetExportDialog::Accept() {
    // A check that fails leaves the dialog open. The name is tested before it is joined, since
    // "Keys\Scales" would lie a level deeper than the user's folder.
    const String name = GetControlText(kName);
    if (name.IsEmpty()) return ShowMessage(ResId(Texts::TypeName));
    if (!IsNameForFile(name)) return ShowMessage(ResId(Texts::IllegalExportName));
    const DiskFolder folder(DiskFolder(GetControlText(kFolder)), name);
    if (folder.Exists()) return ShowMessage(ResId(Texts::FolderExists));
    folder_ = folder;
    EndModal(true);
}

bool WorksheetExportDialog::OnCommand(int id, int code, HWND control) {
    if (id == kBrowse) Browse();
    return GuiDialog::OnCommand(id, code, control);
}
