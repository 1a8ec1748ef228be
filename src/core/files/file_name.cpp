/*
 * Works on paths as text: splits them, makes them canonical and writes their times for the user.
 * SplitPath cuts without losing a character, so joining the parts gives the path back. Canonical
 * walks through the elements and hands each to Enter, which asks the disk only whether a ".."
 * would leave a link. Paths with backslashes can be split but are never made canonical.
 */
#include "core/files/file_name.h"

#include <algorithm>
#include <cstdlib>

#include <sys/stat.h>
#include <unistd.h>

#include "core/system/desktop_open.h"
#include "core/system/user_locale.h"
#include "core/text/os_text.h"
#include "core/text/string_list.h"

namespace {

bool IsLetterDrive(const String& path) {
    const int letter = path.At(0) | 0x20;
    return letter >= 'a' && letter <= 'z' && path.At(1) == u':';
}

// Whether the text is a path of the kind "C:\Scores\Song.vlm" or "\\server\scores".
bool UsesBackslashes(const String& path) {
    return IsLetterDrive(path) || (path.At(0) == u'\\' && path.At(1) == u'\\');
}

String CurrentFolder() {
    // Given no buffer, getcwd allocates one that fits, which is freed here.
    char* folder = getcwd(nullptr, 0);
    const String path = folder ? OsText::ToString(folder) : String(u"/");
    free(folder);
    return path;
}

bool IsLink(const String& path) {
    struct stat status;
    return lstat(OsText(path).Chars(), &status) == 0 && S_ISLNK(status.st_mode);
}

// Goes one element further. ".." leaves the folder, unless that is a link: what lies above a link
// only the system knows.
void Enter(String& path, TextRef element) {
    const String name(element);
    if (name.IsEmpty() || name == u".") return;
    // With "/a/b", ".." gives "/a"; if "b" is a link the result is "/a/b/..". A further ".." must
    // then be added too, or it would cancel the one that was kept. At the root, where the path is
    // empty, ".." does nothing.
    if (name != u".." || path.EndsWith(u"/..") || IsLink(path)) {
        path += u'/';
        path += name;
    } else if (path.IsNotEmpty()) {
        path = path.First(path.FindLast(u'/'));
    }
}

} // namespace

PathParts SplitPath(const String& path) {
    PathParts parts;
    const int driveLength = IsLetterDrive(path) ? 2 : 0;
    int nameStart = path.FindLast(u'/') + 1;
    if (UsesBackslashes(path)) nameStart = std::max(nameStart, path.FindLast(u'\\') + 1);
    // "C:Song" has no separator, so the name must at least start behind the drive.
    nameStart = std::max(nameStart, driveLength);
    const int dot = path.FindLast(u'.');
    // A dot before the name belongs to a folder: in "/a.b/c" the dot is at 2 and the name starts
    // at 5, so there is no extension.
    const int extensionStart = dot >= nameStart ? dot : path.Length();
    parts.drive = path.First(driveLength);
    parts.folder = path.Mid(driveLength, nameStart - driveLength);
    parts.name = path.Mid(nameStart, extensionStart - nameStart);
    parts.extension = path.Mid(extensionStart);
    return parts;
}

bool FileName::HasExtension(TextRef extension) const {
    return GetExtension().Mid(1).EqualsNoCase(extension);
}

String FileName::Canonical(const String& path) {
    if (path.IsEmpty() || UsesBackslashes(path)) return path;
    String result = path.At(0) == u'/' ? String() : CurrentFolder();
    // The root is empty while the path grows, because Enter puts a slash before each element; the
    // last line turns an empty result back into "/".
    if (result == u"/") result = String();
    const WChar* const last = path.end();
    for (const WChar* start = path.begin(); start < last;) {
        const WChar* end = start;
        while (end != last && *end != u'/')
            ++end;
        Enter(result, TextRef(start, static_cast<int>(end - start)));
        // After the last element this is one past the end, which is why the loop tests for less
        // and not for unequal.
        start = end + 1;
    }
    return result.IsEmpty() ? String(u"/") : result;
}

bool FileName::OpenWith(const String& program) const {
    // The desktop is asked only when the program could not be started.
    return StartProgram(program, StringList{path_}) || OpenInDesktop(path_);
}

String FileName::LastWriteTimeText() const {
    struct stat status;
    return stat(OsText(path_).Chars(), &status) == 0 ? FormatDateTime(status.st_mtim.tv_sec)
                                                     : String();
}

String FileName::LastWriteTimeText(DateStyle style) const {
    struct stat status;
    return stat(OsText(path_).Chars(), &status) == 0
               ? FormatDateWithLocale(style, status.st_mtim.tv_sec)
               : String();
}

String FileName::FormatDateTime(int64_t time) {
    return FormatDateWithLocale(DateStyle::Long, time) + u" " +
           FormatTimeWithLocale(TimeStyle::Full, time);
}
