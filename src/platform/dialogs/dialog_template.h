#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "platform/types.h"

namespace platform {

struct ControlTemplate {
    DWORD style = 0;
    DWORD exStyle = 0;
    RECT place{}; // dialog units; right and bottom are exclusive
    int id = 0;
    std::u16string className;
    std::u16string text; // "#" and a number for the icon or picture that stands in its place
};

// A dialog as the platform's extended templates describe it; measures are dialog units.
struct DialogTemplate {
    DWORD style = 0;
    DWORD exStyle = 0;
    DWORD helpId = 0;
    RECT place{};
    std::u16string title;
    std::u16string face;
    int points = 0; // 0: the interface font
    std::vector<ControlTemplate> controls;

    // Answers false for anything but a whole extended template.
    bool Read(const std::byte* data, size_t size);
};

} // namespace platform
