#include "platform/display/control_socket.h"

#include "platform/display/control_commands.h"
#include "platform/display/display.h"
#include "platform/time.h"

#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <future>
#include <mutex>
#include <thread>
#include <utility>

namespace platform {
namespace {

struct Request {
    std::string line;
    std::promise<std::string> answer;
    DWORD earliest = 0; // of a wait for idleness
};

std::mutex requestMutex;

std::vector<Request>& NewRequests() {
    static auto* requests = new std::vector<Request>;
    return *requests;
}

std::vector<Request>& WaitingForIdle() { // of the window thread alone
    static auto* requests = new std::vector<Request>;
    return *requests;
}

std::string Ask(std::string line) {
    std::future<std::string> answer;
    {
        std::lock_guard lock(requestMutex);
        NewRequests().push_back({std::move(line), {}, 0});
        answer = NewRequests().back().answer.get_future();
    }
    Display::Get().Wake();
    return answer.get();
}

bool SendAll(int connection, const std::string& text) {
    for (size_t sent = 0; sent < text.size();) {
        ssize_t count = send(connection, text.data() + sent, text.size() - sent, MSG_NOSIGNAL);
        if (count <= 0) return false;
        sent += count;
    }
    return true;
}

bool IsSameUser(int connection) {
    ucred peer{};
    socklen_t size = sizeof(peer);
    return !getsockopt(connection, SOL_SOCKET, SO_PEERCRED, &peer, &size) && peer.uid == geteuid();
}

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
            if (!SendAll(connection, Ask(std::move(line)))) break;
        }
    }
    close(connection);
}

int Listen(const char* path) {
    sockaddr_un address{};
    address.sun_family = AF_UNIX;
    if (std::strlen(path) >= sizeof(address.sun_path)) return -1;
    std::strcpy(address.sun_path, path);
    struct stat old {};
    if (!lstat(path, &old) && S_ISSOCK(old.st_mode)) unlink(path); // left behind by a crash
    int listener = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    mode_t mask = umask(0177); // for the same user only, from the start
    bool isBound = !bind(listener, reinterpret_cast<sockaddr*>(&address), sizeof(address));
    umask(mask);
    if (isBound && !listen(listener, 4)) return listener;
    close(listener);
    return -1;
}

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
            if (IsSameUser(connection))
                std::thread(Serve, connection).detach();
            else
                close(connection);
        }
    }).detach();
}

void ControlSocket::RunCommands() {
    std::vector<Request> requests;
    {
        std::lock_guard lock(requestMutex);
        requests.swap(NewRequests());
    }
    for (Request& request : requests) {
        if (request.line.compare(0, 4, "idle")) {
            request.answer.set_value(RunCommand(request.line));
            continue;
        }
        request.earliest = timeGetTime() + std::max(std::atoi(request.line.c_str() + 4), 0);
        WaitingForIdle().push_back(std::move(request));
    }
}

void ControlSocket::AnswerIdle() {
    DWORD now = timeGetTime();
    std::erase_if(WaitingForIdle(), [now](Request& request) {
        bool isTime = static_cast<int32_t>(now - request.earliest) >= 0;
        if (isTime) request.answer.set_value("ok\n");
        return isTime;
    });
}

int ControlSocket::TimeToAnswer() {
    int shortest = -1;
    for (const Request& request : WaitingForIdle()) {
        int left = std::max(static_cast<int32_t>(request.earliest - timeGetTime()), 0);
        shortest = shortest < 0 ? left : std::min(shortest, left);
    }
    return shortest;
}

} // namespace platform
