/*
 * Asks whether a rehearsal mark continues the sequence or starts a new one with a typed mark. The
 * two buttons and the field follow each other: text in the field selects the start button, and an
 * empty field the next one.
 */
#include "dialogs/signatures/rehearsal_mark_dialog.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"
#include "score/symbols/rehearsal_mark.h"
#include "texts/score_commands.h"

namespace {

enum Control { kNext = 100, kStart = 101, kMark = 102 };

} // namespace

RehearsalMarkDialog::RehearsalMarkDialog(GuiWindow* parent, const String& title)
    : GuiDialog(ResId(970_dialog), parent), title_(title) {}

void RehearsalMarkDialog::BuildControls() {
    SetText(title_);
    field_ = std::make_unique<EditControl>(this, this, kMark);
    Choose(kNext);
    CentreOnParent();
}

// The field can be typed in only while a start is chosen.
void RehearsalMarkDialog::Choose(int button) {
    CheckButton(kNext, button == kNext);
    CheckButton(kStart, button == kStart);
    EnableControl(kMark, button == kStart);
}

void RehearsalMarkDialog::Accept() {
    const String text = field_->GetText().Trimmed();
    // A start with nothing typed is accepted too and leaves mark_ unset, which means the next
    // mark.
    if (IsButtonChecked(kStart) && !text.IsEmpty()) {
        mark_ = ReadMark(text);
        // Text that is no mark keeps the dialog open.
        if (!mark_) return ShowMessage(ResId(Texts::TypeRehearsalMark).GetString());
    }
    EndModal(true);
}

bool RehearsalMarkDialog::OnCommand(int id, int code, HWND control) {
    if (id == kNext) {
        field_->SetText(String());
        // Comes after the clearing, so that the buttons end up right whatever EditChanged did.
        Choose(kNext);
    }
    if (id == kStart) {
        Choose(kStart);
        field_->SetFocus();
    }
    return GuiDialog::OnCommand(id, code, control);
}

void RehearsalMarkDialog::EditChanged(EditControl*) {
    // The field may report changes while it is being made, before field_ is set.
    if (!field_ || !IsVisible()) return;
    CheckButton(kStart, !field_->GetText().IsEmpty());
    CheckButton(kNext, field_->GetText().IsEmpty());
}
