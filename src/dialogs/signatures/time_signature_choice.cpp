/*
 * Offers a fixed set of time signatures with pictures, and another one whose numerator may be a
 * sum. Both ways end in the same fields: numerator, denominator, symbol, written text and beam
 * groups. A dialog calls MakeTimeControls first, passes its commands to HandleTimeCommand, and
 * calls AcceptTime before it closes. The boxes for the other time signature count only while it is
 * chosen, and are read again whenever they change or lose the focus. What was chosen or typed is
 * kept for the next dialog.
 */
#include "dialogs/signatures/time_signature_choice.h"

#include "core/resources/res_id.h"
#include "core/text/text_functions.h"
#include "dialogs/controls/sr_control.h"
#include "graphics/font_lookup.h"
#include "gui/screen.h"
#include "gui/surfaces/window_paint_surface.h"
#include "platform/window.h"
#include "score/bars/bar_position.h"
#include "score/bars/longest_bar.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/signatures/time_signature.h"
#include "score/text/score_text_source.h"
#include "score/text/styled_string.h"
#include "texts/dialogs.h"

#include <algorithm>

namespace {

struct Rule {
    int numerator;
    int denominator;
    TimeSignature::Symbol symbol;
};
// The position of a rule is also the offset of its button and its picture from the first control
// id. A new rule therefore needs controls with matching ids.
constexpr Rule kRules[] = {
    {2, 2, TimeSignature::Numbers}, {2, 4, TimeSignature::Numbers},
    {3, 4, TimeSignature::Numbers}, {4, 4, TimeSignature::Numbers},
    {6, 8, TimeSignature::Numbers}, {4, 4, TimeSignature::CommonTime},
    {2, 2, TimeSignature::CutTime},
};
// As a rule number, this one past the last stands for the other time signature.
constexpr int kRuleCount = std::size(kRules);

constexpr int kDenominators[] = {1, 2, 4, 8, 16, 32, 64};
constexpr int kHighestNumerator = 126;
constexpr int kScale = 4; // 1/32 spaces to a pixel

// For the next time.
struct Remembered {
    // Counted from 0, so this is 4/4 written with numbers.
    int rule = 3;
    // What was typed for another one; empty and 0: nothing yet.
    String numerator;
    int denominator = 0;
};
Remembered& Last() {
    static auto* const last = new Remembered;
    return *last;
}

// The font that the piece names comes first, else the first one installed. The result is empty
// when there is neither.
String MusicFontOf(const Music& music) {
    const String name = music.GetTextSource().GetMusicTextFont().GetName();
    if (name.IsNotEmpty()) return name;
    const StringList installed = GetInstalledMusicTextFonts();
    return installed.Count() > 0 ? installed[0] : name;
}

String TextOf(const Music& music, const String& numerator, int denominator, int symbol) {
    // Numbers are stacked as text; any other symbol is an index into the house style's symbols,
    // whose character is used.
    if (!symbol) return TimeSignature::MakeStackedText(numerator, String(denominator));
    return String(music.GetHouseStyle().Symbols().At(symbol).GetUnicodeCharacter());
}

// Without the ends of sums that were left open, as in "3+".
String WrittenNumerator(const String& typed, int numerator) {
    // Parts that are not above 0 are dropped, so "3+" becomes "3" and "3+0+2" becomes "3+2". If
    // nothing is left, the number that was worked out is written instead.
    String written;
    StringList parts;
    SplitText(typed, u"+", parts, true);
    for (const String& part : parts)
        if (part.ToInt() > 0) written += (written.IsEmpty() ? u"" : u"+") + part;
    return written.IsEmpty() ? String(numerator) : written;
}

} // namespace

TimeSignatureControl::TimeSignatureControl(EventWindow* dialog, int id, Music& music,
                                           const String& text, bool isSymbol)
    : OwnerDrawControl(dialog, id), music_(music), text_(text), isSymbol_(isSymbol),
      painter_(std::make_unique<MusicPainter>(PartSelection(), PaintsThinLinesGrey)) {
    painter_->AttachMusic(&music);
    SetDrawingEnabled(true);
}

TimeSignatureControl::~TimeSignatureControl() {
    // Undoes the attachment made in the constructor while both the painter and the music still
    // exist.
    painter_->AttachMusic(nullptr);
}

