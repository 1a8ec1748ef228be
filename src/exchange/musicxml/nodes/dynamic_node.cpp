/*
 * Writes a dynamic as staff text in the expression style, with its letters in the music text font,
 * for all voices.
 */
#include "exchange/musicxml/nodes/dynamic_node.h"

#include "score/music.h"
#include "score/text/score_text_source.h"
#include "score/text/text_item.h"
#include "score/text/text_style_change.h"

std::shared_ptr<Item> DynamicNode::CreateItem(ItemTarget& target) const {
    const ScoreTextSource& source = target.music.GetTextSource();
    TextPlacement place;
    place.Complete(target.music, StyleIds::TextStaffExpression, side_);
    StyledString text(String(), place.style, &source);
    // Both changes come before the name, since they act on the text appended after them.
    text.AppendStyleChange(StyleToggleChange(TextToggle::Italic, false));
    text.AppendFontCodes(source.GetMusicTextFont());
    text.AppendText(name_);
    return std::make_shared<Text>(position, text, kAllVoices, place.dx, place.dy);
}
