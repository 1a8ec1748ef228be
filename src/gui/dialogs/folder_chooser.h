#pragma once

#include "core/text/utf16_string.h"

class GuiWindow;

// Asks the user for a folder.
class FolderChooser {
public:
    FolderChooser(const GuiWindow& owner, const String& title) : owner_(owner), title_(title) {}

    // It starts there.
    void SetPath(const String& path) { path_ = path; }
    const String& GetPath() const { return path_; } // ends with a slash once it was chosen
    bool Run();                                     // false: cancelled, and the path stays

private:
    const GuiWindow& owner_;
    const String title_;
    String path_;
};
