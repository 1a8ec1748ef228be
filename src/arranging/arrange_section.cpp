/*
 * Builds a section of an arranging style from a tree node, writes one to a node, and finds the
 * range that its instruments cover together. Instruments that the default list doesn't know are
 * left out on reading.
 */
#include "arranging/arrange_section.h"

#include "core/tree/tree_node.h"

#include <algorithm>

namespace {

uint8_t ReadByte(const TreeNode& node, TextRef label) {
    // Clamped before the cast, which would wrap round: 300 becomes 255, not 44.
    return static_cast<uint8_t>(std::clamp(node.GetInt(label), 0, 255));
}

} // namespace

// At least one voice is enforced, because the planner takes a remainder by maxVoices.
ArrangeSection::ArrangeSection(const TreeNode& node)
    : name(node.GetString(u"Name")),
      maxVoices(std::clamp(node.GetInt(u"MaxVoices", 2), 1, kMostVoices)),
      minStreams(ReadByte(node, u"MinStreams")), maxStreams(ReadByte(node, u"MaxStreams")),
      maxStreamsPerInst(ReadByte(node, u"MaxStreamsPerInst")),
      minChrom2(ReadByte(node, u"MinChrom2")), maxChrom2(ReadByte(node, u"MaxChrom2")) {
    TreeNodeIterator walk(node.FindChild(u"Instruments"));
    while (const TreeNode* const child = walk.Next()) {
        ArrangeInstrument entry(*child);
        // An entry that is left out takes the instruments that double it along.
        if (entry.instrument) instruments.push_back(std::move(entry));
    }
}

void ArrangeSection::Write(TreeNode& node) const {
    node.AddChild(u"Name", name);
    node.AddChild(u"MinChrom2", int32_t{minChrom2});
    node.AddChild(u"MaxChrom2", int32_t{maxChrom2});
    node.AddChild(u"MaxVoices", int32_t{maxVoices});
    node.AddChild(u"MinStreams", int32_t{minStreams});
    node.AddChild(u"MaxStreams", int32_t{maxStreams});
    node.AddChild(u"MinStreamsPerInst", int32_t{minStreamsPerInst});
    node.AddChild(u"MaxStreamsPerInst", int32_t{maxStreamsPerInst});
    TreeNode& list = *node.AddChild(u"Instruments");
    for (const ArrangeInstrument& entry : instruments)
        entry.Write(*list.AddChild(u"Instrument"));
}

ArrangeInstrument::Range ArrangeSection::GetInstrumentRange() const {
    // Without instruments the range is that of an unknown one, with both ends at 120; front()
    // below needs at least one entry.
    if (instruments.empty()) return ArrangeInstrument().GetRange();
    ArrangeInstrument::Range range = instruments.front().GetRange();
    for (const ArrangeInstrument& entry : instruments) {
        range.lowest = std::min(range.lowest, entry.GetRange().lowest);
        range.highest = std::max(range.highest, entry.GetRange().highest);
    }
    return range;
}
