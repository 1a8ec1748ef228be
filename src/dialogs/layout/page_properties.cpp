/*
 * Edits page size, margins, stave height and gaps, and writes each accepted change to the score
 * while the dialog is still open. values_ holds the state in millimetres. Typing, paper, margins,
 * turning and the arrows alter a copy of it, FollowMargins completes the copy, and Accept refuses
 * it or hands it to Apply, which writes it, reads it back and refreshes the controls. A typed
 * field is checked by a posted command after it loses the focus, or before another button than
 * Cancel does its work. The changes to the score's layout share edit_, which lives as long as the
 * dialog and which Cancel abandons.
 */
#include "dialogs/layout/page_properties.h"

#include "core/resources/res_id.h"
#include "core/resources/resource_number.h"
#include "core/text/typed_number.h"
#include "dialogs/controls/score_preview.h"
#include "document/score.h"
#include "gui/controls/gui_combo_box.h"
#include "gui/controls/masked_edit_control.h"
#include "platform/dialogs.h"
#include "platform/window.h"
#include "score/bars/changed_bars.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "texts/gui.h"
#include "texts/layout.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

namespace {

enum Control {
    kWidth = 400,
    kHeight = 401,
    kLeft = 402,
    kRight = 403,
    kTop = 404,
    kBottom = 405,
    kTopAgain = 406, // of the right-hand page: only shown
    kRightPageLeft = 407,
    kStaveHeight = 408,
    kInches = 409,
    kPoints = 410,
    kMillimetres = 411,
    kRightPageRight = 412,
    kPaper = 413,
    kPreview = 414,
    kNextPage = 415,
    kPreviousPage = 416,
    kBottomAgain = 418,
    kAboveStaves = 419,
    kBesideFullNames = 420,
    kBesideShortNames = 421,
    kBelowStaves = 422,
    kBesideNoNames = 423,
    kLandscape = 424,
    kPortrait = 425,
    kStaveArrows = 426,
    // These three ids must stay consecutive and in the order of MarginType: adding kSameMargins
    // turns a type into its button, and subtracting it turns the button into its type, as 1003 -
    // 1001 = 2 for Different.
    kSameMargins = 1001,
    kMirroredMargins = 1002,
    kDifferentMargins = 1003,
};
constexpr int kCheckPending = 427; // posted to the dialog itself

enum MarginType : uint8_t { Same, Mirrored, Different };

struct Unit {
    DistanceUnit unit;
    int button;
    float millimetres;
    int decimals;
    // One step equals one unit of the last decimal shown: 0.1 mm, 0.01 inch or 1 point. A smaller
    // one could leave the text as it was.
    float staveStep; // of the arrows, in millimetres
};
// The first row is also the fallback of CurrentUnit, so millimetres must stay there.
constexpr Unit kUnits[] = {
    {DistanceUnit::Millimetre, kMillimetres, 1, 1, 0.1f},
    {DistanceUnit::Inch, kInches, 25.4f, 2, 0.254f},
    {DistanceUnit::Point, kPoints, 0.35277778f, 0, 0.35277778f},
};

// Spaces depend on the stave, whose size is chosen here: millimetres stand in for them.
const Unit& CurrentUnit() {
    const auto* const found =
        std::ranges::find(kUnits, GetDistanceUnit(DistanceUse::Document), &Unit::unit);
    return found != std::end(kUnits) ? *found : kUnits[0];
}

} // namespace

// Ties a control to the number it shows. Get returns a reference, so one function serves to read
// values_ and to write into a changed copy.
struct PageProperties::Field {
    int id;
    float& (*Get)(Values& values);
};

