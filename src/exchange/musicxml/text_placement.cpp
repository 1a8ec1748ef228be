/*
 * Gathers the offsets of a text in two steps: attributes are read first, with a marker for those
 * left out, and the style then fills the gaps. Completing needs that marker, as a given 0 is not
 * the same as none.
 */
#include "exchange/musicxml/text_placement.h"

#include "exchange/musicxml/nodes/xml_node.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"

#include <algorithm>

namespace {

// Ten tenths are one space, so 25 becomes 80. The limit of 10000 gives 32000 at most, which fits
// the type and can't be mistaken for the marker.
int16_t ReadTenths(const String& text) {
    constexpr int kFarthest = 10000;
    if (text.Trimmed().IsEmpty()) return TextPlacement::kNotGiven;
    return static_cast<int16_t>(std::clamp(text.ToInt(), -kFarthest, kFarthest) * 32 / 10);
}

} // namespace

TextSide GetPlacement(const XMLNode& element) {
    return element.GetAttribute(u"placement") == u"above" ? TextSide::Above : TextSide::Below;
}

TextPlacement TextPlacement::FromAttributes(const XMLNode& element) {
    return {.style = nullptr,
            .dx = ReadTenths(element.GetAttribute(u"relative-x")),
            .dy = ReadTenths(element.GetAttribute(u"relative-y"))};
}

void TextPlacement::Complete(const Music& music, const StyleId& styleId, TextSide side) {
    const HouseStyle& house = music.GetHouseStyle();
    const PartSelection score;
    style = house.TextStyles().Find(styleId);
    const StaveType* const type = house.StaveTypes().Find(StyleIds::StafftypePitched5);
    // Without a style or stave type there is no default to start from, so given offsets stay as
    // they are and others become 0.
    if (!style || !type) {
        if (dx == kNotGiven) dx = 0;
        if (dy == kNotGiven) dy = 0;
        return;
    }
    if (dx == kNotGiven) dx = style->GetDefaultPosition().DefaultDx;
    int y = style->GetDefaultY(score, type->Height());
    if (side == TextSide::Above && y < 0) y = -y;
    // Mirrored to the other side, then lowered by the size of the text: 64 with a size of 40 gives
    // -104. A side left to the style changes nothing.
    if (side == TextSide::Below && y > 0) y = -y - style->GetScaledSize(score);
    dy = static_cast<int16_t>(dy == kNotGiven ? y : y + dy);
}
