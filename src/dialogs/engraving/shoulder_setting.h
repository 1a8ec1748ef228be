#pragma once

#include "dialogs/engraving/house_style_setting.h"

// How far a curve keeps its height, which rules hold in 1/8192, as a percentage.
inline HouseStyleSetting AsShoulder(const HouseStyleSetting& setting) {
    return Converted(
        setting, [](double stored) { return std::round(stored * 25 / 2048); },
        [](double percent) { return std::trunc(percent * double{81.92f}); });
}
