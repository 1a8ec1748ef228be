#pragma once

#include <cstdint>

// The block of shared memory by which the crash handler tells the crash-report program what to
// dump. It exists while that program runs.
struct [[gnu::packed]] TharvexParams {
    uint32_t result;         // 1 once the dump is written
    uint32_t processId;      // of the process to dump
    uint32_t writerThreadId; // the thread that asks for the dump; left out of it
    uint32_t faultingThreadId;
    uint32_t dumpType;
    char dumpPath[260];
    uint32_t reserved;
    uint64_t
        exceptionPointers; // address of the fault's siginfo_t in that process; 0 without a fault
};
static_assert(sizeof(TharvexParams) == 292);

// Its file, by the process that asks: several can crash at a time. It is of this user alone, so
// that nobody else can answer or listen.
const char* TharvexParamsPath(int process);
