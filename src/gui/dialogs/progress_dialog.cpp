#include "gui/dialogs/progress_dialog.h"

#include "core/resources/resource_number.h"
#include "gui/application/gui_application.h"
#include "gui/controls/progress_bar_control.h"
#include "platform/dialogs.h"
#include "texts/gui.h"

#include <utility>

namespace {

constexpr int kBar = 100;
constexpr int kMessageLine = 101;
constexpr std::chrono::milliseconds kBetweenPauses(50);

} // namespace

ProgressDialog::ProgressDialog(GuiWindow* parent, const String& title, Cancelling cancelling)
    : GuiDialog(ResId(920_dialog), parent), cancelling_(cancelling) {
    ProgressDialog::Create();
    SetText(title);
}

ProgressDialog::~ProgressDialog() = default;

void ProgressDialog::BuildControls() {
    bar_ = std::make_unique<ProgressBarControl>(this, kBar);
    if (const GuiWindow* const parent = GetParentWindow(); parent && parent->GetHandle()) {
        const RECT around = parent->GetScreenRectangle();
        const RECT client = GetClientRectangle();
        SetPosition((around.left + around.right - client.right) / 2,
                    (around.top + around.bottom - client.bottom) / 2);
    }
    ShowControl(IDCANCEL, cancelling_ != Cancelling::No);
    Show();
}

bool ProgressDialog::OnCommand(int id, int, HWND) {
    if (id != IDCANCEL || cancelling_ == Cancelling::No) return false;
    isCancelled_ =
        cancelling_ == Cancelling::AtOnce || AskYesNo(ResId(Texts::ReallyCancel).GetString());
    return false;
}

bool ProgressDialog::GoOn() {
    const auto now = std::chrono::steady_clock::now();
    if (now - lastPause_ < kBetweenPauses) return true;
    lastPause_ = now;
    GuiApplication::PumpDialogMessages(GetHandle());
    return !std::exchange(isCancelled_, false);
}

void ProgressDialog::ShowMessageLine(const String& message) {
    message_ = message;
    SetControlText(kMessageLine, message);
}

void ProgressDialog::SetRange(int low, int high) {
    bar_->SetRange(low, high);
}

bool ProgressDialog::SetPositionAndMessage(int position, const String& message) {
    if (!(message == message_)) ShowMessageLine(message);
    return SetPosition(position);
}

bool ProgressDialog::SetPosition(int position) {
    bar_->SetPosition(position);
    return GoOn();
}

void ProgressDialog::SetStages(const std::vector<int>& ends) {
    bar_->SetStages(ends);
}

bool ProgressDialog::Advance(int delta) {
    bar_->Advance(delta);
    return GoOn();
}

void ProgressDialog::SetMessage(const String& message) {
    ShowMessageLine(message);
    GuiApplication::PumpDialogMessages(GetHandle());
}
