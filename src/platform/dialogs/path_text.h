#pragma once

#include <string>
#include <string_view>

// Paths as text, with "/" between their parts.
namespace platform {

bool IsFolder(const std::u16string& path);
bool MakeFolderAt(const std::u16string& path);
bool FileExists(const std::u16string& path);
std::u16string JoinPath(std::u16string_view folder, std::u16string_view name);
std::u16string ParentOf(std::u16string_view path); // the root is its own
std::u16string NameOf(std::u16string_view path);

} // namespace platform
