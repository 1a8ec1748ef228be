/*
 * Asks for the name and folder of a sound file and shows its expected size and duration. OnCommand
 * keeps OK disabled while either field is blank. Accept then checks the names, adds an extension
 * where needed and replaces settings_; until then these stay as the caller gave them.
 */
#include "dialogs/files/save_audio_dialog.h"

#include "core/files/disk_folder.h"
#include "core/files/file_name.h"
#include "core/resources/resource_number.h"
#include "gui/dialogs/folder_chooser.h"
#include "platform/controls.h"
#include "platform/dialogs.h"
#include "texts/audio_export.h"

namespace {

enum Control {
    kName = 1002,
    kFolder = 1004,
    kBrowse = 1006,
    kSize = 1008,
    kDuration = 1010,
    kFade = 1011,
};

constexpr double kMegabyte = 1024 * 1024;

// A name is legal if making it legal changes nothing. The two dot names are refused separately,
// since they stand for folders.
bool IsLegalName(const String& name) {
    DiskFile legal(DiskFolder(u"/"), name);
    legal.MakeLegalName();
    return legal.GetName() == name && name != u"." && name != u"..";
}

} // namespace

SaveAudioDialog::SaveAudioDialog(GuiWindow* parent, const Settings& settings, int64_t bytes,
                                 int seconds)
    : GuiDialog(ResId(1400_dialog), parent), settings_(settings), bytes_(bytes), seconds_(seconds) {
}

void SaveAudioDialog::BuildControls() {
    SetControlText(kName, settings_.file.GetName());
    SetControlText(kFolder, settings_.file.GetParent().GetPath());
    SetControlText(kSize, String(static_cast<double>(bytes_) / kMegabyte, 1, true) + u"MB");
    // A single digit gets a zero before it: 125 seconds become 2:05.
    const int seconds = seconds_ % 60;
    SetControlText(kDuration,
                   String(seconds_ / 60) + (seconds < 10 ? u":0" : u":") + String(seconds));
    CheckButton(kFade, settings_.letsNotesFade);
    UpdateOK();
    CentreOnParent();
}

void SaveAudioDialog::UpdateOK() {
    const bool isComplete = GetControlText(kName).Trimmed().IsNotEmpty() &&
                            GetControlText(kFolder).Trimmed().IsNotEmpty();
    EnableControl(IDOK, isComplete);
}

void SaveAudioDialog::ChooseFolder() {
    FolderChooser chooser(*this, ResId(Texts::ChooseAudioFolder));
    chooser.SetPath(GetControlText(kFolder));
    if (chooser.Run()) SetControlText(kFolder, chooser.GetPath());
}

void SaveAudioDialog::Accept() {
    const String name = GetControlText(kName).Trimmed();
    const DiskFolder folder(GetControlText(kFolder).Trimmed());
    // A folder that exists is accepted whatever its name; for another, only the last part of the
    // path is tested.
    const bool isFolderLegal = folder.Exists() || IsLegalName(folder.GetName());
    if (!IsLegalName(name) || !isFolderLegal)
        return ShowMessage(ResId(Texts::IllegalFileName).GetString());
    // What follows a dot in "Sonata No. 3" is no extension.
    const bool isComplete = FileName(name).HasExtension(u"wav");
    // "Sonata No. 3" becomes "Sonata No. 3.wav", while "Sonata.wav" stays as it is.
    settings_ = {DiskFile(folder, isComplete ? name : name + u".wav"), IsButtonChecked(kFade)};
    EndModal(true);
}

bool SaveAudioDialog::OnCommand(int id, int code, HWND control) {
    switch (id) {
    case kName:
    case kFolder:
        if (code == EN_CHANGE) UpdateOK();
        break;
    case kBrowse:
        ChooseFolder();
        break;
    }
    return GuiDialog::OnCommand(id, code, control);
}
