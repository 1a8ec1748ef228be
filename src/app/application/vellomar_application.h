#pragma once

#include "gui/application/gui_application.h"
#include "gui/application/gui_timer.h"

#include <memory>

class SplashScreen;
class VellomarMainWindow;

// The editor as a running program: it loads what all windows need, makes the main window, and hands
// it the scores that the command line and other copies of the program ask for.
class VellomarApplication : public GuiApplication, private TimerCallback {
public:
    VellomarApplication();
    ~VellomarApplication() override;

    static std::unique_ptr<GuiApplication> Create();
    static VellomarApplication& Get();
    static void InitialiseDiagnostics(); // before there is an application
    // Writes to the log of the start when the diagnostics options ask for one.
    static void StartupLog(const String& text);

    // Whether commands may run. Commands run inside others; nothing runs during auto-save.
    enum class BusyState { Idle, RunningCommand, AutoSaving };
    BusyState GetBusyState() const { return busyState_; }
    bool AcceptsCommands() const { return busyState_ != BusyState::AutoSaving; }

    // Another state while it lives.
    class BusyScope {
    public:
        explicit BusyScope(BusyState state);
        ~BusyScope();
        BusyScope(const BusyScope&) = delete;
        BusyScope& operator=(const BusyScope&) = delete;

    private:
        BusyState previous_;
    };

    void Run() override;
    void Idle(int) override;
    void Quit() override;
    void OnPosted(intptr_t code, intptr_t value) override;
    bool AllowMultipleCopies() override { return false; }
    bool RunWhenFirstCopyUnreachable() override;
    bool MayEndSession() override;

private:
    void PlayStartupSound();
    void LoadData(); // what all windows use
    void OnTimer(GuiTimer* timer) override;
    void OpenMainWindow();

    BusyState busyState_ = BusyState::Idle;
    OwnedTimer startUpTimer_;
    int startUpTime_ = 0;                        // milliseconds
    std::unique_ptr<SplashScreen> splashScreen_; // until there is the main window
    std::unique_ptr<VellomarMainWindow> mainWindow_;
};
