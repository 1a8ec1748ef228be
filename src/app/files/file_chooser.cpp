#include "app/files/file_chooser.h"

#include "gui/dialogs/file_dialog.h"

namespace {

// Menu items end with dots when a dialog follows; its title doesn't.
String TitleOf(const String& name) {
    const String dots = u"..."_s;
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
                                              const FileDialogTypeList& types) {
    const DiskFolder folder = suggested.GetParent();
    FileDialog dialog(&owner_, FileDialog::Purpose::SaveWithPrompt, TitleOf(title), types);
    dialog.SetInitialFile(suggested);
    dialog.SetInitialFolder(folder.Exists() ? folder : folder_);
    dialog.SetDefaultExtension(types.front().extensions[0]);
    FileDialog::UseInitialFolderOnce();
    if (!dialog.Run()) return {};
    const DiskFile& file = dialog.GetFiles().front();
    folder_ = file.GetParent();
    return {file, dialog.GetTypeIndex()};
}
