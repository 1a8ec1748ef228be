#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/resource_archive.h"

// What an HMODULE stands for: the program, a shared library, a resource archive, or one of the
// system's own modules_, whose calls lie in this library.
struct LoadedImage {
    enum class Kind { Program, Library, Archive, System };

    Kind kind;
    std::string path; // a system module: its name in capitals, without an ending
    int references = 1;
    void* library = nullptr; // as dlopen gave it
    std::unique_ptr<ResourceArchive> archive;
};

// Whether the name, in any case and with or without ".dll", is one of the system's own modules.
bool IsSystemModule(std::string_view name);

// Every loaded module. Never destroyed, since modules_ are used before and after main.
class ModuleTable {
public:
    static ModuleTable& Get();

    // A bare name is looked for in the program's folder first. Null when there is no such module.
    LoadedImage* Load(const std::string& name);
    LoadedImage* Find(const std::string& name) const;
    bool Free(LoadedImage* image);
    LoadedImage* Program() { return modules_.front().get(); }
    // Where a null handle stands for the program.
    LoadedImage* Resolve(LoadedImage* image) { return image ? image : Program(); }

    // In the module itself, then in the others.
    const ResourceEntry* FindResource(LoadedImage* image, int type, int number) const;
    const std::byte* ResourceData(const ResourceEntry* entry) const;

private:
    ModuleTable();
    std::string FullPath(const std::string& name) const;

    std::vector<std::unique_ptr<LoadedImage>> modules_;
    std::string programFolder_;
};
