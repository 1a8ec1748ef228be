/*
 * Shows a text style on a property page and writes the user's edits into it. BuildControls fills
 * the controls; after that, the callbacks of boxes, fields and buttons change style_ and renew the
 * preview where its look is concerned. The four size boxes show just two stored sizes, one for the
 * score and one for the parts, each converted for two stave heights. A new size therefore goes
 * through SetSize, and RefreshSizes then rewrites all four boxes. Apply collects what is still
 * pending.
 */
#include "dialogs/styles/general_text_style_dialog.h"

#include "components/music_terms.h"
#include "core/resources/resource_number.h"
#include "core/text/typed_number.h"
#include "dialogs/styles/text_sizes.h"
#include "graphics/gui_font.h"
#include "gui/controls/font_name_combo_box.h"
#include "gui/controls/font_size_combo_box.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "texts/gui.h"
#include "texts/text_styles.h"

#include <algorithm>
#include <cmath>

namespace {

enum Control {
    kPreview = 1801,
    kFont = 1802,
    kUnderline = 1803,
    kBold = 1804,
    kAngle = 1814,
    kName = 1818,
    kKind = 1819,
    kItalic = 1820,
    kWordMenu = 1873,
    kTransposes = 1875,
    kPlays = 3000,
    kFixedInScore = 3001,
    kFixedInParts = 3002,
};

// In the order of GeneralTextStyleDialog::Field.
constexpr int kSizeControls[] = {1816, 1808, 1715, 1907};
// Keeps the rounding of the shown text from changing the style: with 12.0 shown, 12.04 counts as
// untouched and 12.1 as a new size.
constexpr float kSameSize = 0.05f;  // points
constexpr int kLargestPreview = 40; // pixels; titles would not fit

struct Switch {
    int control;
    TextStyle::Flag flag;
};
// BuildControls ticks the buttons from this table, and OnCommand writes the clicked one back to
// its flag.
constexpr Switch kSwitches[] = {
    {kBold, TextStyle::Bold},           {kItalic, TextStyle::Italic},
    {kUnderline, TextStyle::Underline}, {kTransposes, TextStyle::Transposes},
    {kPlays, TextStyle::Plays},
};

} // namespace

GeneralTextStyleDialog::GeneralTextStyleDialog(GuiPropertySheet* sheet, TextStyle& style,
                                               const Music& music)
    : PropertySheetPage(ResId(14170_dialog), sheet, ResId(Texts::GeneralTextStylePage)),
      style_(style), staveHeight_(music.GetEngravingRules().GetStaveHeightmm(PartSelection())) {}

GeneralTextStyleDialog::~GeneralTextStyleDialog() = default;

void GeneralTextStyleDialog::BuildControls() {
    font_ = std::make_unique<FontNameComboBox>(this, this, kFont);
    font_->SelectString(style_.GetFontName());
    for (size_t i = 0; i < sizes_.size(); ++i)
        sizes_[i].box = std::make_unique<FontSizeComboBox>(
            this, this, kSizeControls[i], ResId(Texts::DecimalCharacters).GetString());
    for (const Switch& each : kSwitches)
        CheckButton(each.control, style_.HasFlag(each.flag));
    CheckButton(kFixedInScore, style_.HasFixedSize(PartSelection()));
    CheckButton(kFixedInParts, style_.HasFixedSize(PartSelection(0)));

    // Kept as text, so that Apply can tell whether the user changed the field.
    shownAngle_ = String(style_.GetAngle() / FontSpec::One);
    SetControlText(kAngle, shownAngle_);
    angle_ = std::make_unique<EditControl>(this, this, kAngle);
    SetControlText(kName, style_.GetName());
    GuiComboBox kind(this, nullptr, kKind);
    kind.AddString(ResId(Texts::StaveText));
    kind.AddString(ResId(Texts::SystemText));
    kind.SetSelection(style_.IsStaffText() ? 0 : 1);
    FillWordMenus();
    // Made after angle_, because UpdatePreview takes an existing preview as the sign that the
    // angle can be read.
    preview_ = std::make_unique<EditControl>(this, nullptr, kPreview);

    RefreshSizes();
    UpdateSizeEnabling();
    UpdatePreview();
}

void GeneralTextStyleDialog::FillWordMenus() {
    words_ = std::make_unique<GuiComboBox>(this, this, kWordMenu);
    for (const MusicTerms& menu : MusicTermsList::Get().GetMenus())
        words_->AddString(menu.name);
    // A style without a word menu leaves the list unselected.
    if (style_.GetMusicTerms().IsNotEmpty()) words_->SelectString(style_.GetMusicTerms());
}

// --- Sizes ---

float GeneralTextStyleDialog::GetStaveHeightOf(int field) const {
    return field == ScoreOnReference || field == PartsOnReference ? kReferenceStaveHeight
                                                                  : staveHeight_;
}

// All sizes are those on the score's staves.
int16_t GeneralTextStyleDialog::GetSize(bool ofParts) const {
    constexpr int32_t partWithoutOwnStaves = INT32_MAX;
    return style_.GetScaledSize(PartSelection(ofParts ? partWithoutOwnStaves : kFullScore));
}

// Size and tick are stored together: the button's present state decides whether the size is fixed.
void GeneralTextStyleDialog::SetSize(bool ofParts, int16_t size) {
    if (ofParts)
        style_.SetPartHeight(size, IsButtonChecked(kFixedInParts), staveHeight_);
    else
        style_.SetScoreHeight(size, IsButtonChecked(kFixedInScore), staveHeight_);
}

