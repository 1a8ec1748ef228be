/*
 * Asks which parts go to files, in which folder and under what names; writing them is left to the
 * caller. Accept checks the input first and then stores it in three places: members for the
 * caller, the extras of the score for pattern and parts, and a static record for the folder and
 * the check box. SetFolder has to come before the controls are built, since BuildControls shows
 * that folder.
 */
#include "dialogs/parts/virtual_part_extract_dialog.h"

#include "core/resources/resource_number.h"
#include "document/part_file_names.h"
#include "gui/dialogs/folder_chooser.h"
#include "platform/dialogs.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/music_parts.h"
#include "texts/parts.h"

#include <algorithm>

namespace {

enum Control { kParts = 100, kPattern = 101, kFolder = 104, kBrowse = 105, kOpen = 106 };

} // namespace

VirtualPartExtractDialog::VirtualPartExtractDialog(GuiWindow* parent, Music& music)
    : GuiDialog(ResId(995_dialog), parent), music_(music),
      listed_(music.GetParts().GetPartsInScoreOrder()),
      filePattern_(music.GetExtras().partFileNames) {
    // A score without a pattern of its own starts with the default one.
    if (filePattern_.IsEmpty()) filePattern_ = ResId(Texts::PartFilePattern).GetString();
}

VirtualPartExtractDialog::Remembered& VirtualPartExtractDialog::GetRemembered() {
    static Remembered remembered;
    return remembered;
}

void VirtualPartExtractDialog::BuildControls() {
    // Falls back in two steps when the given folder is unset or gone. The second test looks at the
    // result of the first.
    if (!folder_.Exists()) folder_ = DiskFolder::GetSpecialFolder(SpecialFolder::Documents);
    if (!folder_.Exists()) folder_ = DiskFolder::GetSpecialFolder(SpecialFolder::CommonDocuments);
    SetControlText(kPattern, filePattern_);
    SetControlText(kFolder, folder_.GetPath());
    CheckButton(kOpen, GetRemembered().opensFiles);
    list_ = std::make_unique<GuiListBox>(this, nullptr, kParts);
    FillList();
    CentreOnParent();
}

// Those that were chosen last are selected; when there are none of them, all.
void VirtualPartExtractDialog::FillList() {
    const std::vector<int32_t>& last = music_.GetExtras().partsToExtract;
    const auto wasChosen = [&](int32_t part) {
        return std::ranges::find(last, part) != last.end();
    };
    // This also covers an empty list, and one whose parts have all gone: with 7 remembered and
    // only 1 and 2 listed, both get selected.
    const bool selectsAll = std::ranges::none_of(listed_, wasChosen);
    for (const int32_t part : listed_) {
        const int row = list_->AddString(music_.GetParts().GetName(part));
        list_->SetItemSelected(row, selectsAll || wasChosen(part));
    }
}

std::vector<int32_t> VirtualPartExtractDialog::GetSelectedParts() const {
    std::vector<int32_t> parts;
    for (const int row : list_->GetSelectedItems())
        parts.push_back(listed_[static_cast<size_t>(row)]);
    return parts;
}

void VirtualPartExtractDialog::ChooseFolder() {
    FolderChooser chooser(*this, ResId(Texts::ChooseFolderForParts).GetString());
    // A folder that was typed and exists is the better place to start; otherwise the last known
    // one serves. Cancelling leaves both the text and folder_ alone.
    const DiskFolder typed(GetControlText(kFolder).Trimmed());
    chooser.SetPath((typed.Exists() ? typed : folder_).GetPath());
    if (!chooser.Run()) return;
    folder_ = DiskFolder(chooser.GetPath());
    SetControlText(kFolder, folder_.GetPath());
}

void VirtualPartExtractDialog::Accept() {
    const std::vector<int32_t> selected = GetSelectedParts();
    const String pattern = GetControlText(kPattern);
    // Both checks come before the first assignment, so refused input changes neither the score nor
    // what is remembered.
    if (selected.empty()) return ShowMessage(ResId(Texts::ChoosePart).GetString());
    if (!PatternHasToken(pattern)) return ShowMessage(ResId(Texts::NameNeedsWildcard).GetString());

    chosen_ = selected;
    filePattern_ = pattern;
    MusicExtras& kept = music_.GetExtras();
    kept.partFileNames = pattern;
    // An empty list stands for all parts. If all three parts are chosen, nothing is listed, and a
    // fourth one added later is selected too; two of three are kept by their ids.
    kept.partsToExtract = selected == listed_ ? std::vector<int32_t>() : selected;
    GetRemembered().opensFiles = IsButtonChecked(kOpen);
    const String path = GetControlText(kFolder).Trimmed();
    folder_ = DiskFolder(path);
    // An empty path reaches the caller through folder_, but does not replace the folder remembered
    // for the next time.
    if (path.IsNotEmpty()) GetRemembered().folder = folder_;
    EndModal(true);
}

bool VirtualPartExtractDialog::OnCommand(int id, int code, HWND control) {
    switch (id) {
    case kBrowse:
        ChooseFolder();
        break;
    }
    return GuiDialog::OnCommand(id, code, control);
}
