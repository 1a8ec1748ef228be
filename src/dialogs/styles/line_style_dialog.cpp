/*
 * Shows the properties of one line style in controls and writes each change straight into that
 * style, so the caller passes a copy and drops it when the dialog is cancelled. Tables tie control
 * numbers to members of the style: kDistances for lengths and offsets, kSigns for symbols, kCaps
 * for the ends. BuildControls fills everything from the style; after that, edits, list choices and
 * buttons come in through EditChanged, OnComboSelectionChanged and OnCommand, which change the
 * style and repaint the preview. While isShowing_ is set, these handlers ignore changes that the
 * dialog itself makes.
 */
#include "dialogs/styles/line_style_dialog.h"

#include "core/resources/resource_number.h"
#include "dialogs/controls/space_edit.h"
#include "dialogs/styles/arrow_type_combo_box.h"
#include "dialogs/styles/line_style_caption_dialog.h"
#include "dialogs/styles/line_style_control.h"
#include "dialogs/styles/line_type_combo_box.h"
#include "dialogs/styles/symbols_dialog.h"
#include "platform/dialogs.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/music.h"
#include "texts/signs.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace {

enum Control {
    kDash = 101,
    kGap = 102,
    kType = 103,
    kWidth = 104,
    kStartSign = 106,
    kBehindSign = 112,
    kLaterSign = 114,
    kEndSign = 121,
    kStartArrow = 131,
    kEndArrow = 137,
    kPreview = 139,
    kDashLabel = 142,
    kGapLabel = 143,
    kHorizontal = 144,
    kName = 145,
    kThinGrey = 146,
    kCaption = 147,
    kStartCaption = 148,
    kNothingAtStart = 149,
};

constexpr int kTypeHeight = 14; // pixels
constexpr int kArrowHeight = 18;

// Ties a number field to its value. A function is used since a plain member pointer cannot reach
// into a nested member such as Pen.Width.
struct Distance {
    int field;
    int16_t& (*value)(LineStyle& style);
};
constexpr Distance kDistances[] = {
    {kDash, [](LineStyle& s) -> int16_t& { return s.DashLength; }},
    {kGap, [](LineStyle& s) -> int16_t& { return s.GapLength; }},
    {kWidth, [](LineStyle& s) -> int16_t& { return s.Pen.Width; }},
    {110, [](LineStyle& s) -> int16_t& { return s.StartSymbol.Dx; }},
    {111, [](LineStyle& s) -> int16_t& { return s.StartSymbol.Dy; }},
    {118, [](LineStyle& s) -> int16_t& { return s.MidSymbol.Dx; }},
    {119, [](LineStyle& s) -> int16_t& { return s.MidSymbol.Dy; }},
    {125, [](LineStyle& s) -> int16_t& { return s.EndSymbol.Dx; }},
    {126, [](LineStyle& s) -> int16_t& { return s.EndSymbol.Dy; }},
    {132, [](LineStyle& s) -> int16_t& { return s.StartCapNotchDy; }},
    {138, [](LineStyle& s) -> int16_t& { return s.EndCapNotchDy; }},
};

// The result refers into the style, so it serves for reading and for assigning. The field must be
// in kDistances: the search result is used without a check for the end.
int16_t& DistanceOf(int field, LineStyle& style) {
    return std::ranges::find(kDistances, field, &Distance::field)->value(style);
}

} // namespace

// Where a symbol of the line can stand: what says that there is one, and its controls.
struct LineStyleDialog::Sign {
    int button;
    int choose;
    int x;
    int y;
    SymbolDef LineStyle::*symbol;
};
// The order counts: EditCaption and OnCommand take the start as 0, and EditCaption takes the later
// systems as 1.
const LineStyleDialog::Sign LineStyleDialog::kSigns[] = {
    {kStartSign, 107, 110, 111, &LineStyle::StartSymbol},
    {kLaterSign, 115, 118, 119, &LineStyle::MidSymbol},
    {kEndSign, 122, 125, 126, &LineStyle::EndSymbol},
};

