/*
 * Derives most of a text's behaviour from its text style, which may be missing: the queries then
 * answer no, and positions fall back to Item. A transposed text is stored as the full score has
 * it. GetIntervalInPart finds how far a part differs from that, GetTransposedText applies the
 * interval for showing and saving, and GetTextFromPart takes it back from what is typed in a part.
 */
#include "score/text/text_item.h"

#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/edits/item_state.h"
#include "score/engraving/sign_kind.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/singers.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/signatures/time_signature.h"
#include "score/signatures/transposition.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"
#include "score/text/chord_symbol_transposer.h"
#include "score/text/text_properties.h"

Text::Text(int16_t position, const StyledString& text, uint8_t voices, int16_t dx, int16_t dy)
    : Item(position, voices, dx, dy), text_(text) {}

// Compares the height with the style's default for this part. Without a stave type the stave
// counts as having no height.
bool Text::IsMoved(const StaveState& state, int) const {
    const TextStyle* const style = GetTextStyle();
    const StaveType* const type = state.GetStaveType();
    const PartSelection& part = state.GetPart();
    return style && !style->IsDefaultY(part, type ? type->Height() : 0, GetDy(part));
}

bool Text::IsChordSymbol() const {
    const TextStyle* style = GetTextStyle();
    return style && style->GetId() == StyleIds::TextStaffSpaceChordsymbol;
}

bool Text::IsFingering() const {
    const TextStyle* const style = GetTextStyle();
    return style && style->GetId() == StyleIds::TextStaffSpaceFingering;
}

bool Text::NamesChord() const {
    const TextStyle* const style = GetTextStyle();
    if (!style) return false;
    const SignKind kind = GetSignKind(*style);
    return kind == SignKind::Chords || kind == SignKind::Numerals || kind == SignKind::Figures;
}

// The closing backslash is part of the search, so an unfinished code does not count.
bool Text::ShowsPartName() const {
    const String text = text_.GetText().ToUpper(); // names of wildcards may be written either way
    return text.Contains(u"\\$PARTNAME\\") || text.Contains(u"\\$HEADERPARTNAME\\");
}

bool Text::IsTimeOfStave() const {
    const TextStyle* const style = GetTextStyle();
    return Position() == kBarStart && style && style->IsStaffText() &&
           style->HasFlag(TextStyle::TimeSignatureText);
}

// Only a time signature for its stave is measured here, and only when engraving rules are at hand
// to measure it by.
bool Text::GetExtent(const PartSelection& part, StaveState& state, int16_t& left,
                     int16_t& right) const {
    if (!IsTimeOfStave() || !state.GetEngravingRules())
        return Item::GetExtent(part, state, left, right);
    TimeSignature::FindExtent(text_, part, *state.GetEngravingRules(), left, right);
    return true;
}

// A tilde anywhere counts, also as the first character, where the index is 0.
bool Text::ChangesPlayback() const {
    return text_.GetText().FindFirst(u'~') >= 0;
}

bool Text::ChangesDrawState(int16_t) const {
    const TextStyle* style = GetTextStyle();
    return style && style->GetRepeatType() != 0;
}

bool Text::IsTransposed() const {
    const TextStyle* const style = GetTextStyle();
    return style && style->HasFlag(TextStyle::Transposes);
}

// Works in the full score alone, since text_ holds the score's form and parts derive theirs from
// it. Steps without quarter tones change nothing.
void Text::MoveVertically(int16_t steps, int16_t quarterTones, const BarEditContext& context) {
    if (!IsTransposed() || context.part != kFullScore || quarterTones == 0) return;
    context.Changes().AddRespacedBar(context.bar);
    const int sharps = GetStateAt(*this, context).GetDisplaySharps();
    text_.SetTextUndoable(TransposeChordSymbol(text_, steps, quarterTones, sharps), context);
}

// Unlike MoveVertically, this takes the sharps from its caller and does not ask which part is
// being edited.
void Text::MoveWithinKey(int steps, int sharps, const BarEditContext& context) {
    if (!IsTransposed()) return;
    context.Changes().AddRespacedBar(context.bar);
    text_.SetTextUndoable(MoveChordSymbolWithinKey(text_, steps, sharps), context);
}

void Text::RemapStyles(const StyleMapper& mapper) {
    text_.RebindStyle(mapper);
}

StyledString Text::GetTextForPart(const StaveState& state) const {
    return GetTransposedText(state).value_or(text_);
}

// The transposition as the full score shows it, less that of the part. If the chromatic values are
// 0 and -4, the interval is 4. It is zero in the full score, without engraving rules, or when both
// show the same transposition.
static TransposingInterval GetIntervalInPart(const StaveState& state) {
    const MusicOptions* rules = state.GetEngravingRules();
    const PartSelection& part = state.GetPart();
    if (part.part == kFullScore || !rules) return {};
    const bool inScore = rules->GetTransposingScore(kFullScore);
    const bool inPart = rules->GetTransposingScore(part);
    return {static_cast<int16_t>(state.GetTranspositionDiatonic(inScore) -
                                 state.GetTranspositionDiatonic(inPart)),
            static_cast<int16_t>(state.GetTranspositionChromatic(inScore) -
                                 state.GetTranspositionChromatic(inPart))};
}

