/*
 * Makes the trace, results and script windows on first use; closing the trace or results window
 * merely hides it. Text from the interpreter arrives in Trace, which brings the window up before
 * it appends.
 */
#include "app/plugins/plugin_windows.h"

#include "platform/window.h"

#include <utility>

PluginWindows::PluginWindows(GuiWindow& parent, PluginListOwner& plugins)
    : parent_(parent), plugins_(plugins) {}

PluginWindows::~PluginWindows() = default;

void PluginWindows::ShowTrace() {
    if (!trace_) trace_ = std::make_unique<PluginTraceDialog>(*this, &parent_);
    trace_->ShowInFront();
}

// Above the dialogs that the plug-in is run from, which block it. The keys stay where they are.
void PluginWindows::RaiseTrace() {
    trace_->Enable(true);
    SetWindowPos(trace_->GetHandle(), HWND_TOP, 0, 0, 0, 0,
                 SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
}

void PluginWindows::ShowScriptLine() {
    if (!scriptLine_) scriptLine_ = std::make_unique<ScriptDialog>(plugins_, &parent_);
    scriptLine_->ShowInFront();
}

void PluginWindows::AddResult(const String& score, const String& stave, int kind, int bar, int beat,
                              const String& message) {
    if (!results_) results_ = std::make_unique<ResultsDialog>(*this, &parent_);
    results_->AddMessage(score, stave, kind, bar, beat, message);
}

void PluginWindows::UpdateResults() {
    if (results_) results_->Redraw(results_->GetClientRectangle(), true);
}

void PluginWindows::Trace(const String& text) {
    // True for the first text since RunStarting. That one raises a window that is already visible;
    // later ones leave the order of windows alone, but show the window again if it was closed
    // meanwhile.
    const bool isFirst = !std::exchange(hasTraced_, true);
    if (!trace_ || !trace_->IsVisible())
        ShowTrace();
    else if (isFirst)
        RaiseTrace();
    trace_->Append(text);
}

// Its text stays for the next time.
void PluginWindows::TraceDialogClosed() {
    // The object is kept, so GetTraceWindow still returns its handle while it is hidden.
    trace_->Hide();
}

void PluginWindows::ResultsDialogClosed() {
    results_->Hide();
}
