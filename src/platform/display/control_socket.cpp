/*
 * Serves text commands over a Unix socket. One thread accepts connections and each gets a thread
 * of its own, which reads lines and sends back what Answer returns. Most commands are run by the
 * window thread, while those starting with "midi " run on the connection's thread. An "idle" puts
 * a promise into a list shared under idleMutex and blocks until AnswerIdle keeps it. TimeToAnswer
 * tells how long the next such promise still has to wait.
 */
#include "platform/display/control_socket.h"

#include "platform/display/control_commands.h"
#include "platform/display/display.h"
#include "platform/driving.h"
#include "platform/shell/local_peer.h"
#include "platform/time.h"
#include "platform/window/window_thread.h"

#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <future>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

namespace platform {
namespace {

// Somebody who waits until nothing is left to do.
struct IdleWait {
    std::promise<std::string> answer;
    // In the milliseconds of timeGetTime, which wrap around after 32 bits; compare by signed
    // difference only.
    DWORD earliest;
};

std::mutex idleMutex;
std::atomic<bool> isHeld = false;

// Never destroyed, as detached connection threads may still use it while the program exits. Hold
// idleMutex for every access.
std::vector<IdleWait>& IdleWaits() {
    static auto* waits = new std::vector<IdleWait>;
    return *waits;
}

std::string WaitForIdle(const std::string& line) {
    std::future<std::string> answer;
    {
        std::lock_guard lock(idleMutex);
        int delay = std::max(std::atoi(line.c_str() + std::strlen("idle")), 0);
        IdleWaits().push_back({{}, timeGetTime() + delay});
        // Taken under the lock: once it is released, AnswerIdle may answer and erase this entry.
        answer = IdleWaits().back().answer.get_future();
    }
    // The window thread may be asleep without a time limit that counts this wait. The lock is free
    // by now, or AnswerIdle could not get in while get blocks.
    Display::Get().Wake();
    return answer.get();
}

std::string Answer(const std::string& line) {
    // Must not go to the window thread, which would then wait for its own idleness.
    if (line.starts_with("idle")) return WaitForIdle(line);
    // The space keeps midiplug, midibreak and midisent out of this branch; they go to the window
    // thread.
    if (line.starts_with("midi ")) return RunCommand(line); // keyboards play beside the window
    return AskWindowThread([](const std::string& command) { return RunCommand(command); }, line);
}

bool SendAll(int connection, const std::string& text) {
    for (size_t sent = 0; sent < text.size();) {
        // May take only part of the text, hence the loop. MSG_NOSIGNAL turns a client that has
        // gone into an error instead of a SIGPIPE.
        ssize_t count = send(connection, text.data() + sent, text.size() - sent, MSG_NOSIGNAL);
        if (count <= 0) return false;
        sent += count;
    }
    return true;
}

// Owns the connection and closes it at the end. A block may hold several lines or part of one;
// what has no line break yet stays in received, and is not run if the client leaves.
void Serve(int connection) {
    constexpr size_t kLongestLine = 1 << 20;
    std::string received;
    char block[4096];
    while (received.size() < kLongestLine) {
        ssize_t count = read(connection, block, sizeof(block));
        if (count <= 0) break;
        received.append(block, count);
        for (size_t end; (end = received.find('\n')) != std::string::npos;) {
            std::string line = received.substr(0, end);
            received.erase(0, end + 1);
            if (!SendAll(connection, Answer(line))) break;
        }
    }
    close(connection);
}

int Listen(const char* path) {
    sockaddr_un address{};
    address.sun_family = AF_UNIX;
    // Equal length is refused too, since the closing null needs a place.
    if (std::strlen(path) >= sizeof(address.sun_path)) return -1;
    std::strcpy(address.sun_path, path);
    struct stat old {};
    // Only a socket is removed; with any other file at the path, bind fails and the file stays.
    if (!lstat(path, &old) && S_ISSOCK(old.st_mode)) unlink(path); // left behind by a crash
    int listener = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    mode_t mask = umask(0177); // for the same user only, from the start
    bool isBound = !bind(listener, reinterpret_cast<sockaddr*>(&address), sizeof(address));
    // The mask belongs to the whole process, so it is put back right after bind has created the
    // file with 0600 at most.
    umask(mask);
    if (isBound && !listen(listener, 4)) return listener;
    close(listener);
    return -1;
}

// Kept outside OpenIfWanted for the exit routine, which can capture nothing, and never destroyed
// so that it is still there then.
std::string& SocketPath() {
    static auto* path = new std::string;
    return *path;
}

} // namespace

void ControlSocket::OpenIfWanted() {
    const char* path = std::getenv("VELLOMAR_CONTROL");
    if (!path || !*path) return;
    int listener = Listen(path);
    if (listener < 0) {
        std::fprintf(stderr, "Cannot open the control socket %s\n", path);
        return;
    }
    SocketPath() = path;
    std::atexit([] { unlink(SocketPath().c_str()); });
    std::thread([listener] {
        for (;;) {
            int connection = accept4(listener, nullptr, nullptr, SOCK_CLOEXEC);
            if (connection < 0) continue;
            // A thread each, since an idle wait in one connection would otherwise hold up the
            // others.
            if (IsSameUser(connection))
                std::thread(Serve, connection).detach();
            else
                close(connection);
        }
    }).detach();
}

void ControlSocket::AnswerIdle() {
    if (isHeld) return;
    DWORD now = timeGetTime();
    std::lock_guard lock(idleMutex);
    std::erase_if(IdleWaits(), [now](IdleWait& wait) {
        // The signed difference survives the wrap: now 5 and earliest 0xFFFFFFFB give 10, so the
        // time has come.
        bool isTime = static_cast<int32_t>(now - wait.earliest) >= 0;
        if (isTime) wait.answer.set_value("ok\n");
        return isTime;
    });
}

int ControlSocket::TimeToAnswer() {
    if (isHeld) return -1;
    std::lock_guard lock(idleMutex);
    int shortest = -1;
    for (const IdleWait& wait : IdleWaits()) {
        // A time already past counts as 0, because -1 means that nobody waits.
        int left = std::max(static_cast<int32_t>(wait.earliest - timeGetTime()), 0);
        shortest = shortest < 0 ? left : std::min(shortest, left);
    }
    return shortest;
}

} // namespace platform

// While on, waits stay in the list unanswered and TimeToAnswer reports none.
void HoldIdleAnswers(bool on) {
    platform::isHeld = on;
}
