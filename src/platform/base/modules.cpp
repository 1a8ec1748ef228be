// The calls on modules: handles over ModuleTable.

#include "platform/base.h"

#include <algorithm>
#include <dlfcn.h>

#include "platform/base/module_table.h"
#include "platform/base/native_text.h"
#include "platform/base/system_calls.h"

HMODULE LoadLibrary(const WCHAR* name) {
    // A null name becomes an empty string here, which LoadLibraryA turns down.
    return LoadLibraryA(ToNative(name).c_str());
}

HMODULE LoadLibraryA(const char* name) {
    // An empty name must not reach Load, where it would become the program's folder itself.
    HMODULE module = name && *name ? ModuleTable::Get().Load(name) : nullptr;
    if (!module) SetLastError(ERROR_MOD_NOT_FOUND);
    return module;
}

BOOL FreeLibrary(HMODULE module) {
    if (ModuleTable::Get().Free(module)) return TRUE;
    SetLastError(ERROR_INVALID_HANDLE);
    return FALSE;
}

// Finds a module without adding a reference. The one exception is a system module not yet in the
// table, which is entered by Load on first request and found there afterwards.
HMODULE GetModuleHandle(const WCHAR* name) {
    ModuleTable& table = ModuleTable::Get();
    if (!name) return table.Program();
    const std::string native = ToNative(name);
    HMODULE module = table.Find(native);
    // The system's own modules are always there.
    if (!module && IsSystemModule(native)) module = table.Load(native);
    if (!module) SetLastError(ERROR_MOD_NOT_FOUND);
    return module;
}

DWORD GetModuleFileName(HMODULE module, WCHAR* path, DWORD capacity) {
    const std::u16string text = FromNative(ModuleTable::Get().Resolve(module)->path);
    // Must come before capacity - 1, which would wrap for an unsigned zero.
    if (capacity == 0) return 0;
    // One unit is kept for the closing zero. A path of 10 units with capacity 5 is cut to 4 units,
    // and the call returns 5 with the error set; capacity 11 holds it whole and returns 10.
    const size_t length = std::min<size_t>(text.size(), capacity - 1);
    std::copy_n(text.data(), length, path);
    path[length] = 0;
    if (length == text.size()) return static_cast<DWORD>(length);
    SetLastError(ERROR_INSUFFICIENT_BUFFER);
    return capacity;
}

FARPROC GetProcAddress(HMODULE module, const char* name) {
    const LoadedImage& image = *ModuleTable::Get().Resolve(module);
    FARPROC found = nullptr;
    // System calls come from a fixed table and an archive has no code to search. The program's
    // null library selects RTLD_DEFAULT, the global symbol scope.
    if (image.kind == LoadedImage::Kind::System)
        found = FindSystemCall(name);
    else if (image.kind != LoadedImage::Kind::Archive)
        found =
            reinterpret_cast<FARPROC>(dlsym(image.library ? image.library : RTLD_DEFAULT, name));
    if (!found) SetLastError(ERROR_PROC_NOT_FOUND);
    return found;
}
