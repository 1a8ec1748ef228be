/*
 * Keeps the editable state of a slur: its offsets, mid points, the notes it belongs to and whether
 * those place it. Heights are stored as if the slur were not flipped, and the getters and setters
 * turn their sign when IsFlipped says so for the part. That flip comes from the layout through
 * SetLayoutFlip and is no edit, whereas the user's own flip is kept apart, by part and with undo.
 * Code that handles stored heights must therefore avoid the setters that turn them.
 */
#include "score/lines/slur.h"

#include "score/bit_mask192.h"
#include "score/items/item_create_spec.h"
#include "score/items/user_property.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/staves/stave_base.h"
#include "score/undo/set_property.h"

#include <algorithm>

namespace {

enum UndoId : int32_t {
    kMagneticId = TypeCode::Slur * 1000,
    kMagneticSlurFlippedId,
    kStartNoteId,
    kEndNoteId,
    // Not an id of this class's own: ApplyUndoValue uses it to catch the height before Line gets
    // it.
    kItemDyId = TypeCode::Item * 1000 + 2,
};

constexpr uint32_t kFixedSlurColour = 0xF60000; // selected, and not placed by its notes

} // namespace

// One argument sets two fields: Flipped makes the slur magnetic and flipped by the user, Yes only
// magnetic, No neither.
Slur::Slur(int16_t position, uint8_t voices, int32_t duration, LineStyle* style, int16_t dx,
           int16_t dy, int16_t rhDx, int16_t rhDy, Magnetic magnetic, uint8_t startNote,
           uint8_t endNote, bool isBend)
    : Line(position, voices, duration, style, dx, dy, rhDx, rhDy),
      userFlip_(magnetic == Magnetic::Flipped), isMagnetic_(magnetic != Magnetic::No),
      isBend_(isBend), startNote_(startNote), endNote_(endNote) {}

// Written out because the mid points are held by shared pointers: a plain member copy would let an
// edit of the clone change the original too. The layout's flip isn't taken over, as it belongs to
// a drawing of the other slur.
Slur::Slur(const Slur& other)
    : Line(other), userFlip_(other.userFlip_), isMagnetic_(other.isMagnetic_),
      isBend_(other.isBend_), isSlide_(other.isSlide_), isSlideFlipped_(other.isSlideFlipped_),
      startNote_(other.startNote_), endNote_(other.endNote_) {
    for (const auto& point : other.midPoints_)
        AppendMidPoint(*point);
}

void Slur::AppendMidPoint(const SlurMidPoint& point) {
    midPoints_.push_back(std::make_shared<SlurMidPoint>(point));
}

// Slides and slurs that aren't magnetic count as unflipped, whatever the layout stored earlier.
bool Slur::IsFlipped(const PartSelection& part) const {
    return !isSlide_ && isMagnetic_ && layoutFlip_.Get(part);
}

// Const and without undo, since the flip is a result of layout and not part of the score.
void Slur::SetLayoutFlip(const PartSelection& part, bool on) const {
    if (layoutFlip_.Get(part) != on) layoutFlip_.Set(part, on);
}

int16_t Slur::GetDy(const PartSelection& part) const {
    const int16_t dy = Line::GetDy(part);
    return IsFlipped(part) ? -dy : dy;
}

// The inverse of GetDy: on a flipped slur, setting -40 stores 40, which GetDy gives back as -40.
void Slur::SetDy(int16_t dy, const BarEditContext& context) {
    Line::SetDy(IsFlipped(context) ? -dy : dy, context);
}

int16_t Slur::GetRhDy(const PartSelection& part) const {
    const int16_t dy = Line::GetRhDy(part);
    return IsFlipped(part) ? -dy : dy;
}

void Slur::SetRhDy(int16_t dy, const BarEditContext& context) {
    Line::SetRhDy(IsFlipped(context) ? -dy : dy, context);
}

