/*
 * Finds the style or symbol of a house style that a script value stands for. A string that starts
 * with the kind's prefix, such as "clef.", is taken as an identifier, another string as a name.
 * Integers lead to text and line styles through the numbers of old scores, and to symbols by
 * position.
 */
#include "scripting/names/style_arguments.h"

#include "interpreter/sk_rvalue.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/legacy_style_numbers.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/text_style.h"

namespace {

template <typename Style>
Style* FindNamed(const StyleTable<Style>& styles, const String& name, TextRef prefix) {
    return name.StartsWith(prefix) ? styles.Find(StyleId(name)) : styles.FindByName(name);
}

bool IsNumberOfStyle(const skRValue& style, int count) {
    return style.GetKind() == skRValue::kInteger && style.ToInteger() >= 0 &&
           style.ToInteger() < count;
}

} // namespace

TextStyle* FindTextStyle(const HouseStyle& house, const skRValue& style) {
    const StyleTable<TextStyle>& styles = house.TextStyles();
    // A number outside 0 to Count() - 1 isn't refused here: its digits are looked up as a name, so
    // 500 can find a style named "500".
    if (IsNumberOfStyle(style, styles.Count())) return styles.Find(TextLegacyId(style.ToInteger()));
    return FindNamed(styles, style.ToString(), u"text.");
}

ClefStyle* FindClefStyle(const HouseStyle& house, const skRValue& style) {
    return FindNamed(house.ClefStyles(), style.ToString(), u"clef.");
}

LineStyle* FindLineStyle(const HouseStyle& house, const skRValue& style) {
    const StyleTable<LineStyle>& styles = house.LineStyles();
    if (style.GetKind() != skRValue::kInteger) return styles.Find(StyleId(style.ToString()));
    // Unlike for texts, a number out of range finds nothing.
    return IsNumberOfStyle(style, styles.Count()) ? styles.Find(LineLegacyId(style.ToInteger()))
                                                  : nullptr;
}

Symbol* FindSymbol(const HouseStyle& house, const skRValue& symbol) {
    const SymbolList& symbols = house.Symbols();
    const int position = symbol.GetKind() == skRValue::kInteger
                             ? symbol.ToInteger()
                             : symbols.PositionOfName(symbol.ToString());
    // With 10 symbols, positions 1 to 9 pass; 0 is turned away.
    return position > 0 && position < symbols.Count() ? &symbols.At(position) : nullptr;
}
