/*
 * Moves an instrument of an arranging style, together with those that double it, between memory
 * and tree nodes, and works out which notes it can be given. Reading and writing both recurse
 * through the children, so doublings may nest. The instrument is stored by name and looked up in
 * the default list again on reading.
 */
#include "arranging/arrange_instrument.h"

#include "core/tree/tree_node.h"
#include "score/instruments/default_instrument_list.h"

namespace {

constexpr int kMiddleC = 120;

const DefaultInstrument* FindInstrument(const String& name) {
    const DefaultInstrumentList& list = GetDefaultInstruments();
    if (const DefaultInstrument* const exact = list.FindByName(name)) return exact;
    return list.FindByCleanName(name);
}

} // namespace

ArrangeInstrument::ArrangeInstrument(const TreeNode& node)
    : instrument(FindInstrument(node.GetString(u"Instrument"))),
      diatTransposition(static_cast<int16_t>(node.GetInt(u"DiatTransposition"))),
      chromTransposition(static_cast<int16_t>(node.GetInt(u"ChromTransposition"))) {
    TreeNodeIterator walk(node.FindChild(u"Children"));
    while (const TreeNode* const child = walk.Next())
        children.emplace_back(*child);
}

void ArrangeInstrument::Write(TreeNode& node) const {
    node.AddChild(u"DiatTransposition", int32_t{diatTransposition});
    node.AddChild(u"ChromTransposition", int32_t{chromTransposition});
    if (instrument) node.AddChild(u"Instrument", instrument->GetName());
    TreeNode& list = *node.AddChild(u"Children");
    for (const ArrangeInstrument& child : children)
        child.Write(*list.AddChild(u"Instrument"));
}

ArrangeInstrument::Range ArrangeInstrument::GetRange() const {
    if (!instrument) return {kMiddleC, kMiddleC};
    // Transpositions are added on the way to the instrument, so they are subtracted here: a
    // comfortable bottom of 100 with a transposition of 24 takes source notes from 76 up.
    return {instrument->comfBottomNote - chromTransposition,
            instrument->comfTopNote - chromTransposition};
}
