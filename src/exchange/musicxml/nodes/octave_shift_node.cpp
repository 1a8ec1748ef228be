/*
 * Reads where an octave line starts or stops, and makes a stave line in the style for its
 * direction and size. The number of octaves, negative for "down", links the two.
 */
#include "exchange/musicxml/nodes/octave_shift_node.h"

#include "exchange/musicxml/nodes/xml_node.h"
#include "score/housestyle/style_id.h"

#include <algorithm>

namespace {

// "down" stands over high notes, which are written below their pitch.
constexpr struct {
    int octaves;
    const StyleId& style;
} kLines[] = {{-2, StyleIds::LineStaffOctavaPlus15},
              {-1, StyleIds::LineStaffOctavaPlus8},
              {1, StyleIds::LineStaffOctavaMinus8},
              {2, StyleIds::LineStaffOctavaMinus15}};

} // namespace

OctaveShiftNode::OctaveShiftNode(const XMLNode& element) : LineItemNode(element) {
    const String type = element.GetAttribute(u"type");
    isStart_ = type == u"up" || type == u"down";
    constexpr int twoOctaves = 15; // counted as intervals are; one is the default
    const int size = element.GetAttribute(u"size").ToInt();
    // A size of 8, or one that is missing, gives one octave. Anything above 15 leaves 0, for which
    // CreateItem finds no style.
    if (isStart_ && size <= twoOctaves)
        octaves_ = (type == u"down" ? -1 : 1) * (size == twoOctaves ? 2 : 1);
}

std::shared_ptr<Item> OctaveShiftNode::CreateItem(ItemTarget& target) const {
    // A line that was never ended, or has no extent, makes no item.
    if (!isEnded || lineLength <= 0) return nullptr;
    const auto* const line =
        std::ranges::find(kLines, octaves_, [](const auto& each) { return each.octaves; });
    if (line == std::end(kLines)) return nullptr;
    return MakeStaveLine(target, line->style);
}
