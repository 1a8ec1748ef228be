#include "score/clipboard/same_kind.h"

#include "score/lines/line.h"
#include "score/lyrics/lyric_item.h"
#include "score/symbols/symbol_item.h"
#include "score/text/text_item.h"

namespace {

const void* GetStyle(const Item& item) {
    if (const auto* const syllable = dynamic_cast<const LyricItem*>(&item))
        return syllable->GetStyledString().GetTextStyle();
    if (const auto* const text = dynamic_cast<const Text*>(&item)) return text->GetTextStyle();
    if (const auto* const line = dynamic_cast<const Line*>(&item)) return line->GetLineStyle();
    if (const auto* const symbol = dynamic_cast<const SymbolItem*>(&item))
        return symbol->GetSymbolDef();
    return nullptr;
}

} // namespace

bool IsSameKindOfSign(const Item& a, const Item& b) {
    if (a.TypeId() != b.TypeId() || a.IsRhythmic() || GetStyle(a) != GetStyle(b)) return false;
    if (a.IsVoiced() && !a.SharesVoice(b.Voices())) return false;
    // A slur over a phrase and one within it begin at the same note. Pictures are all different.
    if (a.TypeId() == TypeCode::Slur)
        return static_cast<const Line&>(a).GetDuration() ==
               static_cast<const Line&>(b).GetDuration();
    return a.TypeId() != TypeCode::Tuplet && a.TypeId() != TypeCode::Graphic;
}
