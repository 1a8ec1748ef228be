#pragma once

#include <cstddef>

class AnsiString;
class DiskFile;
class String;
class TextBuffer;

// Whole files at once. Those that write answer whether all of it reached the file.

bool ReadFileBytes(const String& path, TextBuffer& bytes);
// Empty when the file is, or cannot be read.
String ReadTextFileToString(const DiskFile& file);

// Make the file or replace what it holds.
bool WriteAnsiTextFile(const DiskFile& file, const String& text);
bool WriteAnsiStringToFile(const DiskFile& file, const AnsiString& text);

// Lines end in CR LF on disk. UTF-16 text begins with a byte-order mark when the file is empty.
bool AppendAnsiText(const DiskFile& file, const AnsiString& text, bool addLineEnd);
bool AppendUnicodeText(const DiskFile& file, const String& text, bool addLineEnd);

// How a file holds text; None while it is empty or missing.
enum class FileTextForm { None, Bytes, Utf16 };
FileTextForm GetFileTextForm(const DiskFile& file);
