#pragma once

#include <cstdint>
#include <vector>

#include <csignal>
#include <sys/types.h>

// What a thread died of, or may die of.
struct ThreadFault {
    pid_t thread = 0;
    siginfo_t signal{};
};

constexpr uint32_t kWithAllMemory = 2; // of the types of dumps

// Writes a core file, which debuggers open together with the program. It has the registers and
// stacks of the threads and the modules' writable data. The threads have to be stopped, and traced
// by this one.
bool WriteCoreFile(int file, pid_t process, const std::vector<pid_t>& threads,
                   const ThreadFault* fault, uint32_t dumpType);
