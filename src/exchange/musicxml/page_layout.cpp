/*
 * Reads the page, the stave height and the distances of systems and staves from layout elements.
 * Lengths go through ReadNumber, so a missing or non-finite one becomes an empty value that
 * callers skip, replace or pass on. ReadPage gets its scale from ReadStaveHeight and stores
 * millimetres, while system and staff distances stay in tenths.
 */
#include "exchange/musicxml/page_layout.h"

#include "document/import/page_setup.h"
#include "exchange/musicxml/nodes/xml_node.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float kDefaultStaveHeight = 7;
constexpr float kTenthsInStave = 40;

// The element may be null, so callers can pass on what Find gives them.
std::optional<float> ReadNumber(const XMLNode* element, const WChar* name) {
    const XMLNode* const child = element ? element->Find(name) : nullptr;
    if (!child) return {};
    const float value = child->GetText().ToFloat();
    return std::isfinite(value) ? std::optional(value) : std::nullopt;
}

// A later element changes what an earlier one said.
void ReadMargins(const XMLNode& layout, float mmPerTenth, PageGeometry& page) {
    bool isFirst = true;
    for (const auto& margins : layout.GetChildren()) {
        if (!margins->Is(u"page-margins")) continue;
        const auto left = ReadNumber(margins.get(), u"left-margin");
        const auto right = ReadNumber(margins.get(), u"right-margin");
        const auto top = ReadNumber(margins.get(), u"top-margin");
        const auto bottom = ReadNumber(margins.get(), u"bottom-margin");
        // A set that lacks one of the four is skipped as a whole and doesn't count as the first.
        if (!left || !right || !top || !bottom) continue;
        const String pages = margins->GetAttribute(u"type").Trimmed();
        // A set with another type, or none, passes both tests and fills both sides.
        if (pages != u"odd") {
            page.left = *left * mmPerTenth;
            page.right = *right * mmPerTenth;
        }
        if (pages != u"even") {
            page.rightPageLeft = *left * mmPerTenth;
            page.rightPageRight = *right * mmPerTenth;
        }
        // Top and bottom are stored once for both sides, so the first complete set decides them.
        if (isFirst) {
            page.top = *top * mmPerTenth;
            page.bottom = *bottom * mmPerTenth;
        }
        isFirst = false;
    }
}

} // namespace

int TenthsToUnits(float tenths) {
    // Clamped before the cast, as a float too large for an int has no defined result. 10 tenths
    // give 32 units, and the farthest 16000.
    constexpr float kFarthest = 5000;
    return static_cast<int>(std::clamp(tenths, -kFarthest, kFarthest) * 3.2F);
}

SystemLayout::SystemLayout(const XMLNode& element)
    : leftMargin(ReadNumber(element.Find(u"system-margins"), u"left-margin")),
      rightMargin(ReadNumber(element.Find(u"system-margins"), u"right-margin")),
      distance(ReadNumber(&element, u"system-distance")),
      topDistance(ReadNumber(&element, u"top-system-distance")) {}

SystemLayout SystemLayout::WithDefaults(const SystemLayout& defaults) const {
    const auto choose = [](const auto& own, const auto& other) { return own ? own : other; };
    SystemLayout layout;
    layout.leftMargin = choose(leftMargin, defaults.leftMargin);
    layout.rightMargin = choose(rightMargin, defaults.rightMargin);
    layout.distance = choose(distance, defaults.distance);
    layout.topDistance = choose(topDistance, defaults.topDistance);
    return layout;
}

StaffDistances ReadStaffDistances(const XMLNode& element) {
    StaffDistances distances;
    for (const auto& child : element.GetChildren()) {
        if (!child->Is(u"staff-layout")) continue;
        const String number = child->GetAttribute(u"number").Trimmed();
        // No number means staff 1. An entry without a usable distance counts as 0, and a later one
        // for the same staff replaces it.
        distances[number.IsEmpty() ? 1 : number.ToInt()] =
            ReadNumber(child.get(), u"staff-distance").value_or(0);
    }
    return distances;
}

std::optional<float> ReadStaveHeight(const XMLNode& defaults) {
    constexpr float kSmallest = 1;
    constexpr float kLargest = 50;
    const XMLNode* const scaling = defaults.Find(u"scaling");
    const auto mm = ReadNumber(scaling, u"millimeters");
    const auto tenths = ReadNumber(scaling, u"tenths");
    if (!mm || !tenths || *tenths <= 0) return {};
    // 7 mm for 35 tenths give 40 / 35 * 7 = 8 mm.
    return std::clamp(kTenthsInStave / *tenths * *mm, kSmallest, kLargest);
}

void ReadPage(const XMLNode& defaults, PageSetup& setup) {
    const XMLNode* const layout = defaults.Find(u"page-layout");
    if (!layout) return;
    const float mmPerTenth =
        ReadStaveHeight(defaults).value_or(kDefaultStaveHeight) / kTenthsInStave;
    // Changes go to a copy, so a page that doesn't fit leaves the setup as it was.
    PageGeometry page = setup.page;
    const auto width = ReadNumber(layout, u"page-width");
    const auto height = ReadNumber(layout, u"page-height");
    // At 0.2 mm to a tenth, a width of 1050 becomes 210 mm. One size alone is ignored.
    if (width && height) {
        page.width = *width * mmPerTenth;
        page.height = *height * mmPerTenth;
    }
    ReadMargins(*layout, mmPerTenth, page);
    if (page.Fits(kDefaultStaveHeight)) setup.page = page;
}
