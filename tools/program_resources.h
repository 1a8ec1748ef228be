#pragma once

#include "core/files/disk_file.h"
#include "core/files/disk_folder.h"
#include "core/logging/exceptions.h"
#include "platform/base.h"

// Words that scores know, names and messages have their texts there.
inline void OpenProgramResources() {
    const DiskFolder folder(DiskFolder::GetProgramFolder(), u"Resources");
    const HMODULE library = LoadLibrary(DiskFile(folder, u"Resources.dll").GetPathString().Chars());
    if (!library) throw Exception(String(u"Resources.dll cannot be loaded"));
    UseResourceLibrary(library);
}
