/*
 * Asks for the template and pixel size of a score's web page, and whether to snap. While
 * proportions are kept, a change in one size field rewrites the other from the shape of the full
 * score's page. Accept copies the controls into the members that the caller reads, and remembers
 * the size for the next dialog; leaving without it changes neither.
 */
#include "dialogs/files/choose_html_template_dialog.h"

#include "components/vellomar_component_manager.h"
#include "core/maths.h"
#include "core/resources/resource_number.h"
#include "document/score.h"
#include "gui/controls/gui_list_box.h"
#include "platform/dialogs.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/options/score_options.h"

#include <algorithm>

namespace {

enum Control {
    kTemplates = 100,
    kWidth = 101,
    kHeight = 102,
    kKeepProportions = 104,
    kSnap = 1000,
};

constexpr int kLargest = 20000;

// Holds sizes between 0 and kLargest: -5 becomes 0 and 30000 becomes 20000.
int ReadPixels(const EditControl& field) {
    return std::clamp(field.GetText().ToInt(), 0, kLargest);
}

} // namespace

ChooseHTMLTemplateDialog::Size ChooseHTMLTemplateDialog::lastSize;

// The size starts from the last accepted one, but snapping starts from the option of this score
// each time.
ChooseHTMLTemplateDialog::ChooseHTMLTemplateDialog(GuiWindow* parent, const Score& score)
    : GuiDialog(ResId(190_dialog), parent), score_(score), size_(lastSize),
      snaps_(score.GetScoreOptions().GetGlobalSnap()) {}

// Defined here because the header only declares GuiListBox, and unique_ptr needs the full type to
// delete it.
ChooseHTMLTemplateDialog::~ChooseHTMLTemplateDialog() = default;

// A page of 210 by 297 makes a width of 600 into 848.57, rounded to 849. The cast keeps the
// division from dropping the fraction.
int ChooseHTMLTemplateDialog::ScaleToHeight(int width) const {
    const PageGeometry page = score_.GetMusic().GetEngravingRules().GetPageGeometry(kFullScore);
    return RoundToInt(width * static_cast<double>(page.height) / page.width);
}

int ChooseHTMLTemplateDialog::ScaleToWidth(int height) const {
    const PageGeometry page = score_.GetMusic().GetEngravingRules().GetPageGeometry(kFullScore);
    return RoundToInt(height * static_cast<double>(page.width) / page.height);
}

void ChooseHTMLTemplateDialog::BuildControls() {
    // Filling the fields must not count as typing, or EditChanged would start to work out one from
    // the other.
    isUpdating_ = true;
    templates_ = std::make_unique<GuiListBox>(this, nullptr, kTemplates);
    VellomarComponentManager components(ComponentKind::WebTemplates);
    components.Rescan();
    for (const ComponentName& name : components.ListComponents())
        templates_->AddString(name.name);
    templates_->SetSelection(0);
    width_ = std::make_unique<EditControl>(this, this, kWidth);
    height_ = std::make_unique<EditControl>(this, this, kHeight);
    width_->SetText(String(size_.width));
    // The remembered height is 0 until a size has been accepted, so the field is filled from the
    // width.
    height_->SetText(String(ScaleToHeight(size_.width)));
    CheckButton(kKeepProportions, size_.keepsProportions);
    CheckButton(kSnap, snaps_);
    isUpdating_ = false;
    CentreOnParent();
}

void ChooseHTMLTemplateDialog::EditChanged(EditControl* edit) {
    if (isUpdating_ || !IsButtonChecked(kKeepProportions)) return;
    // Setting the other field reports a change as well. Without this flag the two would keep
    // rewriting each other, and rounding could alter what was just typed.
    isUpdating_ = true;
    if (edit == width_.get())
        height_->SetText(String(ScaleToHeight(ReadPixels(*width_))));
    else
        width_->SetText(String(ScaleToWidth(ReadPixels(*height_))));
    isUpdating_ = false;
}

void ChooseHTMLTemplateDialog::Accept() {
    templateName_ = templates_->GetSelectedText();
    size_ = {ReadPixels(*width_), ReadPixels(*height_), IsButtonChecked(kKeepProportions)};
    snaps_ = IsButtonChecked(kSnap);
    // Static, so it outlives this dialog and gives the next one its starting size.
    lastSize = size_;
    EndModal(true);
}
