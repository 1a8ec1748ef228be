#include "core/system/dynamic_library.h"

#include <dlfcn.h>

#include "core/files/disk_file.h"
#include "core/text/os_text.h"

// By its full path, so that no other library of the same name is taken.
DynamicLibrary::DynamicLibrary(const DiskFile& file)
    : handle_(file.IsSet() ? dlopen(OsText(file.GetPath()).Chars(), RTLD_NOW | RTLD_LOCAL)
                           : nullptr) {}

DynamicLibrary::~DynamicLibrary() {
    if (handle_) dlclose(handle_);
}

void* DynamicLibrary::GetEntryPoint(const char* name) const {
    return handle_ ? dlsym(handle_, name) : nullptr;
}