// How an end of the stroke looks.
struct LineStyleDialog::Cap {
    int none;
    int notch;
    int arrow;
    int length; // of the notch
    uint8_t LineStyle::*arrowType;
    int16_t LineStyle::*notchLength;
};
// The same order as arrows_: the start is 0, the end is 1. ShowCap finds the list of a cap by its
// place here.
const LineStyleDialog::Cap LineStyleDialog::kCaps[] = {
    {128, 129, 130, 132, &LineStyle::ArrowType, &LineStyle::StartCapNotchDy},
    {134, 135, 136, 138, &LineStyle::EndCapArrowType, &LineStyle::EndCapNotchDy},
};

LineStyleDialog::LineStyleDialog(GuiWindow* parent, Music& music, LineStyle& style,
                                 const VellomarCommandSet* commands)
    : GuiDialog(ResId(710_dialog), parent), music_(music), style_(style), commands_(commands) {}

LineStyleDialog::~LineStyleDialog() = default;

// Windows can ask for row heights before BuildControls has run, so the answer goes by the number
// alone and touches no control object.
void LineStyleDialog::OnMeasureItem(int controlId, int&, int& height) {
    height = controlId == kType ? kTypeHeight : kArrowHeight;
}

void LineStyleDialog::BuildControls() {
    name_ = std::make_unique<EditControl>(this, this, kName, EditControl::TextInput::Yes);
    name_->SetText(style_.GetName());
    for (const Distance& distance : kDistances)
        fields_.push_back(
            std::make_unique<SpaceEdit>(this, this, distance.field, distance.value(style_)));
    types_ = std::make_unique<LineTypeComboBox>(this, this, kType, music_,
                                                style_.Category == LineCategory::Slur);
    arrows_ = {std::make_unique<ArrowTypeComboBox>(this, this, kStartArrow, music_,
                                                   ArrowTypeComboBox::End::Start),
               std::make_unique<ArrowTypeComboBox>(this, this, kEndArrow, music_,
                                                   ArrowTypeComboBox::End::End)};
    types_->SetSelection(static_cast<int>(style_.Type) - 1);
    ShowStroke();
    ShowSigns();
    for (const Cap& cap : kCaps) {
        // A notch goes before an arrow if the style has both. The button must be checked before
        // ShowCap, which reads the buttons to see which look is chosen.
        const bool hasNotch = style_.*cap.notchLength != 0;
        const bool hasArrow = !hasNotch && style_.*cap.arrowType != 0;
        CheckButton(hasNotch ? cap.notch : hasArrow ? cap.arrow : cap.none, true);
        ShowCap(cap);
    }
    CheckButton(kHorizontal, style_.Horizontal && !style_.Vertical);
    CheckButton(kThinGrey, style_.Pen.Alias);
    EnableControl(kHorizontal, !style_.Vertical);
    // Made last: the handlers use preview_ without a check, which holds because isShowing_ turns
    // them away until the next line.
    preview_ = std::make_unique<LineStyleControl>(this, kPreview, music_, style_);
    isShowing_ = false;
}

// --- Names and distances ---

SpaceEdit& LineStyleDialog::GetField(int id) const {
    return **std::ranges::find_if(fields_,
                                  [&](const auto& field) { return field->GetControlId() == id; });
}

// Puts the value of the style into its field. The former state of isShowing_ comes back
// afterwards, not simply false, so that calls from BuildControls leave the handlers off until the
// end.
void LineStyleDialog::ShowDistance(int id) {
    const bool wasShowing = std::exchange(isShowing_, true);
    GetField(id).SetValue(DistanceOf(id, style_));
    isShowing_ = wasShowing;
}

// Switching off empties the field only; the number in the style stays and is seen again when the
// field is switched on.
void LineStyleDialog::EnableDistance(int id, bool isEnabled) {
    EnableControl(id, isEnabled);
    if (isEnabled) return ShowDistance(id);
    const bool wasShowing = std::exchange(isShowing_, true);
    GetField(id).SetText(String());
    isShowing_ = wasShowing;
}

void LineStyleDialog::EditChanged(EditControl* edit) {
    if (isShowing_) return;
    if (edit == name_.get())
        style_.SetName(name_->GetText());
    else
        DistanceOf(edit->GetControlId(), style_) = GetField(edit->GetControlId()).GetValue();
    preview_->Invalidate();
}

