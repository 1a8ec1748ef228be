#pragma once

#include <cstdint>

#include "core/containers/value_list.h"
#include "core/system/user_locale.h"
#include "core/text/utf16_string.h"

// The parts of a path: the folder keeps its separators and the extension its dot. "/" separates;
// "\" does so only in texts that begin with a drive letter or with two backslashes, which old
// scores hold.
struct PathParts {
    String drive;
    String folder;
    String name;
    String extension;

    String Join() const { return drive + folder + name + extension; }
};
PathParts SplitPath(const String& path);

// A path as text.
class FileName {
public:
    FileName() = default;
    FileName(const String& path) : path_(path) {}

    const String& ToString() const { return path_; }
    String GetExtension() const { return SplitPath(path_).extension; } // with its dot
    bool HasExtension(TextRef extension) const;                        // given without a dot
    // Without doubled separators, "." and ".."; relative to the current folder when it has no root.
    static String Canonical(const String& path);
    String Canonical() const { return Canonical(path_); }

    // Opens the file with a program, or with the desktop's own choice when there is no such
    // program.
    bool OpenWith(const String& program = String::Empty()) const;

    // Empty when the time cannot be read.
    String LastWriteTimeText() const;
    String LastWriteTimeText(DateStyle style) const;
    // Seconds since 1970 as the user's long date, a blank and the time.
    static String FormatDateTime(int64_t time);

    friend bool operator==(const FileName& a, const FileName& b) { return a.path_ == b.path_; }

private:
    String path_;
};

class FileNameList : public TVAList<FileName> {};