void Slur::SetMagnetic(bool on, const BarEditContext& context) {
    if (on == isMagnetic_) return;
    // Otherwise the old flip would count again as soon as the slur was made magnetic once more.
    if (!on) SetLayoutFlip(context, false);
    RecordProperty(*this, kMagneticId, isMagnetic_, context);
    isMagnetic_ = on;
}

// A value by part, so its undo comes back through ApplyUndoValue and not through
// ApplyPlainUndoValue.
void Slur::SetMagneticSlurFlipped(bool on, const BarEditContext& context) {
    if (!ChangesPartValue(userFlip_, on, context)) return;
    StorePartValue(*this, userFlip_, on, kMagneticSlurFlippedId, context);
}

void Slur::SetNoteIndex(bool atStart, uint8_t index, const BarEditContext& context) {
    uint8_t& stored = atStart ? startNote_ : endNote_;
    if (index == stored) return;
    RecordProperty(*this, atStart ? kStartNoteId : kEndNoteId, stored, context);
    stored = index;
}

// Always turns the whole slur, whichever handles are selected. False means that nothing was
// changed, because the notes don't place this slur.
bool Slur::FlipParts(const BitMask192&, const BarEditContext& context) {
    if (!isMagnetic_) return false;
    SetMagneticSlurFlipped(!userFlip_.Get(context), context);
    return true;
}

void Slur::SetMidPointHeight(SlurMidPoint& point, int height, const BarEditContext& context) {
    // The lower limit is -32767 and not -32768, whose negation wouldn't fit into 16 bits when the
    // slur is flipped.
    height = std::clamp<int>(height, -INT16_MAX, INT16_MAX);
    point.SetDy(static_cast<int16_t>(IsFlipped(context) ? -height : height), context);
}

void Slur::Placement::TurnOver() {
    constexpr int jump = 56;
    // The sign of the start alone decides for both ends, so the slant stays: -10 and 4 become -66
    // and -52. A start at 0 moves by +56.
    const int further = startDy < 0 ? -jump : jump;
    startDy += further;
    endDy += further;
    for (int& height : heights)
        height = -height;
}

Slur::Placement Slur::GetPlacement(const PartSelection& part) const {
    Placement placement{GetDy(part), GetRhDy(part), {}};
    for (const auto& point : midPoints_)
        placement.heights.push_back(point->GetDy(part, IsFlipped(part)));
    return placement;
}

// Needs a height for each mid point, in their order, as GetPlacement returns them. No mid point
// may be added or removed between the two calls.
void Slur::SetPlacement(const Placement& placement, const BarEditContext& context) {
    SetDy(static_cast<int16_t>(placement.startDy), context);
    SetRhDy(static_cast<int16_t>(placement.endDy), context);
    for (size_t i = 0; i < midPoints_.size(); ++i)
        SetMidPointHeight(*midPoints_[i], placement.heights[i], context);
}

// A magnetic slur only loses its offsets here; its heights and the user's flip stay. For others,
// negative heights become positive, such as -40 to 40, before the notes may take over the placing.
void Slur::ResetShape(bool makeMagnetic, const BarEditContext& context) {
    SetDx(0, context);
    SetDy(0, context);
    SetRhDx(0, context);
    SetRhDy(0, context);
    if (isMagnetic_) return;
    for (const auto& point : midPoints_)
        if (point->GetDy(context) < 0)
            point->SetDy(static_cast<int16_t>(-point->GetDy(context)), context);
    if (makeMagnetic) SetMagnetic(true, context);
    SetMagneticSlurFlipped(false, context);
}

// Either direction resets both, as the slur's place isn't split into the two.
void Slur::ResetPosition(const BitMask192&, const StaveState&, const BarEditContext& context,
                         bool horizontal, bool vertical) {
    if (!horizontal && !vertical) return;
    ResetSegmentOffsets(true, true, context);
    ResetShape(!context.clear, context);
}

