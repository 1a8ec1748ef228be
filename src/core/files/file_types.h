#pragma once

#include "core/text/utf16_string.h"

class DiskFile;

// The types of files that the program writes, each with its name of four characters: "vlm" is
// "VLM4". Whoever can write a type registers it at start.
void RegisterFileType(const String& extension, const String& type);
// The extension of the first entry of that type; empty when there is none.
String FileTypeExtension(const String& type);

// File systems here keep no type or creator beside a file's name: does nothing, successfully.
inline bool SetFileTypeAndCreator(const DiskFile&, TextRef /*type*/, TextRef /*creator*/) {
    return true;
}
