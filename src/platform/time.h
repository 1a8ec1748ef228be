#pragma once

// Timers, the clock and threads.

#include "platform/types.h"

// ---- Timers: WM_TIMER, or `procedure` called by DispatchMessage

// Without a window the answer is a new id, never 0, and `id` may name an existing such timer.
UINT_PTR SetTimer(HWND window, UINT_PTR id, UINT milliseconds, TIMERPROC procedure);
BOOL KillTimer(HWND window, UINT_PTR id);

// ---- The clock: both calls give the same milliseconds, which wrap after 49 days.

DWORD timeGetTime();
DWORD GetTickCount();
struct TIMECAPS {
    UINT wPeriodMin;
    UINT wPeriodMax;
};
UINT timeBeginPeriod(UINT milliseconds);
UINT timeEndPeriod(UINT milliseconds);
UINT timeGetDevCaps(TIMECAPS* capabilities, UINT size);
void Sleep(DWORD milliseconds);

// ---- Threads

using THREADPROC = DWORD (*)(void* parameter);
constexpr DWORD CREATE_SUSPENDED = 4;
constexpr DWORD STILL_ACTIVE = 259;
constexpr DWORD INFINITE = 0xFFFFFFFF;
constexpr DWORD WAIT_OBJECT_0 = 0;
constexpr DWORD WAIT_TIMEOUT = 258;
constexpr DWORD WAIT_FAILED = 0xFFFFFFFF;
constexpr int THREAD_PRIORITY_LOWEST = -2;
constexpr int THREAD_PRIORITY_NORMAL = 0;
constexpr int THREAD_PRIORITY_HIGHEST = 2;
constexpr int THREAD_PRIORITY_TIME_CRITICAL = 15;

HANDLE CreateThread(void* security, UINT_PTR stackSize, THREADPROC procedure, void* parameter,
                    DWORD flags, DWORD* id);
DWORD ResumeThread(HANDLE thread);
BOOL SetThreadPriority(HANDLE thread, int priority); // a refusal by the system is no error
BOOL GetExitCodeThread(HANDLE thread, DWORD* code);
DWORD GetCurrentThreadId();

// Waits for the end of a thread or for an event.
DWORD WaitForSingleObject(HANDLE object, DWORD milliseconds);
// A name makes the event known to other programs of the same user, for as long as this one lives.
HANDLE CreateEvent(void* security, BOOL manualReset, BOOL signalled, const WCHAR* name);
BOOL SetEvent(HANDLE event);
BOOL ResetEvent(HANDLE event);
BOOL CloseHandle(HANDLE object);

// A lock that its holder may take again.
struct CRITICAL_SECTION {
    struct Lock* lock;
};
void InitializeCriticalSection(CRITICAL_SECTION* section);
void DeleteCriticalSection(CRITICAL_SECTION* section);
void EnterCriticalSection(CRITICAL_SECTION* section);
BOOL TryEnterCriticalSection(CRITICAL_SECTION* section);
void LeaveCriticalSection(CRITICAL_SECTION* section);

HANDLE GetCurrentProcess();
BOOL GetProcessAffinityMask(HANDLE process, DWORD_PTR* ofProcess, DWORD_PTR* ofSystem);
