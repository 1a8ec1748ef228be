/*
 * Checks crash reports from the outside, by making processes fail and reading what is left on
 * disk. One test forks a child that installs the crash handler and raises a signal; the others run
 * a command under the Report program through Watch, which answers the log. Each test works in a
 * Folder of its own, which is removed at the end, and Dump reads the ELF core files found there.
 * The Report program must lie in the same folder as the tests.
 */
#include "core/files/disk_file.h"
#include "core/files/disk_folder.h"
#include "core/logging/crash_handler.h"
#include "core/text/os_text.h"
#include "support/read_file.h"

#include <gtest/gtest.h>

#include <atomic>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <iterator>
#include <map>
#include <set>
#include <string>
#include <thread>

#include <elf.h>
#include <sys/procfs.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

namespace fs = std::filesystem;

// Copies the characters into a string, since the OsText they belong to is gone when the function
// returns.
std::string GetReportProgram() {
    return OsText(DiskFile(DiskFolder::GetProgramFolder(), u"Report").GetPath()).Chars();
}

// An empty folder that is gone at the end.
class Folder {
public:
    Folder() {
        // An array and not a pointer to a literal, because mkdtemp writes the final name over the
        // six X.
        char path[] = "/tmp/vellomar-report-XXXXXX";
        path_ = mkdtemp(path);
    }
    ~Folder() { fs::remove_all(path_); }

    const fs::path& Get() const { return path_; }
    // What the names begin with, and how many files there are.
    std::map<std::string, int> CountFiles() const {
        std::map<std::string, int> counts;
        for (const auto& entry : fs::directory_iterator(path_)) {
            const std::string name = entry.path().filename();
            // Cuts a name before the first space followed by a 2, so that files differing in what
            // comes after it count together. A name without that, such as errors, is kept whole,
            // because substr accepts npos as a length.
            ++counts[name.substr(0, name.find(" 2"))];
        }
        return counts;
    }

private:
    fs::path path_;
};

// What a debugger would read.
class Dump {
public:
    explicit Dump(const fs::path& path) : bytes_(ReadFile(path)) {
        // A file too short for a header leaves IsCore false and the segments empty. Callers ask
        // IsCore before they use GetThreads, which needs a first segment.
        if (bytes_.size() < sizeof(Elf64_Ehdr)) return;
        const auto* const header = reinterpret_cast<const Elf64_Ehdr*>(bytes_.data());
        isCore_ = memcmp(header->e_ident, ELFMAG, SELFMAG) == 0 && header->e_type == ET_CORE;
        const auto* const first =
            reinterpret_cast<const Elf64_Phdr*>(bytes_.data() + header->e_phoff);
        segments_.assign(first, first + header->e_phnum);
    }

    bool IsCore() const { return isCore_; }

    // Walks the notes, which are expected in the first segment, and keeps the threads in the order
    // of the file.
    std::vector<elf_prstatus> GetThreads() const {
        std::vector<elf_prstatus> threads;
        const Elf64_Phdr& notes = segments_.front();
        for (size_t at = notes.p_offset; at < notes.p_offset + notes.p_filesz;) {
            Elf64_Nhdr note;
            memcpy(&note, bytes_.data() + at, sizeof note);
            // Name and content are padded to multiples of four: a name of 5 bytes takes (5 + 3) /
            // 4 * 4 = 8.
            at += sizeof note + (note.n_namesz + 3) / 4 * 4;
            if (note.n_type == NT_PRSTATUS)
                memcpy(&threads.emplace_back(), bytes_.data() + at, sizeof(elf_prstatus));
            at += (note.n_descsz + 3) / 4 * 4;
        }
        return threads;
    }

    // -1 when it isn't there.
    int Read(const volatile void* address) const {
        const auto wanted = reinterpret_cast<uint64_t>(address);
        for (const Elf64_Phdr& each : segments_)
            if (each.p_type == PT_LOAD && wanted >= each.p_vaddr &&
                wanted < each.p_vaddr + each.p_filesz) {
                int value;
                memcpy(&value, bytes_.data() + each.p_offset + (wanted - each.p_vaddr),
                       sizeof value);
                return value;
            }
        return -1;
    }

private:
    std::string bytes_;
    bool isCore_ = false;
    std::vector<Elf64_Phdr> segments_;
};

// Volatile, so that the child's write really reaches memory before the crash. A forked child has
// its variables at the same addresses as the parent, which lets the parent look this one up in the
// dump.
volatile int g_mark = 1;

// Runs a program under Report, in a folder of its own, and answers the log.
std::string Watch(const Folder& folder, const std::string& command) {
    // Changing to the folder first makes files with relative names land there. The shell creates
    // errors even if nothing is written to it, so CountFiles sees it too.
    const std::string line =
        "cd " + folder.Get().string() + " && '" + GetReportProgram() + "' " + command + " 2>errors";
    // This is the exit status of Report, expected to be 0 even when the watched program fails or
    // can't be started.
    EXPECT_EQ(std::system(line.c_str()), 0);
    for (const auto& entry : fs::directory_iterator(folder.Get()))
        if (entry.path().extension() == ".txt") return ReadFile(entry.path());
    return {};
}

} // namespace

