#pragma once

#include <fcntl.h>
#include <spawn.h>
#include <string>
#include <unistd.h>
#include <vector>

// Starts a program that prints nothing, with more environment variables ("NAME=value"). A fork
// could wait for ever: what other threads held at that moment stays locked in the child.
inline pid_t StartProgram(std::vector<std::string> commandLine,
                          std::vector<std::string> variables = {}) {
    std::vector<char*> arguments;
    for (std::string& word : commandLine)
        arguments.push_back(word.data());
    arguments.push_back(nullptr);
    std::vector<char*> environment; // of two with one name the first holds
    for (std::string& variable : variables)
        environment.push_back(variable.data());
    for (char** variable = environ; *variable; ++variable)
        environment.push_back(*variable);
    environment.push_back(nullptr);

    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_addopen(&files, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
    pid_t process = -1;
    if (posix_spawn(&process, arguments.front(), &files, nullptr, arguments.data(),
                    environment.data()) != 0)
        process = -1;
    posix_spawn_file_actions_destroy(&files);
    return process;
}
