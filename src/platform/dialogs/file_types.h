#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/types.h"

namespace platform {

// One entry of a file dialog's list of types.
struct FileType {
    std::u16string name;
    std::vector<std::u16string> patterns; // "*.vlm"

    bool Matches(std::u16string_view fileName) const; // case is ignored
    std::u16string Extension() const; // of the first pattern, without a dot; empty when it has none
};

// From "name NUL pattern;pattern NUL ... NUL".
std::vector<FileType> ParseFileTypes(const WCHAR* filter);

// "?" stands for one unit, "*" for any number of them; "*.*" for every name.
bool MatchesPattern(std::u16string_view name, std::u16string_view pattern);

// The name with the extension of the chosen type, unless it has one of the types' already. What
// follows a dot in "Sonata No. 3" is no extension.
std::u16string WithExtension(const std::u16string& name, const std::vector<FileType>& types,
                             size_t chosen, std::u16string_view defaultExtension);

} // namespace platform