TEST(Report, DumpsAllThreadsOfACrash) {
    const Folder folder;
    const pid_t child = fork();
    if (child == 0) {
        // Keeps the kernel from writing a core file of its own, which could be mistaken for the
        // dump or upset the count of files.
        const rlimit noCore = {0, 0};
        setrlimit(RLIMIT_CORE, &noCore);
        SetCrashFolder(OsText::ToString(folder.Get().c_str()));
        InstallCrashHandler(OsText::ToString(GetReportProgram().c_str()));
        g_mark = 4711;
        std::atomic<bool> isRunning = false;
        std::thread other([&] {
            isRunning = true;
            pause();
        });
        // Without this wait the crash could come before the second thread runs, and the dump is to
        // show both.
        while (!isRunning)
            std::this_thread::yield();
        raise(SIGSEGV);
    }
    int status = 0;
    waitpid(child, &status, 0);
    // The handler must not swallow the crash: the child still has to die of a signal.
    EXPECT_TRUE(WIFSIGNALED(status));

    ASSERT_EQ(std::distance(fs::directory_iterator(folder.Get()), {}), 1);
    const fs::path path = fs::directory_iterator(folder.Get())->path();
    ASSERT_EQ(path.extension(), ".dmp");
    // A dump holds the memory of a process, so it is for its owner alone.
    EXPECT_EQ(fs::status(path).permissions(), fs::perms::owner_read | fs::perms::owner_write);
    const Dump dump(path);
    ASSERT_TRUE(dump.IsCore());
    const std::vector<elf_prstatus> threads = dump.GetThreads();
    ASSERT_GE(threads.size(), 2u); // sanitizers may have some of their own
    // The main thread, whose id is that of the process, raised the signal and must come first.
    EXPECT_EQ(threads.front().pr_pid, child);
    for (const elf_prstatus& thread : threads)
        EXPECT_EQ(thread.pr_cursig, SIGSEGV);
    // The parent's own copy is still 1, so 4711 can only come from the child's memory.
    EXPECT_EQ(dump.Read(&g_mark), 4711);
}

TEST(Report, HasNothingToDumpWithoutACrash) {
    const Folder folder;
    EXPECT_EQ(Watch(folder, "-d"), "");
    EXPECT_EQ(folder.CountFiles(), (std::map<std::string, int>{{"errors", 1}}));
}

TEST(Report, LogsWhatProgramsDo) {
    const Folder folder;
    // ls is a program of its own and ends with 0, the shell ends with 3. The line ends in the
    // expected parts keep a code from matching the beginning of a longer one.
    const std::string log = Watch(folder, "sh -c 'ls . >/dev/null; echo Hello >&2; exit 3'");
    for (const char* const part :
         {"CreateProcess: return value 0x1, command line sh -c", "Created process: thread id",
          "/ls\"", "Load DLL: thread id", "libc.so", "OutputDebugString: \"Hello\"", "code 0x0\r\n",
          "code 0x3\r\n"})
        EXPECT_NE(log.find(part), std::string::npos) << part << "\n" << log;
    // An exit code other than 0 is no error for the log.
    EXPECT_EQ(log.find("Error"), std::string::npos) << log;
    EXPECT_EQ(ReadFile(folder.Get() / "errors"), "Hello\n"); // still there for who reads it
}

TEST(Report, DumpsFaultsTwice) {
    const Folder folder;
    // The shell sends the signal to itself. 0xb is 11, SIGSEGV, logged first as a first chance and
    // then as fatal.
    const std::string log = Watch(folder, "sh -c 'kill -SEGV $$'");
    EXPECT_NE(log.find("first chance 1, code 0xb"), std::string::npos) << log;
    const size_t fatal = log.find("first chance 0, code 0xb");
    ASSERT_NE(fatal, std::string::npos) << log;
    // Looks at the start of the line with the fatal entry. If there is no line break before it,
    // npos + 1 is 0, the start of the log.
    EXPECT_EQ(log.compare(log.rfind('\n', fatal) + 1, 5, "Error"), 0);
    // A missing name gives 0 here, so the check fails with a clear number.
    EXPECT_EQ(folder.CountFiles()["Report Error"], 1);
    for (const auto& entry : fs::directory_iterator(folder.Get())) {
        if (!entry.path().filename().string().starts_with("Report Error")) continue;
        const Dump dump(entry.path());
        ASSERT_TRUE(dump.IsCore());
        EXPECT_EQ(dump.GetThreads().front().pr_cursig, SIGSEGV);
    }
}

TEST(Report, SaysWhenThereIsNoSuchProgram) {
    const Folder folder;
    const std::string log = Watch(folder, "/no/such/program");
    // 0x0 stands for a failed start, where a successful one logs 0x1.
    EXPECT_NE(log.find("return value 0x0"), std::string::npos);
    EXPECT_NE(log.find("Could not run specified program."), std::string::npos);
}
