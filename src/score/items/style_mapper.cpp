/*
 * Finds, for whatever an item refers to, the entry of the target house style that can take its
 * place. The FindSame overloads accept nothing but the same definition; the Map methods also take
 * null, and several of them fall back to something less exact. Clef, text and line styles are
 * matched by identifier and name, but symbols and note styles by their position in the source
 * list, which is why from_ is kept beside to_. The pointers returned lead into the target.
 * Pictures can be mapped only after construction from a Music, as the target may have to take them
 * in.
 */
#include "score/items/style_mapper.h"

#include "score/housestyle/clef_style.h"
#include "score/housestyle/default_house_style.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/text/score_text_source.h"

#include <algorithm>

namespace {

template <typename Style, typename SameKind>
Style* FindIn(const StyleTable<Style>& table, const Style& style, SameKind sameKind) {
    Style* const found = table.Find(style.GetId());
    const bool isOfUser = style.GetId().IsOfUser();
    // A built-in identifier is enough by itself, but that of a user needs the same name as well.
    // If one user number is called A in the source and B in the target, the entry is passed over
    // and A is looked up by name.
    if (found && sameKind(*found) && (!isOfUser || found->GetName() == style.GetName()))
        return found;
    return isOfUser ? table.FindOfName(style.GetName(), sameKind) : nullptr;
}

// The same one, or else the last one of the same kind.
template <typename Style, typename SameKind>
Style* MapByKind(const StyleTable<Style>& table, const Style& style, SameKind sameKind) {
    if (Style* const same = FindIn(table, style, sameKind)) return same;
    // Reached with a match only for a user's style whose number has another name in the target: if
    // the kind is right, the number still wins over the search below.
    Style* found = table.Find(style.GetId());
    if (found && sameKind(*found)) return found;
    found = nullptr;
    for (const auto& entry : table)
        if (sameKind(*entry)) found = entry.get();
    return found;
}

constexpr auto IsOfAnyKind = [](const ClefStyle&) { return true; };
auto IsLike(const TextStyle& style) {
    // Holds the style by reference, so the predicate must not outlive it.
    return [&style](const TextStyle& other) { return other.IsCompatible(style); };
}
auto IsLike(const LineStyle& style) {
    return [&style](const LineStyle& other) { return other.Category == style.Category; };
}

} // namespace

StyleMapper::StyleMapper(const Music& from, Music& to)
    : from_(from.GetHouseStyle()), to_(to.GetHouseStyle()), toMusic_(&to),
      textSource_(&to.GetTextSource()) {}

StaveType* StyleMapper::FindSame(const StaveType& type) const {
    return to_.StaveTypes().FindByName(type.GetName());
}

ClefStyle* StyleMapper::FindSame(const ClefStyle& style) const {
    return FindIn(to_.ClefStyles(), style, IsOfAnyKind);
}

TextStyle* StyleMapper::FindSame(const TextStyle& style) const {
    return FindIn(to_.TextStyles(), style, IsLike(style));
}

LineStyle* StyleMapper::FindSame(const LineStyle& style) const {
    return FindIn(to_.LineStyles(), style, IsLike(style));
}

Symbol* StyleMapper::FindSame(const Symbol& symbol) const {
    const SymbolList& symbols = to_.Symbols();
    const int position = from_.Symbols().PositionOf(symbol);
    if (position < 0) return nullptr;
    // User symbols are compared by content, whatever their position; the built-in symbols of the
    // target are skipped.
    if (position >= kBuiltInSymbolCount) {
        for (int i = kBuiltInSymbolCount; i < symbols.Count(); ++i)
            if (HasSameContent(symbol, symbols.At(i))) return &symbols.At(i);
        return nullptr;
    }
    if (position < symbols.Count() && symbols.At(position).GetName() == symbol.GetName())
        return &symbols.At(position);
    const int named = symbols.PositionOfName(symbol.GetName());
    return named < 0 ? nullptr : &symbols.At(named);
}

bool StyleMapper::HasSameContent(const Symbol& symbol, const Symbol& other) const {
    const auto isSamePart = [&](const SubSymbol& a, const SubSymbol& b) {
        // Sub-symbols point to symbols of their own score, so the source part is first taken to
        // its counterpart and then compared by address. For a part that is a user symbol this
        // comes back to HasSameContent, one level deeper.
        const Symbol* const part = a.symbol;
        const Symbol* const otherPart = b.symbol;
        return a.Dx == b.Dx && a.Dy == b.Dy && (part ? FindSame(*part) : nullptr) == otherPart;
    };
    return symbol.GetName() == other.GetName() && symbol.GetCharacter() == other.GetCharacter() &&
           symbol.GetDx() == other.GetDx() && symbol.GetDy() == other.GetDy() &&
           MapTextStyle(symbol.GetTextStyle()) == other.GetTextStyle() &&
           std::ranges::equal(symbol.SubSymbols(), other.SubSymbols(), isSamePart);
}

StaveType* StyleMapper::MapStaveType(const StaveType* type) const {
    return type ? FindSame(*type) : nullptr;
}

ClefStyle* StyleMapper::MapClefStyle(const ClefStyle* style) const {
    if (!style) return nullptr;
    ClefStyle* const same = FindSame(*style);
    // Only a user's clef style whose name is not found gets this far; it takes the entry with its
    // number, whatever that is called.
    return same ? same : to_.ClefStyles().Find(style->GetId());
}

TextStyle* StyleMapper::MapTextStyle(const TextStyle* style) const {
    return style ? MapByKind(to_.TextStyles(), *style, IsLike(*style)) : nullptr;
}

LineStyle* StyleMapper::MapLineStyle(const LineStyle* style) const {
    return style ? MapByKind(to_.LineStyles(), *style, IsLike(*style)) : nullptr;
}

Symbol* StyleMapper::MapSymbol(const Symbol* symbol) const {
    if (!symbol) return nullptr;
    if (Symbol* const same = FindSame(*symbol)) return same;
    const int position = from_.Symbols().PositionOf(*symbol);
    if (position < 0) return nullptr;
    // A built-in symbol keeps its position although the name there differs, and a user symbol
    // without a counterpart becomes symbol 0.
    return &to_.Symbols().At(position < kBuiltInSymbolCount ? position : 0);
}

int StyleMapper::MapNoteStyleIndex(int index) const {
    const auto& fromStyles = from_.NoteStyles();
    const auto& toStyles = to_.NoteStyles();
    if (index < 0 || index >= static_cast<int>(fromStyles.size())) return -1;
    const auto isSame = [&](const auto& style) {
        return style->GetName() == fromStyles[index]->GetName();
    };
    // The same index is tried first, so that it wins over an earlier style of the same name. A
    // style at 5 whose name stands at 7 in the target gives 7.
    if (index < static_cast<int>(toStyles.size()) && isSame(toStyles[index])) return index;
    const auto found = std::find_if(toStyles.begin(), toStyles.end(), isSame);
    return found == toStyles.end() ? -1 : static_cast<int>(found - toStyles.begin());
}

int StyleMapper::MapNotehead(int index) const {
    // Turns the -1 of an unknown style or an index out of range into 0.
    return std::max(MapNoteStyleIndex(index), 0);
}

GraphicData* StyleMapper::MapGraphicData(const GraphicData* picture) const {
    if (!picture || !toMusic_) return nullptr;
    return &KeepGraphic(toMusic_->GetExtras().graphics, *picture);
}
