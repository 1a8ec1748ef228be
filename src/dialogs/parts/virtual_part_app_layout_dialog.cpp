/*
 * Shows the breaks, multirests and four numbers that the parts share, and stores what the user has
 * changed. BuildControls remembers the row and the texts it shows, and Apply compares the controls
 * with them, so an untouched number is not read back from its rounded text. Lengths are typed in
 * spaces and stored as whole units. The distance between systems is no value of its own:
 * GetDistance works it out from two gaps, and StoreNumber turns it back into one of them.
 */
#include "dialogs/parts/virtual_part_app_layout_dialog.h"

#include "core/resources/resource_number.h"
#include "core/text/typed_number.h"
#include "dialogs/controls/space_edit.h"
#include "texts/engraving.h"
#include "texts/gui.h"
#include "texts/parts.h"

#include <algorithm>
#include <cmath>

namespace {

enum Control {
    kPageBreaks = 2049,
    kAsSystemBreaks = 2015,
    kSystemBreaks = 2013,
    kOtherBreaks = 2016,
    kCodaGaps = 2019,
    kOneBarMultirests = 2008,
    kMultirests = 2001,
    kIndent = 2018,
    kGapAbove = 2025,
    kDistance = 547,
    kThreshold = 2026,
    kAutoLayout = 2048,
};

constexpr int kUnits = 32; // in a space
// The gaps of a system and of its first stave add up to this more than what lies between systems.
constexpr int kSharedGap = 4 * kUnits;

int16_t ToUnits(double spaces) {
    // 2.5 spaces give 80 units. The limits are applied before the cast, since a number too large
    // for 16 bits has to end at the limit: 2000 spaces would be 64000 units and become 32767.
    const double units = std::round(spaces * kUnits);
    return static_cast<int16_t>(std::clamp<double>(units, INT16_MIN, INT16_MAX));
}

String InSpaces(int units) {
    return String(static_cast<double>(units) / kUnits, 2, true);
}

constexpr LookCheckBox kBoxes[] = {
    {kPageBreaks, &PartAppearance::UseScorePageBreaksInPart},
    {kAsSystemBreaks, &PartAppearance::PageBreaksBecomeSystemBreaksInPart},
    {kSystemBreaks, &PartAppearance::UseScoreSystemBreaksInPart},
    {kOtherBreaks, &PartAppearance::UseOtherScoreBreaksInPart},
    {kCodaGaps, &PartAppearance::KeepGapsBeforeCodasInPart},
    {kOneBarMultirests, &PartAppearance::OneBarMultirests},
};

constexpr int kMultirestStyles[] = {Texts::HBar, Texts::OldStyleRests, Texts::NumberAlone,
                                    Texts::ShortHBar};

// In the order of VirtualPartAppLayoutDialog::Number.
constexpr struct {
    int id;
    int missing; // the message when there is none
} kNumbers[] = {{kIndent, 12394_text},
                {kGapAbove, 12395_text},
                {kDistance, 4444_text},
                {kThreshold, 12396_text}};

} // namespace

VirtualPartAppLayoutDialog::VirtualPartAppLayoutDialog(GuiPropertySheet* sheet, Looks& looks,
                                                       PartLookActions& actions)
    : PartLookPage(ResId(998_dialog), sheet, Texts::PartLayoutPage, looks, kBoxes),
      actions_(actions) {}

