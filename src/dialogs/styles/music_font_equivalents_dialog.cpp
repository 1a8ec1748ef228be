/*
 * Edits a table of music fonts, where a record holds its own name at index 0 and the fonts for its
 * signs after it. Selecting a font copies its record into the fields, and only StoreRecord copies
 * them back, so typed text that is not stored is replaced when another font is shown. Adding,
 * removing and storing change the shared tables at once and set isChanged, while Apply does the
 * saving.
 */
#include "dialogs/styles/music_font_equivalents_dialog.h"

#include "core/resources/resource_number.h"
#include "dialogs/styles/choose_font_dialog.h"
#include "dialogs/styles/font_equivalents.h"
#include "gui/controls/gui_list_box.h"
#include "texts/text_styles.h"

#include <algorithm>

namespace {

enum Control {
    kFonts = 2058,
    kChooseFont = 2066,
    kAddFont = 2068,
    kRemoveFont = 2070,
    kChooseFace = 2074,
    kStore = 2078,
    kNewFont = 2085,
};
// In the order of MusicFontRole, without the font's own name.
constexpr int kFaces[] = {2087, 2091, 2095, 2099, 2103, 2107, 2111, 2115, 2119, 2123, 2127, 2128};
// Field i shows entry i + 1 of a record, as entry 0 is the name: field 2087 shows entry 1. The
// twelve fields thus need thirteen roles, and a new role needs a field at its own place.
static_assert(std::size(kFaces) == FontEquivalents::kRoles - 1);

// Being among kOwnFonts too, the model has its Remove button disabled, which keeps a record for
// AddFont to copy.
constexpr const WChar* kModel = u"Orlan"; // for new fonts
constexpr const WChar* kOwnFonts[] = {kModel, u"Scrivet2"};

} // namespace

MusicFontEquivalentsDialog::MusicFontEquivalentsDialog(GuiPropertySheet* sheet,
                                                       FontEquivalents& fonts)
    : PropertySheetPage(ResId(9837_dialog), sheet, ResId(Texts::MusicFontsPage)), tables_(fonts) {}

MusicFontEquivalentsDialog::~MusicFontEquivalentsDialog() = default;

void MusicFontEquivalentsDialog::BuildControls() {
    fonts_ = std::make_unique<GuiListBox>(this, this, kFonts);
    for (const FontEquivalents::MusicFont& font : tables_.musicFonts)
        fonts_->AddString(font[0]);
    for (const int id : kFaces)
        faces_.push_back(std::make_unique<EditControl>(this, this, id));
    fonts_->SetSelection(0);
    ShowRecord();
    EnableControl(kChooseFace, false);
}

// With no record for the selected text, the fields are emptied and both Remove and Store are
// disabled.
void MusicFontEquivalentsDialog::ShowRecord() {
    const String name = fonts_->GetSelectedText();
    const FontEquivalents::MusicFont* const font = tables_.FindMusicFont(name);
    for (size_t i = 0; i < faces_.size(); ++i)
        faces_[i]->SetText(font ? (*font)[i + 1] : String());
    const bool isOwn =
        std::ranges::any_of(kOwnFonts, [&](const WChar* own) { return name == own; });
    EnableControl(kRemoveFont, font && !isOwn);
    EnableControl(kStore, font);
}

void MusicFontEquivalentsDialog::EditGotFocus(EditControl* edit) {
    // Kept after the focus leaves, since a click on the button for choosing a face takes the focus
    // away before its command arrives.
    lastField_ = edit->GetControlId();
    EnableControl(kChooseFace, true);
}

// The button itself may have it now.
void MusicFontEquivalentsDialog::EditLostFocus(EditControl*) {
    // Disabling the button just as it takes the focus would lose the click.
    if (!GuiWindow(*this, kChooseFace).HasFocus()) EnableControl(kChooseFace, false);
}

void MusicFontEquivalentsDialog::AddFont() {
    const String name = GetControlText(kNewFont);
    if (name.IsEmpty()) return ShowMessage(ResId(Texts::TypeFontName));
    if (tables_.FindMusicFont(name)) return ShowMessage(ResId(Texts::FontIsListed));
    const FontEquivalents::MusicFont* const model = tables_.FindMusicFont(kModel);
    if (!model) return;
    // A copy of the whole record, so that the new font starts with a face for each sign and
    // differs in its name alone.
    FontEquivalents::MusicFont font = *model;
    font[0] = name;
    tables_.musicFonts.push_back(font);
    tables_.isChanged = true;
    fonts_->SetSelection(fonts_->AddString(name));
    ShowRecord();
}

void MusicFontEquivalentsDialog::RemoveFont() {
    const int row = fonts_->GetSelection();
    // Read before the row goes, because the record is found by the name and not by the row.
    const String name = fonts_->GetSelectedText();
    std::erase_if(tables_.musicFonts, [&](const auto& each) { return each[0] == name; });
    tables_.isChanged = true;
    fonts_->DeleteString(row);
    // The next font moves up into the row. After the last of four, row 3, min(3, 2) selects row 2.
    fonts_->SetSelection(std::min(row, fonts_->GetCount() - 1));
    ShowRecord();
}

void MusicFontEquivalentsDialog::StoreRecord() {
    FontEquivalents::MusicFont* const font = tables_.FindMusicFont(fonts_->GetSelectedText());
    if (!font) return;
    // All fields are checked before the first is written, so a record is stored whole or not at
    // all. Spaces alone count as empty.
    for (const auto& face : faces_) {
        if (face->GetText().Trimmed().IsNotEmpty()) continue;
        ShowMessage(ResId(Texts::EverySignNeedsFont));
        return face->SetFocus();
    }
    for (size_t i = 0; i < faces_.size(); ++i)
        (*font)[i + 1] = faces_[i]->GetText();
    tables_.isChanged = true;
}

bool MusicFontEquivalentsDialog::OnCommand(int id, int, HWND) {
    switch (id) {
    case kAddFont:
        AddFont();
        break;
    case kRemoveFont:
        RemoveFont();
        break;
    case kStore:
        StoreRecord();
        break;
    case kChooseFont:
        ChooseFontInto(*this, kNewFont);
        break;
    case kChooseFace:
        if (!lastField_) break;
        ChooseFontInto(*this, lastField_);
        GuiWindow(*this, lastField_).SetFocus();
        break;
    }
    return true;
}

// Both pages of these tables store them all.
bool MusicFontEquivalentsDialog::Apply() {
    return tables_.SaveIfChanged();
}
