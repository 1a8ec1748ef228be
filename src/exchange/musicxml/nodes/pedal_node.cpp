/*
 * Turns the pedal marks of a file into staff lines. Read makes an end, a start or both out of one
 * element. MatchEnd tells a start what closes it, and CreateItem picks the line style from that,
 * so the ends have to be matched first.
 */
#include "exchange/musicxml/nodes/pedal_node.h"

#include "exchange/musicxml/nodes/xml_node.h"
#include "score/housestyle/style_id.h"

#include <algorithm>

namespace {

// All four pairs of the flags are here, so the search in CreateItem finds one each time.
constexpr struct {
    bool hasSign;
    bool endsInChange;
    const StyleId& style;
} kBrackets[] = {{true, false, StyleIds::LineStaffPedal},
                 {true, true, StyleIds::LineStaffPedalLift},
                 {false, true, StyleIds::LineStaffPedalLiftAgain},
                 {false, false, StyleIds::LineStaffPedalLiftFinally}};

} // namespace

std::vector<std::unique_ptr<PedalNode>> PedalNode::Read(const XMLNode& element) {
    std::vector<std::unique_ptr<PedalNode>> nodes;
    const auto add = [&](bool isStart) {
        nodes.push_back(std::unique_ptr<PedalNode>(new PedalNode(element, isStart)));
    };
    const String type = element.GetAttribute(u"type");
    // A change gives two nodes, the end first: the old line has to close before the new one opens.
    if (type == u"stop" || type == u"change") add(false);
    if (type == u"start" || type == u"change" || type == u"sostenuto") add(true);
    return nodes;
}

// Files that say nothing about signs have them where there is no line.
PedalNode::PedalNode(const XMLNode& element, bool isStart)
    : LineItemNode(element), isStart_(isStart),
      isChange_(element.GetAttribute(u"type") == u"change"),
      sustains_(element.GetAttribute(u"type") != u"sostenuto") {
    const String line = element.GetAttribute(u"line");
    const String sign = element.GetAttribute(u"sign");
    // A change goes on with a line unless the file says "no"; a plain start needs a "yes".
    hasLine_ = line == u"yes" || (isChange_ && line != u"no");
    hasSign_ = !isChange_ && sign == u"yes";
}

void PedalNode::MatchEnd(const LineItemNode& end) {
    endsInChange_ = static_cast<const PedalNode&>(end).isChange_;
}

std::shared_ptr<Item> PedalNode::CreateItem(ItemTarget& target) const {
    if (!isEnded || lineLength <= 0 || !sustains_) return nullptr;
    const auto* const bracket = std::ranges::find_if(kBrackets, [&](const auto& each) {
        return each.hasSign == hasSign_ && each.endsInChange == endsInChange_;
    });
    return MakeStaveLine(target, hasLine_ ? bracket->style : StyleIds::LineStaffPedalNoline);
}
