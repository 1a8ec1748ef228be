/*
 * Takes the editor from its first checks to the end of its message loop. Run tests the files,
 * loads the resources, shows the splash screen and loads the shared data. A timer then opens the
 * main window from within the loop. Until that happens mainWindow_ is null, so what can be called
 * earlier tests it first. The busy state is kept here for the whole program and changed through
 * scopes.
 */
#include "app/application/vellomar_application.h"

#include "app/application/desktop_files.h"
#include "app/application/installation.h"
#include "app/application/splash_screen.h"
#include "app/diagnostics/startup_tests.h"
#include "app/files/missing_letters.h"
#include "app/mainwindow/vellomar_main_window.h"
#include "app/playback/vellomar_main_window_play.h"
#include "components/music_terms.h"
#include "components/sound_sets.h"
#include "components/vellomar_component_manager.h"
#include "core/files/disk_file.h"
#include "core/files/disk_folder.h"
#include "core/logging/crash_handler.h"
#include "core/logging/diagnostics_options.h"
#include "core/logging/errors.h"
#include "core/logging/file_logger.h"
#include "core/logging/log_time_stamp.h"
#include "core/logging/logging.h"
#include "core/resources/res_id.h"
#include "core/resources/resource.h"
#include "core/resources/resource_number.h"
#include "core/settings/settings.h"
#include "core/system/system.h"
#include "core/text/ansi_string.h"
#include "core/text/floating_point.h"
#include "core/text/string_list.h"
#include "core/tree/tree_node.h"
#include "graphics/font_lookup.h"
#include "gui/application/command_line.h"
#include "gui/sound.h"
#include "midi/streamer/playback_notifications.h"
#include "platform/dialogs.h"
#include "platform/driving.h"
#include "platform/session.h"
#include "platform/window.h"
#include "score/instruments/ensemble.h"
#include "view/score_view.h"
#include "view/text/score_view_text.h"

namespace {

constexpr int kStartUpTick = 500; // milliseconds
// Other copies of the program and the desktop hand over their files in this time.
constexpr int kStartUpTime = 3000;

} // namespace

VellomarApplication::VellomarApplication()
    : GuiApplication({u"Vellomar Software", u"Vellomar", u"Vellomar", u"Vellomar 4", u"Vellomar"}) {
}

VellomarApplication::~VellomarApplication() = default;

std::unique_ptr<GuiApplication> VellomarApplication::Create() {
    return std::make_unique<VellomarApplication>();
}

VellomarApplication& VellomarApplication::Get() {
    return *static_cast<VellomarApplication*>(GetApplication());
}

void VellomarApplication::InitialiseDiagnostics() {
    // The settings come first, since they decide which loggers are made, and the folder must be
    // there before a log is opened in it.
    ReadLoggingSettings();
    ReadCrashHandlerSettings();
    UserLogFolder().EnsureExists();
    if (IsLoggingOn()) {
        auto logger = std::make_unique<CompositeLogger>();
        logger->Add(std::make_unique<PlainFileLogger>(ErrorLogPath()));
        logger->Add(std::make_unique<DebuggerLogger>());
        SetProgramLogger(std::move(logger));
    }
    if (GetDiagnosticsOption(DiagnosticsGroup::StartupLog, u"GenerateStartupLog", false)) {
        auto logger = std::make_unique<CompositeLogger>();
        logger->Add(std::make_unique<PlainFileLogger>(StartupLogPath()));
        SetStartupLogger(std::move(logger));
    }
    // The logs of the last run are kept beside the new ones.
    FileLogger(u"command", true).WriteLine(u"------- starting up");
    FileLogger(u"save", true);
}

void VellomarApplication::StartupLog(const String& text) {
    // Without the option there is no such logger, and the text is dropped.
    if (CompositeLogger* const logger = GetStartupLogger())
        logger->WriteLine(String(LogTimeStamp()) + u" >>>\t" + text);
}

// The state is remembered before the body sets the new one, so scopes can be nested: an auto-save
// within a command goes back to RunningCommand, not to Idle. The application must exist, as Get
// does not test for it.
VellomarApplication::BusyScope::BusyScope(BusyState state) : previous_(Get().busyState_) {
    Get().busyState_ = state;
}

VellomarApplication::BusyScope::~BusyScope() {
    Get().busyState_ = previous_;
}

void VellomarApplication::Run() {
    FloatingPointInit();
    if (!Installation::CheckRequiredFiles()) return;
    // Everything below may use pictures and trees from this library, so nothing of it may move
    // above.
    if (!Installation::LoadResourceLibrary()) {
        ShowMessage(u"There was an error loading Vellomar - please reinstall.");
        return;
    }
    RegisterWithDesktop();
    splashScreen_ =
        std::make_unique<SplashScreen>(GetDisplayName(), GetCachedBitmap(ResId(503_picture)));
    splashScreen_->ShowNow();
    PlayStartupSound();
    startUpTimer_ = GuiTimer::Start(kStartUpTick, *this);
    // Taken back in OpenMainWindow, when there is a window that can receive files.
    HoldIdleAnswers(true);
    LoadData();
    RunMessageLoop();
    // The hook uses mainWindow_ without a test, so it must be gone before the window is.
    SetDisplayLostHook(nullptr);
    mainWindow_.reset();
}

