/*
 * Turns paths and file URLs into the one canonical path that an object holds, and answers
 * questions about it. Names, extensions and parents come from the text alone through SplitPath,
 * without touching the disk. Sizes and times are asked of the system at each call, so they can
 * change between two calls. An empty path means unset, and GetStatus refuses it before the system
 * is asked.
 */
#include "core/files/disk_object.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/stat.h>

#include "core/files/disk_file.h"
#include "core/files/disk_folder.h"
#include "core/files/file_name.h"
#include "core/files/file_operations.h"
#include "core/text/os_text.h"

namespace {

// The array counts its terminating zero, so its size less one is the length of the scheme, 7.
constexpr WChar kFileScheme[] = u"file://";

bool GetStatus(const String& path, struct stat& status) {
    return path.IsNotEmpty() && stat(OsText(path).Chars(), &status) == 0;
}

// URLs escape bytes, so a path survives the way through one whatever its names hold.
String EscapeForUrl(const String& path) {
    const OsText native(path);
    String url;
    for (const char* at = native.Chars(); *at; ++at) {
        const auto byte = static_cast<unsigned char>(*at);
        // The loop ends at the zero byte, so strchr never gets one; it would find the end of its
        // own text.
        const bool isPlain = byte < 0x80 && (IsLetterChar(byte) || IsDigitChar(byte) ||
                                             strchr("/-_.~!$&'()*+,=:@", byte));
        if (isPlain) {
            url += static_cast<WChar>(byte);
            continue;
        }
        url += u'%';
        // The high half comes first: a blank, 0x20, becomes "%20". A percent sign isn't plain and
        // becomes "%25", so a name that holds "%20" itself comes back unchanged.
        url += u"0123456789ABCDEF"[byte >> 4];
        url += u"0123456789ABCDEF"[byte & 15];
    }
    return url;
}

int HexDigit(char digit) {
    const char* const digits = "0123456789abcdef";
    // Zero is sorted out first because strchr would match the end of the digits and give 16.
    const char* found = digit ? strchr(digits, digit | 0x20) : nullptr;
    return found ? static_cast<int>(found - digits) : -1;
}

String UnescapeUrl(const String& url) {
    const OsText escaped(url);
    TextBuffer path;
    for (const char* at = escaped.Chars(); *at; ++at) {
        // The second digit is read only when the first is one, so a "%" at the very end reads
        // nothing behind the text. An incomplete escape stays as it stands: "100%" is kept.
        const bool isEscape = *at == '%' && HexDigit(at[1]) >= 0 && HexDigit(at[2]) >= 0;
        const int byte = isEscape ? HexDigit(at[1]) << 4 | HexDigit(at[2]) : *at;
        // "%00" is dropped, for a zero would cut the path short where it is read back below.
        if (byte) path.Append(static_cast<char>(byte));
        if (isEscape) at += 2;
    }
    return OsText::ToString(path.Chars());
}

String PathOf(const String& pathOrUrl) {
    if (!pathOrUrl.First(std::size(kFileScheme) - 1).EqualsNoCase(kFileScheme))
        return FileName::Canonical(pathOrUrl);
    const String rest = pathOrUrl.Mid(std::size(kFileScheme) - 1);
    const int path = rest.FindFirst(u'/'); // behind the host, which is this machine
    return path < 0 ? String() : FileName::Canonical(UnescapeUrl(rest.Mid(path)));
}

String PathBelow(const DiskFolder& folder, const String& name) {
    if (!folder.IsSet() || name.IsEmpty() || name == u"." || name == u"..") return String();
    const String& path = folder.GetPathString();
    // A slash would lead into another folder; "a/b" becomes the single name "a b".
    const String element = name.Replace(u'/', u' ');
    return path.Last() == u'/' ? path + element : path + u"/" + element;
}

} // namespace

DiskObject::DiskObject(const String& pathOrUrl) : path_(PathOf(pathOrUrl)) {}
DiskObject::DiskObject(const DiskFolder& folder, const String& name)
    : path_(PathBelow(folder, name)) {}
DiskObject::~DiskObject() = default;

bool DiskObject::Exists() const {
    struct stat status;
    return GetStatus(path_, status);
}

String DiskObject::GetUrl() const {
    return path_.IsEmpty() ? String() : kFileScheme + EscapeForUrl(path_);
}

bool DiskObject::GetFileName(FileName& name) const {
    name = FileName(path_);
    return IsSet();
}

String DiskObject::GetName(bool unescape) const {
    const PathParts parts = SplitPath(path_);
    // Joined again because a name like ".profile" is all extension to SplitPath, with an empty
    // name.
    const String name = parts.name + parts.extension;
    return unescape ? name : EscapeForUrl(name);
}

String DiskObject::GetNameWithoutExtension() const {
    return SplitPath(path_).name;
}
String DiskObject::GetExtension() const {
    return SplitPath(path_).extension.Mid(1);
}
String DiskObject::GetFolderName() const {
    return GetName();
}

DiskFolder DiskObject::GetParent() const {
    const PathParts parts = SplitPath(path_);
    // Without the separator behind it, unless that is the root.
    const String folder =
        parts.folder.Length() > 1 ? parts.folder.First(parts.folder.Length() - 1) : parts.folder;
    return DiskFolder(parts.drive + folder);
}

int64_t DiskObject::GetSize() const {
    struct stat status;
    if (GetStatus(path_, status)) return status.st_size;
    // The empty path is tested first: no stat call was made for it, so errno says nothing. ENOTDIR
    // means that a file stands where the path needs a folder, so this one is missing too.
    return path_.IsEmpty() || errno == ENOENT || errno == ENOTDIR ? -1 : 0;
}

int64_t DiskObject::GetModificationTime() const {
    struct stat status;
    return GetStatus(path_, status) ? status.st_mtim.tv_sec : kUnreadableTime;
}

String DiskObject::GetCreationTimeText() const {
    struct statx status;
    if (path_.IsEmpty() || statx(AT_FDCWD, OsText(path_).Chars(), 0, STATX_BTIME, &status) != 0 ||
        !(status.stx_mask & STATX_BTIME))
        return String();
    return FileName::FormatDateTime(status.stx_btime.tv_sec);
}

String DiskObject::GetLastWriteTimeText() const {
    return FileName(path_).LastWriteTimeText();
}

bool DiskObject::SetExtension(const String& extension, bool renameOnDisk) {
    if (!IsSet()) return false;
    PathParts parts = SplitPath(path_);
    parts.extension = extension.IsEmpty() ? String() : u"." + extension.Replace(u'/', u' ');
    const String renamed = parts.Join();
    // The disk goes first, so a failed move leaves the object with its old name. An unchanged name
    // skips the move, which never replaces a file and would find this one in its way.
    if (renameOnDisk && renamed != path_ && !MoveFileTo(path_, renamed)) return false;
    path_ = renamed;
    return true;
}

bool DiskObject::CopyTo(const DiskFile& destination, bool replace) const {
    return IsSet() && destination.IsSet() &&
           CopyFileTo(path_, destination.GetPathString(), replace);
}
