/*
 * Carries out operations on the file that a path names, mostly by handing the path to system calls
 * and reporting success as a bool. The object holds only a path, no open file, so each method
 * looks at the disk anew. Where a DiskFile is the result, one that is not set means failure.
 */
#include "core/files/disk_file.h"

#include <cstdlib>
#include <fcntl.h>
#include <string>
#include <sys/stat.h>
#include <unistd.h>

#include "core/files/disk_folder.h"
#include "core/files/file_name.h"
#include "core/files/file_operations.h"
#include "core/files/text_files.h"
#include "core/text/ansi_string.h"
#include "core/text/os_text.h"
#include "core/text/text_functions.h"

namespace {

constexpr size_t kLongestName = 255; // in bytes

String WithExtension(const String& name, const String& extension) {
    return extension.IsEmpty() ? name : name + u"." + extension;
}

} // namespace

DiskFile::DiskFile(const DiskFolder& folder, const String& name) : DiskObject(folder, name) {}
DiskFile::DiskFile(const DiskFolder& folder, const String& name, const String& extension)
    : DiskObject(folder, WithExtension(name, extension)) {}

// The system call creates the file and writes its choice over the six X in place, hence the
// writable string. It must be told the length of the suffix in bytes: 4 for ".txt".
DiskFile DiskFile::CreateTemporary(const String& extension) {
    const String suffix = WithExtension(String(), extension);
    const DiskFile pattern(DiskFolder::GetTemporaryFolder(), u"Vellomar-XXXXXX" + suffix);
    std::string path = OsText(pattern.GetPathString()).Chars();
    const int file = mkstemps(path.data(), static_cast<int>(strlen(OsText(suffix).Chars())));
    if (file < 0) return DiskFile();
    close(file);
    return DiskFile(OsText::ToString(path.c_str()));
}

// If "report.txt" is taken, "report 2.txt" is tried, then "report 3.txt". No file is created, so
// the name is not reserved. The test is the base's, because DiskFile::Exists would call a folder's
// name free.
DiskFile DiskFile::MakeUnique(const DiskFolder& folder, const DiskFile& file) {
    DiskFile unique(folder, file.GetName());
    for (int number = 2; unique.IsSet() && unique.DiskObject::Exists(); ++number)
        unique = DiskFile(folder, file.GetNameWithoutExtension() + u" " + String(number),
                          file.GetExtension());
    return unique;
}

// Links are followed: one that leads to a folder or to nothing gives false.
bool DiskFile::Exists() const {
    struct stat status;
    return IsSet() && stat(OsText(GetPathString()).Chars(), &status) == 0 &&
           !S_ISDIR(status.st_mode);
}

bool DiskFile::Delete() const {
    return IsSet() && !IsSpecialFile(GetPathString()) &&
           unlink(OsText(GetPathString()).Chars()) == 0;
}

// The name must include the extension, since the old one is not added.
bool DiskFile::Rename(const String& name) {
    const DiskFile renamed(GetParent(), name);
    if (!Exists() || !renamed.IsSet()) return false;
    // The object takes the new path only after the move, so on failure it still names the old
    // file. A name already in use makes the move fail.
    if (!MoveFileTo(GetPathString(), renamed.GetPathString())) return false;
    *this = renamed;
    return true;
}

bool DiskFile::CopyIntoFolder(const DiskFolder& folder, bool replace) const {
    return CopyTo(DiskFile(folder, GetName()), replace);
}

bool DiskFile::SetReadOnly(bool isReadOnly) const {
    constexpr mode_t kAllMayWrite = S_IWUSR | S_IWGRP | S_IWOTH;
    const OsText path(GetPathString());
    struct stat status;
    if (!Exists() || stat(path.Chars(), &status) != 0) return false;
    // Not a full round trip: 0664 becomes 0444, and then 0644, as only the owner gets the right to
    // write back.
    const mode_t mode = isReadOnly ? status.st_mode & ~kAllMayWrite : status.st_mode | S_IWUSR;
    return chmod(path.Chars(), mode & 07777) == 0;
}

bool DiskFile::SetModifiedNow() const {
    // Null times mean now, for the access time as well.
    return Exists() && utimensat(AT_FDCWD, OsText(GetPathString()).Chars(), nullptr, 0) == 0;
}

// The length is measured on the name already made legal, with its extension, but only the name is
// cut: 300 ASCII letters before a 4-byte extension become 251. The loop also ends once the name is
// empty.
void DiskFile::MakeLegalName() {
    if (!IsSet()) return;
    PathParts parts = SplitPath(GetPathString());
    MakeLegalFileName(parts.name);
    while (parts.name.IsNotEmpty() &&
           strlen(OsText(parts.name + parts.extension).Chars()) > kLongestName) {
        // Both halves of a surrogate pair go together.
        const bool isPair = IsLowSurrogate(parts.name.Last()) && parts.name.Length() > 1;
        parts.name = parts.name.First(parts.name.Length() - (isPair ? 2 : 1));
    }
    SetPath(parts.Join());
}

// A file that cannot be read gives an empty string, just as an empty file does.
AnsiString DiskFile::ReadAnsiText() const {
    TextBuffer bytes;
    return ReadFileBytes(GetPathString(), bytes) ? AnsiString(bytes) : AnsiString();
}

bool DiskFile::AppendText(const String& text) const {
    return AppendAnsiText(*this, AnsiString(text, -1), false);
}
