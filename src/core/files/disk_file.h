#pragma once

#include "core/files/disk_object.h"

class AnsiString;

class DiskFile : public DiskObject {
public:
    DiskFile() = default;
    explicit DiskFile(const String& pathOrUrl) : DiskObject(pathOrUrl) {}
    explicit DiskFile(const DiskObject& object) : DiskObject(object) {}
    DiskFile(const DiskFolder& folder, const String& name);
    DiskFile(const DiskFolder& folder, const String& name, const String& extension);

    // A new, empty file in the folder for temporary files; unset when there can be none.
    static DiskFile CreateTemporary(const String& extension = String::Empty());
    // A file of that folder that does not exist yet, named like the given one or with a number
    // added.
    static DiskFile MakeUnique(const DiskFolder& folder, const DiskFile& file);

    bool Exists() const override; // and is no folder
    bool Delete() const;
    // Within its folder. False, and nothing changes, when there is a file of that name.
    bool Rename(const String& name);
    bool CopyIntoFolder(const DiskFolder& folder, bool replace = false) const;
    bool SetReadOnly(bool isReadOnly) const;
    bool SetModifiedNow() const;

    // Puts blanks for the characters < > : " / \ | * ? and cuts a name that is too long for the
    // disk, keeping its extension.
    void MakeLegalName();
    void MakeNameValid() { MakeLegalName(); }

    AnsiString ReadAnsiText() const; // empty when the file is, or cannot be read
    bool AppendText(const String& text) const;
};
