#pragma once

#include <filesystem>
#include <string>

// A file in the build's bin folder, where the programs and this test lie.
inline std::string ProgramFile(const std::string& name) {
    return std::filesystem::read_symlink("/proc/self/exe").parent_path() / name;
}
