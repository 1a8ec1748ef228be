/*
 * Edits a line's duration, the offsets of its right end and those at system breaks, and offers
 * them to undo and to the user's properties. The setters compare first, so an equal value has no
 * effect; otherwise they report the bars to redraw and store the new value with an undo record.
 * Undo comes back through the same setters, and the resets use them too. The offsets are kept per
 * part, while the duration is one value for the score and its parts.
 */
#include "score/lines/line.h"

#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/bars/multirest_changes.h"
#include "score/bars/redrawn_bars.h"
#include "score/bit_mask192.h"
#include "score/engraving/sign_kind.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/text_style.h"
#include "score/items/item_create_spec.h"
#include "score/items/style_mapper.h"
#include "score/items/user_property.h"
#include "score/lines/lines_in_progress.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/staves/stave_base.h"
#include "score/staves/stave_state.h"
#include "score/undo/set_property.h"

#include <algorithm>

namespace {

enum UndoId : int32_t {
    kRhDxId = TypeCode::Line * 1000,
    kRhDyId,
    kDurationId,
    kFirstSegmentOffsetId,
    kSecondSegmentOffsetId,
};

// What the resets clear, as bits of the selection's mask.
enum ResetBit : int {
    // These must stay equal to the numbers of Line::Handle, since those are the bits of the
    // selection's mask. ResetPosition takes bit 1, the whole line, as if the others were set too.
    kResetStart = 0,
    kResetAll = 1,
    kResetFirstSegment = 2,
    kResetSecondSegment = 3,
    kResetEndHeight = 4,
    kResetEnd = 5,
};

constexpr int16_t kLargestSegmentOffset = 256;
constexpr int kStaveHeight = 128;

// Each coordinate is cut on its own: {300, -40} becomes {256, -40}.
LineOffset Limit(LineOffset offset) {
    const auto limit = [](int16_t value) {
        return std::clamp<int16_t>(value, -kLargestSegmentOffset, kLargestSegmentOffset);
    };
    return {limit(offset.x), limit(offset.y)};
}

// Their ends are apart in height: on one height nothing would be left of them.
bool IsUpright(const LineStyle* style) {
    return style && (style->Vertical || style->Category == LineCategory::Box);
}

// Keeps its length, with its middle at the height.
void CentreUpright(Line& line, int height, const BarEditContext& context) {
    // The length has to be read before SetDy changes the start. With ends at -20 and 61 and a
    // height of 0 it is 81, so the start goes to -40 and the end to 41. Adding the length to the
    // start keeps the odd unit.
    int length = line.GetRhDy(context) - line.GetDy(context);
    if (length == 0) length = kStaveHeight;
    const int start = height - length / 2;
    line.SetDy(static_cast<int16_t>(start), context);
    line.SetRhDy(static_cast<int16_t>(start + length), context);
}

} // namespace

Line::Line(int16_t position, uint8_t voices, int32_t duration, LineStyle* style, int16_t dx,
           int16_t dy, int16_t rhDx, int16_t rhDy)
    : Item(position, voices, dx, dy), style_(style), duration_(duration), rhDx_(rhDx), rhDy_(rhDy) {
}

Line::Line(const Line& other) = default;

Line::~Line() = default;

std::shared_ptr<Item> Line::Clone() const {
    return std::make_shared<Line>(*this);
}

void Line::CountStyleUses(int delta) {
    style_.SetCounted(delta > 0);
}

int16_t Line::GetDefaultRhDx() const {
    return style_ ? style_->DefaultRhsDx : 0;
}

// Both ends of a vertical line share the left end's offset, and the stored rhDx_ plays no part
// while the style is vertical.
int16_t Line::GetRhDx(const PartSelection& part) const {
    return style_ && style_->Vertical ? GetDx(part) : rhDx_.Get(part);
}