// fields_ is filled in this order, and CheckPending uses the index in one array for the other.
// kTopAgain and kBottomAgain are missing because nothing is read from them.
const PageProperties::Field PageProperties::kFields[] = {
    {kWidth, [](Values& v) -> float& { return v.page.width; }},
    {kHeight, [](Values& v) -> float& { return v.page.height; }},
    {kLeft, [](Values& v) -> float& { return v.page.left; }},
    {kRight, [](Values& v) -> float& { return v.page.right; }},
    {kTop, [](Values& v) -> float& { return v.page.top; }},
    {kBottom, [](Values& v) -> float& { return v.page.bottom; }},
    {kRightPageLeft, [](Values& v) -> float& { return v.page.rightPageLeft; }},
    {kRightPageRight, [](Values& v) -> float& { return v.page.rightPageRight; }},
    {kStaveHeight, [](Values& v) -> float& { return v.staveHeight; }},
    {kBesideFullNames, [](Values& v) -> float& { return v.besideFullNames; }},
    {kBesideShortNames, [](Values& v) -> float& { return v.besideShortNames; }},
    {kBesideNoNames, [](Values& v) -> float& { return v.besideNoNames; }},
    {kAboveStaves, [](Values& v) -> float& { return v.aboveStaves; }},
    {kBelowStaves, [](Values& v) -> float& { return v.belowStaves; }},
};

float& PageProperties::ValueOf(const Field& field) {
    return field.Get(values_);
}

// The staves need room beside the names, and below the gap over them.
bool PageProperties::Values::IsPossible() const {
    if (std::min({besideFullNames, besideShortNames, besideNoNames, aboveStaves, belowStaves}) < 0)
        return false;
    PageGeometry inside = page;
    // The widest of the three name gaps decides, since the staves must fit beside it on left-hand
    // and right-hand pages alike.
    const float names = std::max({besideFullNames, besideShortNames, besideNoNames});
    inside.left += names;
    inside.rightPageLeft += names;
    // The gaps must leave some height over: on a page of 297 mm with margins of 20 above and
    // below, gaps of 100 and 157 fill the 257 that remain and are refused.
    return page.Fits(staveHeight) && inside.Fits(staveHeight) &&
           aboveStaves + belowStaves < page.height - page.top - page.bottom;
}

PageProperties::PageProperties(GuiWindow* parent, Score& score, const PartSelection& part)
    : GuiDialog(ResId(1008_dialog), parent), score_(score), music_(score.GetMusic()),
      rules_(music_.GetEngravingRules()), part_(part), marginType_(rules_.GetMarginType(part)),
      edit_(music_, ResId(Texts::ChangeDocumentSetup).GetString(), part.part) {
    // Done in the body because Read needs marginType_ for FollowMargins, and values_ is declared,
    // and so initialised, before it.
    values_ = Read();
}

PageProperties::~PageProperties() = default;

PageProperties::Values PageProperties::Read() const {
    const auto mm = [&](int units) { return rules_.UnitsToMmForPart(part_, units); };
    const ScoreOptions& options = score_.GetScoreOptions();
    Values values{rules_.GetPageGeometry(part_),
                  rules_.GetStaveHeightmm(part_),
                  mm(rules_.GetStaffLeftMarginFullNames(part_)),
                  mm(rules_.GetStaffLeftMarginShortNames(part_)),
                  mm(rules_.GetStaffLeftMarginNoNames(part_)),
                  mm(options.GetAboveTopStaveGap(part_)),
                  mm(options.GetBelowBottomStaveGap(part_))};
    // Stored margins of the right-hand page count for nothing unless the type is Different.
    FollowMargins(values);
    return values;
}

void PageProperties::BuildControls() {
    const EditMask mask(ResId(Texts::DecimalCharacters).GetString());
    for (const Field& field : kFields)
        fields_.push_back(std::make_unique<MaskedEditControl>(this, this, field.id, mask));
    staveArrows_ = std::make_unique<UpDownControl>(this, kStaveArrows);
    staveArrows_->SetListener(this);
    papers_ = std::make_unique<GuiComboBox>(this, this, kPaper);
    // Rows are added in the order of the table, so the selection of the combo box is also the row
    // in PaperSizeTable.
    for (int row = 0; row < PaperSizeTable::kCount; ++row)
        papers_->AddString(ResId(PaperSizeTable::NameOf(row)).GetString());
    preview_ = std::make_unique<ScorePreview>(part_, this, kPreview, &score_);
    CheckButton(kSameMargins + marginType_, true);
    CheckButton(CurrentUnit().button, true);
    ShowOrientation();
    ShowValues();
}

