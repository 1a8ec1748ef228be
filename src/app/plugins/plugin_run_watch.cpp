#include "app/plugins/plugin_run_watch.h"

#include "app/mainwindow/vellomar_main_window.h"
#include "app/playback/vellomar_main_window_play.h"
#include "core/logging/errors.h"
#include "dialogs/stop_plugin_dialog.h"
#include "gui/application/gui_application.h"
#include "gui/dialogs/file_dialog.h"
#include "platform/dialogs.h"
#include "platform/window.h"
#include "scripting/script_run.h"
#include "view/score_view.h"

#include <algorithm>
#include <utility>

namespace {

using namespace std::chrono_literals;

constexpr auto kBetweenPauses = 20ms;
constexpr auto kBeforeStopDialog = 400ms; // most plug-ins are ready before

HWND TopLevelOf(HWND window) {
    while (window && (GetWindowLong(window, GWL_STYLE) & WS_CHILD))
        window = GetParent(window);
    return window;
}

std::vector<HWND> GetLiveWindows() {
    std::vector<HWND> windows;
    for (HWND each = GetWindow(GetDesktopWindow(), GW_CHILD); each;
         each = GetWindow(each, GW_HWNDNEXT))
        if (IsWindowVisible(each) && IsWindowEnabled(each)) windows.push_back(each);
    return windows;
}

struct MessageRange {
    UINT first;
    UINT last;
};
constexpr MessageRange kInput[] = {
    {WM_KEYFIRST, WM_KEYLAST}, {WM_MOUSEFIRST, WM_MOUSELAST}, {WM_NCMOUSEMOVE, WM_NCMBUTTONDBLCLK}};

bool IsInput(UINT message) {
    return std::ranges::any_of(kInput, [message](const MessageRange& range) {
        return message >= range.first && message <= range.last;
    });
}

// Input for windows that don't take any is lost, as behind a dialog.
void HandleMessages(const MessageRange& range) {
    constexpr int most = 100; // else timers could keep the script waiting
    MSG message;
    for (int i = 0; i < most; ++i) {
        if (!PeekMessage(&message, nullptr, range.first, range.last, PM_REMOVE)) return;
        if (message.message == WM_QUIT) return PostQuitMessage(static_cast<int>(message.wParam));
        HWND const top = TopLevelOf(message.hwnd);
        if (IsInput(message.message) && (!top || !IsWindowEnabled(top))) continue;
        if (top && IsDialogMessage(top, &message)) continue;
        TranslateMessage(&message);
        DispatchMessage(&message);
    }
}

} // namespace

PluginRunWatch::PluginRunWatch(VellomarMainWindow& window, HWND traceWindow)
    : window_(window), formerWindows_(GetLiveWindows()) {
    std::erase(formerWindows_, traceWindow);
}

PluginRunWatch::~PluginRunWatch() {
    if (disabledWindows_.empty()) return;
    LetUserAct(); // what was typed until now was meant for nobody
    EnableWindows();
    stopDialog_.reset();
    if (!GetFocus()) ReturnFocus(formerFocus_);
}

bool PluginRunWatch::StepStatement(const String&, int, skExecutable*, const skLocals&, skNodeKind) {
    if (std::exchange(hasNews_, false)) UpdateWindow(window_.GetHandle());
    if (!GoesOn()) return false;
    isTakenBack_ = !ScriptRun::GetCurrent()->MayGoOn();
    return !isTakenBack_;
}

bool PluginRunWatch::EnterBlock(const String&, int, skExecutable*, const skLocals&) {
    const auto now = Clock::now();
    const auto elapsed = now - lastPause_;
    if (elapsed >= kBetweenPauses) {
        runningTime_ += std::min<Clock::duration>(elapsed, 2 * kBetweenPauses);
        LetUserAct();
        lastPause_ = Clock::now();
    }
    return GoesOn();
}

void PluginRunWatch::ShowMessage(const String& text) {
    const ScriptPause pause;
    WindowOpens();
    ::ShowMessage(text);
}

bool PluginRunWatch::WasStopped() const {
    return isTakenBack_ || (stopDialog_ && stopDialog_->IsStopRequested());
}

bool PluginRunWatch::GoesOn() {
    if (!WasStopped()) return true;
    if (stopDialog_ && stopDialog_->IsVisible()) stopDialog_->Hide();
    return false;
}

void PluginRunWatch::MakeStopDialog() {
    if (stopDialog_) return;
    stopDialog_ = std::make_unique<StopPluginDialog>(&window_, [this] { CloseWindowsOfRun(); });
    // Keys that are typed blindly don't press its button.
    ShowWindow(stopDialog_->GetHandle(), SW_SHOWNOACTIVATE);
}

void PluginRunWatch::WindowOpens() {
    if (++openedWindows_ < 2) return;
    MakeStopDialog();
    stopDialog_->StayUsable();
}

// The run waits for its dialogs, also when one of them has called the method that is stopped.
void PluginRunWatch::CloseWindowsOfRun() {
    for (HWND each : GetLiveWindows()) {
        const GuiWindow* const window = FindWindowObject(each);
        if (!window || dynamic_cast<const FileDialog*>(window)) {
            // One of the system: the first answer that it offers.
            for (const int answer : {IDCANCEL, IDOK, IDNO})
                PostMessage(each, WM_COMMAND, static_cast<WPARAM>(answer), 0);
        } else if (const auto* const dialog = dynamic_cast<const GuiDialog*>(window)) {
            if (dialog->IsModal()) PostMessage(each, WM_CLOSE, 0, 0);
        }
    }
}

void PluginRunWatch::LetUserAct() {
    if (disabledWindows_.empty()) DisableWindows();
    if (runningTime_ >= kBeforeStopDialog) MakeStopDialog();
    if (window_.GetPlay().IsPlaying()) {
        // The player needs the program, and scripts wait for its end.
        const ScriptPause pause;
        return HandleMessages({0, 0});
    }
    for (const MessageRange& range : kInput)
        HandleMessages(range);
    for (HWND each : GetLiveWindows())
        GuiApplication::PumpDialogMessages(each);
    if (stopDialog_) stopDialog_->StayUsable(); // the script may open a file, and hear of a fault
}

void PluginRunWatch::DisableWindows() {
    formerFocus_ = GetFocus();
    for (HWND each : formerWindows_)
        if (IsWindow(each) && !EnableWindow(each, FALSE)) disabledWindows_.push_back(each);
}

void PluginRunWatch::EnableWindows() {
    for (HWND each : std::exchange(disabledWindows_, {}))
        if (IsWindow(each)) EnableWindow(each, TRUE);
}

// The run may have opened another score, or closed the one that had it.
void PluginRunWatch::ReturnFocus(HWND focus) const {
    const bool isElsewhere = IsWindow(focus) && !IsChild(window_.GetHandle(), focus);
    if (isElsewhere)
        SetFocus(focus);
    else if (ScoreView* const view = window_.GetCurrentView())
        view->SetFocus();
    else
        SetFocus(window_.GetHandle());
}