// Goes further than ResetPosition: the mid points lose their heights and positions too.
void Slur::ResetDesign(const BitMask192& selected, const BarEditContext& context) {
    Line::ResetDesign(selected, context);
    if (!context.clear) SetMagnetic(true, context);
    SetMagneticSlurFlipped(false, context);
    for (const auto& point : midPoints_) {
        point->SetDy(SlurMidPoint::kStandardHeight, context);
        point->SetPosition(SlurMidPoint::kMiddle, context);
    }
}

bool Slur::IsCutAtBreaks(const MusicOptions& rules) const {
    return rules.GetClipSlurs();
}

int Slur::GetShoulder(const MusicOptions& rules, int) const {
    return rules.GetSlurShoulder();
}

uint32_t Slur::DrawColour(const PartSelection& part, bool highlighted, bool ignoreOwn) const {
    // The type is compared so that derived classes with a type code of their own keep their usual
    // colour.
    if (highlighted && !isMagnetic_ && TypeId() == TypeCode::Slur) return kFixedSlurColour;
    return Line::DrawColour(part, highlighted, ignoreOwn);
}

bool Slur::DiffersInParts(const PartSelection& part, const Music& music, int index) const {
    const PartIdSet& removed = music.GetParts().GetRemovedPartIds();
    for (const auto& point : midPoints_)
        if (point->HasPartValues(part, removed)) return true;
    // The full score asks whether any part still in use has its own flip, a part only about
    // itself. The flip counts only while the slur is magnetic.
    const bool flipDiffers = part.part == kFullScore ? userFlip_.HasOverrideOutside(removed)
                                                     : userFlip_.HasOverride(part.part);
    return (isMagnetic_ && flipDiffers) || Line::DiffersInParts(part, music, index);
}

void Slur::ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                               const BarEditContext& context) {
    switch (id) {
    case kMagneticId:
        return SetMagnetic(value.AsBool(), context);
    case kStartNoteId:
        return SetNoteIndex(true, static_cast<uint8_t>(value.AsInt()), context);
    case kEndNoteId:
        return SetNoteIndex(false, static_cast<uint8_t>(value.AsInt()), context);
    default:
        return Line::ApplyPlainUndoValue(id, value, context);
    }
}

// For a flipped slur with 40 stored, the record holds 40; Slur::SetDy would make -40 of it.
void Slur::ApplyUndoValue(int32_t id, const PropertyValue& value, const BarEditContext& context) {
    switch (id) {
    case kMagneticSlurFlippedId:
        return SetMagneticSlurFlipped(value.AsBool(), context);
    case kItemDyId: // recorded as stored, so it is not turned round again
        return Line::SetDy(static_cast<int16_t>(value.AsInt()), context);
    default:
        return Line::ApplyUndoValue(id, value, context);
    }
}

ItemTypeSet Slur::GetUserPropertyIds() const {
    return Line::GetUserPropertyIds().Union({UserProperty::SlurPosition, UserProperty::SlurHeight});
}

// Only the first mid point is offered, with its height as seen. A slur without mid points gives an
// empty value, though it is drawn with the standard curve.
ItemCreateSpec Slur::GetUserProperty(int id, const PartSelection& part) const {
    if (id != UserProperty::SlurPosition && id != UserProperty::SlurHeight)
        return Line::GetUserProperty(id, part);
    if (midPoints_.empty()) return {};
    const SlurMidPoint& first = *midPoints_.front();
    const bool isHeight = id == UserProperty::SlurHeight;
    return ItemCreateSpec::FromInteger(id, isHeight ? first.GetDy(part, IsFlipped(part))
                                                    : first.GetPosition(part));
}

void Slur::SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) {
    const int id = value.Id();
    if (id != UserProperty::SlurPosition && id != UserProperty::SlurHeight)
        return Line::SetUserProperty(value, context);
    // Setting a property never creates a mid point.
    if (value.IsEmpty() || midPoints_.empty()) return;
    if (id == UserProperty::SlurHeight)
        SetMidPointHeight(*midPoints_.front(), value.AsInt(), context);
    else
        midPoints_.front()->SetPosition(value.AsNearest<uint8_t>(), context);
}
