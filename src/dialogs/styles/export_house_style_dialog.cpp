/*
 * Asks for a name and, on OK, closes only if CheckName accepts it. Accept keeps the cleaned name
 * in name_, where the caller finds it afterwards; a refused name brings a message and leaves the
 * dialog open.
 */
#include "dialogs/styles/export_house_style_dialog.h"

#include "components/component_kind.h"
#include "core/resources/resource_number.h"
#include "platform/dialogs.h"
#include "texts/house_styles.h"

#include <string_view>

namespace {

constexpr int kName = 1111;

} // namespace

ExportHouseStyleDialog::ExportHouseStyleDialog(GuiWindow* parent)
    : GuiDialog(ResId(1313_dialog), parent) {}

ExportHouseStyleDialog::~ExportHouseStyleDialog() = default;

bool ExportHouseStyleDialog::OnInitDialog() {
    field_ = std::make_unique<EditControl>(this, nullptr, kName);
    field_->SetText(ResId(Texts::NewHouseStyle).GetString());
    field_->SelectAll();
    field_->SetFocus();
    CentreOnParent();
    // False keeps the focus that was just set, as in the answer to WM_INITDIALOG.
    return false;
}

String ExportHouseStyleDialog::CheckName(const String& typed) {
    constexpr std::u16string_view notInFileNames = u"<>:\"/\\|?*";
    const String extension = String(u".") + GetInfo(ComponentKind::HouseStyles).extension;
    String name = typed.Trimmed();
    // With a four-character extension, dot included, an eight-character name gives 4 and keeps its
    // first four. A name shorter than the extension gives a negative length and is not cut.
    const int length = name.Length() - extension.Length();
    if (length >= 0 && name.Mid(static_cast<unsigned>(length)).EqualsNoCase(extension))
        name = name.First(length).Trimmed();
    for (const WChar character : notInFileNames)
        if (name.FindFirst(character) >= 0) return String();
    // The suggested name, left as it was, counts as no name.
    return name == ResId(Texts::NewHouseStyle).GetString() ? String() : name;
}

void ExportHouseStyleDialog::Accept() {
    name_ = CheckName(field_->GetText());
    if (name_.IsEmpty()) return ShowMessage(ResId(Texts::HouseStyleNeedsName));
    EndModal(true);
}
