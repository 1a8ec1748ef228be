#include "platform/shell/copy_link.h"

#include "platform/shell/local_peer.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/time.h>
#include <sys/un.h>
#include <unistd.h>

#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <thread>

namespace platform {
namespace {

constexpr uint32_t kLongestText = 1 << 20;

// A folder that only the user can look into.
std::string RuntimeFolder() {
    const char* given = std::getenv("XDG_RUNTIME_DIR");
    std::string folder = given && *given ? given : "/tmp/vellomar-" + std::to_string(getuid());
    mkdir(folder.c_str(), 0700);
    struct stat status {};
    bool isOurs = !lstat(folder.c_str(), &status) && S_ISDIR(status.st_mode) &&
                  status.st_uid == getuid() && !(status.st_mode & 0022);
    return isOurs ? folder : std::string();
}

// Copies with different settings folders are different programs.
std::string PathOf(const std::u16string& name) {
    std::string folder = RuntimeFolder();
    if (folder.empty()) return {};
    uint64_t hash = 0xCBF29CE484222325;
    auto add = [&hash](unsigned unit) { hash = (hash ^ unit) * 0x100000001B3; };
    for (const char* c = std::getenv("VELLOMAR_HOME"); c && *c; c++)
        add(static_cast<unsigned char>(*c));
    for (char16_t unit : name)
        add(unit + 0x100);
    char file[40];
    std::snprintf(file, sizeof(file), "/vellomar-%016llx", static_cast<unsigned long long>(hash));
    return folder + file;
}

sockaddr_un AddressOf(const std::string& path) {
    sockaddr_un address{};
    address.sun_family = AF_UNIX;
    std::string file = path + ".socket";
    if (file.size() < sizeof(address.sun_path)) std::strcpy(address.sun_path, file.c_str());
    return address;
}

bool Transfer(int connection, char* bytes, size_t size, bool sends) {
    while (size) {
        ssize_t count =
            sends ? send(connection, bytes, size, MSG_NOSIGNAL) : recv(connection, bytes, size, 0);
        if (count <= 0) return false;
        bytes += count;
        size -= count;
    }
    return true;
}

// A text travels behind its length.
bool SendText(int connection, std::string text) {
    auto size = static_cast<uint32_t>(text.size());
    return Transfer(connection, reinterpret_cast<char*>(&size), sizeof(size), true) &&
           Transfer(connection, text.data(), text.size(), true);
}

bool ReceiveText(int connection, std::string& text) {
    uint32_t size = 0;
    if (!Transfer(connection, reinterpret_cast<char*>(&size), sizeof(size), false) ||
        size > kLongestText)
        return false;
    text.resize(size);
    return Transfer(connection, text.data(), size, false);
}

void SetTimeout(int connection, unsigned milliseconds) {
    timeval time{milliseconds / 1000, milliseconds % 1000 * 1000};
    setsockopt(connection, SOL_SOCKET, SO_RCVTIMEO, &time, sizeof(time));
    setsockopt(connection, SOL_SOCKET, SO_SNDTIMEO, &time, sizeof(time));
}

void Serve(int listener, CopyLink::Server server) {
    for (;;) {
        int connection = accept4(listener, nullptr, nullptr, SOCK_CLOEXEC);
        if (connection < 0) return; // closed
        constexpr unsigned kPatience = 5000;
        SetTimeout(connection, kPatience);
        std::string question;
        if (IsSameUser(connection) && ReceiveText(connection, question))
            SendText(connection, server(question));
        close(connection);
    }
}

int TakeLock(const std::string& path, int flags) {
    int lock = path.empty()
                   ? -1
                   : open((path + ".lock").c_str(), O_RDWR | O_CLOEXEC | O_NOFOLLOW | flags, 0600);
    if (lock >= 0 && !flock(lock, LOCK_EX | LOCK_NB)) return lock;
    if (lock >= 0) close(lock);
    return -1;
}

} // namespace

std::unique_ptr<CopyLink> CopyLink::Open(const std::u16string& name, Server server) {
    std::string path = PathOf(name);
    int lock = TakeLock(path, O_CREAT);
    if (lock < 0) return nullptr;
    sockaddr_un address = AddressOf(path);
    unlink(address.sun_path); // nobody else holds the lock, so nobody listens there
    int listener = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    if (bind(listener, reinterpret_cast<sockaddr*>(&address), sizeof(address)) ||
        listen(listener, 4)) {
        close(listener);
        close(lock);
        return nullptr;
    }
    std::thread(Serve, listener, server).detach();
    return std::unique_ptr<CopyLink>(new CopyLink(lock, listener));
}

CopyLink::~CopyLink() {
    shutdown(listener_, SHUT_RDWR);
    close(listener_);
    close(lock_);
}

bool CopyLink::IsOpen(const std::u16string& name) {
    std::string path = PathOf(name);
    if (path.empty() || access((path + ".lock").c_str(), F_OK)) return false;
    int lock = TakeLock(path, 0);
    if (lock < 0) return true;
    close(lock);
    return false;
}

bool CopyLink::Ask(const std::u16string& name, const std::string& question, std::string& answer,
                   unsigned milliseconds) {
    std::string path = PathOf(name);
    if (path.empty()) return false;
    sockaddr_un address = AddressOf(path);
    int connection = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    SetTimeout(connection, milliseconds);
    bool answered = !connect(connection, reinterpret_cast<sockaddr*>(&address), sizeof(address)) &&
                    IsSameUser(connection) && SendText(connection, question) &&
                    ReceiveText(connection, answer);
    close(connection);
    return answered;
}

} // namespace platform