void VirtualPartAppLayoutDialog::BuildControls() {
    EditMask percent(ResId(Texts::Digits).GetString());
    percent.SetRange(0, 100);
    for (int i = 0; i < NumberCount; ++i) {
        const int id = kNumbers[i].id;
        if (i == Threshold)
            fields_[i].edit = std::make_unique<MaskedEditControl>(this, nullptr, id, percent);
        else
            fields_[i].edit = std::make_unique<SpaceEdit>(this, nullptr, id, 0);
    }
    multirests_ = std::make_unique<GuiListBox>(this, nullptr, kMultirests);
    for (const int text : kMultirestStyles)
        multirests_->AddString(ResId(text).GetString());
    // -1 stands for parts that differ. It is remembered so that Apply can tell an untouched list
    // from a new choice.
    shownMultirests_ = GetCommon(&PartAppearance::MultiRestStyle).value_or(-1);
    multirests_->SetSelection(shownMultirests_);

    ShowCheckBoxes();
    // Needs the states set by ShowCheckBoxes. While the box is disabled, StoreCheckBoxes passes
    // over it.
    EnableControl(kAsSystemBreaks, IsOnOrMixed(kPageBreaks));
    const auto inSpaces = [](auto units) {
        return units ? std::optional(InSpaces(*units)) : std::nullopt;
    };
    ShowNumber(Indent, inSpaces(GetCommon(&PartAppearance::LhsIndentOfFirstBar)));
    ShowNumber(GapAbove, inSpaces(GetCommon(&PartAppearance::GapAboveFirstSystem)));
    ShowNumber(Distance, inSpaces(GetDistance()));
    // Stored as a fraction and shown in percent: 0.75 becomes 75. If the parts differ, the
    // remembered text stays empty.
    const auto threshold = GetCommon(&PartAppearance::MinHeightToJustify);
    if (threshold)
        ShowNumber(Threshold,
                   String(std::clamp(static_cast<int>(std::lround(*threshold * 100)), 0, 100)));
}

void VirtualPartAppLayoutDialog::ShowNumber(Number number, const std::optional<String>& text) {
    // Apply looks for changes by comparing texts, so this must be the same text that the field
    // gets.
    fields_[number].shown = text.value_or(String());
    fields_[number].edit->SetText(fields_[number].shown);
}

// Between the systems, which is what players see.
std::optional<int> VirtualPartAppLayoutDialog::GetDistance() const {
    const auto get = [](const PartAppearance& look) {
        // Gaps of 192 and 128 give 192 + 128 - 128 = 192 units, or 6 spaces. Gaps of 160 and 160
        // give the same, so parts can agree on the distance while their single gaps differ.
        return look.DefaultSystemGap + look.DefaultStaveGap - kSharedGap;
    };
    const int first = get(GetLooks().front());
    const bool isCommon = std::ranges::all_of(
        GetLooks(), [&](const PartAppearance& look) { return get(look) == first; });
    return isCommon ? std::optional(first) : std::nullopt;
}

bool VirtualPartAppLayoutDialog::OnCommand(int id, int, HWND) {
    if (id == kAutoLayout) actions_.AutoLayout(*this);
    if (ClickCheckBox(id)) EnableControl(kAsSystemBreaks, IsOnOrMixed(kPageBreaks));
    return false;
}

void VirtualPartAppLayoutDialog::StoreNumber(Number number, double value) {
    switch (number) {
    case Indent:
        return Store(&PartAppearance::LhsIndentOfFirstBar, ToUnits(value));
    case GapAbove:
        return Store(&PartAppearance::GapAboveFirstSystem, ToUnits(value));
    case Distance:
        // Each part keeps its stave gap, and the system gap takes up the difference. For 6 spaces,
        // a part with a stave gap of 160 gets 192 - 160 + 128 = 160. This is why there is no
        // common value to pass to Store.
        for (PartAppearance& look : GetLooks())
            look.DefaultSystemGap = static_cast<int16_t>(std::clamp<int>(
                ToUnits(value) - look.DefaultStaveGap + kSharedGap, INT16_MIN, INT16_MAX));
        return;
    case Threshold:
        return Store(&PartAppearance::MinHeightToJustify,
                     static_cast<float>(std::clamp(value / 100, 0.0, 1.0)));
    case NumberCount:
        return;
    }
}

bool VirtualPartAppLayoutDialog::Apply() {
    StoreCheckBoxes();
    const int multirests = multirests_->GetSelection();
    if (multirests != shownMultirests_) Store(&PartAppearance::MultiRestStyle, multirests);
    int missing = 0;
    for (int i = 0; i < NumberCount; ++i) {
        const String text = fields_[i].edit->GetText();
        // Also passes over an empty field that was empty from the start because the parts differ.
        if (text == fields_[i].shown) continue;
        // An emptied field stores nothing but does not stop the loop, so the other changes are
        // still stored. If several are emptied, the message is that of the last one.
        if (text.Trimmed().IsEmpty())
            missing = kNumbers[i].missing;
        else
            StoreNumber(static_cast<Number>(i), TypedNumber(text));
    }
    if (missing) ShowMessage(ResId(missing).GetString());
    // False here does not undo anything: the boxes and the valid numbers are already in the parts.
    return !missing;
}
