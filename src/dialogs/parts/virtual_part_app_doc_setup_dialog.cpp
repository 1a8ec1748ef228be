/*
 * Edits the page and the stave height of several parts at once, each taken from the score or set
 * apart from it. BuildControls fills the controls while isFilling_ holds back the handlers, so
 * that isPageChanged_ and isStaveSizeChanged_ stand for what the user did. Apply stores only the
 * halves marked in this way, and parts that differ in the other half go on differing. The stave
 * height is kept in millimetres in staveHeight_, and the two number fields are views of it.
 */
#include "dialogs/parts/virtual_part_app_doc_setup_dialog.h"

#include "core/resources/resource_number.h"
#include "core/text/typed_number.h"
#include "document/paper_sizes.h"
#include "document/score.h"
#include "platform/controls.h"
#include "score/music.h"
#include "score/options/distance_text.h"
#include "score/options/music_options.h"
#include "texts/commands.h"
#include "texts/gui.h"
#include "texts/parts.h"

#include <algorithm>

namespace {

enum Control {
    kPageOfScore = 1060,
    kOwnPage = 1061,
    kSizes = 1017,
    kPortrait = 1070,
    kLandscape = 1071,
    kStavesOfScore = 1080,
    kInMillimetres = 1081,
    kInInches = 1082,
    kMillimetres = 1039,
    kInches = 1019,
};

constexpr float kMmPerInch = 25.4F;
constexpr int kPageControls[] = {kPageOfScore, kOwnPage, kSizes, kPortrait, kLandscape};
constexpr int kStaveControls[] = {kStavesOfScore, kInMillimetres, kInInches};

bool IsOneOf(std::span<const int> controls, int id) {
    return std::ranges::find(controls, id) != controls.end();
}

} // namespace

VirtualPartAppDocSetupDialog::VirtualPartAppDocSetupDialog(GuiPropertySheet* sheet, Looks& looks,
                                                           const Score& score)
    : PartLookPage(ResId(997_dialog), sheet, Texts::DocumentSetup, looks, {}), score_(score) {}

void VirtualPartAppDocSetupDialog::BuildControls() {
    sizes_ = std::make_unique<GuiComboBox>(this, nullptr, kSizes);
    const EditMask mask(ResId(Texts::DecimalCharacters).GetString());
    millimetres_ = std::make_unique<MaskedEditControl>(this, this, kMillimetres, mask);
    inches_ = std::make_unique<MaskedEditControl>(this, this, kInches, mask);
    for (int row = 0; row < PaperSizeTable::kCount; ++row)
        sizes_->AddString(ResId(PaperSizeTable::NameOf(row)).GetString());
    // Messages that arrive while the controls are being set must not count as changes by the user.
    isFilling_ = true;
    ShowPage();
    ShowStaveSize();
    isFilling_ = false;
    // Reads which buttons are checked, so it has to follow the two Show methods.
    EnableControls();
}

// --- What it shows ---

VirtualPartAppDocSetupDialog::Page VirtualPartAppDocSetupDialog::GetPageOfScore() const {
    const MusicOptions& rules = score_.GetMusic().GetEngravingRules();
    const float width = rules.GetPageWmm(kFullScore);
    const float height = rules.GetPageHmm(kFullScore);
    // The score gives the sides as they lie, a part as short side, long side and a flag. A page
    // 297 wide and 210 high becomes 210, 297 and landscape; a square one counts as portrait.
    return {std::min(width, height), std::max(width, height), width > height};
}

VirtualPartAppDocSetupDialog::Page
VirtualPartAppDocSetupDialog::GetPage(const PartAppearance& look) {
    return {look.PageWmm, look.PageHmm, look.Landscape};
}

void VirtualPartAppDocSetupDialog::ShowPage() {
    // If the parts lie differently, neither button is checked, and StorePage then leaves the
    // direction alone unless the user picks one.
    if (const auto isLandscape = GetCommon(&PartAppearance::Landscape))
        CheckButton(*isLandscape ? kLandscape : kPortrait, true);
    const auto width = GetCommon(&PartAppearance::PageWmm);
    const auto height = GetCommon(&PartAppearance::PageHmm);
    if (width && height) {
        const int row = PaperSizeTable::FindRow(*width, *height, false);
        // A common size that the table lacks is shown as the custom row.
        sizes_->SetSelection(row < 0 ? PaperSizeTable::kCustomRow : row);
    }
    const auto isLikeScore = [&](const PartAppearance& look) {
        return GetPage(look) == GetPageOfScore();
    };
    // If some parts are like the score and others are not, neither button is checked, and
    // StorePage stores nothing until the user picks one.
    if (std::ranges::all_of(GetLooks(), isLikeScore))
        CheckButton(kPageOfScore, true);
    else if (std::ranges::none_of(GetLooks(), isLikeScore))
        CheckButton(kOwnPage, true);
}

void VirtualPartAppDocSetupDialog::ShowStaveSize() {
    const float ofScore = score_.GetMusic().GetEngravingRules().GetStaveHeightmm(kFullScore);
    const auto height = GetCommon(&PartAppearance::StaveHeightmm);
    const bool isOneLikeScore = std::ranges::any_of(
        GetLooks(), [&](const PartAppearance& look) { return look.StaveHeightmm == ofScore; });
    // Parts with one common height are compared with the score by that height; parts that differ
    // count as having their own only if none matches the score. With a score of 7 mm, parts of 5
    // and 6 check a unit button, while parts of 6 and 7 check none of the three.
    if (height ? *height != ofScore : !isOneLikeScore)
        CheckButton(GetDistanceUnit(DistanceUse::Document) == DistanceUnit::Inch ? kInInches
                                                                                 : kInMillimetres,
                    true);
    else if (height)
        CheckButton(kStavesOfScore, true);
    // When the heights differ, the fields stay empty and staveHeight_ stays 0, which
    // StoreStaveSize takes as no number.
    if (!height) return;
    staveHeight_ = *height;
    millimetres_->SetText(String(*height, 1, true));
    inches_->SetText(String(*height / kMmPerInch, 2, true));
}

