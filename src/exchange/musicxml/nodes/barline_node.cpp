/*
 * Turns a barline element into a special barline of the score. Read drops ordinary ones, so a node
 * exists only where there is something to add; CreateItem then finds the bar and place, and may
 * change target.bar on the way.
 */
#include "exchange/musicxml/nodes/barline_node.h"

#include "exchange/musicxml/nodes/xml_node.h"

#include <algorithm>

namespace {

BarlineType ReadType(const XMLNode& element) {
    constexpr struct {
        const WChar* style;
        BarlineType type;
    } styles[] = {{u"dotted", BarlineType::Dotted},
                  {u"light-light", BarlineType::Double},
                  {u"light-heavy", BarlineType::Final},
                  {u"none", BarlineType::Invisible}};
    // A repeat wins over the bar style: light-heavy with a backward repeat is an EndRepeat, not a
    // Final.
    if (const XMLNode* const repeat = element.Find(u"repeat"))
        return repeat->GetAttribute(u"direction") == u"backward" ? BarlineType::EndRepeat
                                                                 : BarlineType::StartRepeat;
    const String style = element.GetTextOf(u"bar-style");
    for (const auto& each : styles)
        if (style.Equals(each.style)) return each.type;
    return BarlineType::Normal;
}

int ReadTimes(const XMLNode& element) {
    constexpr int most = 8;
    const XMLNode* const repeat = element.Find(u"repeat");
    return repeat ? std::clamp(repeat->GetAttribute(u"times").ToInt(), 0, most) : 0;
}

} // namespace

// A missing or unknown location counts as the right one.
BarlineNode::Location BarlineNode::GetLocation(const XMLNode& element) {
    const String location = element.GetAttribute(u"location");
    if (location == u"left") return Location::Left;
    return location == u"middle" ? Location::Middle : Location::Right;
}

std::unique_ptr<BarlineNode> BarlineNode::Read(const XMLNode& element) {
    const BarlineType type = ReadType(element);
    if (type == BarlineType::Normal) return nullptr;
    return std::unique_ptr<BarlineNode>(
        new BarlineNode(type, GetLocation(element), ReadTimes(element)));
}

std::shared_ptr<Item> BarlineNode::CreateItem(ItemTarget& target) const {
    int16_t place = kBarEnd;
    // The left barline of bar 5 is the end of bar 4. A start repeat goes forward again, to the
    // start of bar 5; one at the right of bar 5 goes to the start of bar 6.
    if (location_ == Location::Left) --target.bar;
    if (location_ == Location::Middle) place = static_cast<int16_t>(target.barLength / 2);
    if (type_ == BarlineType::StartRepeat) {
        ++target.bar;
        place = kBarStart;
    }
    // Left of the first bar there is no bar whose end could take it.
    if (target.bar == 0) return nullptr;
    auto barline = std::make_shared<SpecialBarline>(type_, place);
    // One bit for each pass: 3 times gives 8 / 2 - 1 = 3, so passes 1 and 2 go back. With 8 times
    // it is 127, which still fits. For 0 times the value means nothing, and the test below keeps
    // it from being used.
    const auto goesBack =
        static_cast<uint8_t>((1 << times_) / 2 - 1); // after each pass but the last
    if (type_ == BarlineType::EndRepeat && times_ > 0)
        barline->SetPlayTimes(goesBack, BarEditContext(EditContext(), target.bar));
    return barline;
}
