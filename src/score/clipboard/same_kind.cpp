/*
 * Decides whether one sign would take the place of another, by narrowing down: type, style and
 * voice have to agree before texts are compared by their words and slurs by their length.
 * Positions are not looked at here; that is up to the caller.
 */
#include "score/clipboard/same_kind.h"

#include "score/engraving/sign_kind.h"
#include "score/lines/line.h"
#include "score/lyrics/lyric_item.h"
#include "score/symbols/symbol_item.h"
#include "score/text/text_item.h"

#include <algorithm>
#include <iterator>

namespace {

// The address stands for the style, so two styles that merely look alike differ. Types without a
// style give null and thus agree with each other.
const void* GetStyle(const Item& item) {
    if (const auto* const syllable = As<LyricItem>(item))
        return syllable->GetStyledString().GetTextStyle();
    if (const auto* const text = As<Text>(item)) return text->GetTextStyle();
    if (const auto* const line = As<Line>(item)) return line->GetLineStyle();
    if (const auto* const symbol = As<SymbolItem>(item)) return symbol->GetSymbolDef();
    return nullptr;
}

// "mf", "sfz".
bool IsDynamic(const String& words) {
    // The array ends with a zero, which the searches below leave out by stopping one short of its
    // end.
    constexpr WChar letters[] = u"fmnprsz";
    for (int i = 0; i < words.Length(); ++i)
        if (std::find(std::begin(letters), std::end(letters) - 1, words.At(i)) ==
            std::end(letters) - 1)
            return false;
    // Without this, an empty text would pass for a dynamic, as no letter of it fails.
    return !words.IsEmpty();
}

// Two texts of one style at a place: "p" stands beside "dolce", but "f" takes its place.
bool ExcludeEachOther(const Text& a, const Text& b) {
    // A text without a style is treated as words: it gives way just to the same words. Styles
    // other than words and dynamics hold one text at a place, whatever it says.
    const SignKind kind = a.GetTextStyle() ? GetSignKind(*a.GetTextStyle()) : SignKind::Words;
    if (kind != SignKind::Words && kind != SignKind::Dynamics) return true;
    const String words = a.GetStyledString().GetPlainText(PartSelection());
    const String others = b.GetStyledString().GetPlainText(PartSelection());
    return words == others || (kind == SignKind::Dynamics && IsDynamic(words) && IsDynamic(others));
}

} // namespace

bool IsSameKindOfSign(const Item& a, const Item& b) {
    // The types are compared first, and the casts of `b` further down rely on that.
    if (a.TypeId() != b.TypeId() || a.IsRhythmic() || GetStyle(a) != GetStyle(b)) return false;
    if (a.IsVoiced() && !a.SharesVoice(b.Voices())) return false;
    if (const auto* const text = As<Text>(a))
        return ExcludeEachOther(*text, static_cast<const Text&>(b));
    // A slur over a phrase and one within it begin at the same note. Pictures are all different.
    if (a.TypeId() == TypeCode::Slur)
        return static_cast<const Line&>(a).GetDuration() ==
               static_cast<const Line&>(b).GetDuration();
    return a.TypeId() != TypeCode::Tuplet && a.TypeId() != TypeCode::Graphic;
}