// The upper number stands on the middle line, and a single sign around it.
void TimeSignatureControl::OnPaint(WindowPaintSurface& surface) {
    const RECT client = GetClientRectangle();
    const PartSelection& part = painter_->GetPart();
    const StyleTable<TextStyle>& styles = music_.GetHouseStyle().TextStyles();
    TextStyle* const style =
        styles.Find(music_.GetEngravingRules().GetTimeSignatureTextStyle(part));
    // The background is filled before the style is looked up, so that a missing style leaves a
    // plain area and not old pixels.
    surface.FillRect(client, GetSystemColour(COLOR_BTNFACE));
    if (!style) return;
    painter_->SetSurface(&surface);
    // Four units go to a pixel: a control 50 pixels wide is 200 units wide, and its text is
    // centred at 100.
    painter_->SetViewport(client.right, client.bottom, client.right * kScale,
                          client.bottom * kScale);
    painter_->SetOrigin(0, client.bottom * kScale / 2);
    const int y = isSymbol_ ? -style->GetScaledSize(part) / 4 : 0;
    StyledString(text_, style)
        .Draw({}, *painter_, {client.right * kScale / 2, y},
              {.alignment = TextStyle::Align::Centre});
    // The surface belongs to this one paint call, but the painter lives as long as the control and
    // must not keep it.
    painter_->SetSurface(nullptr);
}

TimeSignatureDialogsBase::TimeSignatureDialogsBase(EventWindow& dialog, Music& music,
                                                   const Controls& controls)
    : dialog_(dialog), music_(music), controls_(controls) {}

TimeSignatureDialogsBase::~TimeSignatureDialogsBase() = default;

void TimeSignatureDialogsBase::MakeTimeControls() {
    for (int i = 0; i < kRuleCount; ++i) {
        const Rule& rule = kRules[i];
        // The pictures show the rules, not the current choice, so they are never updated.
        pictures_.push_back(std::make_unique<TimeSignatureControl>(
            &dialog_, controls_.firstPicture + i, music_,
            TextOf(music_, String(rule.numerator), rule.denominator, rule.symbol),
            rule.symbol != TimeSignature::Numbers));
    }
    numeratorBox_ = std::make_unique<NumericComboBox>(
        &dialog_, this, controls_.numerator, 1, kHighestNumerator,
        EditMask(ResId(Texts::TimeSignatureCharacters).GetString()));
    denominatorBox_ = std::make_unique<GuiComboBox>(&dialog_, this, controls_.denominator);
    // The item data holds the denominator itself, so it can be read back without parsing text.
    for (const int denominator : kDenominators)
        denominatorBox_->SetItemData(denominatorBox_->AddString(String(denominator)), denominator);
    pickUpBox_ =
        std::make_unique<SrControl>(&dialog_, nullptr, controls_.pickUpLength, kQuarterNote,
                                    MusicFontOf(music_), RhythmTextForm::Sum);
    // Matches a pick-up button that is not ticked; HandleTimeCommand enables the box later.
    pickUpBox_->Enable(false);

    const int rule = Last().rule;
    const bool isOther = rule == kRuleCount;
    // The button is ticked directly, so the fields still have to be set below, either by SetOther
    // or by ChooseRule.
    const int checked = isOther ? controls_.other : controls_.firstRule + rule;
    dialog_.CheckButton(checked, true);
    GuiWindow(dialog_, checked).SetFocus();
    if (isOther) return SetOther(true);
    ChooseRule(rule);
    // Comes after ChooseRule, since with nothing remembered the boxes show the rule's own numbers.
    // They are filled even though they are disabled.
    ShowOther();
}

// What was typed the last time, else what is chosen now.
void TimeSignatureDialogsBase::ShowOther() {
    const Remembered& last = Last();
    numeratorBox_->SelectString(last.numerator.IsEmpty() ? String(numerator_) : last.numerator);
    denominatorBox_->SelectItemData(last.denominator ? last.denominator : denominator_);
}

void TimeSignatureDialogsBase::ChooseRule(int rule) {
    // Must come first: while isOther_ is off, changes in the boxes cannot overwrite what is set
    // below.
    SetOther(false);
    numerator_ = kRules[rule].numerator;
    denominator_ = kRules[rule].denominator;
    symbol_ = kRules[rule].symbol;
    numeratorText_ = String(numerator_);
    // Groups chosen for an earlier time signature are dropped, even if the same rule is chosen
    // again.
    groups_ = BeamGroups(numerator_, denominator_);
}

void TimeSignatureDialogsBase::SetOther(bool isOn) {
    // Only when it was off before, so that a second click on the button does not replace what is
    // being typed. It also runs before isOther_ is set, so ReadOther ignores changes reported
    // while the boxes are only half filled.
    if (isOn && !isOther_) ShowOther();
    isOther_ = isOn;
    numeratorBox_->Enable(isOn);
    denominatorBox_->Enable(isOn);
    if (isOn) ReadOther();
}

