/*
 * Lets one program hold a name and answer questions that other programs of the same user ask under
 * it. The name is hashed into a path in a private folder, with a lock file that says whether it is
 * taken and a socket that carries the questions. Open takes the lock, binds the socket and leaves
 * a thread to serve one connection after the other. Ask connects, sends one text and reads one
 * back, while IsOpen looks at the lock alone.
 */
#include "platform/shell/copy_link.h"

#include "core/files/disk_folder.h"
#include "core/files/standard_folders.h"
#include "core/text/os_text.h"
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

// Bounds what ReceiveText makes room for on the word of the other end; a longer text counts as a
// failure.
constexpr uint32_t kLongestText = 1 << 20;

// Nobody else can put anything there.
bool IsOwnFolder(const std::string& folder) {
    // lstat does not follow links, so a symbolic link in the folder's place is refused. 0022 are
    // the write bits of the group and of others.
    struct stat status {};
    return !lstat(folder.c_str(), &status) && S_ISDIR(status.st_mode) &&
           status.st_uid == geteuid() && !(status.st_mode & 0022) &&
           !access(folder.c_str(), W_OK | X_OK);
}

// Empty when the user has no place to write at all.
std::string RuntimeFolder() {
    const char* given = std::getenv("XDG_RUNTIME_DIR");
    if (given && *given && IsOwnFolder(given)) return given;
    const DiskFolder settings(UserSettingsFolder() + u"/Vellomar Software");
    settings.EnsureExists();
    const std::string folder = OsText(settings.GetPathString() + u"/Running").Chars();
    // The result does not matter, since the folder may be there from an earlier run: the check
    // below decides.
    mkdir(folder.c_str(), 0700);
    return IsOwnFolder(folder) ? folder : std::string();
}

// Copies with different settings folders are different programs.
std::string PathOf(const std::u16string& name) {
    std::string folder = RuntimeFolder();
    if (folder.empty()) return {};
    // The file name comes from this number alone, so copies meet only when they compute the same
    // one. A change here would part a new build from one that is still running.
    uint64_t hash = 0xCBF29CE484222325;
    auto add = [&hash](unsigned unit) { hash = (hash ^ unit) * 0x100000001B3; };
    for (const char* c = std::getenv("VELLOMAR_HOME"); c && *c; c++)
        add(static_cast<unsigned char>(*c));
    // Units of the name start at 0x100, above every byte of the folder, so the two cannot be mixed
    // up: an "a" counts as 0x61 there and as 0x161 here.
    for (char16_t unit : name)
        add(unit + 0x100);
    char file[40];
    std::snprintf(file, sizeof(file), "/vellomar-%016llx", static_cast<unsigned long long>(hash));
    return folder + file;
}

// Addresses are short and paths may be long: the socket is reached through its folder, which stays
// open as long as this lives.
class SocketAddress {
public:
    // The path must contain a slash; callers turn away an empty one before. The address becomes
    // something like /proc/self/fd/5/vellomar-<16 digits>.socket, about 48 characters however deep
    // the folder lies.
    explicit SocketAddress(const std::string& path)
        : folder_(open(path.substr(0, path.rfind('/')).c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC)) {
        address_.sun_family = AF_UNIX;
        std::snprintf(address_.sun_path, sizeof(address_.sun_path), "/proc/self/fd/%d/%s.socket",
                      folder_, path.c_str() + path.rfind('/') + 1);
    }
    ~SocketAddress() {
        if (folder_ >= 0) close(folder_);
    }
    // A copy would close the same descriptor a second time.
    SocketAddress(const SocketAddress&) = delete;
    SocketAddress& operator=(const SocketAddress&) = delete;

    const char* Path() const { return address_.sun_path; }
    bool Bind(int listener) const { return !bind(listener, Get(), sizeof(address_)); }
    bool Connect(int connection) const { return !connect(connection, Get(), sizeof(address_)); }

private:
    const sockaddr* Get() const { return reinterpret_cast<const sockaddr*>(&address_); }

    const int folder_;
    sockaddr_un address_{};
};

// A stream may move fewer bytes than asked for, hence the loop. A count of 0 means that the other
// end has closed, and a timeout comes back as -1; both end the transfer. MSG_NOSIGNAL turns a
// broken connection into an error instead of a signal that ends the program.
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
    // The length goes in the machine's own byte order, as both ends run on the same one. "hello"
    // takes 9 bytes: 4 for the length and 5 for the text.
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

// 1500 ms become 1 s and 500000 µs. The limit holds for each single wait, not for a whole
// exchange, and a wait that runs out fails with EAGAIN, which FindInOtherCopy looks for.
void SetTimeout(int connection, unsigned milliseconds) {
    timeval time{milliseconds / 1000, milliseconds % 1000 * 1000};
    setsockopt(connection, SOL_SOCKET, SO_RCVTIMEO, &time, sizeof(time));
    setsockopt(connection, SOL_SOCKET, SO_SNDTIMEO, &time, sizeof(time));
}

void Serve(int listener, CopyLink::Server server) {
    for (;;) {
        int connection = accept4(listener, nullptr, nullptr, SOCK_CLOEXEC);
        if (connection < 0) return; // closed
        // Connections are served in turn, so one that stays silent must not hold up the others for
        // good.
        constexpr unsigned kPatience = 5000;
        SetTimeout(connection, kPatience);
        std::string question;
        if (IsSameUser(connection) && ReceiveText(connection, question))
            SendText(connection, server(question));
        close(connection);
    }
}

// The lock lasts as long as the returned descriptor is open, and O_CLOEXEC keeps started programs
// from inheriting it and holding it on. Open passes O_CREAT, IsOpen passes 0 so that a mere look
// leaves no file behind. LOCK_NB answers at once when another copy has the lock.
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
    const SocketAddress address(path);
    // bind refuses a path that exists, and the socket file of an earlier run stays behind.
    unlink(address.Path()); // nobody else holds the lock, so nobody listens there
    int listener = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    if (!address.Bind(listener) || listen(listener, 4)) {
        close(listener);
        close(lock);
        return nullptr;
    }
    // The thread gets copies of the descriptor and the function pointer and nothing of the
    // CopyLink, so it need not be joined.
    std::thread(Serve, listener, server).detach();
    return std::unique_ptr<CopyLink>(new CopyLink(lock, listener));
}

CopyLink::~CopyLink() {
    // Closing alone would not wake a thread that waits in accept4; shutdown makes the call fail,
    // and Serve returns. The lock goes last, so the name is not free before the listener is
    // closed.
    shutdown(listener_, SHUT_RDWR);
    close(listener_);
    close(lock_);
}

bool CopyLink::IsOpen(const std::u16string& name) {
    std::string path = PathOf(name);
    if (path.empty() || access((path + ".lock").c_str(), F_OK)) return false;
    // Getting the lock proves that nobody held it, so it is given back at once.
    int lock = TakeLock(path, 0);
    if (lock < 0) return true;
    close(lock);
    return false;
}

bool CopyLink::Ask(const std::u16string& name, const std::string& question, std::string& answer,
                   unsigned milliseconds) {
    std::string path = PathOf(name);
    if (path.empty()) return false;
    const SocketAddress address(path);
    int connection = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    SetTimeout(connection, milliseconds);
    // The other end is checked before the question leaves. When this fails, `answer` may already
    // have been resized or partly filled, so it counts only together with true.
    bool answered = address.Connect(connection) && IsSameUser(connection) &&
                    SendText(connection, question) && ReceiveText(connection, answer);
    close(connection);
    return answered;
}

} // namespace platform
