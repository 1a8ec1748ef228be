/*
 * Reads the number and direction of an arpeggio sign, and makes from them an arpeggio line in one
 * of three house styles. The number tells which signs belong together, and the direction only
 * picks the style.
 */
#include "exchange/musicxml/nodes/arpeggio_node.h"

#include "exchange/musicxml/nodes/xml_node.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/lines/line_kinds.h"
#include "score/music.h"

ArpeggioNode::ArpeggioNode(const XMLNode& element, int chord)
    : number_(element.GetAttribute(u"number").ToInt()) {
    // Without a positive number in the file, the third chord gets -3. Being negative, it can't be
    // taken for a number that the file gives.
    if (number_ <= 0) number_ = -chord;
    const String direction = element.GetAttribute(u"direction").Trimmed();
    // Any other text leaves the direction at None, which gets the plain style.
    if (direction == u"up") direction_ = Direction::Up;
    if (direction == u"down") direction_ = Direction::Down;
}

std::shared_ptr<Item> ArpeggioNode::CreateItem(ItemTarget& target) const {
    const StyleId& style = direction_ == Direction::Up     ? StyleIds::LineStaffArpeggioUp
                           : direction_ == Direction::Down ? StyleIds::LineStaffArpeggioDown
                                                           : StyleIds::LineStaffArpeggio;
    return std::make_shared<ArpeggioLine>(position, GetVoices(),
                                          target.music.GetHouseStyle().LineStyles().Find(style));
}
