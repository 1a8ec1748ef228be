#include "dialogs/signatures/rehearsal_mark_dialog.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"
#include "texts/score_commands.h"

namespace {

enum Control { kNext = 100, kStart = 101, kMark = 102 };
constexpr int kLetters = 26;
constexpr int kMostDigits = 6;

constexpr bool IsDigit(WChar c) {
    return c >= u'0' && c <= u'9';
}

// 0 to 25, in either case; -1 for other signs.
constexpr int LetterOf(WChar c) {
    if (c >= u'a' && c <= u'z') return c - u'a';
    return c >= u'A' && c <= u'Z' ? c - u'A' : -1;
}

} // namespace

RehearsalMarkDialog::RehearsalMarkDialog(GuiWindow* parent, const String& title)
    : GuiDialog(ResId(970_dialog), parent), title_(title) {}

void RehearsalMarkDialog::BuildControls() {
    SetText(title_);
    field_ = std::make_unique<EditControl>(this, this, kMark);
    Choose(kNext);
    CentreOnParent();
}

void RehearsalMarkDialog::Choose(int button) {
    CheckButton(kNext, button == kNext);
    CheckButton(kStart, button == kStart);
    EnableControl(kMark, button == kStart);
}

std::optional<int32_t> RehearsalMarkDialog::ReadMark(const String& text) {
    const int length = text.Length();
    if (length == 0) return std::nullopt;
    const int letter = LetterOf(text.At(0));
    const int firstDigit = letter < 0 ? 0 : 1;
    bool isNumber = length > firstDigit && length - firstDigit <= kMostDigits;
    bool isRepeated = letter >= 0;
    for (int i = firstDigit; i < length; ++i) {
        isNumber = isNumber && IsDigit(text.At(static_cast<unsigned>(i)));
        isRepeated = isRepeated && LetterOf(text.At(static_cast<unsigned>(i))) == letter;
    }
    if (isRepeated) return (length - 1) * kLetters + letter;
    if (!isNumber) return std::nullopt;
    const int number = text.Mid(static_cast<unsigned>(firstDigit)).ToInt();
    if (letter >= 0) return number * kLetters + letter;
    return number > 0 ? std::optional(number - 1) : std::nullopt;
}

void RehearsalMarkDialog::Accept() {
    const String text = field_->GetText().Trimmed();
    if (IsButtonChecked(kStart) && !text.IsEmpty()) {
        mark_ = ReadMark(text);
        if (!mark_) return ShowMessage(ResId(Texts::TypeRehearsalMark).GetString());
    }
    EndModal(true);
}

bool RehearsalMarkDialog::OnCommand(int id, int code, HWND control) {
    if (id == kNext) {
        field_->SetText(String());
        Choose(kNext);
    }
    if (id == kStart) {
        Choose(kStart);
        field_->SetFocus();
    }
    return GuiDialog::OnCommand(id, code, control);
}

void RehearsalMarkDialog::EditChanged(EditControl*) {
    if (!field_ || !IsVisible()) return;
    CheckButton(kStart, !field_->GetText().IsEmpty());
    CheckButton(kNext, field_->GetText().IsEmpty());
}
