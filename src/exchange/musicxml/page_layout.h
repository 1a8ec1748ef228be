#pragma once

#include <map>
#include <optional>

class XMLNode;
struct PageSetup;

// Layouts of files count in tenths of a space.

// In 1/32 spaces.
int TenthsToUnits(float tenths);

// What holds for a system, unless the file's defaults say it.
struct SystemLayout {
    SystemLayout() = default;
    explicit SystemLayout(const XMLNode& element);
    SystemLayout WithDefaults(const SystemLayout& defaults) const;

    std::optional<float> leftMargin;
    std::optional<float> rightMargin;
    std::optional<float> distance;    // to the system above
    std::optional<float> topDistance; // to the top of the page
};

// Above a staff, by its number in the part.
using StaffDistances = std::map<int, float>;
StaffDistances ReadStaffDistances(const XMLNode& element);

// Of the file's defaults: the height of staves in millimetres, and the page.
std::optional<float> ReadStaveHeight(const XMLNode& defaults);
void ReadPage(const XMLNode& defaults, PageSetup& setup);