// --- The stroke ---

void LineStyleDialog::ShowStroke() {
    const bool hasGaps = style_.Type == LineType::Dotted || style_.Type == LineType::Dashed;
    const bool hasDashes = style_.Type == LineType::Dashed;
    EnableDistance(kDash, hasDashes);
    EnableControl(kDashLabel, hasDashes);
    EnableDistance(kGap, hasGaps);
    EnableControl(kGapLabel, hasGaps);
}

// Without lengths it would still look plain: it takes those that such lines have.
void LineStyleDialog::ChooseStroke(LineType type) {
    style_.Type = type;
    const bool isDashed = type == LineType::Dashed;
    const bool isDotted = type == LineType::Dotted;
    if ((isDashed && style_.DashLength == 0) || (isDotted && style_.GapLength == 0)) {
        const StyleId& id = isDashed ? StyleIds::LineStaffDashed : StyleIds::LineStaffDotted;
        // Both lengths are copied, even if only one was 0: a dashed line with dash 0 and gap 20
        // loses its 20 as well. Without the usual style the lengths stay as they are.
        if (const LineStyle* const usual = music_.GetHouseStyle().LineStyles().Find(id)) {
            style_.DashLength = usual->DashLength;
            style_.GapLength = usual->GapLength;
        }
    }
    ShowStroke();
}

void LineStyleDialog::OnComboSelectionChanged(GuiComboBox* combo) {
    if (isShowing_ || combo->GetSelection() < 0) return;
    const int chosen = combo->GetSelection() + 1;
    if (combo == types_.get()) {
        ChooseStroke(static_cast<LineType>(chosen));
    } else {
        const Cap& cap = kCaps[combo == arrows_[0].get() ? 0 : 1];
        style_.*cap.arrowType = static_cast<uint8_t>(chosen);
    }
    preview_->Invalidate();
}

// --- Symbols. The first of the list stands for none. ---

bool LineStyleDialog::HasSign(const SymbolDef& sign) const {
    // A missing pointer and the first symbol of the list count alike as none; ClearSign writes the
    // second form, with both offsets 0.
    return sign.symbol && sign.symbol != &music_.GetHouseStyle().Symbols().At(0);
}

void LineStyleDialog::ShowSign(const Sign& sign) {
    const bool isThere = HasSign(style_.*sign.symbol);
    EnableControl(sign.choose, isThere);
    EnableDistance(sign.x, isThere);
    EnableDistance(sign.y, isThere);
    if (sign.button != kStartSign) CheckButton(sign.button, isThere);
}

// A caption at the start takes the place of the symbols there and on later systems, and upright
// lines have neither it nor a later system.
void LineStyleDialog::ShowSigns() {
    for (const Sign& sign : kSigns)
        ShowSign(sign);
    const bool hasSign = HasSign(style_.StartSymbol);
    // A symbol goes before a caption, so exactly one of the three buttons below is checked.
    const bool hasCaption = !hasSign && style_.CaptionEnabled && style_.CaptionAlignment;
    CheckButton(kStartSign, hasSign);
    CheckButton(kStartCaption, hasCaption);
    CheckButton(kNothingAtStart, !hasSign && !hasCaption);
    CheckButton(kBehindSign, style_.LineXAfterSymbol && !style_.Vertical);
    EnableControl(kBehindSign, !style_.Vertical);
    EnableControl(kStartCaption, !style_.Vertical);
    EnableControl(kLaterSign, !style_.Vertical && !hasCaption);
}

void LineStyleDialog::ClearSign(const Sign& sign) {
    style_.*sign.symbol = SymbolDef(&music_.GetHouseStyle().Symbols().At(0), 0, 0);
}

// Choosing another symbol replaces only the symbol, so the offsets from before stay. Cancelling
// changes nothing, and OnCommand then calls ShowSigns, which puts the buttons back to what the
// style says.
void LineStyleDialog::ChooseSign(const Sign& sign) {
    const SymbolList& symbols = music_.GetHouseStyle().Symbols();
    SymbolDef& def = style_.*sign.symbol;
    SymbolsDialog dialog(this, music_, ResId(Texts::ChooseSymbol).GetString(),
                         SymbolsDialog::Form::Choose, commands_,
                         HasSign(def) ? symbols.PositionOf(*def.symbol) : -1);
    if (!dialog.DoModal()) return;
    if (dialog.GetChosenIndex() < 1) return ClearSign(sign);
    def.symbol = &symbols.At(dialog.GetChosenIndex());
    // They would not be seen beside a text.
    if (sign.button != kEndSign) style_.SetCaption(StyledString());
}

