#include "score/text/text_item.h"

#include "score/bar.h"
#include "score/housestyle/house_style.h"
#include "score/item_create_spec.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/stave.h"
#include "score/stave_state.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"
#include "score/text/chord_symbol_transposer.h"

namespace {

enum Property : int {
    kStyleProperty = 56,
    kSizeProperty,
    kFontProperty,
    kBoldProperty,
    kItalicProperty,
    kUnderlineProperty,
};

} // namespace

Text::Text(int16_t position, const StyledString& text, uint8_t voices, int16_t dx, int16_t dy)
    : Item(position, voices, dx, dy), text_(text) {}

bool Text::IsChordSymbol() const {
    const TextStyle* style = GetTextStyle();
    return style && style->GetId() == StyleIds::TextStaffSpaceChordsymbol;
}

void Text::ShiftLeft(const PartSelection& part, int amount) {
    SetDx(static_cast<int16_t>(GetDx(part) - amount),
          BarEditContext(EditContext(part, nullptr), 0));
    atStartOfSystem_ = false;
}

bool Text::ChangesDrawState(int16_t) const {
    const TextStyle* style = GetTextStyle();
    return style && style->GetRepeatType() != 0;
}

void Text::MoveVertically(int16_t steps, int16_t quarterTones, const BarEditContext& context) {
    const TextStyle* style = GetTextStyle();
    const bool isTransposed = style && style->HasFlag(TextStyle::Transposes) &&
                              context.part == kFullScore && quarterTones != 0;
    if (isTransposed)
        text_.SetTextUndoable(TransposeChordSymbol(text_, steps, quarterTones), context);
}

void Text::RemapStyles(const StyleMapper& mapper) {
    text_.RebindStyle(mapper);
}

StyledString Text::GetTextForPart(const StaveState& state) const {
    const TextStyle* style = GetTextStyle();
    const MusicOptions* rules = state.GetEngravingRules();
    const PartSelection& part = state.GetPart();
    if (part.part == kFullScore || !rules || !style || !style->HasFlag(TextStyle::Transposes))
        return text_;
    const bool inScore = rules->GetTransposingScore(kFullScore);
    const bool inPart = rules->GetTransposingScore(part);
    const int steps =
        state.GetTranspositionDiatonic(inScore) - state.GetTranspositionDiatonic(inPart);
    const int quarterTones =
        state.GetTranspositionChromatic(inScore) - state.GetTranspositionChromatic(inPart);
    if (steps == 0 && quarterTones == 0) return text_;
    StyledString transposed(text_);
    transposed.SetText(TransposeChordSymbol(text_, steps, quarterTones));
    return transposed;
}

const EditableTypeOptions& Text::DefaultPosition(const MusicOptions& rules) const {
    const TextStyle* style = GetTextStyle();
    return style ? style->GetDefaultPosition() : Item::DefaultPosition(rules);
}

void Text::ResetPosition(const BitMask192& selected, const StaveState& state,
                         const BarEditContext& context, bool horizontal, bool vertical) {
    const TextStyle* style = GetTextStyle();
    if (!style) return Item::ResetPosition(selected, state, context, horizontal, vertical);
    const EditableTypeOptions& place = style->GetDefaultPosition();
    const int16_t dx = context.part == kFullScore ? place.DefaultDx : place.DefaultDxInParts;
    if (horizontal) SetDx(style->HasFlag(TextStyle::PageAligned) ? 0 : dx, context);
    const int staveHeight = (state.GetStaveLines() - 1) * state.GetStaveLineSeparation();
    if (vertical) SetDy(style->GetDefaultY(context, staveHeight), context);
}

void Text::ResetDesign(const BitMask192& selected, const BarEditContext& context) {
    Item::ResetDesign(selected, context);
    if (!context.clear) text_.RefontForScore(context);
}

ItemTypeSet Text::GetUserPropertyIds() const {
    return Item::GetUserPropertyIds().Union({kStyleProperty, kSizeProperty, kFontProperty,
                                             kBoldProperty, kItalicProperty, kUnderlineProperty});
}

ItemCreateSpec Text::GetUserProperty(int id, const PartSelection& part) const {
    switch (id) {
    case kStyleProperty:
        return ItemCreateSpec::FromText(id, GetTextStyle() ? GetTextStyle()->GetName() : String());
    case kSizeProperty:
        return ItemCreateSpec::FromInteger(id, text_.GetUniformSize(part));
    case kFontProperty:
        return ItemCreateSpec::FromText(id, text_.GetUniformFont(part));
    case kBoldProperty:
        return ItemCreateSpec::FromSwitches(id, text_.GetUniformBold(part));
    case kItalicProperty:
        return ItemCreateSpec::FromSwitches(id, text_.GetUniformItalic(part));
    case kUnderlineProperty:
        return ItemCreateSpec::FromSwitches(id, text_.GetUniformUnderline(part));
    default:
        return Item::GetUserProperty(id, part);
    }
}

// Another style of the same kind, by the name that users see.
void Text::SetStyleByName(const String& name, const BarEditContext& context) {
    const TextStyle* current = GetTextStyle();
    if (!context.stave || !current) return;
    Music& music = context.stave->GetMusic();
    for (const auto& style : music.GetHouseStyle().TextStyles()) {
        const bool fits = style.get() != current && style->GetName() == name &&
                          style->IsInterchangeable(*current);
        if (!fits) continue;
        text_.SetTextStyleUndoable(style.get(), context);
        return music.NotifySelectionChanged();
    }
}

void Text::SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) {
    if (value.IsEmpty()) return;
    const bool isOn = value.AsInt() == 1;
    switch (value.Id()) {
    case kStyleProperty:
        return SetStyleByName(value.AsText(), context);
    case kSizeProperty:
        return text_.SetSizeAll(static_cast<float>(value.AsInt()), context);
    case kFontProperty:
        return text_.SetFontAll(value.AsText(), context);
    case kBoldProperty:
        return text_.SetBoldAll(isOn, context);
    case kItalicProperty:
        return text_.SetItalicAll(isOn, context);
    case kUnderlineProperty:
        return text_.SetUnderlineAll(isOn, context);
    default:
        return Item::SetUserProperty(value, context);
    }
}

// A part that is saved as a score of its own has its own transposition.
StyledString Text::GetTextToWrite(int32_t part) const {
    const Bar* bar = GetBar();
    if (part == kFullScore || !bar || bar->GetStave().IsSystemStave()) return text_;
    const auto& stave = static_cast<const Stave&>(bar->GetStave());
    return GetTextForPart(stave.GetPartStateBefore(PartSelection(part), bar->GetIndex(), *this));
}

void Text::Serialize(ScoreOutStream& stream) const {
    Item::Serialize(stream);
    stream.Record(u"StyledString", GetTextToWrite(stream.GetCurrentPartId()));
    stream.Bool(u"DrawAtStartOfSystem", atStartOfSystem_);
    stream.SizedSection([] {});
}

void Text::Read(ScoreInStream& stream) {
    Item::Read(stream);
    stream.Record(u"StyledString", text_);
    if (stream.IsTreeNodeMode() || stream.IsFrom(1, 0))
        stream.Bool(u"DrawAtStartOfSystem", atStartOfSystem_);
    stream.SizedSection([] {});

    if (stream.IsFrom(2, 3) || Voices() != 1 || !GetTextStyle()) return;
    const StyleId& style = GetTextStyle()->GetId();
    if (style == StyleIds::TextStaffExpression || style == StyleIds::TextStaffTechnique)
        StoreVoices(kAllVoices);
}
