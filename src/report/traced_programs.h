#pragma once

#include "report/core_file.h"

#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include <sys/user.h>

// Something that a watched program did. It is held until the event has been dealt with.
struct DebugEvent {
    enum class Kind {
        Exception, // a signal that a fault has raised
        ThreadCreated,
        ProcessCreated,
        ThreadExited,
        ProcessExited,
        ModuleLoaded,
        ModuleUnloaded,
        DebugString, // a line on its standard error
        Unknown,
    };

    Kind kind = Kind::Unknown;
    pid_t process = 0;
    pid_t thread = 0;
    uint64_t address = 0; // where the thread stands
    uint64_t threadBase = 0;
    uint64_t base = 0;          // of the program or module
    std::string text{};         // its name, or the line
    int code = 0;               // with which it exits, or of an unknown event
    bool isFirstChance = false; // the program may still deal with the exception
    siginfo_t signal{};
};

// Runs a program, and those that it starts, under the eyes of this one.
class TracedPrograms {
public:
    using Listener = std::function<void(const DebugEvent&)>;
    TracedPrograms(Listener listener, bool followsChildren);
    ~TracedPrograms();
    TracedPrograms(const TracedPrograms&) = delete;
    TracedPrograms& operator=(const TracedPrograms&) = delete;

    bool Start(const std::vector<std::string>& command); // false: there is no such program
    void Run();                                          // until the last one has ended

    // Stops all threads of a process, for a dump; those that don't within a moment are missing.
    std::vector<pid_t> Hold(pid_t process);
    void Release(pid_t process);

private:
    struct Thread {
        pid_t process = 0;
        bool isStopped = false;
        bool isHeld = false;
        bool isEnding = false;
    };
    struct Breakpoint {
        uint64_t address = 0;
        long word = 0; // that stood there
    };
    struct Process {
        Breakpoint programStart; // when the loader has done its work
        Breakpoint loaderHook;
        std::map<uint64_t, std::string> modules; // by their bases
        std::optional<ThreadFault> fault;        // the last one
        bool isAnnounced = false;
    };
    struct Stop {
        pid_t thread;
        int status;
    };
    struct Birth { // of a thread or process
        Process parent;
        pid_t process; // of the parent
        bool sharesMemory;
    };

    bool Wait(Stop& stop);
    void ReadErrors();
    void Handle(const Stop& stop);
    void OnBirth(pid_t parent, int event);
    void Begin(pid_t id, const Birth& birth);
    void OnExec(pid_t thread);
    void OnSignal(pid_t thread, int signal);
    bool OnBreakpoint(pid_t thread);
    void OnEnding(pid_t thread, int status);
    void OnGone(pid_t thread, int status);

    void Tell(DebugEvent event);
    void Announce(pid_t process, pid_t thread);
    void UpdateModules(pid_t thread);
    void Resume(pid_t thread, int signal = 0);

    const Listener listener_;
    const bool followsChildren_;
    std::map<pid_t, Thread> threads_;
    std::map<pid_t, Process> processes_;
    std::map<pid_t, Birth> births_; // that have been told of, but not seen
    std::set<pid_t> early_;         // seen, but not told of
    std::deque<Stop> stops_;        // that came while a process was held
    pid_t first_ = 0;               // process
    int errors_ = -1;               // the programs' standard error
    std::string line_;              // of it, so far
    sigset_t usualSignals_;
};
