/*
 * Keeps the trimmed text of a rehearsal mark and decides late what becomes of it: a real mark if
 * the score's own style would write the same text, else a plain system text.
 */
#include "exchange/musicxml/nodes/rehearsal_mark_node.h"

#include "document/import/score_texts.h"
#include "exchange/musicxml/nodes/xml_node.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/symbols/rehearsal_mark.h"
#include "score/text/score_text_source.h"
#include "score/text/system_text_item.h"

RehearsalMarkNode::RehearsalMarkNode(const XMLNode& element) : text_(element.GetText().Trimmed()) {}

// Reads a number out of the text and writes it back in the style; only the very same text counts.
// Text without a number fits no style.
bool RehearsalMarkNode::HasStyle(int32_t style) const {
    constexpr int anyBar = 0;
    const std::optional<int32_t> number = ReadMark(text_);
    return number && FormatMark(style, anyBar, *number) == text_;
}

// "Coda" and the like are texts that look like marks.
std::shared_ptr<Item> RehearsalMarkNode::CreateItem(ItemTarget& target) const {
    const Music& music = target.music;
    // HasStyle has made sure that there is a number to read here.
    if (HasStyle(music.GetEngravingRules().GetRehearsalMarksStyle()))
        return std::make_shared<RehearsalMark>(position, *ReadMark(text_), false);
    if (text_.IsEmpty()) return nullptr;
    return std::make_shared<SystemTextItem>(
        position,
        StyledString(EscapeFileText(text_),
                     music.GetHouseStyle().TextStyles().Find(StyleIds::TextSystemRehearsalmarks),
                     &music.GetTextSource()));
}
