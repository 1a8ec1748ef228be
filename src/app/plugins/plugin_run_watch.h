#pragma once

#include "core/non_copyable.h"
#include "interpreter/sk_interpreter_context.h"
#include "platform/types.h"

#include <chrono>
#include <memory>
#include <vector>

class StopPluginDialog;
class VellomarMainWindow;

// Stands beside the run of a plug-in: the user can stop it, and use the windows that it opens, but
// nothing else. All others keep their last picture, since their music is being changed.
class PluginRunWatch : public skStatementStepper, NonCopyable {
public:
    // What the run traces shows in a window that may be open already, or null.
    PluginRunWatch(VellomarMainWindow& window, HWND traceWindow);
    ~PluginRunWatch();

    // What the run has changed so far is known to the views, and is to be seen.
    void ShowChanges() { hasNews_ = true; }
    void LetUserAct();
    // The run is about to ask or tell the user something. From the second time on it can be stopped
    // there, too: it may be a loop.
    void WindowOpens();
    bool WasStopped() const;

    bool StepStatement(const String& methodName, int line, skExecutable* self,
                       const skLocals& locals, skNodeKind kind) override;
    bool EnterBlock(const String& methodName, int line, skExecutable* self,
                    const skLocals& locals) override;
    void ShowMessage(const String& text) override;

private:
    using Clock = std::chrono::steady_clock;

    bool GoesOn();
    void MakeStopDialog();
    void CloseWindowsOfRun();
    void DisableWindows();
    void EnableWindows();
    void ReturnFocus(HWND focus) const;

    VellomarMainWindow& window_;
    Clock::time_point lastPause_ = Clock::now();
    Clock::duration runningTime_{}; // without the time in which dialogs waited for the user
    std::unique_ptr<StopPluginDialog> stopDialog_;
    std::vector<HWND> formerWindows_; // those that are not the run's own
    std::vector<HWND> disabledWindows_;
    HWND formerFocus_ = nullptr;
    int openedWindows_ = 0;
    bool isTakenBack_ = false;
    bool hasNews_ = false;
};
