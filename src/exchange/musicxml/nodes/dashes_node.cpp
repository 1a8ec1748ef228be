/*
 * Joins dashes with the words before them into one tempo line on the system stave. TakeWords has
 * to find a style before CreateItem is called, else no item comes of the dashes. Words match only
 * if they equal a table entry once trimmed.
 */
#include "exchange/musicxml/nodes/dashes_node.h"

#include "exchange/musicxml/nodes/words_node.h"
#include "exchange/musicxml/nodes/xml_node.h"
#include "score/bars/bar.h"
#include "score/housestyle/style_id.h"
#include "score/music.h"
#include "score/staves/system_stave.h"

#include <algorithm>

namespace {

// The poco and molto lines have one style each, so it stands in both columns and italics make no
// difference there.
constexpr struct {
    const WChar* words;
    const StyleId& upright;
    const StyleId& italic;
} kLines[] = {
    {u"rit.", StyleIds::LineSystemTempoRit, StyleIds::LineSystemTempoRitItalic},
    {u"rall.", StyleIds::LineSystemTempoRall, StyleIds::LineSystemTempoRallItalic},
    {u"accel.", StyleIds::LineSystemTempoAccel, StyleIds::LineSystemTempoAccelItalic},
    {u"poco rit.", StyleIds::LineSystemTempoRitPoco, StyleIds::LineSystemTempoRitPoco},
    {u"poco rall.", StyleIds::LineSystemTempoRallPoco, StyleIds::LineSystemTempoRallPoco},
    {u"poco accel.", StyleIds::LineSystemTempoAccelPoco, StyleIds::LineSystemTempoAccelPoco},
    {u"molto rit.", StyleIds::LineSystemTempoRitMolto, StyleIds::LineSystemTempoRitMolto},
    {u"molto rall.", StyleIds::LineSystemTempoRallMolto, StyleIds::LineSystemTempoRallMolto},
    {u"molto accel.", StyleIds::LineSystemTempoAccelMolto, StyleIds::LineSystemTempoAccelMolto},
};

} // namespace

DashesNode::DashesNode(const XMLNode& element)
    : LineItemNode(element), isStart_(element.GetAttribute(u"type") == u"start") {}

bool DashesNode::TakeWords(const WordsNode& words) {
    const String text = words.GetText().Trimmed();
    const auto* const line =
        std::ranges::find_if(kLines, [&](const auto& each) { return text == each.words; });
    // Only a start can take words. On false the style stays as it was, and the caller still has
    // the words to place.
    if (!isStart_ || line == std::end(kLines)) return false;
    // Points at the style id that the table refers to, not at anything local, so it outlives this
    // call.
    style_ = words.IsItalic() ? &line->italic : &line->upright;
    return true;
}

// Files can tell each player. One without an end lasts to the end of its bar.
std::shared_ptr<Item> DashesNode::CreateItem(ItemTarget& target) const {
    if (!style_) return nullptr;
    // The target's bar must exist in the system stave, as the result is used without a test.
    const Bar& bar = *target.music.GetSystemStave().GetBarAt(target.bar);
    // The first line at this position stays; the same one told again for another player is
    // dropped.
    if (bar.FindItem(TypeCode::RitardLine, position, position)) return nullptr;
    return MakeStaveLine(target, *style_, isEnded ? lineLength : target.barLength - position);
}
