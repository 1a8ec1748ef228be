#include "exchange/musicxml/nodes/repeat_mark_node.h"

#include "exchange/musicxml/nodes/words_node.h"
#include "exchange/musicxml/nodes/xml_node.h"
#include "playback/words/default_words.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/symbols/symbol_item.h"
#include "score/text/score_text_source.h"
#include "score/text/system_text_item.h"

#include <algorithm>
#include <initializer_list>

static bool HasAny(const XMLNode* sound, std::initializer_list<const WChar*> names) {
    return sound && std::ranges::any_of(names, [&](const WChar* name) {
               return !sound->GetAttribute(name).IsEmpty();
           });
}

RepeatMarkNode::RepeatMarkNode(String text, Kind kind) : text_(std::move(text)), kind_(kind) {}

std::unique_ptr<RepeatMarkNode> RepeatMarkNode::ReadSign(const XMLNode& element,
                                                         const XMLNode* sound) {
    const WChar* const name = element.Is(u"segno")         ? u"Segno"
                              : !element.Is(u"coda")       ? nullptr
                              : HasAny(sound, {u"tocoda"}) ? u"to coda"
                                                           : u"CODA";
    if (!name) return nullptr;
    return std::unique_ptr<RepeatMarkNode>(new RepeatMarkNode(name, Kind::Sign));
}

std::unique_ptr<RepeatMarkNode> RepeatMarkNode::ReadWords(const WordsNode& words,
                                                          const XMLNode* sound) {
    const String text = words.GetText();
    const bool isJump =
        HasAny(sound, {u"dacapo", u"dalsegno", u"tocoda", u"fine"}) || TellsRepeat(text);
    if (!isJump && !HasAny(sound, {u"segno", u"coda"})) return nullptr;
    return std::unique_ptr<RepeatMarkNode>(
        new RepeatMarkNode(text, isJump ? Kind::Jump : Kind::Place));
}

std::shared_ptr<Item> RepeatMarkNode::CreateItem(ItemTarget& target) const {
    const Music& music = target.music;
    const HouseStyle& house = music.GetHouseStyle();
    if (kind_ != Kind::Sign) {
        StyledString words(String(), house.TextStyles().Find(StyleIds::TextSystemRepeat),
                           &music.GetTextSource());
        words.AppendText(text_);
        // Jumps hold at the barline, and end there.
        return std::make_shared<SystemTextItem>(kind_ == Kind::Jump ? kBarEnd : position, words);
    }
    const SymbolList& symbols = house.Symbols();
    const int place = symbols.PositionOfName(text_);
    if (place <= 0 || place >= symbols.Count()) return nullptr;
    Symbol* const symbol = &symbols.At(place);
    return std::make_shared<SystemSymbolItem>(
        symbol, position, 0, SystemSymbolItem::GetDefaultDy(symbol, music.GetEngravingRules()));
}
