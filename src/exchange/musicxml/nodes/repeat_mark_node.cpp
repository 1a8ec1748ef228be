#include "exchange/musicxml/nodes/repeat_mark_node.h"

#include "exchange/musicxml/nodes/words_node.h"
#include "exchange/musicxml/nodes/xml_node.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/symbols/symbol_item.h"
#include "score/text/score_text_source.h"
#include "score/text/system_text_item.h"

#include <algorithm>

RepeatMarkNode::RepeatMarkNode(String text, bool isSign)
    : text_(std::move(text)), isSign_(isSign) {}

RepeatMarkNode::RepeatMarkNode(const WordsNode& words) : RepeatMarkNode(words.GetText(), false) {}

std::unique_ptr<RepeatMarkNode> RepeatMarkNode::ReadSign(const XMLNode& element) {
    const WChar* const name = element.Is(u"segno")  ? u"Segno"
                              : element.Is(u"coda") ? u"CODA"
                                                    : nullptr;
    if (!name) return nullptr;
    return std::unique_ptr<RepeatMarkNode>(new RepeatMarkNode(name, true));
}

bool RepeatMarkNode::IsLeadingOn(const XMLNode& sound) {
    static const WChar* const names[] = {u"dacapo", u"dalsegno", u"tocoda", u"fine"};
    return std::ranges::any_of(
        names, [&](const WChar* name) { return !sound.GetAttribute(name).IsEmpty(); });
}

std::shared_ptr<Item> RepeatMarkNode::CreateItem(ItemTarget& target) const {
    const Music& music = target.music;
    const HouseStyle& house = music.GetHouseStyle();
    if (!isSign_) { // it holds at the barline, and ends there
        StyledString words(String(), house.TextStyles().Find(StyleIds::TextSystemRepeat),
                           &music.GetTextSource());
        words.AppendText(text_);
        return std::make_shared<SystemTextItem>(kBarEnd, words);
    }
    const SymbolList& symbols = house.Symbols();
    const int place = symbols.PositionOfName(text_);
    if (place <= 0 || place >= symbols.Count()) return nullptr;
    Symbol* const symbol = &symbols.At(place);
    return std::make_shared<SystemSymbolItem>(
        symbol, position, 0, SystemSymbolItem::GetDefaultDy(symbol, music.GetEngravingRules()));
}
