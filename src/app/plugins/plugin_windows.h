/*
 * Declares the owner of the trace, results and script windows, which the interpreter reaches as
 * its trace callback and the dialogs through their closing callbacks. RunStarting has to come
 * before the first text of a run, or the trace window would not be raised for it.
 */
#pragma once

#include "core/non_copyable.h"
#include "core/text/utf16_string.h"
#include "interpreter/sk_interpreter_context.h"
#include "plugins/editor/plugin_trace_dialog.h"
#include "plugins/editor/results_dialog.h"
#include "plugins/editor/script_dialog.h"

#include <memory>

class GuiWindow;
class PluginListOwner;

// The windows for plug-ins that stay open beside the scores. Each is made when it is first needed.
class PluginWindows : public skTraceCallback,
                      public PluginTraceDialogCallback,
                      public ResultsDialogOwner,
                      NonCopyable {
public:
    PluginWindows(GuiWindow& parent, PluginListOwner& plugins);
    ~PluginWindows() override;

    void RunStarting() { hasTraced_ = false; }
    void ShowTrace();
    // Null until the trace window is first made, so a run that begins earlier has no trace window
    // to pass to its watch.
    HWND GetTraceWindow() const { return trace_ ? trace_->GetHandle() : nullptr; }
    void ShowScriptLine();
    void AddResult(const String& score, const String& stave, int kind, int bar, int beat,
                   const String& message);
    void UpdateResults(); // at once

    void Trace(const String& text) override; // shows the window
    void TraceDialogClosed() override;
    void ResultsDialogClosed() override;

private:
    void RaiseTrace();

    // Kept as references only: both objects have to outlive this one.
    GuiWindow& parent_;
    PluginListOwner& plugins_;
    std::unique_ptr<PluginTraceDialog> trace_;
    bool hasTraced_ = false; // in this run
    std::unique_ptr<ResultsDialog> results_;
    std::unique_ptr<ScriptDialog> scriptLine_;
};
