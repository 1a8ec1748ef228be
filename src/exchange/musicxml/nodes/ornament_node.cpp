/*
 * Turns ornaments, breath marks and the like into symbols placed at a note. Read looks the element
 * up in a table and keeps the symbol, its offset and its side. CreateItem later asks the house
 * style for the symbol and the engraving rules for its place.
 */
#include "exchange/musicxml/nodes/ornament_node.h"

#include "exchange/musicxml/nodes/xml_node.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/music_symbol.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/staves/stave_units.h"
#include "score/symbols/symbol_item.h"

namespace {

constexpr struct {
    const WChar* name;
    int symbol;
    // Without a long form of its own, an ornament marked as long gets its usual symbol.
    int longSymbol = symbol;
    int dx = 0;
    bool isBesideNote = false;
} kOrnaments[] = {
    {u"trill-mark", MusicSymbol::Trill},
    {u"turn", MusicSymbol::Turn},
    {.name = u"delayed-turn", .symbol = MusicSymbol::Turn, .dx = kSpace},
    {u"shake", MusicSymbol::InvertedMordent},
    {u"mordent", MusicSymbol::Mordent, MusicSymbol::LongMordent},
    {u"inverted-mordent", MusicSymbol::InvertedMordent, MusicSymbol::LongInvertedMordent},
    {u"inverted-turn", MusicSymbol::InvertedTurn},
    {.name = u"breath-mark", .symbol = MusicSymbol::Comma, .isBesideNote = true},
    {.name = u"caesura", .symbol = MusicSymbol::Caesura, .isBesideNote = true},
    {.name = u"falloff", .symbol = MusicSymbol::Fall, .isBesideNote = true},
};

} // namespace

// Null for an element that isn't in the table.
std::unique_ptr<OrnamentNode> OrnamentNode::Read(const XMLNode& element) {
    for (const auto& each : kOrnaments) {
        if (!element.Is(each.name)) continue;
        const bool isLong = element.GetAttribute(u"long").Trimmed() == u"yes";
        const String placement = element.GetAttribute(u"placement");
        // Only "below" puts it under the stave; without a placement it goes above.
        std::unique_ptr<OrnamentNode> node(new OrnamentNode(isLong ? each.longSymbol : each.symbol,
                                                            each.dx, placement != u"below",
                                                            each.isBesideNote));
        // Keeps apart a side that the file asked for and one that was assumed.
        node->hasOwnSide_ = placement.IsNotEmpty();
        return node;
    }
    return nullptr;
}

std::shared_ptr<Item> OrnamentNode::CreateItem(ItemTarget& target) const {
    const PartSelection score;
    const MusicOptions& rules = target.music.GetEngravingRules();
    Symbol& symbol = target.music.GetHouseStyle().Symbols().At(symbol_);
    auto item = std::make_shared<SymbolItem>(&symbol, position);
    if (isBesideNote_) item->StoreVoices(GetVoices());
    const BarEditContext unrecorded(EditContext(), target.bar);
    const int height =
        isAbove_ ? item->DefaultDy(score, rules) : item->GetUsualHeightBelow(score, rules);
    // The offset comes on top of the default, so a delayed turn stands one space further right
    // than a plain one.
    item->SetDx(static_cast<int16_t>(item->DefaultDx(score, rules) + dx_), unrecorded);
    item->SetDy(static_cast<int16_t>(height), unrecorded);
    return item;
}