// The main window has not read the preferences yet.
void VellomarApplication::PlayStartupSound() {
    const TreeNode* const preferences = GetSettings().FindUser(u"Preferences");
    // Without stored preferences, or without this one among them, the sound plays. Only a stored
    // false keeps it silent.
    if (preferences && !preferences->GetBool(u"StartupSound", true)) return;
    const DiskFile file(Installation::GetResourcesFolder(), u"Startup Sound.wav");
    Sound(FileName(file.GetPathString())).Play();
}

void VellomarApplication::LoadData() {
    VellomarComponentManager fonts(ComponentKind::FontEquivalents);
    fonts.Rescan();
    LoadFontEquivalents(fonts.LoadComponentTree(String(u"Font Equivalents")).get());
    StartupLog(u"Loading Ensembles and Instruments");
    // Kept in a variable because it is used twice: for the loading and for the log below. The tree
    // of ensembles lives only until the end of the next statement.
    const auto instruments = LoadTreeNodeResource(ResId(142_tree));
    LoadInstrumentsAndEnsembles(LoadTreeNodeResource(ResId(141_tree)).get(), instruments.get());
    StartupLog(instruments ? u"Instruments and Ensembles loaded"
                           : u"Instruments and Ensembles NOT loaded");
    StartupLog(u"Loading sounds files");
    // A failure is written to the log and does not stop the start.
    if (!LoadSoundSets())
        StartupLog(u"WARNING: No sounds files found. Falling back to 'General MIDI.txt' built-in "
                   u"to resources.");
    StartupLog(u"Loading music terms");
    MusicTermsList::Get().LoadComponent();
    StartupLog(u"Music terms loaded");
}

void VellomarApplication::OnTimer(GuiTimer* timer) {
    if (timer != startUpTimer_.get()) return;
    // Counts ticks, not the clock: the sixth tick of 500 reaches 3000 and opens the window.
    startUpTime_ += kStartUpTick;
    if (startUpTime_ < kStartUpTime) return;
    // Gone before the window is opened. That can show dialogs, and a tick during one of them would
    // otherwise open a second window.
    startUpTimer_.reset();
    OpenMainWindow();
}

void VellomarApplication::OpenMainWindow() {
    HoldIdleAnswers(false); // until the files are open, or a dialog
    mainWindow_ = std::make_unique<VellomarMainWindow>();
    // Set only now, because the hook needs the window to exist.
    SetDisplayLostHook([] { Get().mainWindow_->KeepScoresWithoutDisplay(); });
    mainWindow_->Start();
    // The splash screen stays until Start has returned.
    splashScreen_.reset();
    RunStartupTests(*mainWindow_, mainWindow_->GetFolders());
    mainWindow_->AfterStartupChecks();
    const String commandLine = GetCommandLine();
    mainWindow_->OnCommandLineReceived(commandLine);
    StringList arguments;
    SplitCommandLine(commandLine, arguments);
    // The first word is the program itself: a call with one score gives 2. Any other word, such as
    // a switch, counts too and keeps the welcome away.
    const bool hadFiles = arguments.Count() > 1; // behind the program
    if (!hadFiles) mainWindow_->Welcome();
}

void VellomarApplication::Idle(int) {
    // What was painted may have had letters that nobody can read. The message waits for the end of
    // a text that is typed: it would take the keys.
    if (!mainWindow_ || !AcceptsCommands()) return;
    // No open view is no reason to wait; only a text that is being edited is.
    const ScoreView* const view = mainWindow_->GetCurrentView();
    if (view && view->GetTextEditor().IsEditing()) return;
    TellMissingLetters(mainWindow_->GetNotAgainMessages());
}

void VellomarApplication::Quit() {
    // Once there is a main window, quitting goes through it. During the start the program ends
    // directly.
    if (mainWindow_)
        mainWindow_->QuitEditor();
    else
        GuiApplication::Quit();
}

void VellomarApplication::OnPosted(intptr_t code, intptr_t) {
    // A notice that comes while there is no main window is dropped.
    if (code == kPlaybackFailed && mainWindow_) mainWindow_->GetPlay().TellOfFailedDevice();
}

bool VellomarApplication::MayEndSession() {
    // Before the main window is open there is nobody to ask, and the session may end.
    return !mainWindow_ || mainWindow_->MayQuit(true);
}

bool VellomarApplication::RunWhenFirstCopyUnreachable() {
    // The resource library is not loaded yet.
    const int answer = MessageBox(
        nullptr,
        u"Vellomar is running already, but does not answer. Do you want to start it again?",
        GetMessageCaption().Chars(), MB_YESNO | MB_ICONQUESTION);
    // Yes starts another copy. Every other answer, also a box that could not be shown, counts as
    // no.
    return answer == IDYES;
}
