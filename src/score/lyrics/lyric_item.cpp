/*
 * Keeps the data of a syllable in step with its style, its stream form and the undo record. The
 * setters record the old value before they store the new one, and ApplyPlainUndoValue sends
 * recorded values back through the same setters. The text style gives the voices and the usual
 * height, so a change of style moves both; the height in turn tells which further line the words
 * are on.
 */
#include "score/lyrics/lyric_item.h"

#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/bars/redrawn_bars.h"
#include "score/bit_mask192.h"
#include "score/items/item_create_spec.h"
#include "score/lyrics/lyric_voices.h"
#include "score/options/music_options.h"
#include "score/staves/stave_state.h"
#include "score/staves/stave_units.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"
#include "score/text/text_properties.h"
#include "score/undo/set_property.h"

#include <algorithm>

namespace {

enum UndoId : int32_t { kSyllableTypeId = TypeCode::LyricItem * 1000, kNumNotesId };

constexpr int32_t kMostNotes = 32767;

} // namespace

LyricItem::LyricItem(int16_t position, const StyledString& text, int32_t duration, LineStyle* style,
                     int16_t dy)
    : Line(position, kAllVoices, duration, style, 0, dy, 0, dy), text_(text) {
    UpdateVoicesFromStyle();
}

std::shared_ptr<LyricItem> LyricItem::MakeNext(const LyricItem& previous, int16_t position) {
    // The copy brings style, voices and height along, and what belongs to one syllable is then
    // reset. It shares joinedText_ too, but GetDrawnText replaces that pointer and leaves the
    // shared string unchanged.
    auto next = std::make_shared<LyricItem>(previous);
    next->StorePosition(position);
    next->text_.SetText(String());
    next->syllable_ = Syllable::EndOfWord;
    next->numNotes_ = 1;
    next->SetDurationRaw(0);
    return next;
}

void LyricItem::SetSyllableType(Syllable type, const BarEditContext& context) {
    if (type == syllable_) return;
    if (GetBar()) RedrawBarsOf(*this, *GetBar(), context.Changes());
    RecordProperty(*this, kSyllableTypeId, static_cast<int32_t>(syllable_), context);
    syllable_ = type;
}

void LyricItem::SetNumNotes(int32_t count, const BarEditContext& context) {
    if (count == numNotes_) return;
    RecordProperty(*this, kNumNotesId, numNotes_, context, DrawAgain::Nothing);
    numNotes_ = count;
}

void LyricItem::SetText(const String& text, const BarEditContext& context) {
    // Another text can need another width, so the bar is to be spaced again.
    context.Changes().AddRespacedBar(context.bar);
    text_.SetTextUndoable(text, context);
}

void LyricItem::UpdateVoicesFromStyle() {
    if (const TextStyle* const verse = GetTextStyle()) StoreVoices(GetVoicesOfVerse(*verse));
}

bool LyricItem::IsCentred(const PartSelection& part, const MusicOptions& rules) const {
    if (numNotes_ == 1) return true;
    if (syllable_ == Syllable::WithinWord && rules.GetCentreSyllablesWithLyricLines()) return true;
    return rules.GetCentreWideSyllables() && text_.CountWideSpan(part) > 0;
}

int LyricItem::GetFurtherLine(const PartSelection& part, int defaultY) const {
    const TextStyle* const style = GetTextStyle();
    const bool isLast = style && style->GetId() == StyleIds::TextStaffSpaceHypenLyricsVerse5;
    if (!isLast && Voices() == kAllVoices) return 0;
    const int below = defaultY - GetDy(part);
    const int line = below / kLineDistance;
    return below % kLineDistance == 0 && line > 0 && line <= kMostFurtherLines ? line : 0;
}

void LyricItem::RemapStyles(const StyleMapper& mapper) {
    // There are two styles here, that of the line and that of the text, and both have to be
    // mapped.
    Line::RemapStyles(mapper);
    text_.RebindStyle(mapper);
}

void LyricItem::CountStyleUses(int delta) {
    Line::CountStyleUses(delta);
    text_.CountStyleUse(delta > 0);
}

void LyricItem::Serialize(ScoreOutStream& stream) const {
    Line::Serialize(stream);
    stream.Record(u"Text", text_);
    stream.UInt8(u"SyllableType", syllable_);
    stream.UInt32(u"NumNotes", numNotes_);
    // Read has to take the same fields in this order, with the empty section at the end.
    stream.SizedSection([] {});
}

