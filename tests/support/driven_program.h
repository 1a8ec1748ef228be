#pragma once

#include <string>
#include <vector>

#include <sys/types.h>

// A program that runs without a display, driven through its control socket.
class DrivenProgram {
public:
    // A copy of this test program that runs one of its disabled tests.
    explicit DrivenProgram(const std::string& test, const std::string& argument = "");
    // Any program, with the arguments of its command line.
    DrivenProgram(const std::string& program, std::vector<std::string> arguments);
    ~DrivenProgram(); // ends it when it still runs
    DrivenProgram(const DrivenProgram&) = delete;
    DrivenProgram& operator=(const DrivenProgram&) = delete;

    // Sends commands, one a line, and answers what came back.
    std::string Send(const std::string& commands);
    int WaitForEnd();      // its exit code, -1 after a crash
    void Suspend(bool on); // it neither runs nor ends meanwhile
    // As on a full disk: it can write no file that is larger.
    void LimitFileSize(unsigned long bytes);

private:
    void Start(const std::vector<std::string>& commandLine);

    std::string socket_;
    pid_t process_;
};
