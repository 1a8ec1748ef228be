/*
 * Writes a report when the program gets a fatal signal, or on demand, and then lets the signal
 * take its course. WriteDump() first has a separate program write a dump of this process, with the
 * request passed in shared memory, and falls back to a text file written here. Folder, program
 * path and settings lie in globals, since a handler cannot look them up; they should be set before
 * a fault can come, and InstallCrashHandler() must run for signals to be caught.
 */
#include "core/logging/crash_handler.h"

#include <atomic>
#include <cerrno>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <ctime>

#include <execinfo.h>
#include <fcntl.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include "core/files/disk_file.h"
#include "core/files/disk_folder.h"
#include "core/logging/diagnostics_options.h"
#include "core/logging/tharvex_params.h"
#include "core/text/os_text.h"

// What runs after a fault may not ask for memory or take a lock: everything it needs is prepared
// here beforehand.
namespace {

constexpr int kSignals[] = {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT};
constexpr size_t kStackSize = 256 * 1024;
constexpr int kLongestWait = 60'000; // for the crash-report program, in milliseconds

// Ends in a slash, because file names are joined to it directly.
char g_folder[261] = "/tmp/";
char g_reportProgram[4096];

struct Settings {
    bool writesDump = true;
    bool writesMarker = false;
    bool alwaysWritesMarker = false; // also when there is no dump
    uint32_t dumpType = 0;
} g_settings;

uint32_t ThreadId() {
    return static_cast<uint32_t>(syscall(SYS_gettid));
}

// Cuts a text that is too long and still ends it with a zero; size must be at least 1.
void CopyText(char* target, size_t size, const char* text) {
    snprintf(target, size, "%s", text);
}

class SharedBlock {
public:
    SharedBlock() {
        // A crashed process with the same number may have left its file. O_EXCL then makes sure
        // that the file is a new one.
        unlink(path_);
        const int file = open(path_, O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
        if (file < 0) return;
        // The new file is filled with zeros, so result is not 1 until somebody writes it.
        if (ftruncate(file, sizeof(TharvexParams)) == 0) {
            void* memory =
                mmap(nullptr, sizeof(TharvexParams), PROT_READ | PROT_WRITE, MAP_SHARED, file, 0);
            if (memory != MAP_FAILED) params_ = static_cast<TharvexParams*>(memory);
        }
        // The mapping stays valid without the descriptor.
        close(file);
    }
    ~SharedBlock() {
        if (params_) munmap(params_, sizeof *params_);
        unlink(path_);
    }
    SharedBlock(const SharedBlock&) = delete;
    SharedBlock& operator=(const SharedBlock&) = delete;

    TharvexParams* Get() const { return params_; }

private:
    // Points to the static text in TharvexParamsPath(): a call for another process while this
    // block lives would change which file the destructor deletes.
    const char* const path_ = TharvexParamsPath(getpid());
    TharvexParams* params_ = nullptr;
};

bool WaitFor(pid_t program) {
    // Up to 6000 rounds with pauses of 10 ms. Waiting without a limit could leave a crashed
    // program hanging for good.
    for (int waited = 0; waited < kLongestWait; waited += 10) {
        int status = 0;
        const pid_t ended = waitpid(program, &status, WNOHANG);
        // An error other than an interruption means there is no child left to wait for. The exit
        // status is not used; the caller looks at params->result.
        if (ended == program || (ended < 0 && errno != EINTR)) return true;
        const timespec pause = {0, 10'000'000};
        nanosleep(&pause, nullptr);
    }
    kill(program, SIGKILL);
    // Collects the killed child, so that no zombie stays behind when the program runs on after a
    // dump on demand.
    waitpid(program, nullptr, 0);
    return false;
}

// The dump can end up in another place than it was meant for.
bool DumpFromOutside(char* path, size_t size, const siginfo_t* fault) {
    // The path must fit into the block with its closing zero; a cut one would name another file.
    if (access(g_reportProgram, X_OK) != 0 || strlen(path) >= sizeof(TharvexParams::dumpPath))
        return false;
    const SharedBlock block;
    TharvexParams* params = block.Get();
    if (!params) return false;
    params->processId = static_cast<uint32_t>(getpid());
    params->writerThreadId = 0; // this thread is the one of interest
    params->faultingThreadId = fault ? ThreadId() : 0;
    params->dumpType = g_settings.dumpType;
    // An address in this process, of use only while this process waits.
    params->exceptionPointers = reinterpret_cast<uintptr_t>(fault);
    CopyText(params->dumpPath, sizeof params->dumpPath, path);
    // Unlike fork, _Fork runs no handlers set with pthread_atfork, which might take locks that the
    // faulting thread holds.
    const pid_t program = _Fork();
    if (program == 0) {
        execl(g_reportProgram, g_reportProgram, "-d", nullptr);
        // Reached only when the program could not be started. exit would run this process's exit
        // handlers in the copy; result stays 0, so the caller falls back.
        _exit(127);
    }
    if (program < 0) return false;
    // Where Yama restricts tracing, a child may not trace its parent unless the parent names it.
    prctl(PR_SET_PTRACER, program); // it reads this process's memory
    if (!WaitFor(program) || params->result != 1) return false;
    // The other process may have written the whole field, so the end is set before the text is
    // copied.
    params->dumpPath[sizeof params->dumpPath - 1] = 0;
    CopyText(path, size, params->dumpPath);
    return true;
}

void AppendFile(int out, const char* path) {
    const int file = open(path, O_RDONLY | O_CLOEXEC);
    if (file < 0) return;
    char piece[4096];
    for (ssize_t count; (count = read(file, piece, sizeof piece)) > 0;)
        if (write(out, piece, static_cast<size_t>(count)) < 0) break;
    close(file);
}

bool WriteTextDump(const char* path, int signal, const siginfo_t* fault) {
    const int out = open(path, O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    if (out < 0) return false;
    if (fault)
        dprintf(out, "Signal %d at address %p, thread %u\n\n", signal, fault->si_addr, ThreadId());
    else
        dprintf(out, "Written on demand, thread %u\n\n", ThreadId());
    void* calls[100];
    // Writes straight to the file, where backtrace_symbols would ask for memory. At most 100 calls
    // are listed.
    backtrace_symbols_fd(calls, backtrace(calls, 100), out);
    dprintf(out, "\n");
    // The memory map tells which module each address in the list belongs to.
    AppendFile(out, "/proc/self/maps");
    return close(out) == 0;
}

// A file with the dump's name for those who collect the reports.
void WriteMarker(const char* start, const char* dump) {
    char path[sizeof g_folder + 64];
    snprintf(path, sizeof path, "%s.vdx", start);
    const int out = open(path, O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    if (out < 0) return;
    dprintf(out, "%s\n", dump);
    close(out);
}

bool WriteDump(int signal, const siginfo_t* fault) {
    char start[sizeof g_folder + 48];
    // Process 321 at second 5000 gives "/tmp/Vellomar 5000 321"; dump, text and marker differ only
    // in their endings.
    snprintf(start, sizeof start, "%sVellomar %lld %d", g_folder,
             static_cast<long long>(time(nullptr)), getpid());
    char path[sizeof start + 8];
    bool isWritten = false;
    if (g_settings.writesDump) {
        snprintf(path, sizeof path, "%s.dmp", start);
        isWritten = DumpFromOutside(path, sizeof path, fault);
        if (!isWritten) {
            // Removes what a failed attempt may have left. path still has the intended name, as
            // DumpFromOutside changes it only on success.
            unlink(path);
            snprintf(path, sizeof path, "%s.txt", start);
            isWritten = WriteTextDump(path, signal, fault);
        }
    }
    if (g_settings.alwaysWritesMarker || (g_settings.writesMarker && isWritten))
        WriteMarker(start, isWritten ? path : "");
    return isWritten;
}

void OnFault(int signal, siginfo_t* fault, void*) {
    // Not cleared again: one process reports at most one fault. Dumps on demand do not count.
    static std::atomic_flag isReported;
    // A fault while reporting, or in another thread meanwhile, goes straight to the system.
    if (!isReported.test_and_set()) WriteDump(signal, fault);
    ::signal(signal, SIG_DFL);
    // With the default action back, the process ends by the original signal, and its parent can
    // see the cause.
    raise(signal); // delivered when this function returns
}

} // namespace

const char* TharvexParamsPath(int process) {
    // One buffer for all calls: each call overwrites the path that the last one gave.
    static char path[64];
    snprintf(path, sizeof path, "/dev/shm/TharvexParams-%u-%d", getuid(), process);
    return path;
}

void InstallCrashHandler() {
    InstallCrashHandler(DiskFile(DiskFolder::GetProgramFolder(), u"Report").GetPath());
}

void InstallCrashHandler(const String& reportProgram) {
    CopyText(g_reportProgram, sizeof g_reportProgram, OsText(reportProgram).Chars());
    void* call;
    // The first backtrace can load a library and ask for memory, which must not happen inside the
    // handler.
    backtrace(&call, 1); // loads what it needs now

    // A stack of its own, so that an overflow of the program's stack can be reported.
    static char stack[kStackSize];
    const stack_t place = {stack, 0, sizeof stack};
    // Holds for the calling thread only; others run the handler on their own stacks.
    sigaltstack(&place, nullptr);
    struct sigaction action = {};
    action.sa_sigaction = OnFault;
    // No other signals are blocked meanwhile, so a different fault inside the handler enters it
    // again and meets isReported.
    action.sa_flags = SA_SIGINFO | SA_ONSTACK;
    for (const int signal : kSignals)
        sigaction(signal, &action, nullptr);
}

void SetCrashFolder(const String& path) {
    const DiskFolder folder = path.IsEmpty() ? DiskFolder::GetTemporaryFolder() : DiskFolder(path);
    folder.EnsureExists();
    // A path beyond 260 bytes is cut to fit g_folder.
    CopyText(g_folder, sizeof g_folder, OsText(folder.GetPath() + u"/").Chars());
}

void ReadCrashHandlerSettings() {
    constexpr auto kGroup = DiagnosticsGroup::CrashHandler;
    // Until this has run, the defaults in Settings hold: a dump and no marker.
    g_settings.writesDump = GetDiagnosticsOption(kGroup, u"WriteDump", true);
    g_settings.writesMarker = GetDiagnosticsOption(kGroup, u"WriteVdx", false);
    g_settings.alwaysWritesMarker = GetDiagnosticsOption(kGroup, u"ForceVdx", false);
    g_settings.dumpType = static_cast<uint32_t>(GetDiagnosticsValue(kGroup, u"DumpType", 0));
}

bool WriteDiagnosticDump() {
    // Without a fault, the request names no faulting thread and the program goes on afterwards.
    return WriteDump(0, nullptr);
}
