/*
 * Lets the user pick a picture or a plain colour for each surface and shows the choice in the
 * window at once. A change goes into scheme_ first, and ShowScheme then hands the whole scheme to
 * the window. Nothing waits for the sheet to be accepted: Cancel undoes it all by sending the
 * scheme that was copied when the page was made.
 */
#include "app/preferences/preferences_dialog_textures.h"

#include "app/mainwindow/vellomar_main_window.h"
#include "components/vellomar_component_manager.h"
#include "core/resources/resource_number.h"
#include "gui/controls/gui_combo_box.h"
#include "gui/dialogs/colour_chooser.h"
#include "texts/preferences.h"

namespace {

struct Surface {
    int texture;
    int colour; // a button
};
// In the order of ColourScheme::AreaId.
constexpr Surface kControls[] = {{2027, 2057}, {2065, 2069}, {2084, 2086}, {2098, 2102}};

constexpr int kPlainColour = 0; // in the lists, before the pictures

} // namespace

PreferencesDialogTextures::PreferencesDialogTextures(GuiPropertySheet* sheet,
                                                     VellomarMainWindow& window)
    : PreferencesPage(ResId(24001_dialog), sheet, Texts::TexturesPage, window.GetPreferences()),
      window_(window), atStart_(window.GetColourScheme()), scheme_(atStart_) {}

// Stands here because the unique_ptrs need the whole GuiComboBox, which the header only declares.
PreferencesDialogTextures::~PreferencesDialogTextures() = default;

void PreferencesDialogTextures::BuildControls() {
    VellomarComponentManager pictures(ComponentKind::Textures);
    pictures.Rescan();
    const std::vector<ComponentName> names = pictures.ListComponents();
    for (int i = 0; i < kSurfaces; ++i) {
        textures_[i] = std::make_unique<GuiComboBox>(this, this, kControls[i].texture);
        textures_[i]->AddString(ResId(Texts::PlainColour).GetString());
        // Stays selected if the area shows a picture that is not in the list; scheme_ keeps that
        // picture until the user picks something else.
        textures_[i]->SetSelection(kPlainColour);
        const ColourScheme::Area& area = scheme_.At(static_cast<ColourScheme::AreaId>(i));
        for (const ComponentName& each : names) {
            const int row = textures_[i]->AddString(each.name);
            if (area.showsTexture && each.name.EqualsNoCase(area.texture))
                textures_[i]->SetSelection(row);
        }
    }
}

void PreferencesDialogTextures::ShowScheme() {
    window_.SetColourScheme(scheme_);
}

void PreferencesDialogTextures::OnComboSelectionChanged(GuiComboBox* combo) {
    for (int i = 0; i < kSurfaces; ++i) {
        if (textures_[i].get() != combo) continue;
        ColourScheme::Area& area = scheme_.At(static_cast<ColourScheme::AreaId>(i));
        const int row = combo->GetSelection();
        // Row 0 is the plain colour, so row 3 is the third picture. Going back to row 0 leaves the
        // area's colour and picture name as they were.
        area.showsTexture = row > kPlainColour;
        if (area.showsTexture) area.texture = combo->GetItemText(row);
        ShowScheme();
    }
}

void PreferencesDialogTextures::ChooseColour(int surface) {
    ColourScheme::Area& area = scheme_.At(static_cast<ColourScheme::AreaId>(surface));
    ColourChooser chooser(*this, area.colour);
    if (!chooser.Run()) return;
    // Only after the chooser was accepted, so that cancelling it leaves list and scheme alone.
    // Setting a colour also takes the picture away.
    textures_[surface]->SetSelection(kPlainColour);
    area.colour = chooser.GetColour();
    area.showsTexture = false;
    ShowScheme();
}

bool PreferencesDialogTextures::OnCommand(int id, int, HWND) {
    for (int i = 0; i < kSurfaces; ++i)
        if (id == kControls[i].colour) ChooseColour(i);
    return false;
}

void PreferencesDialogTextures::Cancel() {
    scheme_ = atStart_;
    ShowScheme();
}
