#include "plugins/editor/plugin_trace_dialog.h"

#include "core/resources/resource_number.h"
#include "interpreter/sk_interpreter.h"
#include "platform/dialogs.h"
#include "platform/window.h"
#include "plugins/editor/code_field.h"

#include <utility>

namespace {

enum Control { kText = 100, kClear = 101, kTracing = 102, kClose = 103 };
constexpr int kShowWaiting = 104; // posted to the dialog itself

} // namespace

PluginTraceDialog::PluginTraceDialog(PluginTraceDialogCallback& owner, GuiWindow* parent)
    : ModelessDialog(ResId(1950_dialog), parent), owner_(owner) {}

PluginTraceDialog::~PluginTraceDialog() = default;

void PluginTraceDialog::BuildControls() {
    text_ = std::make_unique<CodeField>(this, kText);
    layout_.emplace(*this);
    layout_->Add(kText, DialogLayout::kGrowsRight | DialogLayout::kGrowsDown);
    for (const int control : {kClear, kTracing})
        layout_->Add(control, DialogLayout::kMovesDown);
    layout_->Add(kClose, DialogLayout::kMovesRight | DialogLayout::kMovesDown);
}

void PluginTraceDialog::OnSize(int, int) {
    if (layout_) layout_->Arrange();
}

// Showing each line by itself would hold up a plug-in that traces in a loop.
void PluginTraceDialog::Append(const String& text) {
    if (waiting_.IsEmpty()) PostMessage(GetHandle(), WM_COMMAND, kShowWaiting, 0);
    waiting_ += text;
}

void PluginTraceDialog::ShowWaiting() {
    const int end = text_->GetTextLength();
    text_->SetSelection(end, end);
    text_->ReplaceSelection(std::exchange(waiting_, String()));
}

bool PluginTraceDialog::OnCommand(int id, int, HWND) {
    switch (id) {
    case kShowWaiting:
        ShowWaiting();
        return true;
    case kClear:
        waiting_ = String();
        text_->SetText(String());
        return true;
    case kTracing:
        skInterpreter::GetCurrent()->SetAttribute(u"tracing", String(), IsButtonChecked(kTracing));
        return true;
    case kClose:
    case IDCANCEL:
        owner_.TraceDialogClosed();
        return true;
    }
    return false;
}
