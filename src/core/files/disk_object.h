#pragma once

#include <cstdint>

#include "core/text/utf16_string.h"

class DiskFile;
class DiskFolder;
class FileName;

// A file or folder named by its place on disk, whether it exists or not. It may be unset: then it
// stands for nothing, does not exist, and whatever is done with it fails.
class DiskObject {
public:
    DiskObject() = default;
    // From a path or a file URL; a relative path starts at the current folder.
    explicit DiskObject(const String& pathOrUrl);
    DiskObject(const DiskObject&) = default;
    DiskObject& operator=(const DiskObject&) = default;
    virtual ~DiskObject();

    virtual bool Exists() const;
    bool IsSet() const { return path_.IsNotEmpty(); }
    void Clear() { path_ = String(); }

    const String& GetPathString() const { return path_; }
    const String& GetPath() const { return path_; }
    const String& GetPathText() const { return path_; }
    String GetUrl() const;
    bool GetFileName(FileName& name) const; // false when unset

    // The last element of the path; as it stands in the URL unless unescaped.
    String GetName(bool unescape = true) const;
    String GetNameWithoutExtension() const;
    String GetExtension() const;  // without the dot
    String GetFolderName() const; // the name of a folder; empty for the root
    DiskFolder GetParent() const; // the root is its own parent

    int64_t GetSize() const; // in bytes; -1 when missing, 0 when it cannot be read
    static constexpr int64_t kUnreadableTime = 2147483647;
    int64_t GetModificationTime() const; // in seconds since 1970
    String GetCreationTimeText() const; // as FileName::FormatDateTime writes it; empty when unknown
    String GetLastWriteTimeText() const;

    // Given without a dot; the empty one removes the extension. With `renameOnDisk` the file is
    // renamed too, and when that fails the object keeps its name.
    bool SetExtension(const String& extension, bool renameOnDisk = false);
    // Copies the file to the place and name of another. An existing one stays unless `replace`.
    bool CopyTo(const DiskFile& destination, bool replace = false) const;

    friend bool operator==(const DiskObject& a, const DiskObject& b) { return a.path_ == b.path_; }

protected:
    // One element below a folder, whatever the name holds.
    DiskObject(const DiskFolder& folder, const String& name);
    void SetPath(const String& path) { path_ = path; }

private:
    String path_; // canonical
};