void LyricItem::Read(ScoreInStream& stream) {
    Line::Read(stream);
    stream.Record(u"Text", text_);
    uint8_t type = static_cast<uint8_t>(syllable_);
    stream.UInt8(u"SyllableType", type);
    // Any byte other than 0 ends the word, so that no value outside the enum is stored.
    syllable_ = type == 0 ? Syllable::WithinWord : Syllable::EndOfWord;
    stream.UInt32(u"NumNotes", numNotes_);
    numNotes_ = std::clamp(numNotes_, 0, kMostNotes); // 0: its line was deleted
    stream.SizedSection([] {});
    // This has to follow the text, which brings the style that gives the voices.
    if (!stream.IsFrom(8, 29)) UpdateVoicesFromStyle();
}

void LyricItem::ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                                    const BarEditContext& context) {
    switch (id) {
    case kSyllableTypeId:
        return SetSyllableType(static_cast<Syllable>(value.AsInt()), context);
    case kNumNotesId:
        return SetNumNotes(value.AsInt(), context);
    default:
        return Line::ApplyPlainUndoValue(id, value, context);
    }
}

void LyricItem::ResetPosition(const BitMask192& selected, const StaveState& state,
                              const BarEditContext& context, bool horizontal, bool vertical) {
    const TextStyle* const style = GetTextStyle();
    const int staveHeight = (state.GetStaveLines() - 1) * state.GetStaveLineSeparation();
    const int usual = style ? style->GetDefaultY(context, staveHeight) : 0;
    // This has to be worked out before Line::ResetPosition can change the height. Words keep their
    // further line: from -236 with a usual -100 they return to -100 - 2 * 68 = -236, but from -230
    // to -100.
    const auto dy = static_cast<int16_t>(usual - GetFurtherLine(context, usual) * kLineDistance);
    const bool isText = style && selected.Test(kTextPart); // then lines have other heights
    Line::ResetPosition(selected, state, context, horizontal, vertical && !isText);
    if (!isText) return;
    const EditableTypeOptions& place = style->GetDefaultPosition();
    const int16_t dx = context.part == kFullScore ? place.DefaultDx : place.DefaultDxInParts;
    if (horizontal) SetDx(style->HasFlag(TextStyle::PageAligned) ? 0 : dx, context);
    if (!vertical) return;
    // Both ends get one height and the segment offsets lose their y, so the line is level again;
    // their x stays.
    SetDy(dy, context);
    SetRhDy(dy, context);
    SetFirstSegmentOffset({GetFirstSegmentOffset(context).x, 0}, context);
    SetSecondSegmentOffset({GetSecondSegmentOffset(context).x, 0}, context);
}

void LyricItem::ResetDesign(const BitMask192& selected, const BarEditContext& context) {
    Line::ResetDesign(selected, context);
    if (!context.clear) text_.RefontForScore(context);
}

const EditableTypeOptions& LyricItem::DefaultPosition(const MusicOptions& rules) const {
    const TextStyle* const style = GetTextStyle();
    return style ? style->GetDefaultPosition() : Line::DefaultPosition(rules);
}

ItemTypeSet LyricItem::GetUserPropertyIds() const {
    // This goes to Item and past Line, as do the getter and setter below: the three have to agree
    // on the ids.
    return Item::GetUserPropertyIds().Union(kTextProperties);
}

ItemCreateSpec LyricItem::GetUserProperty(int id, const PartSelection& part) const {
    return kTextProperties.Contains(id) ? GetTextProperty(text_, id, part)
                                        : Item::GetUserProperty(id, part);
}

void LyricItem::SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) {
    if (!kTextProperties.Contains(value.Id())) return Item::SetUserProperty(value, context);
    const TextStyle* const oldStyle = GetTextStyle();
    SetTextProperty(text_, value, context);
    const TextStyle* const style = GetTextStyle();
    if (style == oldStyle) return;
    const uint8_t oldVoices = Voices();
    UpdateVoicesFromStyle();
    const uint8_t voices = Voices();
    // UpdateVoicesFromStyle stores voices without a context. The old ones are put back first so
    // that SetVoices sees the change and can record it.
    StoreVoices(oldVoices);
    SetVoices(voices, context);
    // It goes to the line of its new verse, as far from it as it was from the old one.
    constexpr int staveHeight = 4 * kSpace;
    // From a default of -100 to one of -168, down is -68: words at -90 go to -158 and stay 10
    // above their line.
    const int down =
        style->GetDefaultY(context, staveHeight) - oldStyle->GetDefaultY(context, staveHeight);
    SetDy(static_cast<int16_t>(GetDy(context) + down), context);
    SetRhDy(static_cast<int16_t>(GetRhDy(context) + down), context);
}
