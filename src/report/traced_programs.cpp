/*
 * Traces a program and those that it starts with ptrace, and tells a listener what happens. Start
 * makes the first process; Run then takes one stop after another from Wait and gives it to Handle,
 * which keeps threads_ and processes_ up to date, reports through Tell and lets the thread run on.
 * The listener may call Hold and Release around a dump; other stops that Hold comes across wait in
 * stops_. Linux takes ptrace requests only from the tracing thread, so all of this has to stay on
 * one thread.
 */
#include "report/traced_programs.h"

#include "report/process_memory.h"

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <fstream>
#include <utility>

#include <fcntl.h>
#include <poll.h>
#include <sys/ptrace.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

// Programs die with this one: what it has written into them would end them later.
constexpr long kOptions = PTRACE_O_EXITKILL | PTRACE_O_TRACECLONE | PTRACE_O_TRACEFORK |
                          PTRACE_O_TRACEVFORK | PTRACE_O_TRACEEXEC | PTRACE_O_TRACEEXIT;

bool IsFault(int signal) {
    constexpr int kFaults[] = {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT, SIGSYS, SIGTRAP};
    return std::find(std::begin(kFaults), std::end(kFaults), signal) != std::end(kFaults);
}

// All zeros when the thread can't be asked, as when it is gone.
user_regs_struct GetRegisters(pid_t thread) {
    user_regs_struct registers{};
    ptrace(PTRACE_GETREGS, thread, nullptr, &registers);
    return registers;
}

// The id of the new thread at a birth, the wait status at an end.
unsigned long GetMessage(pid_t thread) {
    unsigned long message = 0;
    ptrace(PTRACE_GETEVENTMSG, thread, nullptr, &message);
    return message;
}

// The first thread of a process bears its number: id 4321 with a Tgid of 4300 is a mere thread of
// 4300.
bool IsProcess(pid_t id) {
    std::ifstream status("/proc/" + std::to_string(id) + "/status");
    for (std::string line; std::getline(status, line);)
        if (line.starts_with("Tgid:")) return std::stoi(line.substr(5)) == id;
    return false;
}

// The instruction that stops a thread takes one byte.
long WithBreakpoint(long word) {
    // x86 stores the lowest byte first, so only the byte at the address changes: 0xfa1e0ff3
    // becomes 0xfa1e0fcc.
    return (word & ~0xffL) | 0xcc;
}

template <typename Breakpoint>
void Set(Breakpoint& breakpoint, pid_t thread, uint64_t address) {
    // PTRACE_PEEKTEXT returns the word itself, which may well be -1, so errno has to tell a
    // failure.
    errno = 0;
    const long word = ptrace(PTRACE_PEEKTEXT, thread, address, nullptr);
    if (address == 0 || errno != 0) return;
    // Filled in only once the byte is in place, so an address of 0 means that no breakpoint is
    // set.
    if (ptrace(PTRACE_POKETEXT, thread, address, WithBreakpoint(word)) == 0)
        breakpoint = {address, word};
}

template <typename Breakpoint>
void Remove(Breakpoint& breakpoint, pid_t thread) {
    if (breakpoint.address != 0)
        ptrace(PTRACE_POKETEXT, thread, breakpoint.address, breakpoint.word);
    breakpoint = {};
}

} // namespace

TracedPrograms::TracedPrograms(Listener listener, bool followsChildren)
    : listener_(std::move(listener)), followsChildren_(followsChildren) {
    // It comes whenever a program stops, and wakes the wait below.
    struct sigaction action {};
    // Does nothing, but without a handler SIGCHLD would be ignored and wouldn't end the wait.
    action.sa_handler = [](int) {};
    sigaction(SIGCHLD, &action, nullptr);
    sigset_t blocked;
    sigemptyset(&blocked);
    sigaddset(&blocked, SIGCHLD);
    // Blocked outside ppoll, a signal that comes between waitpid and ppoll stays pending and ends
    // that wait at once.
    sigprocmask(SIG_BLOCK, &blocked, &usualSignals_);
}

