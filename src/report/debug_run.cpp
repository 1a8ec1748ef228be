/*
 * Runs a program as a debugger would and turns what happens in it into log lines and dumps.
 * RunProgramUnderDebugger makes one DebugRun, starts the first command that works and then stays
 * in its event loop. TracedPrograms calls OnEvent, which looks up the switches for the kind of
 * event and calls LogEvent, WriteEventMinidump, both or neither. The switches and the limit of
 * dumps are read once, when the DebugRun is made, while the count of dumps grows as the run goes
 * on.
 */
#include "report/debug_run.h"

#include "report/report_output.h"
#include "report/traced_programs.h"

#include <cstdio>

#include <unistd.h>

namespace {

using Kind = DebugEvent::Kind;

// Whether events are logged, and whether they leave dumps.
struct Switches {
    bool logs;
    bool dumps;
};

class DebugRun {
public:
    bool Start(const std::vector<std::string>& command) { return programs_.Start(command); }
    void DebugEventLoop() { programs_.Run(); }

private:
    // Also the default, so children are followed unless a stored number lacks this bit: 0 and 2
    // turn it off, 1 and 3 leave it on.
    static constexpr uint32_t kFollowChildren = 1; // of the flags

    // Any number but 0 turns a switch on. Without one in the settings, logging is on and dumps are
    // as the last argument says.
    static Switches ReadSwitches(const char16_t* log, const char16_t* report, uint32_t reports) {
        return {GetCrashHandlerSetting(log, 1) != 0, GetCrashHandlerSetting(report, reports) != 0};
    }

    const Switches& GetSwitches(Kind kind) const {
        switch (kind) {
        case Kind::Exception:
            return exceptions_;
        case Kind::ThreadCreated:
        case Kind::ThreadExited:
            return threads_;
        case Kind::ProcessCreated:
        case Kind::ProcessExited:
            return processes_;
        case Kind::ModuleLoaded:
        case Kind::ModuleUnloaded:
            return modules_;
        case Kind::DebugString:
            return strings_;
        default:
            return unknown_;
        }
    }

    void OnEvent(const DebugEvent& event) {
        // Taken before anything is written, so that the log line and the dump's name bear the same
        // time.
        ReportClock::Update();
        const Switches& switches = GetSwitches(event.kind);
        // An exception past its first chance is the one that the program dies of. It is logged and
        // dumped even with both switches off.
        const bool isFatal = event.kind == Kind::Exception && !event.isFirstChance;
        if (switches.logs || isFatal) LogEvent(event);
        if (switches.dumps || isFatal) WriteEventMinidump(event);
    }

    static void LogEvent(const DebugEvent& event) {
        const auto process = static_cast<unsigned long>(event.process);
        const auto thread = static_cast<unsigned long>(event.thread);
        const auto code = static_cast<unsigned long>(event.code);
        // Has to live as long as text, which points into it.
        const std::string name =
            event.text.empty() ? "*Module Name Unavailable*" : '"' + event.text + '"';
        const char* const text = name.c_str();
        constexpr MessageKind kLog = MessageKind::Log;
        switch (event.kind) {
        case Kind::Exception:
            return LogDebuggeeException(event);
        case Kind::ThreadCreated:
            return ReportMessage(kLog,
                                 "Created thread id 0x%lx, process id 0x%lx, handle 0x%lx, start "
                                 "address 0x%lx, TLB 0x%lx",
                                 thread, process, thread, event.address, event.threadBase);
        // The thread's id stands in for its handle too, and the size of the debug info is written
        // as 0.
        case Kind::ProcessCreated:
            return ReportMessage(kLog,
                                 "Created process: thread id 0x%lx, process id 0x%lx, thread "
                                 "handle 0x%lx, start address 0x%lx, TLB 0x%lx, base address "
                                 "0x%lx, debug info size 0x%lx, %s",
                                 thread, process, thread, event.address, event.threadBase,
                                 event.base, 0ul, text);
        case Kind::ThreadExited:
            return ReportMessage(kLog, "Exited thread id 0x%lx, process id 0x%lx, exit code 0x%lx",
                                 thread, process, code);
        case Kind::ProcessExited:
            return ReportMessage(kLog,
                                 "Exited process: thread id 0x%lx, process id 0x%lx, code 0x%lx",
                                 thread, process, code);
        case Kind::ModuleLoaded:
            return ReportMessage(kLog,
                                 "Load DLL: thread id 0x%lx, process id 0x%lx, base 0x%lx, debug "
                                 "info size 0x%lx, %s",
                                 thread, process, event.base, 0ul, text);
        case Kind::ModuleUnloaded:
            return ReportMessage(kLog, "Unload DLL: thread id 0x%lx, process id 0x%lx, base 0x%lx",
                                 thread, process, event.base);
        case Kind::DebugString:
            return ReportMessage(kLog, "OutputDebugString: %s",
                                 event.text.empty() ? "*String Unavailable*" : text);
        case Kind::Unknown:
            return ReportMessage(
                kLog, "Unknown debug event: thread id 0x%lx, process id 0x%lx, code 0x%lx", thread,
                process, code);
        }
    }

