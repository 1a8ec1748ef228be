#pragma once

#include <string>

namespace platform {

// File names given beforehand by a script: the next dialog that asks for a file, or the next PDF,
// takes one and asks nobody.
void PresetFile(std::u16string path);
void ForgetPresetFiles();                  // those that no dialog has taken
bool TakePresetFile(std::u16string& path); // false: ask the user

} // namespace platform