void Line::SetDuration(int32_t duration, const BarEditContext& context) {
    if (duration == duration_) return;
    RecordProperty(*this, kDurationId, duration_, context);
    if (ChangesPlayback()) context.Changes().SetPlaybackChanged();
    // Runs before and after the assignment, so that the bars under the old duration and those
    // under the new one are both reported. After a cut from four bars to two, the last two would
    // otherwise keep the old drawing.
    const auto noteReach = [&] {
        if (!GetBar()) return;
        NoteMultirestChange(*GetBar(), *this, context.Changes());
        RedrawBarsOf(*this, *GetBar(), context.Changes());
    };
    noteReach();
    duration_ = duration;
    noteReach();
    if (!GetBar()) return;
    // Whether a line reaches past its bar depends on the duration, so stored states may no longer
    // hold: at position 800 in a bar of 1000, a duration of 300 reaches past the end and 100 does
    // not.
    GetBar()->MarkDrawStateUnknown();
    GetBar()->GetStave().InvalidateStates(GetBar()->GetIndex());
}

// The redraw is asked for while the map still holds the old value. A line outside a bar skips that
// step, but its value is stored all the same.
template <typename T>
static void SetPartValueOfLine(Line& line, PartMap<T>& map, T value, int32_t id,
                               const BarEditContext& context) {
    if (!ChangesPartValue(map, value, context)) return;
    if (line.GetBar()) RedrawBarsOf(line, *line.GetBar(), context.Changes());
    StorePartValue(line, map, value, id, context);
}

void Line::SetRhDx(int16_t dx, const BarEditContext& context) {
    SetPartValueOfLine(*this, rhDx_, dx, kRhDxId, context);
}

void Line::SetRhDy(int16_t dy, const BarEditContext& context) {
    SetPartValueOfLine(*this, rhDy_, dy, kRhDyId, context);
}

// Limiting comes before the comparison, so 300 set on a stored 256 changes nothing.
void Line::SetFirstSegmentOffset(LineOffset offset, const BarEditContext& context) {
    SetPartValueOfLine(*this, breakEnd_, Limit(offset), kFirstSegmentOffsetId, context);
}

void Line::SetSecondSegmentOffset(LineOffset offset, const BarEditContext& context) {
    SetPartValueOfLine(*this, breakStart_, Limit(offset), kSecondSegmentOffsetId, context);
}

void Line::ResetSegmentOffsets(bool x, bool y, const BarEditContext& context) {
    if (!x && !y) return;
    const auto cleared = [&](LineOffset offset) {
        return LineOffset{x ? int16_t(0) : offset.x, y ? int16_t(0) : offset.y};
    };
    SetFirstSegmentOffset(cleared(GetFirstSegmentOffset(context)), context);
    SetSecondSegmentOffset(cleared(GetSecondSegmentOffset(context)), context);
}

// Resets what the mask selects, and of that just the directions asked for. Without engraving rules
// there are no defaults to go back to, and nothing changes.
void Line::ResetPosition(const BitMask192& selected, const StaveState& state,
                         const BarEditContext& context, bool horizontal, bool vertical) {
    const MusicOptions* rules = state.GetEngravingRules();
    if (!rules) return;
    const auto wants = [&](int bit) { return selected.Test(bit) || selected.Test(kResetAll); };
    if (horizontal && wants(kResetStart)) SetDx(DefaultDx(context, *rules), context);
    if (horizontal && wants(kResetEnd)) SetRhDx(GetDefaultRhDx(), context);
    // Bit 4 resets the height of the right end but leaves its horizontal offset.
    const bool resetsEndHeight = wants(kResetEnd) || wants(kResetEndHeight);
    if (vertical && IsUpright(style_)) {
        // One selected end is enough to move both. Setting the two ends of an upright line to the
        // same default height would leave it without length.
        if (wants(kResetStart) || resetsEndHeight)
            CentreUpright(*this, DefaultDy(context, *rules), context);
    } else if (vertical) {
        if (wants(kResetStart)) SetDy(DefaultDy(context, *rules), context);
        if (resetsEndHeight) SetRhDy(DefaultDy(context, *rules), context);
    }

    const auto cleared = [&](LineOffset offset) {
        return LineOffset{horizontal ? int16_t(0) : offset.x, vertical ? int16_t(0) : offset.y};
    };
    if (wants(kResetFirstSegment))
        SetFirstSegmentOffset(cleared(GetFirstSegmentOffset(context)), context);
    if (wants(kResetSecondSegment))
        SetSecondSegmentOffset(cleared(GetSecondSegmentOffset(context)), context);
}

