/*
 * Finds the signs and words that send players elsewhere, and makes symbols or system texts of
 * them. A node is either a sign, whose text is the name of a symbol, or words, whose text is shown
 * as it is. The questions about codas look at that text, so they can be asked before any item is
 * made, and MakeLeadToCoda changes the answers by changing the text.
 */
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

static constexpr const WChar* kCoda = u"CODA";
// In small letters, as LeadsToCoda looks for it in lowered text. It is the name of the sign as
// well, so a sign that leads on answers the same question as words do.
static constexpr const WChar* kToCoda = u"to coda";

static bool HasAny(const XMLNode* sound, std::initializer_list<const WChar*> names) {
    return sound && std::ranges::any_of(names, [&](const WChar* name) {
               return !sound->GetAttribute(name).IsEmpty();
           });
}

RepeatMarkNode::RepeatMarkNode(String text, bool isSign)
    : text_(std::move(text)), isSign_(isSign) {}

std::unique_ptr<RepeatMarkNode> RepeatMarkNode::ReadSign(const XMLNode& element,
                                                         const XMLNode* sound) {
    // One element stands for both coda signs; only a sound with "tocoda" makes it the one that
    // leads away.
    const WChar* const name = element.Is(u"segno")         ? u"Segno"
                              : !element.Is(u"coda")       ? nullptr
                              : HasAny(sound, {u"tocoda"}) ? kToCoda
                                                           : kCoda;
    if (!name) return nullptr;
    return std::unique_ptr<RepeatMarkNode>(new RepeatMarkNode(name, true));
}

std::unique_ptr<RepeatMarkNode> RepeatMarkNode::ReadWords(const WordsNode& words,
                                                          const XMLNode* sound) {
    const String text = words.GetText();
    // The sound is enough, whatever the words are; without it, the words themselves have to tell.
    if (!HasAny(sound, {u"dacapo", u"dalsegno", u"tocoda", u"fine"}) && !TellsRepeat(text))
        return nullptr;
    return std::unique_ptr<RepeatMarkNode>(new RepeatMarkNode(text, false));
}

std::unique_ptr<RepeatMarkNode> RepeatMarkNode::MakeSign(const XMLNode& sound) {
    const WChar* const name = HasAny(&sound, {u"segno"})  ? u"Segno"
                              : HasAny(&sound, {u"coda"}) ? kCoda
                                                          : nullptr;
    if (!name) return nullptr;
    return std::unique_ptr<RepeatMarkNode>(new RepeatMarkNode(name, true));
}

bool RepeatMarkNode::IsCodaSign() const {
    return isSign_ && text_ == kCoda;
}

bool RepeatMarkNode::LeadsToCoda() const {
    return text_.ToLower().Contains(kToCoda);
}

bool RepeatMarkNode::AimsAtCoda() const {
    // "D.S. al Coda" aims there, "To Coda" doesn't, as that is where the jump starts.
    return !isSign_ && !LeadsToCoda() && text_.ToLower().Contains(u"coda");
}

void RepeatMarkNode::MakeLeadToCoda() {
    text_ = kToCoda;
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
    // A name that the house style lacks gives no item, and place 0 counts as lacking, too.
    if (place <= 0 || place >= symbols.Count()) return nullptr;
    Symbol* const symbol = &symbols.At(place);
    // One that leads on stands before the barline, too.
    const bool isAtEnd = text_ == kToCoda && position >= target.barLength;
    // Moved left by its own right extent, the sign ends at the barline: one that reaches 200 to
    // the right gets -200.
    const int dx = isAtEnd ? -symbol->GetExtents(PartSelection()).right : 0;
    return std::make_shared<SystemSymbolItem>(
        symbol, position, static_cast<int16_t>(dx),
        SystemSymbolItem::GetDefaultDy(symbol, music.GetEngravingRules()));
}
