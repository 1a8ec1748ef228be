// Threads and locks.

#include "platform/time.h"
#include "platform/time/kernel_object.h"

#include <SDL_system.h>
#include <SDL_thread.h>
#include <pthread.h>
#include <sched.h>
#include <unistd.h>

#include <atomic>
#include <thread>

using namespace platform;

namespace {

// Lives until both the thread and the last user of its handle are done.
class ThreadObject : public KernelObject {
public:
    // It doesn't reset itself: once the thread has ended, every later wait succeeds at once.
    ThreadObject(THREADPROC procedure, void* parameter)
        : KernelObject(false), procedure_(procedure), parameter_(parameter) {}

    bool Start() { // false: it was started before
        if (isStarted_.exchange(true)) return false;
        // Counted before the thread exists. Otherwise a handle closed at once could delete the
        // object while the thread is about to use it.
        users_++;
        std::thread([this] { Run(); }).detach();
        return true;
    }
    // Before the thread runs the priority is only noted, and Run applies it. After its end it is
    // noted too, but no longer applied.
    void SetPriority(int priority) {
        std::lock_guard lock(priorityMutex_);
        priority_ = priority;
        if (isRunning_) ApplyPriority();
    }
    DWORD ExitCode() const { return exitCode_; }
    void Close() override { Release(); }

private:
    void Run() {
        {
            std::lock_guard lock(priorityMutex_);
            id_ = pthread_self();
            number_ = gettid();
            isRunning_ = true;
            ApplyPriority();
        }
        exitCode_ = procedure_(parameter_);
        {
            // The thread is detached, so `id_` means nothing once it has ended. From here on
            // SetPriority leaves it alone.
            std::lock_guard lock(priorityMutex_);
            isRunning_ = false;
        }
        // The exit code is stored by now, so whoever waited can read it. Release comes last, as it
        // may delete this object.
        Signal();
        Release();
    }
    void Release() {
        // One user is the handle, the other the running thread. A thread that was never started
        // goes with its handle.
        if (--users_ == 0) delete this;
    }
    // Plain users have to ask the desktop's service for it, which SDL does. It may refuse; the thread
    // then goes on as a plain one.
    void ApplyPriority() {
        bool isRealTime = priority_ == THREAD_PRIORITY_TIME_CRITICAL;
        sched_param parameter{};
        // SCHED_OTHER takes no priority but 0, so lowest, normal and highest all come out the
        // same; only THREAD_PRIORITY_TIME_CRITICAL makes a difference.
        parameter.sched_priority = isRealTime ? sched_get_priority_min(SCHED_RR) : 0;
        int error = pthread_setschedparam(id_, isRealTime ? SCHED_RR : SCHED_OTHER, &parameter);
        if (error && isRealTime)
            SDL_LinuxSetThreadPriorityAndPolicy(number_, SDL_THREAD_PRIORITY_TIME_CRITICAL,
                                                SCHED_RR);
    }

    THREADPROC procedure_;
    void* parameter_;
    std::atomic<int> users_ = 1;
    std::atomic<bool> isStarted_ = false;
    std::atomic<DWORD> exitCode_ = STILL_ACTIVE;
    std::mutex priorityMutex_;
    int priority_ = THREAD_PRIORITY_NORMAL;
    bool isRunning_ = false;
    pthread_t id_{};
    pid_t number_ = 0;
};

ThreadObject* ThreadOf(HANDLE handle) {
    // Null for a null handle and for objects that aren't threads, such as events; the callers
    // check for it.
    return dynamic_cast<ThreadObject*>(ObjectOf(handle));
}

} // namespace

struct Lock {
    std::recursive_mutex mutex;
};

HANDLE CreateThread(void*, UINT_PTR, THREADPROC procedure, void* parameter, DWORD flags,
                    DWORD* id) {
    if (!procedure) return nullptr;
    static std::atomic<DWORD> lastId = 0;
    if (id) *id = ++lastId;
    auto* thread = new ThreadObject(procedure, parameter);
    if (!(flags & CREATE_SUSPENDED)) thread->Start();
    // ObjectOf turns the bare pointer back into a KernelObject, so it has to be one when it
    // becomes a HANDLE.
    return static_cast<KernelObject*>(thread);
}

// Answers how often the thread had been suspended.
DWORD ResumeThread(HANDLE handle) {
    ThreadObject* thread = ThreadOf(handle);
    // 1 if this call started the thread, 0 if it was running or done already.
    return thread ? thread->Start() : 0xFFFFFFFF;
}

BOOL SetThreadPriority(HANDLE handle, int priority) {
    ThreadObject* thread = ThreadOf(handle);
    if (thread) thread->SetPriority(priority);
    return thread != nullptr;
}

BOOL GetExitCodeThread(HANDLE handle, DWORD* code) {
    ThreadObject* thread = ThreadOf(handle);
    if (!thread || !code) return FALSE;
    *code = thread->ExitCode();
    return TRUE;
}

DWORD GetCurrentThreadId() {
    return static_cast<DWORD>(gettid());
}

void InitializeCriticalSection(CRITICAL_SECTION* section) {
    // The section holds only a pointer, so it has to be initialized before it is entered and
    // deleted to free the lock.
    section->lock = new Lock;
}
void DeleteCriticalSection(CRITICAL_SECTION* section) {
    delete section->lock;
    section->lock = nullptr;
}
void EnterCriticalSection(CRITICAL_SECTION* section) {
    section->lock->mutex.lock();
}
BOOL TryEnterCriticalSection(CRITICAL_SECTION* section) {
    return section->lock->mutex.try_lock();
}
void LeaveCriticalSection(CRITICAL_SECTION* section) {
    section->lock->mutex.unlock();
}

HANDLE GetCurrentProcess() {
    // There is no object behind it; GetProcessAffinityMask ignores the handle it gets.
    return nullptr;
}

BOOL GetProcessAffinityMask(HANDLE, DWORD_PTR* ofProcess, DWORD_PTR* ofSystem) {
    cpu_set_t allowed;
    if (sched_getaffinity(0, sizeof(allowed), &allowed)) return FALSE;
    DWORD_PTR mask = 0;
    // One bit for each processor: 0 and 2 give a mask of 5. Processors from 64 on have no place in
    // it.
    for (int i = 0; i < 64; i++)
        if (CPU_ISSET(i, &allowed)) mask |= DWORD_PTR{1} << i;
    if (ofProcess) *ofProcess = mask;
    if (ofSystem) *ofSystem = mask;
    return TRUE;
}
