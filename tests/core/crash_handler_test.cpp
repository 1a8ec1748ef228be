/*
 * Runs each crash in a forked child with a dump folder of its own, then reads what was left there
 * and how the child ended. The test process itself never crashes and its signal handlers stay as
 * they are, since the handler is installed only in the child. A dump may come from the handler,
 * from an outside program that shares a memory block with it, or from a direct request.
 */
#include "core/logging/crash_handler.h"

#include <csignal>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include "core/files/disk_file.h"
#include "core/files/disk_folder.h"
#include "core/files/text_files.h"
#include "core/text/ansi_string.h"
#include "core/text/os_text.h"

namespace {

// The dumps that a child process leaves when it runs `act`, and how it ended.
struct Report {
    AnsiString text;
    int signal = 0;
    size_t files = 0;
};

// The default names no existing program, so the dump has to be written by the crashing process
// itself.
Report RunChild(void (*act)(), const String& reportProgram = u"/none") {
    char path[] = "/tmp/vellomar-crash-XXXXXX";
    const DiskFolder folder(OsText::ToString(mkdtemp(path)));
    const pid_t child = fork();
    if (child == 0) {
        // The child is meant to die by the signal, which could otherwise leave a core file.
        const rlimit noCore = {0, 0};
        setrlimit(RLIMIT_CORE, &noCore);
        SetCrashFolder(folder.GetPath());
        InstallCrashHandler(reportProgram);
        act();
        // Leaves without the exit handlers and buffered output that were inherited from the test
        // process.
        _exit(0);
    }
    int status = 0;
    // Dumps are read only after the child has ended, so they can't be half-written.
    waitpid(child, &status, 0);
    Report report;
    report.signal = WIFSIGNALED(status) ? WTERMSIG(status) : 0;
    for (const DiskFile& file : folder.ListFiles()) {
        report.text += file.ReadAnsiText();
        report.files += file.Delete();
    }
    // Works only on an empty folder, hence after the files are deleted. mkdtemp has put the real
    // name into path.
    rmdir(path);
    return report;
}

// Volatile memory and the addition after the call keep the compiler from turning this into a loop,
// so each call takes over 4096 bytes. A stack of 8 MB is used up before 2048 calls.
[[gnu::no_sanitize("address", "undefined")]] int Overflow(int depth) {
    if (depth < 0) return 0; // never, but the compiler has to believe in an end
    volatile char room[4096];
    room[depth % 4096] = 1;
    return Overflow(depth + 1) + room[0];
}

TEST(CrashHandler, ReportsFaultsAndLetsTheSystemGoOn) {
    const Report report = RunChild([] { raise(SIGSEGV); });
    EXPECT_EQ(report.signal, SIGSEGV);
    EXPECT_EQ(report.files, 1u);
    EXPECT_GE(report.text.Find("Signal 11 at address"), 0);
    EXPECT_GE(report.text.Find("libvlmcore"), 0);
}

TEST(CrashHandler, ReportsStackOverflow) {
    const Report report = RunChild([] { Overflow(0); });
    // A handler can't run on a full stack, so a dump here shows that it has another one to run on.
    EXPECT_EQ(report.signal, SIGSEGV);
    EXPECT_EQ(report.files, 1u);
}

// The crash-report program finds what it needs in the shared block and answers there.
TEST(CrashHandler, LetsTheReportProgramWriteTheDump) {
    const DiskFile program = DiskFile::CreateTemporary(u"sh");
    // The block is found by user and parent process, which is the crashed one. The path for the
    // dump starts at byte 20 and is padded with zeros to 260. Setting the first byte is the
    // answer, and notrunc keeps the rest of the block in place. A changed layout needs changes
    // here and in the 292 below.
    WriteAnsiStringToFile(program, R"script(#!/bin/sh
block=/dev/shm/TharvexParams-$(id -u)-$PPID
path=$(dd if=$block bs=1 skip=20 count=260 2>/dev/null | tr -d '\0')
echo "from outside $1 $(stat -c %s $block)" > "$path"
printf '\001' | dd of=$block conv=notrunc 2>/dev/null
)script");
    chmod(OsText(program.GetPath()).Chars(), 0700);
    const Report report = RunChild([] { raise(SIGSEGV); }, program.GetPath());
    EXPECT_EQ(report.signal, SIGSEGV);
    EXPECT_EQ(report.text, "from outside -d 292\n");
    program.Delete();
}

TEST(CrashHandler, DumpsOnDemand) {
    // No signal is involved, so the child ends by itself and signal stays 0.
    const Report report = RunChild([] { _exit(!WriteDiagnosticDump()); });
    EXPECT_EQ(report.signal, 0);
    EXPECT_GE(report.text.Find("on demand"), 0);
}

} // namespace
