/*
 * Finds the house style's clef for a sign, a line and an octave change, and puts it at a bar's
 * edge or within the bar as the target decides. The style id is settled when the element is read;
 * the style itself is looked up only when the item is made.
 */
#include "exchange/musicxml/nodes/clef_node.h"

#include "exchange/musicxml/nodes/xml_node.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/signatures/clef.h"

#include <algorithm>

namespace {

StyleId FindClef(const String& sign, int line, int octaves) {
    // Stands for any line or octave change in the table.
    constexpr int kAny = 100;
    const struct {
        const WChar* sign;
        int line;
        int octaves;
        const StyleId& clef;
    } clefs[] = {
        {u"G", 1, kAny, StyleIds::ClefViolinFrench},
        {u"G", 2, -1, StyleIds::ClefTrebleDown8},
        {u"G", 2, 1, StyleIds::ClefTrebleUp8},
        {u"G", 2, 2, StyleIds::ClefTrebleUp15},
        {u"F", 3, kAny, StyleIds::ClefBaritoneF},
        {u"F", 4, 1, StyleIds::ClefBassUp8},
        {u"F", 4, 2, StyleIds::ClefBassUp8},
        {u"F", 4, -1, StyleIds::ClefBassDown8},
        {u"F", 4, kAny, StyleIds::ClefBass},
        {u"C", 1, kAny, StyleIds::ClefSoprano},
        {u"C", 2, kAny, StyleIds::ClefSopranoMezzo},
        {u"C", 3, kAny, StyleIds::ClefAlto},
        {u"C", 4, -1, StyleIds::ClefTenorDown8},
        {u"C", 4, kAny, StyleIds::ClefTenor},
        {u"C", 5, kAny, StyleIds::ClefBaritoneC},
        {u"percussion", kAny, kAny, StyleIds::ClefPercussion},
        {u"TAB", kAny, kAny, StyleIds::ClefTab},
        {u"none", kAny, kAny, StyleIds::ClefNull},
    };
    for (const auto& each : clefs)
        if (sign.Equals(each.sign) && (each.line == kAny || each.line == line) &&
            (each.octaves == kAny || each.octaves == octaves))
            return each.clef;
    return StyleIds::ClefTreble;
}

} // namespace

ClefNode::ClefNode(const XMLNode& element)
    : clef_(FindClef(element.Has(u"sign") ? element.GetTextOf(u"sign") : String(u"G"),
                     element.GetIntOf(u"line", 2), element.GetIntOf(u"clef-octave-change"))),
      isHidden_(element.GetAttribute(u"print-object") == u"no") {
    // Staves count from 1, which also serves when no number is given.
    staff = std::max(element.GetAttribute(u"number").ToInt(), 1);
}

std::shared_ptr<Item> ClefNode::CreateItem(ItemTarget& target) const {
    // Comes before target.bar is used for hiding, so that both go by the target as this call
    // leaves it.
    const int16_t place = target.MoveToBarEdge(position);
    const auto clef =
        std::make_shared<Clef>(target.music.GetHouseStyle().ClefStyles().Find(clef_), place);
    if (isHidden_) clef->SetHiddenEverywhere(true, BarEditContext(EditContext(), target.bar));
    return clef;
}