void Line::ResetDesign(const BitMask192& selected, const BarEditContext& context) {
    // The selection is passed on to Item, but the offsets at breaks are cleared in both directions
    // whatever is selected.
    Item::ResetDesign(selected, context);
    ResetSegmentOffsets(true, true, context);
}

void Line::RemapStyles(const StyleMapper& mapper) {
    style_ = mapper.MapLineStyle(style_);
}

// The full score asks whether a part outside the removed ones has a value of its own; a part asks
// just about itself. The height of the right end is left out for a line that ignores part heights.
bool Line::DiffersInParts(const PartSelection& part, const Music& music, int index) const {
    const PartIdSet& removed = music.GetParts().GetRemovedPartIds();
    const auto differs = [&](const auto& map) {
        return part.part == kFullScore ? map.HasOverrideOutside(removed)
                                       : map.HasOverride(part.part);
    };
    return (!IgnoresPartDy() && differs(rhDy_)) || differs(rhDx_) || differs(breakEnd_) ||
           differs(breakStart_) || Item::DiffersInParts(part, music, index);
}

// As a whole. A piece of it on another system can be moved alone.
bool Line::IsMoved(const StaveState& state, int) const {
    // Horizontal offsets do not count here, and a line without a sign kind, or without rules,
    // passes as unmoved.
    const MusicOptions* const rules = state.GetEngravingRules();
    const PartSelection& part = state.GetPart();
    return rules && GetSignKind(*this) &&
           !IsAtDefaultHeight(*this, GetDy(part), GetRhDy(part), *rules);
}

const EditableTypeOptions& Line::DefaultPosition(const MusicOptions& rules) const {
    return style_ ? style_->DefaultPosition(rules) : Item::DefaultPosition(rules);
}

void Line::ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                               const BarEditContext& context) {
    if (id == kDurationId) return SetDuration(value.AsInt(), context);
    Item::ApplyPlainUndoValue(id, value, context);
}

void Line::ApplyUndoValue(int32_t id, const PropertyValue& value, const BarEditContext& context) {
    switch (id) {
    case kRhDxId:
        return SetRhDx(static_cast<int16_t>(value.AsInt()), context);
    case kRhDyId:
        // SetRhDy is virtual. The qualified call puts the recorded height back into rhDy_ without
        // running the override of a derived line.
        return Line::SetRhDy(static_cast<int16_t>(value.AsInt()), context);
    case kFirstSegmentOffsetId:
        return SetFirstSegmentOffset(value.AsRecord<LineOffset>(), context);
    case kSecondSegmentOffsetId:
        return SetSecondSegmentOffset(value.AsRecord<LineOffset>(), context);
    default:
        return Item::ApplyUndoValue(id, value, context);
    }
}

ItemTypeSet Line::GetUserPropertyIds() const {
    return Item::GetUserPropertyIds().Union(
        {UserProperty::LineDuration, UserProperty::LineEndDx, UserProperty::LineEndDy});
}

ItemCreateSpec Line::GetUserProperty(int id, const PartSelection& part) const {
    switch (id) {
    case UserProperty::LineDuration:
        return ItemCreateSpec::FromInteger(id, duration_);
    case UserProperty::LineEndDx:
        return ItemCreateSpec::FromInteger(id, GetRhDx(part));
    case UserProperty::LineEndDy:
        return ItemCreateSpec::FromInteger(id, GetRhDy(part));
    default:
        return Item::GetUserProperty(id, part);
    }
}

void Line::SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) {
    if (value.IsEmpty()) return;
    switch (value.Id()) {
    case UserProperty::LineDuration:
        return SetDuration(value.AsInt(), context);
    case UserProperty::LineEndDx:
        return SetRhDx(value.AsNearest<int16_t>(), context);
    case UserProperty::LineEndDy:
        // Unlike undo, this goes through the virtual SetRhDy, so an override in a derived line
        // takes effect.
        return SetRhDy(value.AsNearest<int16_t>(), context);
    default:
        return Item::SetUserProperty(value, context);
    }
}
