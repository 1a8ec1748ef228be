/*
 * Keeps a rich text with its style and owner, edits it with undo and measures it. The plain
 * setters replace a value and drop the kept layout. The undoable ones leave when nothing changes,
 * otherwise mark pages for redrawing where the style repeats, record the old value and then set
 * the new one. Undo values come back through the same methods, so undoing is recorded in its turn.
 * Measuring goes through GetLayout, which keeps a single layout, and edge widths are found by
 * measuring pieces of the text.
 */
#include "score/text/styled_string.h"

#include "core/font_face.h"
#include "graphics/text_order.h"
#include "score/bars/changed_bars.h"
#include "score/housestyle/text_style.h"
#include "score/items/style_mapper.h"
#include "score/text/music_font_source.h"
#include "score/text/styled_string_copier.h"
#include "score/text/styled_text_layout.h"
#include "score/undo/set_property.h"

#include <algorithm>

namespace {

// Undo records name the changed property by these ids, and ApplyPlainUndoValue finds it again by
// them. Counting from the type code times 1000 leaves this type a range of its own.
enum UndoId : int32_t { kShownId = TypeCode::StyledString * 1000, kTextId, kStyleId };

} // namespace

// What was measured, for the part that asked last.
struct StyledString::Cache {
    int32_t part;
    // A style can change without telling the texts that use it, so its version is compared at each
    // request.
    uint32_t stylesVersion;
    StyledTextLayout layout;
};

StyledString::StyledString() = default;

StyledString::StyledString(const String& text, TextStyle* style, const MusicFontSource* owner)
    : text_(text), style_(style), owner_(owner) {
    // Runs last, since the mapping reads this very text together with its style, whose font
    // decides which characters change. SetText does no such mapping.
    if (text_.IsNotEmpty() && style_) text_ = MapSymbolFonts(*this);
}

// A copy starts out shown, even when the other is hidden, and without a layout.
StyledString::StyledString(const StyledString& other)
    : Editable(other), text_(other.text_), style_(other.style_), owner_(other.owner_) {}

StyledString& StyledString::operator=(const StyledString& other) {
    text_ = other.text_;
    style_ = other.style_;
    owner_ = other.owner_;
    cache_.reset();
    return *this;
}

StyledString::~StyledString() = default;

bool StyledString::ContainsText(const String& text) const {
    return text_.Contains(text);
}

bool StyledString::HasWildcards(const PartSelection& part, bool resolvableOnly) const {
    // A cheap search first, which spares texts without wildcards the parsing.
    if (!text_.Contains(TextCodePrefix(TextCode::Wildcard))) return false;
    const StringList names = CollectWildcards(*this);
    if (!resolvableOnly) return names.Count() > 0;
    String value;
    // One wildcard with a value is enough. Without an owner nobody can resolve any, so the answer
    // is false.
    return owner_ && std::any_of(names.begin(), names.end(), [&](const String& name) {
               return owner_->ResolveWildcard(name, part, value);
           });
}

void StyledString::SetText(const String& text) {
    text_ = text;
    cache_.reset();
}

void StyledString::AppendStyleChange(const AtomicTextStyleChange& change) {
    AppendText(change.GetCode());
}

void StyledString::AppendFontCodes(const FontFace& font) {
    AppendStyleChange(FontChange(font.GetName()));
    AppendStyleChange(StyleToggleChange(TextToggle::Bold, font.IsBold()));
    AppendStyleChange(StyleToggleChange(TextToggle::Italic, font.IsItalic()));
}

void StyledString::SetTextStyle(TextStyle* style) {
    style_ = style;
    cache_.reset();
}

// The owner stays when the mapper brings no source of its own.
void StyledString::RebindStyle(const StyleMapper& mapper) {
    SetTextStyle(mapper.MapTextStyle(style_));
    if (mapper.GetTextSource()) owner_ = mapper.GetTextSource();
}

// The pages behind may show it, too.
static void RedrawPages(const TextStyle* style, const BarEditContext& context) {
    if (style && style->GetRepeatType() != 0) context.Changes().RedrawFrom(context.bar);
}

void StyledString::SetTextUndoable(const String& text, const BarEditContext& context) {
    if (text == text_) return;
    // Unlike a new style or the shown flag, new words count as a change for playback.
    context.Changes().SetPlaybackChanged();
    RedrawPages(GetTextStyle(), context);
    // Has to come before SetText, while text_ still holds the old value.
    RecordProperty(*this, kTextId, text_, context);
    SetText(text);
}

void StyledString::SetTextStyleUndoable(TextStyle* style, const BarEditContext& context) {
    if (style == style_.Get()) return;
    // Both styles matter: where the old one repeats, its text must vanish from later pages, and
    // where the new one repeats, it must appear there.
    RedrawPages(GetTextStyle(), context);
    RedrawPages(style, context);
    RecordProperty(*this, kStyleId, style_, context);
    SetTextStyle(style);
}

void StyledString::SetShown(bool shown, const BarEditContext& context) {
    if (shown == isShown_) return;
    RedrawPages(GetTextStyle(), context);
    RecordProperty(*this, kShownId, isShown_, context);
    isShown_ = shown;
}