TracedPrograms::~TracedPrograms() {
    if (errors_ >= 0) close(errors_);
    sigprocmask(SIG_SETMASK, &usualSignals_, nullptr);
}

bool TracedPrograms::Start(const std::vector<std::string>& command) {
    std::vector<char*> words;
    for (const std::string& word : command)
        words.push_back(const_cast<char*>(word.c_str()));
    words.push_back(nullptr);

    int errors[2], go[2], failure[2];
    if (pipe2(errors, O_CLOEXEC) != 0) return false;
    if (pipe2(go, O_CLOEXEC) != 0 || pipe2(failure, O_CLOEXEC) != 0) return false;
    const pid_t child = fork();
    if (child == 0) {
        char signal;
        // The program may not begin before the parent traces this process, or its stop at exec
        // would be missed.
        if (read(go[0], &signal, 1) != 1) _exit(127);
        // The mask survives execvp, so the program would otherwise begin with SIGCHLD blocked.
        sigprocmask(SIG_SETMASK, &usualSignals_, nullptr);
        dup2(errors[1], STDERR_FILENO);
        execvp(words.front(), words.data());
        if (write(failure[1], "!", 1) != 1) _exit(126);
        _exit(127);
    }
    close(errors[1]);
    close(go[0]);
    close(failure[1]);
    const bool isTraced = child > 0 && ptrace(PTRACE_SEIZE, child, nullptr, kOptions) == 0 &&
                          write(go[1], "!", 1) == 1;
    close(go[1]);
    char answer;
    // A successful exec closes the child's end through O_CLOEXEC, and read returns 0. A failed one
    // sends a byte, and read returns 1.
    const bool isStarted = isTraced && read(failure[0], &answer, 1) == 0;
    close(failure[0]);
    if (!isStarted) {
        close(errors[0]);
        int status = 0;
        if (child > 0) kill(child, SIGKILL);
        // PTRACE_O_TRACEEXIT can make even a dying child stop once more. It is let go on until it
        // is gone, so that nothing of it is left for a later Wait.
        while (child > 0 && waitpid(child, &status, __WALL) == child && WIFSTOPPED(status))
            ptrace(PTRACE_CONT, child, nullptr, nullptr);
        return false;
    }
    errors_ = errors[0];
    fcntl(errors_, F_SETFL, O_NONBLOCK);
    first_ = child;
    threads_[child].process = child;
    processes_[child];
    return true;
}

void TracedPrograms::Run() {
    Stop stop;
    while (!processes_.empty() && Wait(stop))
        Handle(stop);
    // What was written just before the end may still be in the pipe.
    ReadErrors();
}

bool TracedPrograms::Wait(Stop& stop) {
    // Hold has already taken these from waitpid, which won't report them again.
    if (!stops_.empty()) {
        stop = stops_.front();
        stops_.pop_front();
        return true;
    }
    for (;;) {
        ReadErrors();
        stop.thread = waitpid(-1, &stop.status, __WALL | WNOHANG);
        if (stop.thread > 0) return true;
        if (stop.thread < 0 && errno != EINTR) return false;
        pollfd errors{errors_, POLLIN, 0}; // none: only the signal counts
        ppoll(&errors, 1, nullptr, &usualSignals_);
    }
}

// People who started the program from a terminal go on reading there.
void TracedPrograms::ReadErrors() {
    char piece[4096];
    while (errors_ >= 0) {
        const ssize_t count = read(errors_, piece, sizeof piece);
        if (count < 0) return;
        if (count == 0) {
            // All writers have closed the pipe. An unfinished last line gets a newline, so that it
            // is told too.
            close(std::exchange(errors_, -1));
            if (line_.empty()) return;
            piece[0] = '\n';
        } else if (write(STDERR_FILENO, piece, count) < 0) {
            // Nobody reads there.
        }
        // With "ab\ncd", ab is told and cd waits in line_ for the next piece. At the end count is
        // 0, yet the added newline has to be gone through.
        for (const char each : std::string(piece, std::max<ssize_t>(count, 1))) {
            if (each != '\n') {
                line_ += each;
                continue;
            }
            // Children can write to the same pipe, so the first process stands for whoever wrote
            // the line.
            DebugEvent event{DebugEvent::Kind::DebugString, first_, first_};
            event.text = std::exchange(line_, {});
            Tell(event);
        }
    }
}

