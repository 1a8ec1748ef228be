#pragma once

#include "core/files/disk_file.h"

#include <vector>

class GuiMenu;

// The scores that were opened last, the latest first. They are kept with the user's settings.
class RecentFiles {
public:
    static constexpr int kMostFiles = 10;

    void Load();
    bool Save() const;

    void Add(const DiskFile& file);
    void Remove(int index);
    int Count() const { return static_cast<int>(files_.size()); }
    const DiskFile& At(int index) const { return files_[index]; }

    void FillMenu(GuiMenu& menu) const;

private:
    std::vector<DiskFile> files_;
};
