#include "core/system/desktop_open.h"

#include <cerrno>
#include <memory>
#include <vector>

#include <fcntl.h>
#include <poll.h>
#include <sys/wait.h>
#include <unistd.h>

#include "core/text/os_text.h"
#include "core/text/string_list.h"

namespace {

enum class Succeeds { WhenStarted, WhenEnded };

[[noreturn]] void TellFailure(int failurePipe) {
    static_cast<void>(!write(failurePipe, "x", 1));
    _exit(127);
}

// In the first child: the second one is nobody's to wait for. The pipe closes by itself when the
// program starts, or ends well, and brings a byte when it does not.
[[noreturn]] void StartDetached(char* const* command, int failurePipe, Succeeds succeeds) {
    setsid();
    if (fork() != 0) _exit(0);
    const pid_t watched = succeeds == Succeeds::WhenEnded ? fork() : 0;
    if (watched > 0) {
        int status = 0;
        waitpid(watched, &status, 0);
        if (!WIFEXITED(status) || WEXITSTATUS(status) != 0) TellFailure(failurePipe);
        _exit(0);
    }
    execvp(command[0], command);
    TellFailure(failurePipe);
}

// A program that is still at work after `patience` (ms; -1: for ever) has succeeded.
bool Start(const String& program, const StringList& arguments, Succeeds succeeds, int patience) {
    // Everything that needs memory, before there are two processes.
    std::vector<std::unique_ptr<OsText>> texts;
    texts.push_back(std::make_unique<OsText>(program));
    for (const String& argument : arguments)
        texts.push_back(std::make_unique<OsText>(argument));
    std::vector<char*> command;
    for (const auto& text : texts)
        command.push_back(text->Buffer());
    command.push_back(nullptr);

    int failure[2];
    if (program.IsEmpty() || pipe2(failure, O_CLOEXEC) != 0) return false;
    const pid_t child = fork();
    if (child == 0) StartDetached(command.data(), failure[1], succeeds);
    close(failure[1]);
    if (child > 0) waitpid(child, nullptr, 0);
    pollfd answer{failure[0], POLLIN, 0};
    int answers = 0;
    do
        answers = poll(&answer, 1, patience);
    while (answers < 0 && errno == EINTR);
    char byte;
    const bool hasFailed = answers > 0 && read(failure[0], &byte, 1) != 0;
    close(failure[0]);
    return child > 0 && !hasFailed;
}

} // namespace

bool StartProgram(const String& program, const StringList& arguments) {
    return Start(program, arguments, Succeeds::WhenStarted, -1);
}

// It looks for a program that shows the thing, and ends at once when there is none.
bool OpenInDesktop(const String& fileOrUrl) {
    constexpr int patience = 1500; // ms
    return fileOrUrl.IsNotEmpty() &&
           Start(u"xdg-open", StringList{fileOrUrl}, Succeeds::WhenEnded, patience);
}
