#pragma once

#include <string>

#include <sys/types.h>

// A copy of this test program that runs one of its disabled tests, driven through its control
// socket.
class DrivenProgram {
public:
    explicit DrivenProgram(const std::string& test, const std::string& argument = "");
    ~DrivenProgram(); // ends it when it still runs
    DrivenProgram(const DrivenProgram&) = delete;
    DrivenProgram& operator=(const DrivenProgram&) = delete;

    // Sends commands, one a line, and answers what came back.
    std::string Send(const std::string& commands);
    int WaitForEnd(); // its exit code, -1 after a crash

private:
    std::string socket_;
    pid_t process_;
};
