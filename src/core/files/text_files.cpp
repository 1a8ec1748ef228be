/*
 * Reads, replaces and extends whole files of text. Reading takes the raw bytes in pieces and
 * leaves the decoding to a second step. Replacing goes through ReplaceFileContents, while
 * appending opens a Stream and lets its Close() answer for all the writes before it.
 */
#include "core/files/text_files.h"

#include "core/files/disk_file.h"
#include "core/files/file_operations.h"
#include "core/files/stream.h"
#include "core/text/ansi_string.h"
#include "core/text/text_buffer.h"
#include "core/text/text_bytes.h"

bool ReadFileBytes(const String& path, TextBuffer& bytes) {
    Stream file(path, kOpenBinary);
    if (!file.IsGood()) return false;
    // Files such as those of the system's own folders do not tell their size, and may never end.
    constexpr size_t kPiece = 65536;
    while (!file.IsAtEnd()) {
        // Each piece goes behind what bytes already holds, and Truncate cuts off the unused room.
        // A file of 100000 bytes comes as 65536 and 34464; the second read meets the end and stops
        // the loop.
        const size_t length = bytes.Length();
        file.Read(bytes.Grow(kPiece), kPiece);
        bytes.Truncate(length + file.CountRead());
        // The last read normally comes up short, which counts as failed; only a failure before the
        // end is a real one.
        if (file.HasFailed() && !file.IsAtEnd()) return false;
        if (bytes.Length() > static_cast<size_t>(kGreatestFile)) return false;
    }
    return true;
}

String ReadTextFileToString(const DiskFile& file) {
    TextBuffer bytes;
    return ReadFileBytes(file.GetPathString(), bytes)
               ? DecodeFileText(bytes.Chars(), bytes.Length())
               : String();
}

bool WriteAnsiTextFile(const DiskFile& file, const String& text) {
    return WriteAnsiStringToFile(file, AnsiString(text, -1));
}

bool WriteAnsiStringToFile(const DiskFile& file, const AnsiString& text) {
    return ReplaceFileContents(file.GetPathString(), text.Chars(),
                               static_cast<size_t>(text.Length()));
}

FileTextForm GetFileTextForm(const DiskFile& file) {
    Stream stream(file.GetPathString(), kOpenBinary);
    char start[2];
    stream.Read(start, sizeof start);
    // The count is asked and not IsGood(), because a file of one byte fails the read of two.
    if (stream.CountRead() == 0) return FileTextForm::None;
    return StartsWithUtf16Mark(start, stream.CountRead()) ? FileTextForm::Utf16
                                                          : FileTextForm::Bytes;
}

bool AppendAnsiText(const DiskFile& file, const AnsiString& text, bool addLineEnd) {
    Stream stream(file.GetPathString(), kOpenOut | kOpenAppend);
    // The stream is in text mode and puts a CR before each line feed itself, so those in the text
    // must go first.
    const AnsiString lines = text.ReplaceAll("\r\n", "\n");
    stream.Write(lines.Chars(), static_cast<size_t>(lines.Length()));
    if (addLineEnd) stream.Put('\n');
    return stream.Close();
}

bool AppendUnicodeText(const DiskFile& file, const String& text, bool addLineEnd) {
    Stream stream(file.GetPathString(), kOpenOut | kOpenAppend | kOpenBinary);
    // When the file could not be opened, Size() is -1, nothing is written and Close() answers
    // false.
    if (stream.Size() == 0) stream.Write(&kByteOrderMark, sizeof kByteOrderMark);
    // Taking the CR away first keeps "\r\n" from becoming "\r\r\n".
    stream.WriteText(text.Replace(u"\r\n", u"\n").Replace(u"\n", u"\r\n"));
    if (addLineEnd) stream.WriteText(u"\r\n");
    return stream.Close();
}