bool LineStyleDialog::DoSignCommand(int id) {
    const auto* const sign = std::ranges::find_if(
        kSigns, [&](const Sign& each) { return each.button == id || each.choose == id; });
    if (sign == std::end(kSigns)) return false;
    // Unchecking the button for later systems or for the end removes the symbol. Checking it,
    // pressing the button that chooses, or clicking the start button opens the list; at the start,
    // kNothingAtStart does the removing.
    if (id != sign->choose && id != kStartSign && !IsButtonChecked(id))
        ClearSign(*sign);
    else
        ChooseSign(*sign);
    return true;
}

// The button pressed decides CaptionAlignment, whatever it was before. An enabled caption at the
// start takes away the first two symbols; the one at the end stays.
void LineStyleDialog::EditCaption(bool isAtStart) {
    LineStyleCaptionDialog dialog(this, music_, style_);
    if (!dialog.DoModal()) return;
    dialog.ApplyTo(style_);
    style_.CaptionAlignment = isAtStart;
    if (!isAtStart || !style_.CaptionEnabled) return;
    ClearSign(kSigns[0]);
    ClearSign(kSigns[1]);
}

// --- Ends of the stroke ---

void LineStyleDialog::ShowCap(const Cap& cap) {
    ArrowTypeComboBox& arrows = *arrows_[static_cast<size_t>(&cap - kCaps)];
    const bool hasArrow = IsButtonChecked(cap.arrow);
    arrows.Enable(hasArrow);
    // Types count from 1 and rows from 0: type 3 selects row 2, and -1 selects nothing.
    arrows.SetSelection(hasArrow ? style_.*cap.arrowType - 1 : -1);
    EnableDistance(cap.length, IsButtonChecked(cap.notch));
}

// Clears the values of the looks not chosen, so a notch length and an arrow are not kept together.
// An arrow chosen without a type yet takes type 1, the first row of the list.
void LineStyleDialog::ChangeCap(const Cap& cap, int button) {
    if (button != cap.notch) style_.*cap.notchLength = 0;
    if (button != cap.arrow)
        style_.*cap.arrowType = 0;
    else if (style_.*cap.arrowType == 0)
        style_.*cap.arrowType = 1;
    ShowCap(cap);
}

bool LineStyleDialog::DoCapCommand(int id) {
    for (const Cap& cap : kCaps) {
        if (id != cap.none && id != cap.notch && id != cap.arrow) continue;
        ChangeCap(cap, id);
        return true;
    }
    return false;
}

// --- Commands ---

bool LineStyleDialog::DoSwitch(int id) {
    switch (id) {
    case kBehindSign:
        style_.LineXAfterSymbol = IsButtonChecked(id);
        return true;
    case kHorizontal:
        style_.Horizontal = IsButtonChecked(id);
        return true;
    case kThinGrey:
        style_.Pen.Alias = IsButtonChecked(id);
        return true;
    default:
        return false;
    }
}

bool LineStyleDialog::OnCommand(int id, int, HWND) {
    // Closing comes before the isShowing_ test. The result tells the caller whether to keep its
    // copy; nothing is undone here.
    if (id == IDOK || id == IDCANCEL) {
        EndModal(id == IDOK);
        return false;
    }
    if (isShowing_) return false;
    if (id == kNothingAtStart) {
        ClearSign(kSigns[0]);
        // A caption that does not stand at the start is kept.
        if (style_.CaptionAlignment) style_.SetCaption(StyledString());
    } else if (id == kCaption || id == kStartCaption) {
        EditCaption(id == kStartCaption);
    } else if (!DoSignCommand(id) && !DoCapCommand(id) && !DoSwitch(id)) {
        return false;
    }
    ShowSigns();
    preview_->Invalidate();
    return false;
}
