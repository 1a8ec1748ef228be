/*
 * Reads the number and the "continue" mark that line elements share, and makes stave lines for the
 * nodes derived from this one. Look and height come from the house style, the length from the
 * caller.
 */
#include "exchange/musicxml/nodes/line_item_node.h"

#include "exchange/musicxml/nodes/xml_node.h"
#include "score/edits/new_line.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/music.h"

#include <algorithm>

// Numbers below 1 count as 1.
LineItemNode::LineItemNode(const XMLNode& element)
    : number(std::max(element.GetAttribute(u"number").ToInt(), 1)),
      goesOn(element.GetAttribute(u"type") == u"continue") {}

std::shared_ptr<Item> LineItemNode::MakeStaveLine(const ItemTarget& target, const StyleId& id,
                                                  int length) const {
    LineStyle* const style = target.music.GetHouseStyle().LineStyles().Find(id);
    if (!style) return nullptr;
    // Both ends get this height, so the line is level.
    const int16_t y = style->TypeOptions.DefaultDy;
    return MakeLine(*style, {.position = position,
                             .voices = kAllVoices,
                             .duration = length,
                             .start = {0, y},
                             .end = {style->DefaultRhsDx, y}});
}