    // Faults of the processor tell which address they were about.
    static void LogDebuggeeException(const DebugEvent& event) {
        const int signal = event.signal.si_signo;
        // A positive si_code means that the kernel raised the signal. One sent with kill or tgkill
        // has 0 or less, and si_addr then holds no address. A read through null ends the line with
        // "1 parameters, 0x0", an abort with "0 parameters".
        const bool hasAddress =
            event.signal.si_code > 0 &&
            (signal == SIGSEGV || signal == SIGBUS || signal == SIGFPE || signal == SIGILL);
        char parameters[32] = "";
        if (hasAddress)
            snprintf(parameters, sizeof parameters, ", 0x%lx",
                     reinterpret_cast<unsigned long>(event.signal.si_addr));
        ReportMessage(event.isFirstChance ? MessageKind::Log : MessageKind::Error,
                      "Exception: thread id 0x%lx, process id 0x%lx, first chance %ld, code 0x%lx, "
                      "flags 0x%lx, address 0x%lx, %ld parameters%s",
                      static_cast<unsigned long>(event.thread),
                      static_cast<unsigned long>(event.process), long{event.isFirstChance},
                      static_cast<unsigned long>(signal),
                      static_cast<unsigned long>(event.signal.si_code), event.address,
                      long{hasAddress}, parameters);
    }

    void WriteEventMinidump(const DebugEvent& event) {
        // Counted before anything is tried, so failed dumps use up the limit as well. With a limit
        // of 500, call 501 reports that no more follow, and later ones return without a word.
        if (++dumps_ > mostDumps_) {
            if (dumps_ == mostDumps_ + 1)
                ReportMessage(MessageKind::Error,
                              "Exceeded limit of %u minidump files - no further minidump files "
                              "will be generated for this run",
                              mostDumps_);
            return;
        }
        const bool isException = event.kind == Kind::Exception;
        // The program may still handle a first chance, so that dump is named a warning.
        const ReportFileKind kind = !isException          ? ReportFileKind::Info
                                    : event.isFirstChance ? ReportFileKind::Warning
                                                          : ReportFileKind::Error;
        std::string path;
        const int file = ReporterFallbackDumpFile(kind, &path);
        if (file < 0) return;
        const ThreadFault fault{event.thread, event.signal};
        // Hold stops the threads of the process and returns those that it got. Release has to
        // follow on success and failure alike, or the threads that were interrupted would stand
        // still.
        const bool isWritten =
            WriteCoreFile(file, event.process, programs_.Hold(event.process),
                          isException ? &fault : nullptr, GetCrashHandlerSetting(u"DumpType", 0));
        programs_.Release(event.process);
        // close can bring out a write error that came late, so its result counts as well. A dump
        // that isn't whole is deleted.
        if (close(file) == 0 && isWritten) return;
        unlink(path.c_str());
        ReportMessage(MessageKind::Error, "MiniDumpWriteDump failed for process id 0x%lx",
                      static_cast<unsigned long>(event.process));
    }

    static uint32_t ReadMostDumps() {
        constexpr uint32_t kUsual = 500;
        const uint32_t limit = GetCrashHandlerSetting(u"MaxMiniDumps", kUsual);
        // A stored 0 gives the usual 500, neither none nor an endless number.
        return limit == 0 ? kUsual : limit;
    }

    const Switches threads_ = ReadSwitches(u"LogThreads", u"ReportThreads", 1);
    const Switches processes_ = ReadSwitches(u"LogProcesses", u"ReportProcesses", 1);
    const Switches exceptions_ = ReadSwitches(u"LogAllExceptions", u"ReportAllExceptions", 1);
    const Switches unknown_ = ReadSwitches(u"LogUnknownEvents", u"ReportUnknownEvents", 0);
    const Switches strings_ = ReadSwitches(u"LogDebugString", u"ReportDebugString", 0);
    const Switches modules_ = ReadSwitches(u"LogDlls", u"ReportDlls", 0);
    const uint32_t mostDumps_ = ReadMostDumps();
    uint32_t dumps_ = 0; // that were tried
    // Comes last because its listener uses the fields above: they are ready before it is made and
    // still there while it is destroyed. The listener keeps a pointer to this object, which
    // therefore must not move.
    TracedPrograms programs_{
        [this](const DebugEvent& event) { OnEvent(event); },
        (GetCrashHandlerSetting(u"CreateProcessFlags", kFollowChildren) & kFollowChildren) != 0};
};

// For the log only: words aren't quoted, so {"a b", "c"} reads as a b c.
std::string Join(const std::vector<std::string>& words) {
    std::string line;
    for (const std::string& word : words)
        line += (line.empty() ? "" : " ") + word;
    return line;
}

} // namespace

void RunProgramUnderDebugger(const std::vector<std::string>& command) {
    const std::vector<std::vector<std::string>> usual = {
        {"./vellomar"}, {"./score"}, {"x-www-browser"}, {"xdg-open"}};
    const bool isChosen = !command.empty();
    DebugRun run;
    // A chosen command becomes a list of one, so the usual programs aren't tried when it fails.
    for (const auto& each : isChosen ? std::vector<std::vector<std::string>>(1, command) : usual) {
        const bool isStarted = run.Start(each);
        // That one of the usual programs is absent is expected and only logged; a chosen one that
        // fails is an error.
        ReportMessage(isStarted || !isChosen ? MessageKind::Log : MessageKind::Error,
                      "CreateProcess: return value 0x%lx, command line %s",
                      static_cast<unsigned long>(isStarted), Join(each).c_str());
        // The first that starts is the only one that runs, and the message below is reached only
        // when none did.
        if (isStarted) return run.DebugEventLoop();
    }
    ReportMessage(MessageKind::Error, "Could not run specified program.");
}
