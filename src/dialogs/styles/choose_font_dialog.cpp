/*
 * Lets the user pick a font by name and puts it into a field of the calling page. The choice
 * travels through one static string, which OnCommand fills on OK and ChooseFontInto reads once
 * DoModal reports success.
 */
#include "dialogs/styles/choose_font_dialog.h"

#include "core/resources/resource_number.h"
#include "gui/controls/font_name_combo_box.h"
#include "platform/dialogs.h"

static constexpr int kFonts = 2072;

static String& ChosenFont() {
    static String font;
    return font;
}

ChooseFontDialog::ChooseFontDialog(GuiWindow* parent) : GuiDialog(ResId(2188_dialog), parent) {}

ChooseFontDialog::~ChooseFontDialog() = default;

const String& ChooseFontDialog::GetChosenFont() {
    return ChosenFont();
}

void ChooseFontDialog::BuildControls() {
    fonts_ = std::make_unique<FontNameComboBox>(this, nullptr, kFonts);
    // The first row is the fallback while no font has been chosen yet.
    fonts_->SetSelection(0);
    if (ChosenFont().IsNotEmpty()) fonts_->SelectString(ChosenFont());
}

bool ChooseFontDialog::OnCommand(int id, int, HWND) {
    // Cancel skips this, so the former choice stays for the next time.
    if (id == IDOK) ChosenFont() = fonts_->GetText();
    if (id == IDOK || id == IDCANCEL) EndModal(id == IDOK);
    return true;
}

void ChooseFontInto(GuiWindow& page, int field) {
    if (ChooseFontDialog(&page).DoModal())
        page.SetControlText(field, ChooseFontDialog::GetChosenFont());
}
