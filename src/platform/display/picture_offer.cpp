#include "platform/display/picture_offer.h"

#include <cerrno>

#include <fcntl.h>
#include <spawn.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

namespace platform {

namespace {

// A file in memory, from its start; -1 when there is no room for it. Unlike a pipe it asks for
// nobody who reads it.
int MakeFile(const std::string& bytes) {
    const int file = memfd_create("clipboard", MFD_CLOEXEC);
    size_t written = 0;
    while (file >= 0 && written < bytes.size()) {
        const ssize_t count = write(file, bytes.data() + written, bytes.size() - written);
        if (count < 0 && errno == EINTR) continue;
        if (count <= 0) {
            close(file);
            return -1;
        }
        written += static_cast<size_t>(count);
    }
    if (file >= 0) lseek(file, 0, SEEK_SET);
    return file;
}

bool EndsWell(pid_t child) {
    int status = 0;
    while (waitpid(child, &status, 0) < 0)
        if (errno != EINTR) return false;
    return WIFEXITED(status) && WEXITSTATUS(status) == 0;
}

} // namespace

bool OfferPicture(const std::string& png) {
    const int file = MakeFile(png);
    if (file < 0) return false;
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, file, STDIN_FILENO);
    for (int output : {STDOUT_FILENO, STDERR_FILENO})
        posix_spawn_file_actions_addopen(&actions, output, "/dev/null", O_WRONLY, 0);
    const char* const command[] = {"xclip",     "-selection", "clipboard", "-t",
                                   "image/png", "-i",         nullptr};
    pid_t child = 0;
    const bool isStarted = posix_spawnp(&child, command[0], &actions, nullptr,
                                        const_cast<char* const*>(command), environ) == 0;
    posix_spawn_file_actions_destroy(&actions);
    close(file);
    // It goes on in the background, as a process of its own, as soon as it has the clipboard.
    return isStarted && EndsWell(child);
}

} // namespace platform
