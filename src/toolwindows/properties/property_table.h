#pragma once

#include "gui/controls/spin_helper.h"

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

// A control and the numbered property (ItemCreateSpec) that it shows and sets.
struct PropertyControl {
    int control;
    int property;
    PropertyKind kind;
};
std::span<const PropertyControl> GetPropertyControls();
const PropertyControl* FindPropertyControl(int control);

struct PropertySectionSetup {
    int dialog;
    int title;         // a text
    int closePriority; // where the screen is too low for all, the smallest closes first
};
std::span<const PropertySectionSetup> GetPropertySections();

// The texts of a list whose entries never change; 0 ends them.
struct PropertyList {
    int dialog;
    int control;
    int texts[7];
};
std::span<const PropertyList> GetPropertyLists();

struct PropertyArrows {
    int dialog;
    int arrows;
    int field;
    SpinHelper::Steps steps;
};
std::span<const PropertyArrows> GetPropertyArrows();

// A field that only counts while its box is checked.
struct DependentField {
    int box;
    int field;
};
std::span<const DependentField> GetDependentFields();
