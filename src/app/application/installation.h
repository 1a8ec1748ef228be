#pragma once

#include "core/files/disk_file.h"
#include "core/files/disk_folder.h"

// The files that come with the editor, in the program's own folder.
namespace Installation {

// Shows a message and answers false when the editor cannot work.
bool CheckRequiredFiles();

DiskFolder GetResourcesFolder();
DiskFolder GetExampleScoresFolder();
DiskFile GetHelpPage();

// Texts, menus, dialogs and pictures come from here. False when it cannot be loaded.
bool LoadResourceLibrary();

} // namespace Installation