// It stays when another width is typed: only the buttons turn the page.
void PageProperties::ShowOrientation() {
    // A square page counts as portrait.
    const bool isLandscape = values_.page.width > values_.page.height;
    CheckButton(kLandscape, isLandscape);
    CheckButton(kPortrait, !isLandscape);
}

// CheckPending compares typed text with this result, so whatever ShowValues puts in a field has to
// be formatted here as well.
String PageProperties::Format(float mm) const {
    return String(mm / CurrentUnit().millimetres, CurrentUnit().decimals, true);
}

void PageProperties::ShowValues() {
    for (const Field& field : kFields)
        SetControlText(field.id, Format(ValueOf(field)));
    SetControlText(kTopAgain, Format(values_.page.top));
    SetControlText(kBottomAgain, Format(values_.page.bottom));
    EnableControl(kRightPageLeft, marginType_ == Different);
    EnableControl(kRightPageRight, marginType_ == Different);

    const bool isLandscape = values_.page.width > values_.page.height;
    // paper_ keeps the row shown, by which ChoosePaper knows a choice that changes nothing. A size
    // that the table lacks shows as the custom row.
    paper_ = PaperSizeTable::FindRow(values_.page.width, values_.page.height, isLandscape);
    if (paper_ < 0) paper_ = PaperSizeTable::kCustomRow;
    papers_->SetSelection(paper_);
}

// --- Typing ---

// Asked once the focus has settled: a message would get in its way.
void PageProperties::EditLostFocus(EditControl* edit) {
    pending_ = edit->GetControlId();
    // The id fills the low word and leaves the high word, the notification code, at 0, which
    // OnCommand demands before it looks at the id.
    PostMessage(GetHandle(), WM_COMMAND, kCheckPending, 0);
}

bool PageProperties::CheckPending() {
    // Cleared before the check, because the posted command and that of a button may both arrive
    // for the same field. The one that comes second finds 0 and looks at the field with the focus
    // instead, if there is one.
    const int left = std::exchange(pending_, 0);
    const auto* const field = std::ranges::find_if(kFields, [&](const Field& each) {
        // Enter and the arrows leave the focus where the user types.
        return left != 0 ? each.id == left : fields_[&each - kFields]->HasFocus();
    });
    if (field == std::end(kFields)) return true;
    const String typed = GetControlText(field->id);
    // Text that is still as shown counts as untouched, which keeps the exact value. In inches, 210
    // mm shows as 8.27, and reading that back would make it 210.058 mm.
    if (typed == Format(ValueOf(*field))) return true;
    Values changed = values_;
    field->Get(changed) = static_cast<float>(TypedNumber(typed)) * CurrentUnit().millimetres;
    FollowMargins(changed);
    if (Accept(changed)) return true;
    // Accept has put the old values back in the controls. The refused text returns, selected, so
    // that it can be corrected, and as it still differs from the value it will be checked again.
    SetControlText(field->id, typed);
    const auto& control = fields_[static_cast<size_t>(field - kFields)];
    control->SetFocus();
    control->SelectAll();
    return false;
}

// Margins of the two pages of a spread follow each other, unless they are free.
void PageProperties::FollowMargins(Values& values) const {
    PageGeometry& page = values.page;
    if (marginType_ == Different) return;
    // With 20 on the left and 15 on the right, a mirrored right-hand page gets 15 and 20, and one
    // with the same margins 20 and 15.
    const bool isMirrored = marginType_ == Mirrored;
    page.rightPageLeft = isMirrored ? page.right : page.left;
    page.rightPageRight = isMirrored ? page.left : page.right;
}

bool PageProperties::Accept(const Values& values) {
    if (!values.IsPossible()) {
        ShowValues(); // the message takes the focus from the field, which is not asked again
        ShowMessage(ResId(Texts::PageTooSmallForStaves).GetString());
        return false;
    }
    // Apply takes what it writes from values_, so this must come first.
    values_ = values;
    Apply();
    return true;
}

