#include "core/files/name_lock.h"

#include <cerrno>
#include <fcntl.h>
#include <unistd.h>

#include "core/files/disk_file.h"
#include "core/files/disk_folder.h"
#include "core/text/os_text.h"

namespace {

// One hidden file in each folder, which stays: every name has a byte of its own there to lock.
constexpr const WChar* kLockFile = u".in-use";

off_t PlaceOf(const String& name) {
    uint64_t hash = 0xCBF29CE484222325;
    for (const WChar unit : name)
        hash = (hash ^ unit) * 0x100000001B3;
    return static_cast<off_t>(hash >> 2); // far from the greatest place that a lock can have
}

// A folder or disk that has no locks keeps nobody from using the name.
bool Take(int file, const String& name) {
    struct flock lock = {};
    lock.l_type = F_WRLCK;
    lock.l_whence = SEEK_SET;
    lock.l_start = PlaceOf(name);
    lock.l_len = 1;
    return fcntl(file, F_OFD_SETLK, &lock) == 0 || (errno != EAGAIN && errno != EACCES);
}

} // namespace

NameLock::NameLock(const DiskFile& file)
    : file_(open(OsText(DiskFile(file.GetParent(), kLockFile).GetPathString()).Chars(),
                 O_RDWR | O_CREAT | O_CLOEXEC, 0600)),
      isHeld_(Take(file_, file.GetName())) {}

NameLock::~NameLock() {
    if (file_ >= 0) close(file_);
}
