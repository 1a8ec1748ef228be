/*
 * Lets the user pick a house style by name and tick what to take over from it. The table kBoxes
 * ties each check box to a member of HouseStyleImport; Tick and GetTicked walk it in opposite
 * directions. The caller's choice is held by reference and written in Accept alone, so leaving by
 * Cancel keeps it as it was.
 */
#include "dialogs/styles/import_house_style_dialog.h"

#include "components/vellomar_component_manager.h"
#include "core/resources/resource_number.h"
#include "gui/controls/gui_list_box.h"
#include "platform/dialogs.h"

namespace {

constexpr int kNames = 1011;

// The pointer to member lets one loop serve all boxes. A new option needs a row in kBoxes to be
// shown and read.
struct Box {
    int control;
    bool HouseStyleImport::*choice;
    bool isOfParts = false;
    bool hasDependencies = false; // others are ticked with it
};
constexpr Box kBoxes[] = {
    {101, &HouseStyleImport::engravingRules, true, true},
    {102, &HouseStyleImport::lines, false, true},
    {103, &HouseStyleImport::symbols, false, true},
    {104, &HouseStyleImport::textStyles, false, true},
    {105, &HouseStyleImport::noteStyles, false, true},
    {106, &HouseStyleImport::clefs, false, true},
    {107, &HouseStyleImport::staveTypes, false, true},
    {108, &HouseStyleImport::keywords},
    {109, &HouseStyleImport::spacing, true},
    {110, &HouseStyleImport::chordNames},
    {111, &HouseStyleImport::partAppearance},
};

} // namespace

ImportHouseStyleDialog::ImportHouseStyleDialog(GuiWindow* parent, HouseStyleImport& choice,
                                               bool isForPart)
    : GuiDialog(ResId(530_dialog), parent), choice_(choice), isForPart_(isForPart) {}

ImportHouseStyleDialog::~ImportHouseStyleDialog() = default;

void ImportHouseStyleDialog::BuildControls() {
    names_ = std::make_unique<GuiListBox>(this, nullptr, kNames);
    VellomarComponentManager houseStyles(ComponentKind::HouseStyles);
    houseStyles.Rescan();
    for (const ComponentName& name : houseStyles.ListComponents())
        names_->AddString(name.name);
    names_->SetSelection(0);
    Tick(choice_);
    // For a part, just the boxes 101 and 109 can be used. The others are greyed but keep their
    // ticks.
    for (const Box& box : kBoxes)
        EnableControl(box.control, !isForPart_ || box.isOfParts);
    CentreOnParent();
}

HouseStyleImport ImportHouseStyleDialog::GetTicked() const {
    // Starting from a copy keeps the value of a member that has no box.
    HouseStyleImport choice = choice_;
    for (const Box& box : kBoxes)
        choice.*box.choice = IsButtonChecked(box.control);
    return choice;
}

void ImportHouseStyleDialog::Tick(const HouseStyleImport& choice) {
    for (const Box& box : kBoxes)
        CheckButton(box.control, choice.*box.choice);
}

bool ImportHouseStyleDialog::OnCommand(int id, int code, HWND control) {
    for (const Box& box : kBoxes) {
        // Runs whether the box was switched on or off, and shows the completed choice without
        // touching choice_.
        if (box.control != id || !box.hasDependencies) continue;
        HouseStyleImport choice = GetTicked();
        choice.AddDependencies();
        Tick(choice);
    }
    // The base class gets each command as well, those of the check boxes included.
    return GuiDialog::OnCommand(id, code, control);
}

void ImportHouseStyleDialog::Accept() {
    choice_ = GetTicked();
    name_ = names_->GetSelectedText();
    EndModal(true);
}
