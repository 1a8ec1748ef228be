/*
 * Starts a program as a child process and drives it through a Unix socket whose path it gets in
 * its environment. Each Send opens a connection, waiting for the socket if the program is still
 * starting, and passes on one command at a time, reading the answer before the next. The process
 * id ties the rest together: it stays positive until WaitForEnd has collected the exit status, and
 * the destructor kills whatever is still running.
 */
#include "support/driven_program.h"

#include "support/start_program.h"

#include <gtest/gtest.h>

#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <sys/resource.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

DrivenProgram::DrivenProgram(const std::string& test, const std::string& argument) {
    // /proc/self/exe is the running test program itself; the filter picks the one test, which has
    // to be allowed explicitly because it is disabled.
    Start(
        {"/proc/self/exe", "--gtest_filter=" + test, "--gtest_also_run_disabled_tests", argument});
}

DrivenProgram::DrivenProgram(const std::string& program, std::vector<std::string> arguments) {
    arguments.insert(arguments.begin(), program);
    Start(arguments);
}

namespace {

// WNOWAIT leaves the ended child to be collected, so that waitpid can still get its exit status
// later. With WNOHANG, si_pid stays 0 while the child runs.
bool HasEnded(pid_t process) {
    siginfo_t state{};
    waitid(P_PID, static_cast<id_t>(process), &state, WEXITED | WNOHANG | WNOWAIT);
    return state.si_pid == process;
}

// Waits until the program has opened its socket; -1 when it doesn't.
int Connect(const std::string& path, pid_t process) {
    constexpr auto kStartTime = std::chrono::minutes(3);
    sockaddr_un address{};
    address.sun_family = AF_UNIX;
    // One byte less than the array holds, so that the path keeps its terminating zero.
    path.copy(address.sun_path, sizeof address.sun_path - 1);
    const int connection = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const auto end = std::chrono::steady_clock::now() + kStartTime;
    // Connecting fails until the program listens, so it is tried every 20 ms; a program that has
    // already ended cuts the wait short.
    while (connect(connection, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0) {
        if (HasEnded(process) || std::chrono::steady_clock::now() > end) {
            close(connection);
            return -1;
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    return connection;
}

enum class Answer { Ok, Error, Ended };

// Sends one command and collects lines up to "ok" or one that begins with "error ". Ended means
// that the connection closed before either came.
Answer SendLine(FILE* stream, const std::string& line, std::string& answers) {
    const std::string command = line + "\n";
    // Without MSG_NOSIGNAL, writing to a program that has gone would raise SIGPIPE and end the
    // tests too.
    if (send(fileno(stream), command.data(), command.size(), MSG_NOSIGNAL) < 0)
        return Answer::Ended;
    char* buffer = nullptr;
    size_t capacity = 0;
    Answer result = Answer::Ended;
    while (getline(&buffer, &capacity, stream) > 0) {
        const std::string answer = buffer;
        answers += answer;
        if (answer == "ok\n") result = Answer::Ok;
        if (answer.starts_with("error ")) result = Answer::Error;
        if (result != Answer::Ended) break;
    }
    std::free(buffer);
    return result;
}

} // namespace

// The editor of a user who has seen it before and knows which MIDI devices come and go. True:
// nobody meets the welcome.
static bool SwitchWelcomeOff() {
    const char* const home = std::getenv("VELLOMAR_HOME");
    if (!home) return false;
    const std::filesystem::path folder =
        std::filesystem::path(home) / "settings" / "Vellomar Software";
    const std::filesystem::path settings = folder / "User settings.txt";
    // Settings that exist already are left as they are.
    if (std::filesystem::exists(settings)) return true;
    std::filesystem::create_directories(folder);
    std::ofstream(settings) << "{\nSoftware\n{\nVellomar Software\n{\nVellomar 4\n{\nPreferences\n"
                               "{\nWelcomeDialog \"False\"\n"
                               "EquipmentShownAtStart \"False\"\n"
                               "YesNoNotAgainMessages\n{\nMIDIDevices \"0\"\n}\n}\n}\n}\n}\n}\n";
    return true;
}

// Before a test stores settings from this process, which would bring it back.
[[maybe_unused]] static const bool isWelcomeOff = SwitchWelcomeOff();

void DrivenProgram::Start(const std::vector<std::string>& commandLine) {
    SwitchWelcomeOff();
    static int count = 0;
    // The process id and the count keep the paths apart, both between test processes and between
    // programs started by one.
    socket_ = "/tmp/vellomar-gui." + std::to_string(getpid()) + "." + std::to_string(++count);
    std::vector<std::string> words = commandLine;
    // Drops the empty default of the constructor's argument, which would otherwise reach the
    // program as a word.
    std::erase(words, "");
    process_ =
        StartProgram(words, {"VELLOMAR_CONTROL=" + socket_, "VELLOMAR_DISPLAY=headless:1024x700"});
}

DrivenProgram::~DrivenProgram() {
    // WaitForEnd leaves 0 here once the child is collected; kill with 0 would hit the test's own
    // process group.
    if (process_ <= 0) return;
    kill(process_, SIGKILL);
    waitpid(process_, nullptr, 0);
    unlink(socket_.c_str());
}

// Stops at the first command that isn't answered with "ok". That fails the test, unless the
// command was "quit" and the connection simply closed.
std::string DrivenProgram::Send(const std::string& commands) {
    const int connection = Connect(socket_, process_);
    if (connection < 0) {
        ADD_FAILURE() << "no program answers at " << socket_;
        return "";
    }
    // The stream takes over the descriptor, so fclose below closes the connection as well.
    FILE* const stream = fdopen(connection, "r");
    std::string answers;
    std::istringstream lines(commands);
    for (std::string line; std::getline(lines, line);) {
        if (const Answer answer = SendLine(stream, line, answers); answer != Answer::Ok) {
            EXPECT_TRUE(answer == Answer::Ended && line == "quit") << commands << answers;
            break;
        }
    }
    std::fclose(stream);
    return answers;
}

void DrivenProgram::Suspend(bool on) {
    kill(process_, on ? SIGSTOP : SIGCONT);
}

void DrivenProgram::LimitFileSize(unsigned long bytes) {
    rlimit limit{};
    // Reads the present limits first, so that the hard limit is kept and only the soft one
    // changes.
    prlimit(process_, RLIMIT_FSIZE, nullptr, &limit);
    limit.rlim_cur = bytes;
    EXPECT_EQ(prlimit(process_, RLIMIT_FSIZE, &limit, nullptr), 0);
}

int DrivenProgram::WaitForEnd() {
    constexpr auto kEndTime = std::chrono::minutes(3);
    const auto end = std::chrono::steady_clock::now() + kEndTime;
    int status = -1;
    while (waitpid(process_, &status, WNOHANG) == 0) {
        if (std::chrono::steady_clock::now() > end) {
            ADD_FAILURE() << "the program doesn't end: a dialog may be open";
            return -1; // the destructor ends it
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    // The id is free for reuse once the child is collected, so the destructor must not signal it.
    process_ = 0;
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}