void TracedPrograms::Resume(pid_t thread, int signal) {
    const auto found = threads_.find(thread);
    if (found != threads_.end()) found->second.isStopped = false;
    ptrace(PTRACE_CONT, thread, nullptr, static_cast<long>(signal));
}

void TracedPrograms::Handle(const Stop& stop) {
    const auto [id, status] = stop;
    if (!WIFSTOPPED(status)) return OnGone(id, status);
    const auto found = threads_.find(id);
    if (found == threads_.end()) {
        // A new thread's first stop and its parent's news of the birth come in either order.
        // Whichever is second calls Begin; until then the new thread stands still.
        const auto birth = births_.extract(id);
        if (birth.empty())
            early_.insert(id);
        else
            Begin(id, birth.mapped());
        return;
    }
    found->second.isStopped = true;
    const int signal = WSTOPSIG(status);
    switch (const int event = status >> 16) {
    case 0:
        return OnSignal(id, signal);
    case PTRACE_EVENT_CLONE:
    case PTRACE_EVENT_FORK:
    case PTRACE_EVENT_VFORK:
        OnBirth(id, event);
        return Resume(id);
    case PTRACE_EVENT_EXEC:
        OnExec(id);
        return Resume(id);
    case PTRACE_EVENT_EXIT:
        OnEnding(id, static_cast<int>(GetMessage(id)));
        return Resume(id);
    case PTRACE_EVENT_STOP:
        // Left over from an interrupt, or the end of a group stop. With another signal the process
        // was stopped as by Ctrl+Z.
        if (signal == SIGTRAP) return Resume(id);
        found->second.isStopped = false; // it waits for the user to let it go on
        ptrace(PTRACE_LISTEN, id, nullptr, nullptr);
        return;
    default: {
        DebugEvent unknown{DebugEvent::Kind::Unknown, found->second.process, id};
        unknown.code = event;
        Tell(unknown);
        return Resume(id);
    }
    }
}

// --- Threads and processes ---

void TracedPrograms::OnBirth(pid_t parent, int event) {
    const auto id = static_cast<pid_t>(GetMessage(parent));
    const pid_t process = threads_[parent].process;
    const Birth birth{processes_[process], process, event != PTRACE_EVENT_FORK};
    if (early_.erase(id))
        Begin(id, birth);
    else
        births_.emplace(id, birth);
}

void TracedPrograms::Begin(pid_t id, const Birth& birth) {
    if (!IsProcess(id)) {
        // Entered before Tell, so that a dump made for this event counts the new thread too.
        threads_[id] = {birth.process, true};
        Tell({DebugEvent::Kind::ThreadCreated, birth.process, id});
        return Resume(id);
    }
    Process process = birth.parent;
    if (!followsChildren_) {
        // Forked memory has our breakpoints in it, and without a tracer a hit would kill the
        // child. In shared memory they stay, since the parent still needs them.
        if (!birth.sharesMemory) {
            Remove(process.programStart, id);
            Remove(process.loaderHook, id);
        }
        ptrace(PTRACE_DETACH, id, nullptr, nullptr);
        return;
    }
    process.isAnnounced = false; // it is nearly always another program soon
    process.fault.reset();
    processes_[id] = process;
    threads_[id] = {id, true};
    Resume(id);
}

// All other threads are gone, and the one that asked has the number of the process.
void TracedPrograms::OnExec(pid_t thread) {
    std::erase_if(threads_, [&](const auto& each) {
        return each.second.process == thread && each.first != thread;
    });
    threads_[thread] = {thread, true};
    // The old program's modules and breakpoints went with its memory.
    Process& process = processes_[thread] = {};
    const ProcessMemory memory(thread);
    // The libraries aren't loaded yet. When the thread reaches the program's first instruction
    // they are, and OnBreakpoint reads the list there.
    Set(process.programStart, thread, LoaderList(thread, memory).GetProgramStart());
    Announce(thread, thread);
}