// Works on a copy, so text_ keeps the score's form and the result keeps its style.
std::optional<StyledString> Text::GetTransposedText(const StaveState& state) const {
    const TransposingInterval interval = GetIntervalInPart(state);
    if (!IsTransposed() || interval == TransposingInterval()) return std::nullopt;
    StyledString transposed(text_);
    transposed.SetText(
        TransposeChordSymbol(text_, interval.diat, interval.chrom2, state.GetDisplaySharps()));
    return transposed;
}

// Negates the interval of GetTransposedText: where a part shows the text moved by 1 step and 4
// chromatic units, typed text goes back by -1 and -4. The typed words are put into a copy of text_
// first, because the transposer takes a styled text.
String Text::GetTextFromPart(const String& typed, const StaveState& state) const {
    const TransposingInterval interval = GetIntervalInPart(state);
    if (!IsTransposed() || interval == TransposingInterval()) return typed;
    StyledString inPart(text_);
    inPart.SetText(typed);
    return TransposeChordSymbol(inPart, -interval.diat, -interval.chrom2);
}

const EditableTypeOptions& Text::DefaultPosition(const MusicOptions& rules) const {
    const TextStyle* style = GetTextStyle();
    return style ? style->GetDefaultPosition() : Item::DefaultPosition(rules);
}

// The horizontal default differs between score and parts, and is 0 for texts aligned to the page.
// The vertical one depends on the height of the stave.
void Text::ResetPosition(const BitMask192& selected, const StaveState& state,
                         const BarEditContext& context, bool horizontal, bool vertical) {
    const TextStyle* style = GetTextStyle();
    if (!style) return Item::ResetPosition(selected, state, context, horizontal, vertical);
    const EditableTypeOptions& place = style->GetDefaultPosition();
    const int16_t dx = context.part == kFullScore ? place.DefaultDx : place.DefaultDxInParts;
    if (horizontal) SetDx(style->HasFlag(TextStyle::PageAligned) ? 0 : dx, context);
    // There is one space fewer than lines: 5 lines at a separation of 32 make a height of 128.
    const int staveHeight = (state.GetStaveLines() - 1) * state.GetStaveLineSeparation();
    if (!vertical) return;
    int y = style->GetDefaultY(context, staveHeight);
    // Two voices have their fingerings on both sides of the stave.
    const bool isLowerVoice = !SharesVoice(kUpperVoices);
    // The default is mirrored to the other side of the stave, and lowered by the size of the text:
    // 160 with a size of 48 becomes -208.
    if (isLowerVoice && y > 0 && IsFingering()) y = -y - style->GetScaledSize(context);
    // Expressions that would stand below a singer's stave go above it. This comes after the
    // default height is known, since it tests its sign.
    if (y < 0 && style->GetId() == StyleIds::TextStaffExpression && IsForSinger(*this))
        y = kDynamicsOverSinger;
    SetDy(static_cast<int16_t>(y), context);
}

void Text::ResetDesign(const BitMask192& selected, const BarEditContext& context) {
    Item::ResetDesign(selected, context);
    if (!context.clear) text_.RefontForScore(context);
}

ItemTypeSet Text::GetUserPropertyIds() const {
    return Item::GetUserPropertyIds().Union(kTextProperties);
}

// SetUserProperty must divide the ids by the same set, or a property would be read from one place
// and written to another.
ItemCreateSpec Text::GetUserProperty(int id, const PartSelection& part) const {
    return kTextProperties.Contains(id) ? GetTextProperty(text_, id, part)
                                        : Item::GetUserProperty(id, part);
}

void Text::SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) {
    if (kTextProperties.Contains(value.Id()))
        SetTextProperty(text_, value, context);
    else
        Item::SetUserProperty(value, context);
}

// A part that is saved as a score of its own has its own transposition.
StyledString Text::GetTextToWrite(int32_t part) const {
    // The text is written as stored for the full score, outside a bar, and on the system stave.
    // The last case must be ruled out before the cast to Stave.
    const Bar* bar = GetBar();
    if (part == kFullScore || !bar || bar->GetStave().IsSystemStave()) return text_;
    const auto& stave = static_cast<const Stave&>(bar->GetStave());
    return GetTextForPart(stave.GetPartStateBefore(PartSelection(part), bar->GetIndex(), *this));
}

// Read takes these fields in the same order, so a change to one needs the same change to the
// other.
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

    // Only scores before 2.3 get past this, and only texts with a voices value of 1 and a style.
    // Their expressions and techniques are then given to all voices.
    if (stream.IsFrom(2, 3) || Voices() != 1 || !GetTextStyle()) return;
    const StyleId& style = GetTextStyle()->GetId();
    if (style == StyleIds::TextStaffExpression || style == StyleIds::TextStaffTechnique)
        StoreVoices(kAllVoices);
}