void StyledString::ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                                       const BarEditContext& context) {
    switch (id) {
    case kShownId:
        return SetShown(value.AsBool(), context);
    case kTextId:
        return SetTextUndoable(value.AsText(), context);
    case kStyleId:
        return SetTextStyleUndoable(value.AsRecord<StyleRef<TextStyle>>(), context);
    default:
        return Editable::ApplyPlainUndoValue(id, value, context);
    }
}

// Puts the change in front of the text and takes out the codes of the replaced kinds, so that none
// further on can undo it. As the result is set in one go, there is one undo record, or none if the
// text comes out the same.
void StyledString::ReplaceWholeText(const AtomicTextStyleChange& change, uint32_t replacedKinds,
                                    const BarEditContext& context) {
    SetTextUndoable(FilterStyleCodes(*this, {&change, 1}, replacedKinds), context);
}

void StyledString::SetSizeAll(float size, const BarEditContext& context) {
    ReplaceWholeText(SizeChange(size), SizeCodes, context);
}

void StyledString::SetBoldAll(bool on, const BarEditContext& context) {
    ReplaceWholeText(StyleToggleChange(TextToggle::Bold, on), BoldCodes, context);
}

void StyledString::SetItalicAll(bool on, const BarEditContext& context) {
    ReplaceWholeText(StyleToggleChange(TextToggle::Italic, on), ItalicCodes, context);
}

void StyledString::SetUnderlineAll(bool on, const BarEditContext& context) {
    ReplaceWholeText(StyleToggleChange(TextToggle::Underline, on), UnderlineCodes, context);
}

void StyledString::SetFontAll(const String& fontName, const BarEditContext& context) {
    // The empty name is what a text of mixed fonts answers, so handing it back changes nothing.
    if (fontName.IsNotEmpty()) ReplaceWholeText(FontChange(fontName), FontCodes, context);
}

void StyledString::RefontForScore(const BarEditContext& context) {
    if (owner_) SetTextUndoable(KeepOnlyFont(*this, owner_->GetMusicTextFont()), context);
}

// Use the reference at once: a call for another part, a change of the text or of a style replaces
// the layout or drops it. A text with wildcards is laid out anew on every call, so there even a
// second call for the same part ends the first reference.
const StyledTextLayout& StyledString::GetLayout(const PartSelection& part) const {
    // The values of wildcards change without telling the text.
    const bool isCurrent = cache_ && cache_->part == part.part &&
                           cache_->stylesVersion == TextStyle::GetStylesVersion() &&
                           !text_.Contains(TextCodePrefix(TextCode::Wildcard));
    if (!isCurrent)
        cache_ = std::make_unique<Cache>(
            Cache{part.part, TextStyle::GetStylesVersion(), StyledTextLayout(*this, part)});
    return cache_->layout;
}

TextExtents StyledString::Measure(const PartSelection& part) const {
    return GetLayout(part).GetExtents();
}

// The text without what stands left of its characters of a kind, and right of them.
template <typename IsOfKind>
static TextEdgeWidths MeasureEdges(const StyledString& text, const PartSelection& part,
                                   IsOfKind isOfKind) {
    const String plain = text.GetPlainText(part);
    const WChar* const first = std::find_if(plain.begin(), plain.end(), isOfKind);
    // With no such character the whole width counts as standing right of it.
    if (first == plain.end()) return {0, plain.IsEmpty() ? 0 : text.Measure(part).width};
    const WChar* end = plain.end();
    // Needs no check against the beginning, as the character found above stops it.
    while (!isOfKind(end[-1]))
        --end;

    const auto measure = [&](const String& piece) {
        // The copy brings style and owner along, so a piece is measured with the look it has in
        // the whole text.
        StyledString measured(text);
        measured.SetText(piece);
        return piece.IsEmpty() ? 0 : measured.Measure(part).width;
    };
    const auto indexOf = [&](const WChar* place) {
        return static_cast<int>(place - plain.begin());
    };
    // For letters in "1. Ah!" the first index is 3 and the end index 5: "1. " is measured as
    // before and "!" as after.
    const int before = measure(SplitStyledString(text, indexOf(first)).before);
    const int after = measure(SplitStyledString(text, indexOf(end)).after);
    // Before and after follow the order of reading. In a text that starts right to left, what is
    // read first stands on the right, so the two change places.
    return StartsRightToLeft(plain) ? TextEdgeWidths{after, before} : TextEdgeWidths{before, after};
}

TextEdgeWidths StyledString::GetEdgeWidths(const PartSelection& part) const {
    return MeasureEdges(*this, part, IsLetterChar);
}

TextEdgeWidths StyledString::GetWideEdgeWidths(const PartSelection& part) const {
    return MeasureEdges(*this, part, IsEastAsianWide);
}

// Other characters in between are counted too: with wide characters at places 1 and 3, the answer
// is 3 - 1 + 1 = 3.
int StyledString::CountWideSpan(const PartSelection& part) const {
    const String plain = GetPlainText(part);
    const WChar* const first = std::find_if(plain.begin(), plain.end(), IsEastAsianWide);
    if (first == plain.end()) return 0;
    const WChar* last = plain.end() - 1;
    while (!IsEastAsianWide(*last))
        --last;
    return static_cast<int>(last - first) + 1;
}
