#pragma once

#include "core/files/disk_file.h"
#include "core/files/disk_folder.h"
#include "platform/base.h"

// Words that scores know, names and messages have their texts there.
inline void OpenProgramResources() {
    const DiskFolder folder(DiskFolder::GetProgramFolder(), u"Resources");
    UseResourceLibrary(LoadLibrary(DiskFile(folder, u"Resources.dll").GetPathString().Chars()));
}
