/*
 * Reads the version resource of a file or loaded module and writes version numbers as text. A
 * module is first turned into its path, then read like any file. Failures give a version of all 0.
 */
#include "gui/application/module_version.h"

#include "platform/base.h"
#include "platform/time.h"

#include <bit>
#include <vector>

String ModuleVersion::GetText(bool withBuild) const {
    String text = String(major) + u'.' + String(minor) + u'.' + String(third);
    return withBuild ? text + u" build " + String(build) : text;
}

String ModuleVersion::GetShortText() const {
    String text(major);
    // A third number needs the second before it, even a 0: 4.0.2 becomes 4.02.
    if (minor || third) text += u'.' + String(minor);
    // With two digits the numbers would run together: 4.1.12 would read 4.112, so it keeps its
    // points.
    if (minor > 9 || third > 9) return text + u'.' + String(third);
    return third ? text + String(third) : text;
}

ModuleVersion GetModuleVersion(const String& path) {
    DWORD unused = 0;
    const DWORD size = GetFileVersionInfoSize(path.Chars(), &unused);
    std::vector<char> block(size);
    void* found = nullptr;
    UINT length = 0;
    // A size of 0 means that there is no version resource. The root block "\\" holds the fixed
    // numbers.
    if (!size || !GetFileVersionInfo(path.Chars(), 0, size, block.data()) ||
        !VerQueryValue(block.data(), u"\\", &found, &length) || length < sizeof(VS_FIXEDFILEINFO))
        return {};
    const auto& info = *static_cast<const VS_FIXEDFILEINFO*>(found);
    // Each DWORD packs two numbers, the higher one first: 0x00040001 gives 4 and 1.
    return {HIWORD(info.dwFileVersionMS), LOWORD(info.dwFileVersionMS),
            HIWORD(info.dwFileVersionLS), LOWORD(info.dwFileVersionLS)};
}

ModuleVersion GetModuleVersion(HMODULE module) {
    WChar path[4096];
    return GetModuleFileName(module, path, 4096) ? GetModuleVersion(String(path)) : ModuleVersion();
}

int GetProcessorCount() {
    DWORD_PTR ofProcess = 0, ofSystem = 0;
    // Answers 1 when the system does not tell which processors may be used.
    if (!GetProcessAffinityMask(GetCurrentProcess(), &ofProcess, &ofSystem)) return 1;
    return ofProcess ? static_cast<int>(std::bit_width(ofProcess)) : 1;
}