void PageProperties::Apply() {
    // Compared before the new height is stored, after which there would be no difference to find.
    const bool isStaveNew = values_.staveHeight != rules_.GetStaveHeightmm(part_);
    // Comes before the conversions below, since the units of a part depend on its stave height.
    rules_.SetStaveHeightmm(values_.staveHeight, edit_);
    rules_.SetPageGeometry(values_.page, marginType_, edit_);
    const auto units = [&](float mm) {
        // Clamped before the cast, as a larger number would not fit the stored type. The + 0 makes
        // the limit an int even where the macro has a narrower type: std::clamp needs three
        // arguments of one type.
        return static_cast<int16_t>(
            std::clamp(rules_.MmToUnitsForPart(part_, mm), 0, INT16_MAX + 0));
    };
    // To tenths: back at their old size, the staves stand where they did.
    const auto kept = [&](float mm) { return isStaveNew ? std::round(mm * 10) / 10 : mm; };
    // With a new stave height, a gap of 12.34 mm is stored as 12.3; otherwise it is converted as
    // it is.
    SetGaps(units(kept(values_.aboveStaves)), units(kept(values_.belowStaves)));
    if (!isStaveNew) { // else they grow with the staves
        rules_.SetStaffLeftMarginFullNames(units(values_.besideFullNames), edit_);
        rules_.SetStaffLeftMarginShortNames(units(values_.besideShortNames), edit_);
        rules_.SetStaffLeftMarginNoNames(units(values_.besideNoNames), edit_);
    }
    music_.NotifyChanges(edit_);
    // Emptied once they have been announced, so that the next Apply does not announce them again.
    // The edit itself stays open for Cancel.
    edit_.Changes().Reset();
    // Read back because whole units round what was typed, and because the gaps beside the names
    // follow a new stave height. The fields then show what the score holds.
    values_ = Read();
    preview_->KeepPageInRange();
    ShowValues();
}

// Parts keep those that they have from the score: their staves may have another size.
void PageProperties::SetGaps(int16_t above, int16_t below) {
    ScoreOptions& options = score_.GetScoreOptions();
    struct Gaps {
        EditContext part;
        int16_t above;
        int16_t below;
    };
    std::vector<Gaps> ofParts;
    // The parts' gaps are fetched before the score's are set: later, a part that takes them from
    // the score would answer with the new ones. When a part is edited, the list stays empty and no
    // other part is written.
    if (part_.part == kFullScore)
        for (const int32_t id : music_.GetParts().GetPartIds()) {
            const PartSelection part(id);
            if (id != kFullScore)
                ofParts.push_back({EditContext(part, edit_), options.GetAboveTopStaveGap(part),
                                   options.GetBelowBottomStaveGap(part)});
        }
    options.SetAboveTopStaveGap(above, edit_);
    options.SetBelowBottomStaveGap(below, edit_);
    for (const Gaps& gaps : ofParts) {
        options.SetAboveTopStaveGap(gaps.above, gaps.part);
        options.SetBelowBottomStaveGap(gaps.below, gaps.part);
    }
}

// --- Choosing ---

void PageProperties::ChooseUnit(DistanceUnit unit) {
    SetDistanceUnit(DistanceUse::Document, unit);
    // values_ stays in millimetres, so a new unit alters the texts and the step of the arrows but
    // not the page.
    ShowValues();
}

void PageProperties::ChooseMargins(int type) {
    // Set first, because FollowMargins and Apply both go by it. A change to Different alters no
    // number: the fields of the right-hand page become free and start from the margins they
    // showed.
    marginType_ = static_cast<uint8_t>(type);
    Values changed = values_;
    FollowMargins(changed);
    Accept(changed);
}

void PageProperties::OnComboSelectionChanged(GuiComboBox* combo) {
    ChoosePaper(combo->GetSelection());
}

