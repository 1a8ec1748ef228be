/*
 * Takes a program from its main function to its exit code. Handlers and the log come first, then
 * the program's own start, the framework and the application object; the end runs the other way.
 * Before the application runs, CheckSingleCopy decides whether it may, unless several copies are
 * allowed. The mark of the running copy is held until the application object is gone.
 */
#include "gui/application/program_entry.h"

#include "core/logging/crash_handler.h"
#include "core/logging/diagnostics_options.h"
#include "core/logging/exceptions.h"
#include "core/logging/logging.h"
#include "gui/application/command_line.h"
#include "gui/application/gui_application.h"
#include "gui/application/gui_framework.h"
#include "gui/application/single_copy.h"
#include "gui/window_procedure.h"
#include "platform/time.h"
#include "platform/window.h"

namespace {

// Drivers and other programs may leave it half set.
void RenewFontSmoothing() {
    BOOL isOn = FALSE;
    // Set again only when it is on already, so a user who turned it off keeps it off.
    if (SystemParametersInfo(SPI_GETFONTSMOOTHING, 0, &isOn, 0) && isOn)
        SystemParametersInfo(SPI_SETFONTSMOOTHING, TRUE, nullptr, 0);
}

int RunApplication(GuiApplication& application, const String& commandLine) {
    application.SetCommandLine(commandLine);
    try {
        application.Run();
        return application.GetExitCode();
    } catch (...) {
        // The exception ends here, so that WinMain still destroys the application, stops the
        // framework and calls the program's end.
        ShowCaughtException();
        return 0;
    }
}

} // namespace

int WinMain(int argumentCount, char** arguments, const ProgramParts& parts) {
    // Before everything else, so that failures in the program's own start are handled too.
    InstallCrashHandler();
    InstallOutOfMemoryHandler();
    SetLogFolder(UserLogFolder().GetPathString());
    if (parts.start) parts.start();
    StartGuiFramework();
    RenewFontSmoothing();

    int exitCode = 0;
    // Without an application the run is skipped, but the framework is still stopped and the
    // program's end called.
    if (std::unique_ptr<GuiApplication> application = parts.createApplication()) {
        application->SetProgramFolder(DiskFolder::GetProgramFolder());
        const String commandLine = JoinCommandLine(argumentCount, arguments);
        const bool allowsCopies =
            GetDiagnosticsOption(DiagnosticsGroup::WindowsOptions, u"MultipleCopies"_s, false) ||
            application->AllowMultipleCopies();
        const CopyCheck copy =
            allowsCopies ? CopyCheck() : CheckSingleCopy(*application, commandLine);
        // When copies are allowed no check is made and there is no mark, so the permission has to
        // be tested by itself.
        if (copy.mark || allowsCopies)
            exitCode = RunApplication(*application, commandLine);
        else if (!copy.isHandedOver)
            exitCode = 1;
        application.reset(); // before the mark: until then a second copy still finds this one
        if (copy.mark) CloseHandle(copy.mark);
    }
    StopGuiFramework();
    if (parts.end) parts.end();
    return exitCode;
}
