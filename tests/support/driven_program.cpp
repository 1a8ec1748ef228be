#include "support/driven_program.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

DrivenProgram::DrivenProgram(const std::string& test, const std::string& argument) {
    Start(
        {"/proc/self/exe", "--gtest_filter=" + test, "--gtest_also_run_disabled_tests", argument});
}

DrivenProgram::DrivenProgram(const std::string& program, std::vector<std::string> arguments) {
    arguments.insert(arguments.begin(), program);
    Start(arguments);
}

// The editor of a user who has seen it before.
static void SwitchWelcomeOff() {
    const char* const home = std::getenv("VELLOMAR_HOME");
    if (!home) return;
    const std::filesystem::path folder =
        std::filesystem::path(home) / "settings" / "Vellomar Software";
    const std::filesystem::path settings = folder / "User settings.txt";
    if (std::filesystem::exists(settings)) return;
    std::filesystem::create_directories(folder);
    std::ofstream(settings) << "{\nSoftware\n{\nVellomar Software\n{\nVellomar 4\n{\nPreferences\n"
                               "{\nWelcomeDialog \"False\"\n}\n}\n}\n}\n}\n";
}

void DrivenProgram::Start(const std::vector<std::string>& commandLine) {
    SwitchWelcomeOff();
    static int count = 0;
    socket_ = "/tmp/vellomar-gui." + std::to_string(getpid()) + "." + std::to_string(++count);
    std::vector<char*> arguments;
    for (const std::string& word : commandLine)
        if (!word.empty()) arguments.push_back(const_cast<char*>(word.c_str()));
    arguments.push_back(nullptr);
    process_ = fork();
    if (process_) return;
    setenv("VELLOMAR_CONTROL", socket_.c_str(), 1);
    setenv("VELLOMAR_DISPLAY", "headless:1024x700", 1);
    if (!std::freopen("/dev/null", "w", stdout)) _exit(1);
    execv(arguments.front(), arguments.data());
    _exit(1);
}

DrivenProgram::~DrivenProgram() {
    if (!process_) return;
    kill(process_, SIGKILL);
    waitpid(process_, nullptr, 0);
    unlink(socket_.c_str());
}

std::string DrivenProgram::Send(const std::string& commands) {
    const std::string script = socket_ + ".txt";
    std::ofstream(script) << commands;
    std::string answers;
    FILE* const drive = popen(("tools/drive " + socket_ + " < " + script).c_str(), "r");
    char block[1000];
    while (const size_t count = std::fread(block, 1, sizeof block, drive))
        answers.append(block, count);
    EXPECT_EQ(pclose(drive), 0) << commands << answers;
    unlink(script.c_str());
    return answers;
}

void DrivenProgram::Suspend(bool on) {
    kill(process_, on ? SIGSTOP : SIGCONT);
}

void DrivenProgram::LimitFileSize(unsigned long bytes) {
    rlimit limit{};
    prlimit(process_, RLIMIT_FSIZE, nullptr, &limit);
    limit.rlim_cur = bytes;
    EXPECT_EQ(prlimit(process_, RLIMIT_FSIZE, &limit, nullptr), 0);
}

int DrivenProgram::WaitForEnd() {
    int status = -1;
    waitpid(process_, &status, 0);
    process_ = 0;
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}