void PageProperties::ChoosePaper(int row) {
    // Choosing the row already shown must not replace margins that were typed, and the custom row
    // stands for no size of its own.
    if (row < 0 || row == paper_ || row == PaperSizeTable::kCustomRow) return;
    const PaperSizeTable::Page paper = PaperSizeTable::Get(row, IsButtonChecked(kLandscape));
    const auto& [left, right, top, bottom] = paper.margins;
    Values changed = values_;
    // The margins of the paper replace the present ones. Both pages get the same here, and
    // FollowMargins then exchanges left and right on the right-hand page if they are mirrored.
    changed.page = {paper.width, paper.height, left, right, left, right, top, bottom};
    FollowMargins(changed);
    Accept(changed);
}

// The margins turn with the page.
void PageProperties::Turn(bool isLandscape) {
    // Without this, pressing the button of the present orientation would turn the page away from
    // it.
    if (isLandscape == (values_.page.width > values_.page.height)) return;
    Values changed = values_;
    PageGeometry& page = changed.page;
    // Each margin takes the value of another one, so they are read from a copy that the
    // assignments do not touch.
    const PageGeometry old = page;
    std::swap(page.width, page.height);
    // A quarter turn clockwise, and back in the other branch. Portrait margins of left 20, top 10,
    // right 15 and bottom 25 become left 25, top 20, right 10 and bottom 15; turning back restores
    // them.
    if (isLandscape) {
        page.left = old.bottom;
        page.top = old.left;
        page.right = old.top;
        page.bottom = old.right;
    } else {
        page.left = old.top;
        page.top = old.right;
        page.right = old.bottom;
        page.bottom = old.left;
    }
    FollowMargins(changed);
    Accept(changed);
    // When Accept refuses, the page keeps its shape and the buttons must return to it, which
    // ShowValues does not see to.
    ShowOrientation();
}

void PageProperties::UpDownDelta(int delta, int) {
    // The arrows may leave the focus in a field with new text. That is taken first, or the step
    // would start from the old value and ShowValues would overwrite the text.
    if (!CheckPending()) return;
    Values changed = values_;
    // The sign is reversed: in millimetres, a delta of -1 takes staves of 7 mm to 7.1.
    changed.staveHeight -= static_cast<float>(delta) * CurrentUnit().staveStep;
    Accept(changed);
}

void PageProperties::ShowPage(int step) {
    preview_->SetPage(part_, preview_->GetPage() + step);
}

bool PageProperties::OnCommand(int id, int code, HWND) {
    // Button clicks carry code 0, as does the posted check; other notifications end here.
    if (code != 0) return false;
    switch (id) {
    case kCheckPending:
        // Someone on the way to Cancel is not stopped by a message about a value that is to be
        // dropped anyway.
        if (::GetFocus() != GetControl(IDCANCEL)) CheckPending();
        return false;
    // Handled before the check below, so that an impossible value cannot keep the dialog open. The
    // preview lets go of the score before the edit is abandoned.
    case IDCANCEL:
        pending_ = 0;
        preview_->SetScore(nullptr);
        edit_.Abandon();
        EndModal(false);
        return false;
    }
    // Other commands wait for the typed field: OK does not close over a refused value, and a turn
    // starts from what was just typed.
    if (!CheckPending()) return false;
    switch (id) {
    case IDOK: {
        // Apply has already written the page itself. What is left is to make printing follow its
        // orientation.
        PrintSettings settings = score_.GetPrintSettings(part_.part);
        settings.SetLandscape(values_.page.width > values_.page.height);
        score_.SetPrintSettings(part_.part, settings);
        EndModal(true);
        break;
    }
    case kLandscape:
    case kPortrait:
        Turn(id == kLandscape);
        break;
    case kSameMargins:
    case kMirroredMargins:
    case kDifferentMargins:
        ChooseMargins(id - kSameMargins);
        break;
    case kNextPage:
        ShowPage(1);
        break;
    case kPreviousPage:
        ShowPage(-1);
        break;
    default:
        for (const Unit& unit : kUnits)
            if (unit.button == id) ChooseUnit(unit.unit);
    }
    return false;
}
