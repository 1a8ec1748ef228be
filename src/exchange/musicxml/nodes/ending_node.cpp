#include "exchange/musicxml/nodes/ending_node.h"

#include "exchange/musicxml/nodes/xml_node.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/lines/repeat_time_line.h"
#include "score/music.h"

EndingNode::EndingNode(const XMLNode& element, BarlineNode::Location location)
    : passes_(element.GetAttribute(u"number")), location_(location) {
    const String type = element.GetAttribute(u"type");
    type_ = type == u"start" ? Type::Start : type == u"stop" ? Type::Stop : Type::Discontinue;
    voice = 1;
}

void EndingNode::PlaceIn(int barLength) {
    using Location = BarlineNode::Location;
    const int place = location_ == Location::Left     ? 0
                      : location_ == Location::Middle ? barLength / 2
                                                      : barLength;
    position = static_cast<int16_t>(place);
}

void EndingNode::MatchEnd(const LineItemNode& end) {
    isClosed_ = static_cast<const EndingNode&>(end).type_ == Type::Stop;
}

const StyleId& EndingNode::GetLineStyle() const {
    const auto has = [&](WChar digit) { return passes_.FindFirst(digit) >= 0; };
    if (has(u'1'))
        return has(u'2') ? StyleIds::LineSystemRepeat1stN2nd : StyleIds::LineSystemRepeat1st;
    if (has(u'2'))
        return isClosed_ ? StyleIds::LineSystemRepeat2ndClosed : StyleIds::LineSystemRepeat2nd;
    if (has(u'3')) return StyleIds::LineSystemRepeat3rd;
    return isClosed_ ? StyleIds::LineSystemRepeatClosed : StyleIds::LineSystemRepeatOpen;
}

uint8_t EndingNode::GetPasses() const {
    uint8_t passes = 0;
    for (int i = 0; i < passes_.Length(); ++i)
        if (passes_.At(i) >= u'1' && passes_.At(i) <= u'8')
            passes = static_cast<uint8_t>(passes | 1 << (passes_.At(i) - u'1'));
    return passes;
}

// One that never ends lasts to the end of its bar.
std::shared_ptr<Item> EndingNode::CreateItem(ItemTarget& target) const {
    LineStyle* const style = target.music.GetHouseStyle().LineStyles().Find(GetLineStyle());
    if (!IsStart() || !style) return nullptr;
    const int length = isEnded ? lineLength : target.barLength - position;
    if (length <= 0) return nullptr;
    auto line = std::make_shared<RepeatTimeLine>(position == 0 ? kBarStart : position, length - 1,
                                                 style, int16_t{0}, SystemLine::kImportedHeight,
                                                 int16_t{0}, SystemLine::kImportedHeight);
    if (GetPasses() != 0)
        line->SetPlayTimes(GetPasses(), BarEditContext(EditContext(), target.bar));
    return line;
}
