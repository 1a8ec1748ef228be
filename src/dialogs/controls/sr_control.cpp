/*
 * An editable combo box whose length is written in music glyphs. The member text_ holds the text
 * that should be shown, while the combo box may put something else into its field. Typing and list
 * choices first change text_; a posted kRefresh then comes back through OnParentCommand and writes
 * it to the field. GetValue reads the field itself, and the form decides whether the text is one
 * value or a sum joined by plus signs.
 */
#include "dialogs/controls/sr_control.h"

#include "platform/controls.h"
#include "platform/window.h"

namespace {

constexpr int kFontSize = 16;
constexpr int kDot = 6; // in the list, after the notes

GuiFont MakeFont(const String& face) {
    FontSpec spec;
    spec.faceName = face;
    spec.size = kFontSize;
    return GuiFont(spec);
}

// Empty for anything but the digits 1 to 6.
String NoteOfDigit(WChar digit) {
    // The range check comes before the subtraction, so any other character, zero included, gives
    // an empty string and never an index.
    const bool isNote = digit >= u'1' && digit < u'1' + kRhythmGlyphs.Length();
    return isNote ? String(kRhythmGlyphs.At(static_cast<unsigned>(digit - u'1'))) : String();
}

} // namespace

SrControl::SrControl(EventWindow* dialog, ComboBoxCallback* callback, int id, int length,
                     const String& musicFont, RhythmTextForm form)
    : MaskedComboBox(dialog, callback, id,
                     EditMask(form == RhythmTextForm::NoteValue ? u"123456"_s : u"123456."_s)),
      font_(MakeFont(musicFont)), form_(form) {
    MaskedComboBox::SetFont(font_);
    Clear();
    for (const WChar note : kRhythmGlyphs)
        AddString(String(note) + u' ');
    // Added after the notes, so that its index is kDot. A plain note value has no such entry, and
    // its mask takes no dot either.
    if (form != RhythmTextForm::NoteValue) AddString(u"."_s);
    SetValue(length);
}

// The argument is ignored on purpose: in another font the glyphs would not show as notes.
void SrControl::SetFont(const GuiFont&) {
    MaskedComboBox::SetFont(font_);
}

void SrControl::SetValue(int length) {
    text_ = RhythmicLengthToText(length, form_);
    ShowText();
}

int SrControl::GetValue() const {
    return TextToRhythmicLength(GetFieldText());
}

void SrControl::ShowText() {
    SetText(text_);
    // An empty selection at the end puts the caret behind the text, where typing goes on.
    SetEditSelection(text_.Length(), text_.Length());
}

// Later, when the combo box has put its own text into the field.
void SrControl::PostRefresh() const {
    // Built like a notification of the combo box itself, so the dialog's usual path leads it back
    // to OnParentCommand. Posting lets the current message finish first.
    PostMessage(GetDialog()->GetHandle(), WM_COMMAND,
                MAKELONG(static_cast<WORD>(GetControlId()), kRefresh),
                reinterpret_cast<LPARAM>(GetHandle()));
}

bool SrControl::NormaliseSum() {
    const String before = text_;
    // Each digit brings its own plus sign, so digits typed in a row become terms: two digits give
    // "+a+b", and the lines below trim that to "a+b".
    for (WChar digit = u'1'; digit <= u'6'; ++digit)
        text_ = text_.Replace(String(digit), u'+' + NoteOfDigit(digit));
    text_ = text_.Replace(u"++", u"+").Replace(u"..", u".");
    if (text_.At(0) == u'+') text_ = text_.Mid(1);
    if (text_.Last() == u'+') text_ = text_.First(text_.Length() - 1);
    return !(text_ == before);
}

// Digits become notes. Answers whether that changed the text.
bool SrControl::NormaliseText() {
    if (form_ == RhythmTextForm::Sum) return NormaliseSum();
    const String before = text_;
    text_ = text_.Replace(u"..", u".");
    // One value has room for one note, so a digit at the end replaces the whole text, dots
    // included.
    if (const String note = NoteOfDigit(text_.Last()); note.IsNotEmpty()) text_ = note;
    return !(text_ == before);
}

void SrControl::InsertIntoSum(const String& note) {
    // Selected text is replaced. Plus signs go on both sides whatever the neighbours are; with
    // "a+b" and the caret after a, "a+n++b" results, which NormaliseSum reduces to "a+n+b".
    text_ = text_.First(insertStart_) + u'+' + note + u'+' +
            text_.Mid(static_cast<unsigned>(insertEnd_));
    NormaliseText();
}

void SrControl::ApplyListChoice(int index) {
    if (index < 0) return;
    if (index == kDot) {
        const WChar last = text_.Last();
        // A dot needs a note or another term before it, so it is refused in an empty text, after a
        // dot and after a plus sign. It goes to the end, not to the remembered selection.
        if (last && last != u'.' && last != u'+') text_ += u'.';
        return;
    }
    const String note(kRhythmGlyphs.At(static_cast<unsigned>(index)));
    if (form_ == RhythmTextForm::Sum && text_.IsNotEmpty())
        InsertIntoSum(note);
    else
        text_ = note;
}

bool SrControl::OnParentCommand(int code) {
    switch (code) {
    case CBN_DROPDOWN:
        // Kept for InsertIntoSum, which needs it when the list closes.
        GetEditSelection(insertStart_, insertEnd_);
        break;
    case CBN_SELCHANGE: // the field keeps its text until the list closes
        PostRefresh();
        break;
    case CBN_EDITCHANGE:
        text_ = GetFieldText();
        // Refreshing moves the caret to the end, so it is done only when the text had to be
        // altered.
        if (NormaliseText()) PostRefresh();
        break;
    case CBN_CLOSEUP:
        ApplyListChoice(GetSelection());
        PostRefresh();
        break;
    case kRefresh:
        ShowText();
        return false;
    }
    return MaskedComboBox::OnParentCommand(code);
}
