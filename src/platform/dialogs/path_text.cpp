/*
 * Asks the file system about paths held as UTF-16 text, and cuts and joins such paths purely as
 * text.
 */
#include "platform/dialogs/path_text.h"

#include <sys/stat.h>

#include "platform/base/native_text.h"

namespace platform {

bool IsFolder(const std::u16string& path) {
    struct stat status;
    return stat(ToNative(path).c_str(), &status) == 0 && S_ISDIR(status.st_mode);
}

bool MakeFolderAt(const std::u16string& path) {
    constexpr mode_t kForAll = 0777; // less what the user's mask takes away
    return mkdir(ToNative(path).c_str(), kForAll) == 0;
}

bool FileExists(const std::u16string& path) {
    struct stat status;
    return stat(ToNative(path).c_str(), &status) == 0;
}

std::u16string JoinPath(std::u16string_view folder, std::u16string_view name) {
    // An absolute name replaces the folder, so "/a" and "/b" give "/b".
    if (name.starts_with(u'/') || folder.empty()) return std::u16string(name);
    std::u16string path(folder);
    if (!path.ends_with(u'/')) path += u'/';
    return path += name;
}

std::u16string ParentOf(std::u16string_view path) {
    // Stops at one character, so that "/" stays the root; "/a/b/" gives "/a".
    while (path.size() > 1 && path.ends_with(u'/'))
        path.remove_suffix(1);
    const size_t slash = path.rfind(u'/');
    if (slash == std::u16string_view::npos) return {};
    return std::u16string(path.substr(0, slash == 0 ? 1 : slash));
}

std::u16string NameOf(std::u16string_view path) {
    // Without a slash, npos + 1 wraps to 0 and the whole path is the name; "/a/" gives an empty
    // one.
    return std::u16string(path.substr(path.rfind(u'/') + 1));
}

} // namespace platform
