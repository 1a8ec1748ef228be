/*
 * Adds two things to what Text does: heights for the places where the text is drawn, kept in
 * positions_, and the switch that binds a jump to the end of its bar. The overrides deal with
 * these themselves and leave the rest to Text. Changes of the switch go through one setter, also
 * when they are undone.
 */
#include "score/text/system_text_item.h"

#include "score/bars/changed_bars.h"
#include "score/bit_mask192.h"
#include "score/items/item_create_spec.h"
#include "score/items/user_property.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/staves/stave_state.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"
#include "score/undo/set_property.h"

namespace {

// Recording and undoing must use the same id. As a multiple of the type's code, it differs from
// ids built this way from other codes.
constexpr int32_t kBindsToBarEndId = TypeCode::SystemTextItem * 1000;

} // namespace

SystemTextItem::SystemTextItem(int16_t position, const StyledString& text, int16_t dx, int16_t dy)
    : Text(position, text, kAllVoices, dx, dy), positions_(dy) {}

// Their heights count from that of the style.
bool SystemTextItem::IsMoved(const StaveState& state, int place) const {
    return positions_.GetDy(state.GetPart(), place) != 0;
}

// Place 0 is also the one that GetDy reads.
void SystemTextItem::SetDy(int16_t dy, const BarEditContext& context) {
    positions_.SetDy(*this, 0, dy, context);
}

// An unchanged value leaves no undo step and no change of playback. The old value must be recorded
// before it is overwritten.
void SystemTextItem::SetBindsToBarEnd(bool on, const BarEditContext& context) {
    if (on == bindsToBarEnd_) return;
    context.Changes().SetPlaybackChanged(); // another order of the bars
    RecordProperty(*this, kBindsToBarEndId, bindsToBarEnd_, context);
    bindsToBarEnd_ = on;
}

// Undoing calls the setter again, which records the value it replaces and marks the playback as
// changed.
void SystemTextItem::ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                                         const BarEditContext& context) {
    if (id == kBindsToBarEndId) return SetBindsToBarEnd(value.AsBool(), context);
    Text::ApplyPlainUndoValue(id, value, context);
}

// positions_ is asked first and returns false for values that are not its own.
void SystemTextItem::ApplyUndoValue(int32_t id, const PropertyValue& value,
                                    const BarEditContext& context) {
    if (!positions_.ApplyUndoValue(*this, id, value, context))
        Text::ApplyUndoValue(id, value, context);
}

// Text gets false for vertical, as it would store the style's full default height. Heights here
// are offsets from that, so resetting them means 0.
void SystemTextItem::ResetPosition(const BitMask192& selected, const StaveState& state,
                                   const BarEditContext& context, bool horizontal, bool vertical) {
    Text::ResetPosition(selected, state, context, horizontal, false);
    if (vertical && !context.clear) positions_.SetDyByMask(*this, 0, selected, context);
}

void SystemTextItem::ResetDesign(const BitMask192& selected, const BarEditContext& context) {
    Text::ResetDesign(selected, context);
    positions_.ShowAll(*this, context);
}

bool SystemTextItem::DiffersInParts(const PartSelection& part, const Music& music,
                                    int index) const {
    return positions_.DiffersInParts(part.part, music.GetParts().GetRemovedPartIds()) ||
           Text::DiffersInParts(part, music, index);
}

ItemTypeSet SystemTextItem::GetUserPropertyIds() const {
    return Text::GetUserPropertyIds().Union({UserProperty::BindsToBarEnd});
}

ItemCreateSpec SystemTextItem::GetUserProperty(int id, const PartSelection& part) const {
    if (id == UserProperty::BindsToBarEnd) return ItemCreateSpec::FromSwitches(id, bindsToBarEnd_);
    return Text::GetUserProperty(id, part);
}

// An empty value leaves the switch as it is.
void SystemTextItem::SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) {
    if (value.Id() != UserProperty::BindsToBarEnd) return Text::SetUserProperty(value, context);
    if (!value.IsEmpty()) SetBindsToBarEnd(value.AsBool(), context);
}

void SystemTextItem::Serialize(ScoreOutStream& stream) const {
    Text::Serialize(stream);
    positions_.Write(stream);
    stream.SizedSection([&] { stream.Bool(u"RepeatTextBindsToBarEnd", bindsToBarEnd_); });
}

// Must read in the order in which Serialize writes. In scores before 8.25 the switch is not read
// and keeps its value, which is true in a new item.
void SystemTextItem::Read(ScoreInStream& stream) {
    Text::Read(stream);
    positions_.Read(stream);
    stream.SizedSection([&] {
        if (stream.IsFrom(8, 25)) stream.Bool(u"RepeatTextBindsToBarEnd", bindsToBarEnd_);
    });
}
