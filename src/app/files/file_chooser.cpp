/*
 * Asks for files to open or a place to save, and whether existing files may be replaced. Both file
 * dialogs share one remembered folder, which changes only when the user confirms, so cancelling
 * leaves the next dialog where it was.
 */
#include "app/files/file_chooser.h"

#include "core/resources/res_id.h"
#include "gui/dialogs/file_dialog.h"
#include "gui/message_box.h"
#include "platform/dialogs.h"
#include "texts/application.h"

#include <algorithm>

namespace {

// Menu items end with dots when a dialog follows; its title doesn't.
String TitleOf(const String& name) {
    const String dots = u"..."_s;
    // "Open..." becomes "Open"; a name without the three dots is returned unchanged.
    return name.EndsWith(dots) ? name.First(name.Length() - dots.Length()) : name;
}

} // namespace

std::vector<DiskFile> FileChooser::AskForFiles(const String& title,
                                               const FileDialogTypeList& types) {
    FileDialog dialog(&owner_, FileDialog::Purpose::Open, TitleOf(title), types);
    dialog.SetInitialFolder(folder_);
    if (!dialog.Run()) return {};
    folder_ = dialog.GetFiles().front().GetParent();
    return dialog.GetFiles();
}

FileChooser::Target FileChooser::AskForTarget(const String& title, const DiskFile& suggested,
                                              const FileDialogTypeList& types, bool asksToReplace) {
    const DiskFolder folder = suggested.GetParent();
    FileDialog dialog(
        &owner_, asksToReplace ? FileDialog::Purpose::SaveWithPrompt : FileDialog::Purpose::Save,
        TitleOf(title), types);
    dialog.SetInitialFile(suggested);
    // A suggested folder that no longer exists gives way to the one used last.
    dialog.SetInitialFolder(folder.Exists() ? folder : folder_);
    // The list must hold at least one type, and the first type at least one extension.
    dialog.SetDefaultExtension(types.front().extensions[0]);
    FileDialog::UseInitialFolderOnce();
    // Callers must look at the file to notice this, because type 0 is also a valid choice.
    if (!dialog.Run()) return {};
    const DiskFile& file = dialog.GetFiles().front();
    folder_ = file.GetParent();
    return {file, dialog.GetTypeIndex()};
}

bool FileChooser::MayReplace(const std::vector<DiskFile>& files) const {
    const auto count = std::ranges::count_if(files, &DiskFile::Exists);
    // Nothing to replace needs no question. Otherwise one question covers all the files, and
    // anything but Yes means no.
    if (count == 0) return true;
    const String question =
        count == 1 ? ResId(Texts::ReplaceOneFile).GetString()
                   : String(ResId(Texts::ReplaceSeveralFiles), String(static_cast<int>(count)));
    return ShowMessageBox(owner_.GetHandle(), question, MB_YESNO | MB_ICONQUESTION) == IDYES;
}
