/*
 * Takes the repeat sign out of a measure style: its staff and the bars that it repeats, 0 at a
 * stop.
 */
#include "exchange/musicxml/nodes/measure_repeat_node.h"

#include "exchange/musicxml/nodes/xml_node.h"

#include <algorithm>

std::unique_ptr<MeasureRepeatNode> MeasureRepeatNode::Read(const XMLNode& measureStyle) {
    const XMLNode* const repeat = measureStyle.Find(u"measure-repeat");
    if (!repeat) return nullptr;
    auto node = std::make_unique<MeasureRepeatNode>();
    node->staff = std::max(measureStyle.GetAttribute(u"number").ToInt(), kAllStaves);
    // A start counts at least 1, so 0 can only mean the end.
    if (repeat->GetAttribute(u"type") == u"start")
        node->bars_ = std::max(repeat->GetText().ToInt(), 1);
    return node;
}
