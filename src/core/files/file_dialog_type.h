#pragma once

#include "core/text/string_list.h"

#include <vector>

// A line in the list of file types of a file dialog.
struct FileDialogType {
    String name;
    StringList extensions;       // without dots; the first is given to saved files
    StringList fileTypes;        // codes of four characters
    int version = 0;             // of the format that is written, for formats with versions
    bool showsExtensions = true; // behind its name
};
using FileDialogTypeList = std::vector<FileDialogType>;
