#include "exchange/musicxml/nodes/rehearsal_mark_node.h"

#include "exchange/musicxml/nodes/xml_node.h"
#include "score/symbols/rehearsal_mark.h"

RehearsalMarkNode::RehearsalMarkNode(const XMLNode& element) {
    const WChar first = element.GetText().At(0);
    if (first >= u'A') mark_ = first - u'A';
    isLetter_ = first >= u'A' && first <= u'Z' && element.GetText().Trimmed().Length() == 1;
}

int RehearsalMarkNode::CountOnFrom(int previous) {
    goesOn_ = isLetter_ && mark_ == previous + 1;
    return mark_;
}

std::shared_ptr<Item> RehearsalMarkNode::CreateItem(ItemTarget&) const {
    return std::make_shared<RehearsalMark>(position, mark_, goesOn_);
}
