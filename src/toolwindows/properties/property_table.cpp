#include "toolwindows/properties/property_table.h"

#include "score/options/distance_text.h"

#include <algorithm>

namespace {

using enum PropertyKind;

enum Dialog {
    kPlayback = 104,
    kGeneral = 7930,
    kInstrument = 7931,
    kNotes = 7941,
    kLines = 7943,
    kText = 7944,
    kBars = 7945,
};

constexpr PropertySectionSetup kSections[] = {
    {kGeneral, 11069, 7}, {kText, 11089, 6},      {kPlayback, 10023, 5}, {kLines, 11088, 3},
    {kBars, 9743, 2},     {kInstrument, 9700, 1}, {kNotes, 11071, 4},
};

constexpr PropertyControl kControls[] = {
    // General
    {434, 22, Visibility},
    {429, 15, Switch},
    {414, 1, Distance},
    {415, 2, Distance},
    // Playback
    {1099, 23, Switch},
    {1100, 24, Switch},
    {1101, 25, Switch},
    {1102, 26, Switch},
    {1103, 27, Switch},
    {1104, 28, Switch},
    {1105, 29, Switch},
    {1107, 30, Switch},
    {1122, 62, Switch},
    {1093, 43, Switch},
    {1094, 44, Switch},
    {1095, 45, Switch},
    {1096, 46, Number},
    {1097, 47, Number},
    {1098, 48, Number},
    {475, 71, Number},
    {465, 70, Number},
    {486, 72, Switch},
    {488, 73, Switch},
    {1134, 74, Switch},
    {1112, 55, Switch},
    {456, 63, Number},
    {477, 64, Choice},
    {472, 65, Choice},
    {469, 66, Choice},
    // Notes
    {432, 31, Notehead},
    {417, 32, Distance},
    {419, 33, Distance},
    {421, 34, Distance},
    {423, 35, Distance},
    {425, 37, Percentage},
    {1131, 38, Switch},
    {444, 39, Distance},
    {1132, 42, Switch},
    {492, 75, Choice},
    {496, 76, Choice},
    // Lines
    {454, 51, Distance},
    {470, 52, Distance},
    {478, 53, Number},
    {481, 54, Number},
    // Bars
    {447, 49, BarRest},
    {500, 78, Distance},
    {498, 79, Choice},
    {497, 80, Switch},
    {495, 81, Switch},
    {493, 82, Switch},
    {491, 83, Switch},
    {489, 84, Switch},
    {487, 85, Switch},
    // Text
    {455, 56, Name},
    {466, 58, Name},
    {462, 57, TextSize},
    {468, 59, Switch},
    {471, 60, Switch},
    {474, 61, Switch},
};

constexpr PropertyList kLists[] = {
    {kGeneral, 434, {4303, 4304}},
    {kNotes, 496, {9701, 9702, 9703}},
    {kNotes, 492, {9704, 9705, 9706, 9707}},
    {kPlayback, 472, {9708, 9709, 9710}},
    {kPlayback, 477, {9711, 9712}},
    {kPlayback, 469, {9721, 9720, 9722, 9723, 9724, 9725}},
    {kBars, 498, {9715, 9716, 9717, 9718, 9719}},
};

// Small, but a step that shows.
int GetDistanceSteps() {
    switch (GetDistanceUnit(DistanceUse::Properties)) {
    case DistanceUnit::Millimetre:
        return 10;
    case DistanceUnit::Inch:
        return 100;
    case DistanceUnit::Point:
        return 5;
    default:
        return 32;
    }
}

constexpr SpinHelper::Steps kSpaces{.getPerUnit = GetDistanceSteps};
constexpr PropertyArrows kArrows[] = {
    {kGeneral, 413, 414, kSpaces},
    {kGeneral, 416, 415, kSpaces},
    {kNotes, 418, 417, kSpaces},
    {kNotes, 420, 419, kSpaces},
    {kNotes, 422, 421, kSpaces},
    {kNotes, 424, 423, kSpaces},
    {kNotes, 443, 444, kSpaces},
    {kNotes, 426, 425, {.minimum = 0, .maximum = 100}},
    {kLines, 457, 454, kSpaces},
    {kLines, 473, 470, kSpaces},
    {kLines, 479, 478, {}},
    {kLines, 482, 481, {}},
    {kPlayback, 1108, 1096, {.minimum = 0, .maximum = 127}},
    {kPlayback, 1109, 1097, {}},
    {kPlayback, 1110, 1098, {.minimum = 0}},
    {kPlayback, 459, 456, {}},
    {kPlayback, 485, 475, {}},
    {kPlayback, 467, 465, {}},
    {kBars, 501, 500, kSpaces},
    {kText, 464, 462, {.minimum = 1, .perUnit = 1}},
};

constexpr DependentField kDependents[] = {{1093, 1096}, {1094, 1097}, {1095, 1098}};

} // namespace

std::span<const PropertyControl> GetPropertyControls() {
    return kControls;
}

const PropertyControl* FindPropertyControl(int control) {
    const auto found = std::ranges::find(kControls, control, &PropertyControl::control);
    return found == std::end(kControls) ? nullptr : found;
}

std::span<const PropertySectionSetup> GetPropertySections() {
    return kSections;
}

std::span<const PropertyList> GetPropertyLists() {
    return kLists;
}

std::span<const PropertyArrows> GetPropertyArrows() {
    return kArrows;
}

std::span<const DependentField> GetDependentFields() {
    return kDependents;
}
