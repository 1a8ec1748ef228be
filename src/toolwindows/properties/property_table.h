#pragma once

#include "gui/controls/spin_helper.h"

#include <array>
#include <span>

// What the sections of the properties window are made of. Sections are named by their dialogs.

enum class PropertyKind {
    Distance, // in spaces
    Number,
    Percentage, // 8192 is 100 %
    Switch,
    Choice,     // the place in a list
    Visibility, // a list: hidden, shown
    Name,       // the text of a list's entry
    TextSize,   // in points
    Notehead,   // a note style, by its place in the house style
    BarRest,    // a symbol, by its number in the house style
};

// Of a list whose entries never change; 0 for none.
using PropertyTexts = std::array<int, 6>;

struct PropertyField {
    int arrows = 0; // beside it
    SpinHelper::Steps steps{};
    int neededSwitch = -1; // a property; the field only counts while its box is checked
};

// A control and the numbered property (ItemCreateSpec) that it shows and sets.
struct PropertyControl {
    int control;
    int property;
    PropertyKind kind;
    PropertyField field{};
    PropertyTexts texts{};
};
std::span<const PropertyControl> GetPropertyControls();
const PropertyControl* FindPropertyControl(int control);
int GetControlOfProperty(int property); // one that the window shows

struct PropertySectionSetup {
    int dialog;
    int title;         // a text
    int closePriority; // where the screen is too low for all, the smallest closes first
};
std::span<const PropertySectionSetup> GetPropertySections();
