/*
 * Takes a file's stamp with one stat call; an empty path or a failure gives the stamp of no file.
 */
#include "core/files/file_stamp.h"

#include <sys/stat.h>

#include "core/text/os_text.h"

FileStamp FileStamp::Of(const String& path) {
    struct stat status;
    if (path.IsEmpty() || stat(OsText(path).Chars(), &status) != 0) return {};
    return {status.st_dev, status.st_ino, status.st_size,
            status.st_mtim.tv_sec * 1'000'000'000 + status.st_mtim.tv_nsec};
}
