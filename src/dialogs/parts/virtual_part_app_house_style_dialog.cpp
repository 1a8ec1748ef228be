/*
 * Fill shows the values that all parts share and leaves a control without a choice where they
 * differ. It runs at the start and again when an import has changed the looks, and then replaces
 * choices not yet applied. Commands go through OnCommand, which updates the clicked box first and
 * then what is enabled. Apply writes the boxes that were clicked and the lists that have a
 * selected row, so values on which the parts differ survive if nobody touches them.
 */
#include "dialogs/parts/virtual_part_app_house_style_dialog.h"

#include "core/resources/resource_number.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "texts/engraving.h"
#include "texts/parts.h"

namespace {

enum Control {
    kFrequency = 3000,
    kCentreNumbers = 3009,
    kOmitStaveTypes = 3017,
    kNameOnFirstPage = 3005,
    kHeaders = 3006,
    kOmitClefs = 3015,
    kOmitPartClefs = 3027, // those of the score that the part has others for
    kOmitAllClefs = 3028,
    kHitPoints = 3012,
    kTimecode = 3066,
    kTimeSignatures = 3067,
    kNumberStyles = 3070,
    kTextStyles = 3007,
    kImport = 3008,
};

// kOmitPartClefs and kOmitAllClefs are missing because the two share one number, PartClefOmitRule,
// and are handled in Fill and Apply.
constexpr LookCheckBox kBoxes[] = {
    {kCentreNumbers, &PartAppearance::CentreBarNumbers},
    {kOmitStaveTypes, &PartAppearance::OmitNoLinesStaveTypeChangesInPart},
    {kNameOnFirstPage, &PartAppearance::ShowPartNameOnFirstPage},
    {kHeaders, &PartAppearance::ShowPartNameOnSubsequentPages},
    {kOmitClefs, &PartAppearance::OmitClefsInPart},
    {kHitPoints, &PartAppearance::ShowHitPoints},
};

// In this and the next two lists the row is the value that gets stored, so their order must not
// change: OnEveryBar is 0 and NoBarNumbers is 4.
constexpr int kFrequencies[] = {Texts::OnEveryBar, Texts::EveryFiveBars, Texts::EveryTenBars,
                                Texts::AtSystemStarts, Texts::NoBarNumbers};
constexpr int kAtSystems = 3; // and the next one is none: there is nothing to centre
constexpr int kTimecodes[] = {Texts::NoTimecode, Texts::TimecodeOverBars, Texts::TimecodeAtSystems};
constexpr int kTimeSignatureSizes[] = {Texts::NormalTimeSignatures, Texts::LargeTimeSignatures,
                                       Texts::HugeTimeSignatures};

template <typename List, size_t Count>
void FillList(List& list, const int (&texts)[Count], const std::optional<int32_t>& selected) {
    list.Clear();
    for (const int text : texts)
        list.AddString(ResId(text).GetString());
    // Without a common value, -1 leaves no row selected, and StoreChoice later skips it.
    list.SetSelection(selected.value_or(-1));
}

} // namespace

VirtualPartAppHouseStyleDialog::VirtualPartAppHouseStyleDialog(GuiPropertySheet* sheet,
                                                               Looks& looks, const Music& music,
                                                               PartLookActions& actions)
    : PartLookPage(ResId(999_dialog), sheet, Texts::PartHouseStylePage, looks, kBoxes),
      music_(music), actions_(actions) {}

void VirtualPartAppHouseStyleDialog::BuildControls() {
    frequency_ = std::make_unique<GuiListBox>(this, this, kFrequency);
    timecode_ = std::make_unique<GuiComboBox>(this, nullptr, kTimecode);
    timeSignatures_ = std::make_unique<GuiComboBox>(this, nullptr, kTimeSignatures);
    numberStyles_ = std::make_unique<GuiComboBox>(this, nullptr, kNumberStyles);
    Fill();
}

void VirtualPartAppHouseStyleDialog::Fill() {
    FillList(*frequency_, kFrequencies, GetCommon(&PartAppearance::BarNumberFreq));
    FillList(*timecode_, kTimecodes, GetCommon(&PartAppearance::TimeCodeDisplay));
    FillList(*timeSignatures_, kTimeSignatureSizes, GetCommon(&PartAppearance::TimeSignatureStyle));
    // A row of the list and a place in numberStyleIds_ must mean the same style, so both are
    // emptied and filled together.
    numberStyles_->Clear();
    numberStyleIds_.clear();
    const auto style = GetCommon(&PartAppearance::BarNumberTextStyleId);
    for (const auto& each : music_.GetHouseStyle().TextStyles()) {
        const int row = numberStyles_->AddString(each->GetName());
        numberStyleIds_.push_back(each->GetId());
        if (style && each->GetId() == *style) numberStyles_->SetSelection(row);
    }

    ShowCheckBoxes();
    const auto rule = GetCommon(&PartAppearance::PartClefOmitRule);
    // A rule of 1 checks the second button and any other common rule the first. If the parts
    // differ, both stay unchecked.
    CheckButton(kOmitPartClefs, rule && *rule != 1);
    CheckButton(kOmitAllClefs, rule && *rule == 1);
    EnableControls();
}

void VirtualPartAppHouseStyleDialog::EnableControls() {
    // With no row selected the value is -1, so the box stays enabled. A disabled box is not
    // stored, even if it was clicked before.
    EnableControl(kCentreNumbers, frequency_->GetSelection() < kAtSystems);
    // A mixed box counts too, since some of the parts then leave out clefs and the rule matters to
    // them.
    for (const int id : {kOmitPartClefs, kOmitAllClefs})
        EnableControl(id, IsOnOrMixed(kOmitClefs));
}

bool VirtualPartAppHouseStyleDialog::OnCommand(int id, int, HWND) {
    if (id == kTextStyles) actions_.EditTextStyles(*this);
    if (id == kImport && actions_.ImportHouseStyle(*this)) Fill();
    // Ids that are not in kBoxes have no effect here. The click has to come before EnableControls,
    // which reads the new state of kOmitClefs.
    ClickCheckBox(id);
    EnableControls();
    return false;
}

void VirtualPartAppHouseStyleDialog::StoreChoice(int32_t PartAppearance::*value, int chosen) {
    if (chosen >= 0) Store(value, chosen);
}

bool VirtualPartAppHouseStyleDialog::Apply() {
    StoreCheckBoxes();
    // If the buttons are disabled or neither is checked, each part keeps its rule.
    if (IsEnabled(kOmitAllClefs) && IsButtonChecked(kOmitAllClefs))
        Store(&PartAppearance::PartClefOmitRule, 1);
    else if (IsEnabled(kOmitPartClefs) && IsButtonChecked(kOmitPartClefs))
        Store(&PartAppearance::PartClefOmitRule, 0);
    StoreChoice(&PartAppearance::BarNumberFreq, frequency_->GetSelection());
    StoreChoice(&PartAppearance::TimeCodeDisplay, timecode_->GetSelection());
    StoreChoice(&PartAppearance::TimeSignatureStyle, timeSignatures_->GetSelection());
    const int row = numberStyles_->GetSelection();
    if (row < 0) return true;
    const StyleId& style = numberStyleIds_[static_cast<size_t>(row)];
    // The style may have been removed since the list was filled, and an id that is no longer found
    // must not get into the parts.
    if (music_.GetHouseStyle().TextStyles().Find(style))
        Store(&PartAppearance::BarNumberTextStyleId, style);
    return true;
}
