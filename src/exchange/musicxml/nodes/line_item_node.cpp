#include "exchange/musicxml/nodes/line_item_node.h"

#include "score/edits/new_line.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/music.h"

std::shared_ptr<Item> LineItemNode::MakeStaveLine(const ItemTarget& target, const StyleId& id,
                                                  int length) const {
    LineStyle* const style = target.music.GetHouseStyle().LineStyles().Find(id);
    if (!style) return nullptr;
    const int16_t y = style->TypeOptions.DefaultDy;
    return MakeLine(*style, {.position = position,
                             .voices = kAllVoices,
                             .duration = length,
                             .start = {0, y},
                             .end = {style->DefaultRhsDx, y}});
}
