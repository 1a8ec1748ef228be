/*
 * Writes a core file of a process that asks for it in a block of shared memory, which is found
 * through the parent process. WriteDumpFromSharedBlock maps the block, lets CreateDumpFile choose
 * the file and WriteDump fill it, then leaves 1 or 0 in the block as the result. The threads stand
 * still only while WriteDump runs, since StoppedThreads lets them go when it is destroyed.
 */
#include "report/dump_mode.h"

#include "core/logging/tharvex_params.h"
#include "report/core_file.h"
#include "report/process_memory.h"
#include "report/report_output.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <string>
#include <vector>

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/ptrace.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

// The block, when it is one of this user's.
class SharedBlock {
public:
    SharedBlock() {
        // The parent's number leads to the block, so the editor has to start this program itself
        // and still be there.
        const int file = open(TharvexParamsPath(getppid()), O_RDWR | O_NOFOLLOW | O_CLOEXEC);
        if (file < 0) return;
        struct stat state {};
        // A shorter file could be mapped too, but touching a page past its end would raise SIGBUS.
        const bool isOurs = fstat(file, &state) == 0 && S_ISREG(state.st_mode) &&
                            state.st_uid == getuid() &&
                            state.st_size >= static_cast<off_t>(sizeof(TharvexParams));
        void* const memory = isOurs ? mmap(nullptr, sizeof(TharvexParams), PROT_READ | PROT_WRITE,
                                           MAP_SHARED, file, 0)
                                    : MAP_FAILED;
        if (memory != MAP_FAILED) params_ = static_cast<TharvexParams*>(memory);
        // The mapping stays when the file is closed.
        close(file);
    }
    ~SharedBlock() {
        if (params_) munmap(params_, sizeof *params_);
    }
    SharedBlock(const SharedBlock&) = delete;
    SharedBlock& operator=(const SharedBlock&) = delete;

    TharvexParams* Get() const { return params_; }

private:
    TharvexParams* params_ = nullptr;
};

// Holds the threads of a process, but one.
class StoppedThreads {
public:
    StoppedThreads(pid_t process, pid_t leftOut) {
        const std::string folder = "/proc/" + std::to_string(process) + "/task";
        // Reads the folder until a pass adds none: with 3 threads and a fourth that comes
        // meanwhile, the passes end at 3, 4 and 4. SIZE_MAX makes the first pass happen.
        for (size_t before = SIZE_MAX; before != threads_.size();) { // new ones may come meanwhile
            before = threads_.size();
            std::error_code error;
            for (const auto& entry : std::filesystem::directory_iterator(folder, error)) {
                const pid_t thread = std::stoi(entry.path().filename());
                if (thread != leftOut && !Has(thread)) Stop(thread);
            }
        }
    }
    ~StoppedThreads() {
        for (size_t i = 0; i < threads_.size(); ++i)
            ptrace(PTRACE_DETACH, threads_[i], nullptr, signals_[i]);
    }
    StoppedThreads(const StoppedThreads&) = delete;
    StoppedThreads& operator=(const StoppedThreads&) = delete;

    const std::vector<pid_t>& Get() const { return threads_; }

private:
    bool Has(pid_t thread) const {
        return std::find(threads_.begin(), threads_.end(), thread) != threads_.end();
    }

    void Stop(pid_t thread) {
        int status = 0;
        // PTRACE_SEIZE alone doesn't stop a thread, so an interrupt follows. __WALL lets waitpid
        // see threads made with clone as well.
        if (ptrace(PTRACE_SEIZE, thread, nullptr, nullptr) != 0 ||
            ptrace(PTRACE_INTERRUPT, thread, nullptr, nullptr) != 0 ||
            waitpid(thread, &status, __WALL) != thread || !WIFSTOPPED(status))
            return;
        // Both lists grow together, so signals_[i] belongs to threads_[i]. A status of 0x0b7f is a
        // stop by signal 11, which is kept for the detach; 0x80057f has an event in its upper half
        // and gives 0.
        threads_.push_back(thread);
        // A signal that came first still has to arrive.
        signals_.push_back(status >> 16 == 0 ? WSTOPSIG(status) : 0);
    }

    std::vector<pid_t> threads_;
    std::vector<long> signals_;
};

int CreateDumpFile(TharvexParams& params, std::string& path) {
    // The text may fill its field without a closing zero.
    path.assign(params.dumpPath, strnlen(params.dumpPath, sizeof params.dumpPath));
    const int file = path.empty() ? -1 : CreateReportFile(path);
    if (file >= 0) return file;
    const int other = ReporterFallbackDumpFile(ReportFileKind::Error, &path);
    if (other < 0) return other;
    std::error_code error;
    // The name may be relative to this program's folder, so the block gets the full path.
    const std::string full = std::filesystem::absolute(path, error);
    snprintf(params.dumpPath, sizeof params.dumpPath, "%s", full.c_str());
    return other;
}

bool WriteDump(const TharvexParams& params, int file) {
    const auto process = static_cast<pid_t>(params.processId);
    const StoppedThreads threads(process, static_cast<pid_t>(params.writerThreadId));
    if (threads.Get().empty()) return false;
    ThreadFault fault{static_cast<pid_t>(params.faultingThreadId)};
    // exceptionPointers is an address in the other process, where a siginfo_t is read. If that
    // fails, the dump is written without a fault.
    const bool hasFault = params.exceptionPointers != 0 &&
                          ProcessMemory(process).Read(params.exceptionPointers, fault.signal);
    return WriteCoreFile(file, process, threads.Get(), hasFault ? &fault : nullptr,
                         params.dumpType);
}

} // namespace

void WriteDumpFromSharedBlock() {
    const SharedBlock block;
    TharvexParams* const params = block.Get();
    if (!params) return;
    // Stays 0 on each way out but success, so a failure needs no further answer.
    params->result = 0;
    std::string path;
    const int file = CreateDumpFile(*params, path);
    if (file < 0) return;
    const bool isWritten = WriteDump(*params, file);
    if (close(file) == 0 && isWritten)
        params->result = 1;
    else
        unlink(path.c_str());
}
