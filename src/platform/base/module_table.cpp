/*
 * Keeps a process-wide list of loaded modules and finds resources across them. A name is first
 * reduced to a key, either a system module's capital name or a file path, and that key decides
 * whether Load adds a reference to an existing entry or makes a new one. The constructor puts the
 * program in front, and the other methods count on it staying there. Resource lookups go through
 * the archives of the listed modules, so the entries they return live only as long as the owning
 * module stays loaded.
 */
#include "platform/base/module_table.h"

#include <algorithm>
#include <array>
#include <dlfcn.h>
#include <unistd.h>

namespace {

constexpr std::string_view kSystemModules[] = {"USER32",   "KERNEL32", "GDI32",
                                               "COMCTL32", "COMDLG32", "SHELL32",
                                               "ADVAPI32", "MSIMG32",  "RICHED20"};

// "User32.dll" is USER32; empty when the name is none of the system's.
std::string_view SystemModuleName(std::string_view name) {
    // Capitals are made first so that the ending test catches ".dll" in any case: "User32.dll"
    // becomes "USER32.DLL", then "USER32".
    std::string capitals(name);
    std::ranges::transform(capitals, capitals.begin(), [](char c) {
        return c >= 'a' && c <= 'z' ? static_cast<char>(c - 32) : c;
    });
    if (capitals.ends_with(".DLL")) capitals.resize(capitals.size() - 4);
    const auto found = std::ranges::find(kSystemModules, capitals);
    // The view returned points into kSystemModules, not into the local string, so it stays valid
    // after the return.
    return found != std::end(kSystemModules) ? *found : std::string_view();
}

std::string ProgramPath() {
    std::array<char, 4096> path;
    const ssize_t length = readlink("/proc/self/exe", path.data(), path.size());
    // readlink writes no closing zero, so its result gives the length; a failure gives an empty
    // path.
    return std::string(path.data(), length > 0 ? static_cast<size_t>(length) : 0);
}

} // namespace

bool IsSystemModule(std::string_view name) {
    return !SystemModuleName(name).empty();
}

ModuleTable& ModuleTable::Get() {
    static ModuleTable& table = *new ModuleTable;
    return table;
}

ModuleTable::ModuleTable() {
    std::string path = ProgramPath();
    // Keeps the slash: "/opt/app/editor" gives "/opt/app/". Without a slash, npos + 1 wraps to 0
    // and the folder is empty. This must come before path is moved from.
    programFolder_ = path.substr(0, path.rfind('/') + 1);
    // The program has neither library nor archive; GetProcAddress takes the null library as a sign
    // to search the global symbols.
    modules_.push_back(std::make_unique<LoadedImage>(LoadedImage{.kind = LoadedImage::Kind::Program,
                                                                 .path = std::move(path),
                                                                 .library = nullptr,
                                                                 .archive = {}}));
}

std::string ModuleTable::FullPath(const std::string& name) const {
    // A bare "a.so" becomes the program's folder plus "a.so"; a name with a slash is used as it
    // stands.
    return name.find('/') == std::string::npos ? programFolder_ + name : name;
}

// Compares keys as text and leaves the reference count alone, so two spellings of one file's path
// count as two modules.
LoadedImage* ModuleTable::Find(const std::string& name) const {
    const std::string_view system = SystemModuleName(name);
    const std::string path = system.empty() ? FullPath(name) : std::string(system);
    const auto found = std::ranges::find(
        modules_, path, [](const auto& module) -> const std::string& { return module->path; });
    return found != modules_.end() ? found->get() : nullptr;
}

LoadedImage* ModuleTable::Load(const std::string& name) {
    if (LoadedImage* loaded = Find(name)) {
        // A new entry starts at one reference, so a second Load makes two and needs two calls of
        // Free.
        ++loaded->references;
        return loaded;
    }
    auto image = std::make_unique<LoadedImage>();
    if (const std::string_view system = SystemModuleName(name); !system.empty()) {
        image->kind = LoadedImage::Kind::System;
        image->path = system;
    } else {
        image->path = FullPath(name);
        // The archive is tried first; only a file that Open refuses goes to dlopen. If both fail,
        // nothing is added to the table.
        image->archive = ResourceArchive::Open(image->path.c_str());
        image->kind = image->archive ? LoadedImage::Kind::Archive : LoadedImage::Kind::Library;
        if (!image->archive) image->library = dlopen(image->path.c_str(), RTLD_LAZY | RTLD_LOCAL);
        if (!image->archive && !image->library) return nullptr;
    }
    // The vector holds pointers, so the address handed out stays the same when the vector grows.
    return modules_.emplace_back(std::move(image)).get();
}

bool ModuleTable::Free(LoadedImage* image) {
    // Only addresses are compared, so an unknown handle is refused without being read.
    const auto found = std::ranges::find(modules_, image, &std::unique_ptr<LoadedImage>::get);
    if (found == modules_.end()) return false;
    // The program is tested first, so its count never drops and it is never erased. For others
    // loaded twice, the first call leaves 1 and returns here; the second reaches 0 and unloads.
    if (image == Program() || --image->references > 0) return true;
    if (image->library) dlclose(image->library);
    // Erasing also destroys the archive and its mapping, so resource entries and data taken from
    // it must no longer be used.
    modules_.erase(found);
    return true;
}

const ResourceEntry* ModuleTable::FindResource(LoadedImage* image, int type, int number) const {
    const auto findIn = [&](const LoadedImage& module) {
        return module.archive ? module.archive->Find(static_cast<uint32_t>(type),
                                                     static_cast<uint32_t>(number))
                              : nullptr;
    };
    // A null image goes straight to the search through the modules in load order, where the first
    // match wins.
    if (image)
        if (const ResourceEntry* entry = findIn(*image)) return entry;
    for (const auto& module : modules_)
        if (const ResourceEntry* entry = findIn(*module)) return entry;
    return nullptr;
}

// An entry does not say which archive it came from, so the owner is found by whose directory its
// address lies in.
const std::byte* ModuleTable::ResourceData(const ResourceEntry* entry) const {
    for (const auto& module : modules_)
        if (module->archive && module->archive->Holds(entry)) return module->archive->Data(*entry);
    return nullptr;
}
