// Versions of files. The system says that it is version 5.1 with common controls 5.82.

#include "platform/base.h"

#include <cstring>
#include <string>
#include <unistd.h>

#include "core/system/program_version.h"
#include "platform/base/module_table.h"
#include "platform/base/native_text.h"

namespace {

constexpr DWORD kSignature = 0xFEEF04BD;
constexpr DWORD kSystemVersion = 5 << 16 | 1;
// The major number is in the high word, the minor in the low one: 5.82 is 0x00050052.
constexpr DWORD kCommonControlsVersion = 5 << 16 | 82;
constexpr DWORD kProgramVersion = ProgramVersion::Major << 16 | ProgramVersion::Minor;

// 0 for a file that does not exist.
DWORD VersionOf(const WCHAR* file) {
    const std::string path = ToNative(file);
    // Without a separator find_last_of gives npos, and npos + 1 wraps to 0, so the whole path is
    // the name.
    const std::string name = path.substr(path.find_last_of("/\\") + 1);
    if (IsSystemModule(name)) {
        // The bit 0x20 makes ASCII letters small. Two letters suffice to tell comctl32 from
        // comdlg32, whose fifth letter is an l.
        const bool isCommonControls = (name[0] | 0x20) == 'c' && (name[4] | 0x20) == 't';
        return isCommonControls ? kCommonControlsVersion : kSystemVersion;
    }
    // Whatever the file contains, being readable is enough to get the program's own version.
    return access(path.c_str(), R_OK) == 0 ? kProgramVersion : 0;
}

} // namespace

DWORD GetFileVersionInfoSize(const WCHAR* file, DWORD* unused) {
    if (unused) *unused = 0;
    if (VersionOf(file) != 0) return sizeof(VS_FIXEDFILEINFO);
    SetLastError(ERROR_FILE_NOT_FOUND);
    return 0;
}

BOOL GetFileVersionInfo(const WCHAR* file, DWORD, DWORD size, void* block) {
    const DWORD version = VersionOf(file);
    if (version == 0 || size < sizeof(VS_FIXEDFILEINFO)) {
        // A version other than 0 means that the file was found, so the block must be too small.
        SetLastError(version ? ERROR_INSUFFICIENT_BUFFER : ERROR_FILE_NOT_FOUND);
        return FALSE;
    }
    VS_FIXEDFILEINFO info{};
    info.dwSignature = kSignature;
    info.dwStrucVersion = 1 << 16;
    // Only the high parts are filled; the low parts stay 0 from the initialiser.
    info.dwFileVersionMS = info.dwProductVersionMS = version;
    std::memcpy(block, &info, sizeof info);
    return TRUE;
}

// The answer points into the caller's block and copies nothing, so it is valid only as long as
// that block.
BOOL VerQueryValue(const void* block, const WCHAR* query, void** value, UINT* size) {
    if (std::u16string_view(query) != u"\\") {
        SetLastError(ERROR_RESOURCE_TYPE_NOT_FOUND);
        return FALSE;
    }
    *value = const_cast<void*>(block);
    if (size) *size = sizeof(VS_FIXEDFILEINFO);
    return TRUE;
}
