/*
 * Turns the start and end marks of a slur into one item. The start keeps its own grace number and
 * takes the end's number and note through MatchEnd, which therefore has to run before CreateItem.
 * End marks, and starts that are not ended, make nothing.
 */
#include "exchange/musicxml/nodes/slur_node.h"

#include "exchange/musicxml/nodes/xml_node.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/lines/slur.h"
#include "score/music.h"

#include <algorithm>

SlurNode::SlurNode(const XMLNode& element, int graceNumber)
    : LineItemNode(element), isStart_(element.GetAttribute(u"type") == u"start"),
      graceNumber_(static_cast<uint8_t>(std::min(graceNumber, UINT8_MAX))) {}

void SlurNode::MatchEnd(const LineItemNode& end) {
    // The cast is unchecked: end must be a SlurNode.
    endGraceNumber_ = static_cast<const SlurNode&>(end).graceNumber_;
    lastNote_ = end.note;
}

std::shared_ptr<Item> SlurNode::CreateItem(ItemTarget& target) const {
    if (!isStart_ || !isEnded) return nullptr;
    LineStyle* const style =
        target.music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffSlurUp);
    auto slur = std::make_shared<Slur>(position, GetVoices(), lineLength, style, int16_t{0},
                                       int16_t{0}, int16_t{0}, int16_t{0}, Slur::Magnetic::Yes,
                                       graceNumber_, endGraceNumber_);
    // The style may be null here; the standard height then stands in for its own.
    slur->AppendMidPoint(
        {SlurMidPoint::kMiddle, style ? style->SlurMidPointDy : SlurMidPoint::kStandardHeight});
    return slur;
}