void TracedPrograms::OnEnding(pid_t thread, int status) {
    Thread& ending = threads_[thread];
    ending.isEnding = true;
    Process& process = processes_[ending.process];
    const int signal = status & 0x7f;
    // The signal told at first chance now ends the process, so it is told again for the thread
    // that raised it. The reset keeps other dying threads from repeating it.
    if (signal != 0 && process.fault && process.fault->signal.si_signo == signal) {
        DebugEvent event{DebugEvent::Kind::Exception, ending.process, process.fault->thread};
        event.signal = process.fault->signal;
        process.fault.reset();
        Tell(event);
    }
    // The ending thread is marked already and doesn't count itself. The last to end needn't be the
    // first thread of its process.
    const bool isLast = std::none_of(threads_.begin(), threads_.end(), [&](const auto& each) {
        return each.second.process == ending.process && !each.second.isEnding;
    });
    DebugEvent event{isLast ? DebugEvent::Kind::ProcessExited : DebugEvent::Kind::ThreadExited,
                     ending.process, thread};
    // A status of 0x0300 gives 3; 0x8b, signal 11 with the flag for a core, gives 139.
    event.code = signal ? 128 + signal : status >> 8 & 0xff; // as shells have it
    Tell(event);
}

void TracedPrograms::OnGone(pid_t thread, int status) {
    const auto found = threads_.find(thread);
    if (found == threads_.end()) return;
    if (!found->second.isEnding) OnEnding(thread, status); // it was killed
    // Only the first thread bears the number of its process, and Linux reports its end after those
    // of the others. Run stops once the last process is erased.
    const bool isProcess = processes_.erase(thread) > 0;
    std::erase_if(threads_, [&](const auto& each) {
        return each.first == thread || (isProcess && each.second.process == thread);
    });
}

void TracedPrograms::Announce(pid_t process, pid_t thread) {
    // Marked before Tell, which would otherwise call this again without end.
    if (std::exchange(processes_[process].isAnnounced, true)) return;
    DebugEvent event{DebugEvent::Kind::ProcessCreated, process, thread};
    std::error_code error;
    event.text = std::filesystem::read_symlink("/proc/" + std::to_string(process) + "/exe", error);
    for (const MemoryRegion& region : ListMemory(process)) {
        if (region.file != event.text) continue;
        event.base = region.start;
        break;
    }
    Tell(event);
}

void TracedPrograms::Tell(DebugEvent event) {
    const auto process = processes_.find(event.process);
    // ProcessCreated has to come before the other events of a process, except lines of text, which
    // aren't tied to a stop.
    if (process != processes_.end() && !process->second.isAnnounced &&
        event.kind != DebugEvent::Kind::DebugString)
        Announce(event.process, event.thread);
    const user_regs_struct registers = GetRegisters(event.thread);
    event.address = registers.rip;
    event.threadBase = registers.fs_base;
    listener_(event);
}

// --- Signals ---

void TracedPrograms::OnSignal(pid_t thread, int signal) {
    // Our own breakpoints are kept from the program, which SIGTRAP would kill.
    if (signal == SIGTRAP && OnBreakpoint(thread)) return Resume(thread);
    if (IsFault(signal)) {
        const pid_t process = threads_[thread].process;
        ThreadFault fault{thread};
        ptrace(PTRACE_GETSIGINFO, thread, nullptr, &fault.signal);
        // Remembered for OnEnding. The program still gets the signal and may handle it, and then
        // no second event follows.
        processes_[process].fault = fault;
        DebugEvent event{DebugEvent::Kind::Exception, process, thread};
        event.isFirstChance = true;
        event.signal = fault.signal;
        Tell(event);
    }
    Resume(thread, signal);
}