void GeneralTextStyleDialog::RefreshSizes() {
    for (int field = 0; field < FieldCount; ++field) {
        // Fields 0 and 1 belong to the score, 2 and 3 to the parts. The order of Field matters
        // here, in ReadSize and in kSizeControls.
        const int16_t size = GetSize(field >= PartsOnReference);
        SizeBox& box = sizes_[static_cast<size_t>(field)];
        box.box->SelectString(FormatTextSize(size, GetStaveHeightOf(field)));
        // ReadSize compares the typed points with this value, so it must be renewed together with
        // the text.
        box.shown = GetTextPoints(size, GetStaveHeightOf(field));
    }
}

// Finds the field by the address of its box. The font and word lists report a lost focus here too,
// but match no field and change nothing.
void GeneralTextStyleDialog::ReadSize(const GuiComboBox* changed) {
    for (int field = 0; field < FieldCount; ++field) {
        const SizeBox& box = sizes_[static_cast<size_t>(field)];
        if (box.box.get() != changed) continue;
        const float points = static_cast<float>(TypedNumber(box.box->GetText()));
        // Zero and negative numbers are ignored, and so is a box that still holds its shown size.
        // That lets Apply call this for each box without changing untouched sizes.
        if (points <= 0 || std::abs(points - box.shown) <= kSameSize) return;
        SetSize(field >= PartsOnReference, TextSizeFromPoints(points, GetStaveHeightOf(field)));
        // The other box of the pair shows the same size for another stave height and must follow.
        RefreshSizes();
        UpdatePreview();
        return;
    }
}

// A size that is kept on paper has nothing to do with other staves.
void GeneralTextStyleDialog::UpdateSizeEnabling() {
    EnableControl(kSizeControls[ScoreOnReference], !IsButtonChecked(kFixedInScore));
    EnableControl(kSizeControls[PartsOnReference], !IsButtonChecked(kFixedInParts));
}

// --- Events ---

void GeneralTextStyleDialog::OnComboSelectionChanged(GuiComboBox* box) {
    // Boxes are told apart by address; one that is neither the word list nor the font list is a
    // size box.
    if (box == words_.get()) return style_.SetMusicTerms(words_->GetText());
    if (box != font_.get()) return ReadSize(box);
    style_.SetFontName(font_->GetText());
    UpdatePreview();
}

bool GeneralTextStyleDialog::OnCommand(int id, int, HWND) {
    for (const Switch& each : kSwitches)
        if (each.control == id) style_.SetFlag(each.flag, IsButtonChecked(id));
    if (id == kFixedInScore || id == kFixedInParts) {
        // Storing the same size again looks pointless, but SetSize reads the button and so passes
        // on the new tick.
        SetSize(id == kFixedInParts, GetSize(id == kFixedInParts));
        UpdateSizeEnabling();
    }
    // The other switches do not alter the look of the sample.
    if (id == kBold || id == kItalic || id == kUnderline) UpdatePreview();
    return false;
}

void GeneralTextStyleDialog::UpdatePreview() {
    // Calls that come before BuildControls has made the preview do nothing.
    if (!preview_) return;
    FontSpec spec;
    spec.faceName = style_.GetFontName();
    constexpr int unitsPerPixel = 4;
    // A size of 96 gives 24 pixels; 200 would give 50 and is held at 40.
    spec.size = std::min(GetSize(false) / unitsPerPixel, kLargestPreview);
    // The preview counts angles the other way round from the style: 30 typed becomes -30 *
    // FontSpec::One here, but +30 * FontSpec::One in Apply.
    spec.angle = static_cast<int32_t>(TypedNumber(angle_->GetText()) * -FontSpec::One);
    spec.bold = style_.HasFlag(TextStyle::Bold);
    spec.italic = style_.HasFlag(TextStyle::Italic);
    spec.underline = style_.HasFlag(TextStyle::Underline);
    spec.cellHeight = style_.HasFlag(TextStyle::MusicFont);
    auto font = std::make_unique<GuiFont>(spec);
    preview_->SetFont(*font);
    // The old font is freed by this move, so the field must have been given the new one first.
    previewFont_ = std::move(font);
    switch (style_.GetAlignment()) {
    case TextStyle::Align::Right:
        preview_->AlignRight();
        break;
    case TextStyle::Align::Centre:
        preview_->AlignCentre();
        break;
    default:
        preview_->AlignLeft();
    }
    // Music fonts have figures and signs, and no words.
    preview_->SetText(style_.HasFlag(TextStyle::MusicFont)
                          ? String(u"12")
                          : ResId(Texts::TextStyleSample).GetString());
}

// Sizes are read first, then the angle if its text differs from the one shown, then the name. A
// style at 30.5 degrees shows 30 and keeps its 30.5 unless the field is edited.
bool GeneralTextStyleDialog::Apply() {
    for (const SizeBox& size : sizes_)
        ReadSize(size.box.get()); // Enter leaves no field
    // Only whole degrees are shown: an angle that nobody typed stays as exact as it is.
    if (angle_->GetText() != shownAngle_)
        style_.SetAngle(static_cast<int32_t>(TypedNumber(angle_->GetText()) * FontSpec::One));
    style_.SetName(GetControlText(kName));
    return true;
}
