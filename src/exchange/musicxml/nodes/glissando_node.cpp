/*
 * Turns glissando and slide elements into stave lines. Read lets only these two through, the
 * constructor settles the look, and CreateItem works from the start node once isEnded and
 * lineLength have been set from outside.
 */
#include "exchange/musicxml/nodes/glissando_node.h"

#include "exchange/musicxml/nodes/xml_node.h"
#include "score/housestyle/style_id.h"
#include "score/items/item.h"

std::unique_ptr<GlissandoNode> GlissandoNode::Read(const XMLNode& element) {
    if (!element.Is(u"glissando") && !element.Is(u"slide")) return nullptr;
    return std::unique_ptr<GlissandoNode>(new GlissandoNode(element));
}

GlissandoNode::GlissandoNode(const XMLNode& element)
    : LineItemNode(element), isSlide_(element.Is(u"slide")),
      isStart_(element.GetAttribute(u"type") == u"start") {
    const String line = element.GetAttribute(u"line-type");
    // A stated type other than "wavy" gives the straight line, for either element.
    isWavy_ = line.IsEmpty() ? !isSlide_ : line == u"wavy";
}

std::shared_ptr<Item> GlissandoNode::CreateItem(ItemTarget& target) const {
    // The end node makes nothing, so a pair gives one line.
    if (!isStart_ || !isEnded || lineLength <= 0) return nullptr;
    auto line = MakeStaveLine(target, isWavy_ ? StyleIds::LineStaffGlissWavy
                                              : StyleIds::LineStaffGlissStraight);
    if (line) line->StoreVoices(GetVoices());
    return line;
}
