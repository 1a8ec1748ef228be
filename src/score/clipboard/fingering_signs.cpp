/*
 * Recognizes signs that show fingers or strings, by the style of a line, the place of a symbol in
 * the house style, or the kind of a text.
 */
#include "score/clipboard/fingering_signs.h"

#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/lines/line.h"
#include "score/symbols/symbol_item.h"
#include "score/text/text_item.h"

bool TellsFingering(const Item& item, const HouseStyle& house) {
    if (item.IsLine()) {
        const LineStyle* const style = static_cast<const Line&>(item).GetLineStyle();
        return style && style->GetId().Text().StartsWith(u"line.staff.string.");
    }
    if (item.TypeId() == TypeCode::SymbolItem) {
        constexpr int firstString = 440;
        constexpr int lastString = 447;
        const Symbol* const symbol = static_cast<const SymbolItem&>(item).GetSymbolDef();
        // A symbol without a definition gets -1, which lies outside the range and so counts as no
        // such sign.
        const int number = symbol ? house.Symbols().PositionOf(*symbol) : -1;
        return number >= firstString && number <= lastString;
    }
    return item.TypeId() == TypeCode::Text && static_cast<const Text&>(item).IsFingering();
}
