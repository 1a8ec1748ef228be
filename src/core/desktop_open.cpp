#include "core/desktop_open.h"

#include <cerrno>
#include <memory>
#include <vector>

#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>

#include "core/os_text.h"
#include "core/string_list.h"

namespace {

// In the first child: the second one is nobody's to wait for. The pipe closes by itself when the
// program starts, and brings a byte when it does not.
[[noreturn]] void StartDetached(char* const* command, int failurePipe) {
    setsid();
    if (fork() != 0) _exit(0);
    execvp(command[0], command);
    static_cast<void>(!write(failurePipe, "x", 1));
    _exit(127);
}

} // namespace

bool StartProgram(const String& program, const StringList& arguments) {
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
    if (child == 0) StartDetached(command.data(), failure[1]);
    close(failure[1]);
    if (child > 0) waitpid(child, nullptr, 0);
    char byte;
    ssize_t received = 0;
    do
        received = read(failure[0], &byte, 1);
    while (received < 0 && errno == EINTR);
    close(failure[0]);
    return child > 0 && received == 0;
}

bool OpenInDesktop(const String& fileOrUrl) {
    return fileOrUrl.IsNotEmpty() && StartProgram(u"xdg-open", StringList{fileOrUrl});
}
