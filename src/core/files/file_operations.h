#pragma once

#include <cstddef>
#include <cstdint>

#include "core/text/utf16_string.h"

// Changes on disk that happen whole or not at all: when one fails, it answers false and the disk
// holds what it held before, also after a full disk or a crash in the middle.

// Makes the file or replaces what it holds. What a crash of the machine may take needn't wait for
// the disk.
bool ReplaceFileContents(const String& path, const void* bytes, size_t count,
                         bool waitsForDisk = true);
bool CopyFileTo(const String& from, const String& to, bool replace);
// Never replaces a file. Only within one file system.
bool MoveFileTo(const String& from, const String& to);

// Where a file really lies, or would lie when it is made: links lead from other places to it.
String ResolveLinks(const String& path);

// A device, a pipe or a socket: it is never replaced, moved or deleted, for it would be gone for
// everybody.
bool IsSpecialFile(const String& path);

// For reading; negative when it fails. Only files: devices may never end, and pipes wait for
// somebody who fills them.
int OpenFileToRead(const String& path);

// In bytes. What is longer is none of our files, and is not read into memory.
constexpr int64_t kGreatestFile = int64_t{1} << 30;

// Makes writes past the process's limit for file sizes fail like those to a full disk; they would
// end the program otherwise. Whoever opens a file for writing calls it first.
void LetLargeWritesFail();