// As many as the unit allows.
void TimeSignatureDialogsBase::ListNumerators(int denominator) {
    const int highest = TimeSignature::MaxNumerator(denominator);
    // The count tells whether the list already suits this denominator. Leaving early spares the
    // user's text from being cleared and set again at each reading.
    if (numeratorBox_->GetCount() == highest) return;
    const String typed = numeratorBox_->GetText();
    numeratorBox_->Clear();
    for (int beats = 1; beats <= highest; ++beats)
        numeratorBox_->AddString(String(beats));
    // Sums are compared by their total, so "3+4" counts as 7. A numerator that is too high for the
    // new denominator becomes the highest one allowed.
    const bool fits = BeamGroups::OfNumerator(typed, denominator).Top() <= highest;
    numeratorBox_->SelectString(fits ? typed : String(highest));
}

void TimeSignatureDialogsBase::ReadOther() {
    if (!isOther_) return;
    const auto denominator =
        static_cast<int>(denominatorBox_->GetItemData(denominatorBox_->GetSelection()));
    // Before the text is read, because it may replace the numerator.
    ListNumerators(denominator);
    const String numerator = numeratorBox_->GetText();
    // Set before the early return: after common time the boxes may hold 4 and 4, the same numbers
    // as before, and yet the signature must now be written with digits.
    symbol_ = TimeSignature::Numbers;
    // Reading the same time signature again must not put the usual groups in place of those in
    // groups_.
    if (numerator == numeratorText_ && denominator == denominator_) return;
    denominator_ = denominator;
    groups_ = BeamGroups::OfNumerator(numerator, denominator);
    // The total of a sum: "3+2" over 8 gives 5 here, while the written text keeps both parts.
    numerator_ = groups_.Top();
    numeratorText_ = WrittenNumerator(numerator, numerator_);
    RememberOther();
}

void TimeSignatureDialogsBase::OnComboSelectionChanged(GuiComboBox*) {
    ReadOther();
}

void TimeSignatureDialogsBase::OnComboLostFocus(GuiComboBox*) {
    ReadOther();
}

bool TimeSignatureDialogsBase::ValidateNumericText(GuiComboBox*, const String& text, int& value) {
    // Judged by the denominator that was read last. The value handed back is the total, so sums
    // pass as numbers.
    value = BeamGroups::OfNumerator(text, denominator_).Top();
    return value <= TimeSignature::MaxNumerator(denominator_);
}

// Gives kRuleCount when no rule is ticked, the same number by which MakeTimeControls knows the
// other time signature.
int TimeSignatureDialogsBase::FindCheckedRule() const {
    int rule = 0;
    while (rule < kRuleCount && !dialog_.IsButtonChecked(controls_.firstRule + rule))
        ++rule;
    return rule;
}

// False means that the id is none of these controls, so the caller can handle it.
bool TimeSignatureDialogsBase::HandleTimeCommand(int id) {
    if (id >= controls_.firstRule && id < controls_.firstRule + kRuleCount) {
        ChooseRule(id - controls_.firstRule);
    } else if (id == controls_.other) {
        SetOther(true);
    } else if (id == controls_.hasPickUp) {
        const bool isOn = dialog_.IsButtonChecked(id);
        pickUpBox_->Enable(isOn);
        if (isOn) pickUpBox_->SetFocus();
    } else {
        return false;
    }
    return true;
}

bool TimeSignatureDialogsBase::ReadTime() {
    // The dialog may be closed while the focus is still in a box, so the last typing may not have
    // been read yet.
    ReadOther();
    // Without the tick the length is 0, whatever the disabled box still shows.
    pickUpLength_ = dialog_.IsButtonChecked(controls_.hasPickUp) ? pickUpBox_->GetValue() : 0;
    return numerator_ <= TimeSignature::MaxNumerator(denominator_) && pickUpLength_ <= kLongestBar;
}

bool TimeSignatureDialogsBase::AcceptTime() {
    if (!ReadTime()) return false;
    // Only a time that passed the check changes which button the next dialog starts with.
    Last().rule = FindCheckedRule();
    // ReadOther remembers nothing when the boxes match the rule chosen before, so it is done here
    // for that case.
    if (isOther_) RememberOther();
    return true;
}

// As soon as it is typed, whatever comes of the dialog.
void TimeSignatureDialogsBase::RememberOther() const {
    Last().numerator = numeratorText_;
    Last().denominator = denominator_;
}

String TimeSignatureDialogsBase::GetTimeSignatureText() const {
    // The text as written, so a sum is shown with its parts and not as a total.
    return TextOf(music_, numeratorText_, denominator_, symbol_);
}
