#pragma once

#include <functional>

class DiskFile;
class String;
class skRValue;
class skRValueArray;

enum class FileChange { Emptied, Continued };
using MayWriteFile = std::function<bool(const DiskFile& file, FileChange change)>;

// What the program's object does with files for scripts: text files as data arrays of their lines,
// and files and folders as objects. False for other names and a wrong number of arguments. Writing
// answers whether it reached the disk; what may not be written stays as it is.
bool CallFileMethod(const String& name, const skRValueArray& arguments, skRValue& result,
                    const MayWriteFile& mayWrite);
