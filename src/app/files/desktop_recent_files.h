#pragma once

class DiskFile;

// Puts the file among those that the desktop lists as used last.
void AddToDesktopRecentFiles(const DiskFile& file);