void VirtualPartAppDocSetupDialog::EnableControls() {
    for (const int id : {kSizes, kPortrait, kLandscape})
        EnableControl(id, IsButtonChecked(kOwnPage));
    EnableControl(kMillimetres, IsButtonChecked(kInMillimetres));
    EnableControl(kInches, IsButtonChecked(kInInches));
}

// --- What the user does ---

bool VirtualPartAppDocSetupDialog::OnCommand(int id, int code, HWND) {
    if (isFilling_) return false;
    // A combo box also sends commands when it merely gets the focus or opens its list, so only a
    // new selection counts.
    if (IsOneOf(kPageControls, id) && (id != kSizes || code == CBN_SELCHANGE))
        isPageChanged_ = true;
    if (IsOneOf(kStaveControls, id)) isStaveSizeChanged_ = true;
    EnableControls();
    return false;
}

// Each field follows the other.
void VirtualPartAppDocSetupDialog::EditChanged(EditControl* edit) {
    if (isFilling_) return;
    // Setting the other field would otherwise come back here and overwrite the number being typed
    // with a rounded one.
    isFilling_ = true;
    isStaveSizeChanged_ = true;
    const bool isInches = edit == inches_.get();
    const float typed = static_cast<float>(TypedNumber(edit->GetText()));
    // Taken from the typed number, not from the converted text: 0.33 inches are kept as 8.382 mm
    // although the other field shows fewer decimals.
    staveHeight_ = isInches ? typed * kMmPerInch : typed;
    MaskedEditControl& other = isInches ? *millimetres_ : *inches_;
    const String converted =
        isInches ? String(staveHeight_, 1, true) : String(staveHeight_ / kMmPerInch, 2, true);
    // Zero, or a text that gives no positive number, empties the other field.
    other.SetText(typed > 0 ? converted : String());
    isFilling_ = false;
}

bool VirtualPartAppDocSetupDialog::Apply() {
    // Both halves are tried before the results are joined, so a refused page does not keep the
    // stave size from being stored, and both messages can appear.
    const bool hasPage = !isPageChanged_ || StorePage();
    const bool hasStaveSize = !isStaveSizeChanged_ || StoreStaveSize();
    return hasPage && hasStaveSize;
}

bool VirtualPartAppDocSetupDialog::StorePage() {
    if (IsButtonChecked(kPageOfScore)) {
        const Page page = GetPageOfScore();
        Store(&PartAppearance::PageWmm, page.shortSide);
        Store(&PartAppearance::PageHmm, page.longSide);
        Store(&PartAppearance::Landscape, page.isLandscape);
        return true;
    }
    if (!IsButtonChecked(kOwnPage)) return true;
    const int row = sizes_->GetSelection();
    const auto width = GetCommon(&PartAppearance::PageWmm);
    const auto height = GetCommon(&PartAppearance::PageHmm);
    // A custom size can be kept but not entered here: the row is accepted only if the parts
    // already share a size that is not in the table.
    const bool hasCustomSize =
        width && height && PaperSizeTable::FindRow(*width, *height, false) < 0;
    if (row == PaperSizeTable::kCustomRow && !hasCustomSize) {
        ShowMessage(ResId(Texts::ChoosePageSize).GetString());
        return false;
    }
    // With no row selected, or with the custom row, the parts keep their sizes and only the
    // direction below can change.
    if (row >= 0 && row != PaperSizeTable::kCustomRow) {
        const PaperSizeTable::Page size = PaperSizeTable::Get(row, false);
        Store(&PartAppearance::PageWmm, size.width);
        Store(&PartAppearance::PageHmm, size.height);
    }
    if (IsButtonChecked(kLandscape) || IsButtonChecked(kPortrait))
        Store(&PartAppearance::Landscape, IsButtonChecked(kLandscape));
    return true;
}

bool VirtualPartAppDocSetupDialog::StoreStaveSize() {
    const bool isOfScore = IsButtonChecked(kStavesOfScore);
    const float height = isOfScore
                             ? score_.GetMusic().GetEngravingRules().GetStaveHeightmm(kFullScore)
                             : staveHeight_;
    // The unit is set before the height is tested, so it changes even if the height is then
    // refused. With the staves of the score neither button is checked and the unit stays.
    if (IsButtonChecked(kInInches)) SetDistanceUnit(DistanceUse::Document, DistanceUnit::Inch);
    if (IsButtonChecked(kInMillimetres))
        SetDistanceUnit(DistanceUse::Document, DistanceUnit::Millimetre);
    // Written as a negation so that a value that is not a number is caught along with zero and
    // negative ones.
    if (!(height > 0)) {
        if (!GetCommon(&PartAppearance::StaveHeightmm)) return true; // each keeps its own
        ShowMessage(ResId(Texts::TypeStaveSize).GetString());
        return false;
    }
    Store(&PartAppearance::StaveHeightmm, height);
    return true;
}
