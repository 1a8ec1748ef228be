/*
 * Start hands a batch of jobs to a thread, Run writes them one after the other, and Finish joins
 * the thread and reports. No lock guards jobs_: Start and Finish change it only after a join.
 */
#include "document/background_writer.h"

#include "core/files/file_operations.h"
#include "core/logging/exceptions.h"
#include "score/stream/score_out_memory.h"

namespace {

bool WriteFile(const BackgroundWriter::Job& job) {
    try {
        const std::vector<uint8_t> bytes = job.score->Finish();
        return ReplaceFileContents(job.path, bytes.data(), bytes.size());
    } catch (const std::exception&) {
        return false;
    }
}

} // namespace

BackgroundWriter::BackgroundWriter() = default;

BackgroundWriter::~BackgroundWriter() {
    Finish();
}

void BackgroundWriter::Start(std::vector<Job> jobs) {
    Finish();
    jobs_ = std::move(jobs);
    for (Job& job : jobs_)
        job.path = job.path.DeepCopy(); // the thread's own
    hasFailed_ = false;
    // Set before the thread starts, or a quick Run could clear it first and leave it true for
    // good.
    isBusy_ = true;
    thread_ = std::thread([this] { Run(); });
}

void BackgroundWriter::Run() {
    for (const Job& job : jobs_)
        if (!WriteFile(job)) hasFailed_ = true; // the others are written all the same
    isBusy_ = false;
}

bool BackgroundWriter::Finish() {
    if (thread_.joinable()) thread_.join();
    jobs_.clear();
    return !hasFailed_;
}