bool TracedPrograms::OnBreakpoint(pid_t thread) {
    const pid_t id = threads_[thread].process;
    Process& process = processes_[id];
    user_regs_struct registers = GetRegisters(thread);
    // The processor has already passed the one-byte instruction: with rip at 0x401001, the
    // breakpoint is at 0x401000.
    const uint64_t address = registers.rip - 1;
    const ProcessMemory memory(thread);
    if (address == process.programStart.address) {
        // Needed once: with the old instruction back and rip on it, the program begins as usual.
        // From here on the loader's hook tells of changes.
        Remove(process.programStart, thread);
        registers.rip = address;
        ptrace(PTRACE_SETREGS, thread, nullptr, &registers);
        UpdateModules(thread);
        Set(process.loaderHook, thread, LoaderList(thread, memory).GetHook());
        DebugEvent event{DebugEvent::Kind::Exception, id, thread};
        event.isFirstChance = true;
        ptrace(PTRACE_GETSIGINFO, thread, nullptr, &event.signal);
        Tell(event);
        return true;
    }
    if (address != process.loaderHook.address) return false;
    // The hook is a function that does nothing: it returns at once.
    if (!memory.Read(registers.rsp, registers.rip)) return false;
    registers.rsp += sizeof registers.rip;
    ptrace(PTRACE_SETREGS, thread, nullptr, &registers);
    UpdateModules(thread);
    return true;
}

void TracedPrograms::UpdateModules(pid_t thread) {
    const pid_t id = threads_[thread].process;
    const LoaderList list(thread, ProcessMemory(thread));
    // The loader calls the hook before a change, when the list isn't settled, and again after it,
    // when this goes on.
    if (!list.IsComplete()) return;
    std::map<uint64_t, std::string> modules;
    for (const LoaderList::Module& module : list.GetModules())
        if (!module.name.empty()) modules[module.base] = module.name; // the program has no name
    modules.swap(processes_[id].modules);
    const std::map<uint64_t, std::string>& before = modules;
    const std::map<uint64_t, std::string> now = processes_[id].modules;
    const auto tell = [&](DebugEvent::Kind kind, const auto& from, const auto& without) {
        for (const auto& [base, name] : from) {
            // Another name at the same base is another module: with a.so before and b.so now, a.so
            // is told as unloaded, then b.so as loaded.
            if (without.contains(base) && without.at(base) == name) continue;
            DebugEvent event{kind, id, thread};
            event.base = base;
            event.text = name;
            Tell(event);
        }
    };
    tell(DebugEvent::Kind::ModuleUnloaded, before, now);
    tell(DebugEvent::Kind::ModuleLoaded, now, before);
}

// --- Dumps ---

std::vector<pid_t> TracedPrograms::Hold(pid_t process) {
    // One that has begun another program stands still until that runs, which may wait for us.
    constexpr int kLongestWait = 200; // ms
    std::vector<pid_t> stopped;
    for (auto& [id, thread] : threads_) {
        if (thread.process != process) continue;
        if (!thread.isStopped && !thread.isEnding) {
            ptrace(PTRACE_INTERRUPT, id, nullptr, nullptr);
            Stop stop{};
            for (int waited = 0; stop.thread == 0 && waited < kLongestWait; ++waited) {
                // Asks for this thread alone, so that the stops of others stay for Wait.
                stop.thread = waitpid(id, &stop.status, __WALL | WNOHANG);
                if (stop.thread == 0) usleep(1000);
            }
            // Not stopped in time, it is left out. Its interrupt can still take effect later, and
            // Handle then resumes it.
            if (stop.thread <= 0) continue;
            thread.isStopped = WIFSTOPPED(stop.status);
            // Another stop, or the thread's end, may come before the interrupt. Handle has yet to
            // deal with that, so it is queued and Release leaves the thread alone.
            thread.isHeld = thread.isStopped && stop.status >> 16 == PTRACE_EVENT_STOP;
            if (!thread.isHeld) stops_.push_back(stop); // something happened just then
        }
        if (thread.isStopped) stopped.push_back(id);
    }
    return stopped;
}

void TracedPrograms::Release(pid_t process) {
    // Frees only what Hold itself stopped. The event's own thread goes on when its handler is
    // done.
    for (auto& [id, thread] : threads_)
        if (thread.process == process && std::exchange(thread.isHeld, false)) Resume(id);
}
