/*
 * A queue for the whole process: the path that was preset first is taken first.
 */
#include "platform/display/preset_files.h"

#include <deque>
#include <utility>

namespace platform {
namespace {

std::deque<std::u16string>& Files() {
    // Never destroyed, so it can still be used while other static objects are being destroyed.
    static auto* files = new std::deque<std::u16string>;
    return *files;
}

} // namespace

void PresetFile(std::u16string path) {
    Files().push_back(std::move(path));
}

void ForgetPresetFiles() {
    Files().clear();
}

bool TakePresetFile(std::u16string& path) {
    if (Files().empty()) return false;
    path = std::move(Files().front());
    Files().pop_front();
    return true;
}

} // namespace platform
