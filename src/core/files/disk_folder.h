#pragma once

#include <vector>

#include "core/files/disk_object.h"

class DiskFile;
class FileNameList;
class StringList;

enum class SpecialFolder { ApplicationData, Documents, CommonApplicationData, CommonDocuments };

class DiskFolder : public DiskObject {
public:
    DiskFolder() = default;
    explicit DiskFolder(const String& pathOrUrl) : DiskObject(pathOrUrl) {}
    explicit DiskFolder(const DiskObject& object) : DiskObject(object) {}
    DiskFolder(const DiskFolder& folder, const String& name) : DiskObject(folder, name) {}

    // Unset when this machine has no such folder. VELLOMAR_HOME in the environment moves them all.
    static DiskFolder GetSpecialFolder(SpecialFolder id);
    static DiskFolder GetProgramFolder();
    static DiskFolder GetTemporaryFolder();

    bool Exists() const override;                     // and is a folder
    bool EnsureExists() const;                        // makes it when missing, with its parents
    bool IsSameFolder(const DiskFolder& other) const; // also when links lead to one of them

    // In the order of their names.
    std::vector<DiskFile> ListFiles() const;
    std::vector<DiskFile>
    ListFiles(const StringList& extensions) const; // without dots, in any case
    std::vector<DiskFolder> ListSubFolders() const;
    // The files of this extension, "*" for all, in the folder and everything below it.
    static void CollectFiles(const String& folder, const String& extension, FileNameList& files);

    int64_t GetFreeSpace() const; // in bytes; 0 when unknown
};
