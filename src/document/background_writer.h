#pragma once

#include "core/non_copyable.h"
#include "core/text/text.h"

#include <atomic>
#include <memory>
#include <thread>
#include <vector>

class ScoreOutMemory;

// Compresses scores and writes their files on a thread of its own, so that nobody waits for it.
class BackgroundWriter : NonCopyable {
public:
    struct Job {
        String path;
        std::unique_ptr<ScoreOutMemory> score;
    };

    BackgroundWriter();
    ~BackgroundWriter();

    void Start(std::vector<Job> jobs); // after those that are still being written
    bool IsBusy() const { return isBusy_; }
    // Waits for the end. False when any of the files could not be written.
    bool Finish();

private:
    void Run();

    std::vector<Job> jobs_; // the thread's while it runs
    std::thread thread_;
    std::atomic<bool> isBusy_ = false;
    std::atomic<bool> hasFailed_ = false;
};
