/*
 * Changes a slur point's position and height for a part or the score, and saves, loads and
 * restores them. A setter stops early when nothing would change; otherwise it stores the value
 * under an undo id, by which ApplyUndoValue finds the same setter again.
 */
#include "score/lines/slur_mid_point.h"

#include "score/stream/part_map_stream.h"
#include "score/undo/set_property.h"

namespace {

enum UndoId : int32_t { kPositionId = TypeCode::SlurMidPoint * 1000, kHeightId };

} // namespace

void SlurMidPoint::SetPosition(uint8_t position, const BarEditContext& context) {
    if (!ChangesPartValue(position_, position, context)) return;
    StorePartValue(*this, position_, position, kPositionId, context);
}

void SlurMidPoint::SetDy(int16_t height, const BarEditContext& context) {
    if (!ChangesPartValue(height_, height, context)) return;
    StorePartValue(*this, height_, height, kHeightId, context);
}

// For the full score, an override in a part outside removedParts is enough; for a single part only
// its own overrides count, and removedParts plays no role.
bool SlurMidPoint::HasPartValues(const PartSelection& part, const PartIdSet& removedParts) const {
    if (part.part == kFullScore)
        return position_.HasOverrideOutside(removedParts) ||
               height_.HasOverrideOutside(removedParts);
    return position_.HasOverride(part.part) || height_.HasOverride(part.part);
}

void SlurMidPoint::ApplyUndoValue(int32_t id, const PropertyValue& value,
                                  const BarEditContext& context) {
    if (id == kPositionId) return SetPosition(static_cast<uint8_t>(value.AsInt()), context);
    if (id == kHeightId) return SetDy(static_cast<int16_t>(value.AsInt()), context);
    Editable::ApplyUndoValue(id, value, context);
}

void SlurMidPoint::Serialize(ScoreOutStream& stream) const {
    stream.PerPart(u"X", position_);
    stream.PerPart(u"Y", height_);
}

void SlurMidPoint::Read(ScoreInStream& stream) {
    if (stream.IsFrom(24, 0) || stream.IsTreeNodeMode()) {
        stream.PerPart(u"X", position_);
        stream.PerPart(u"Y", height_);
        return;
    }
    // Earlier streams hold one plain value for each field, so the whole point is replaced by one
    // built from these two.
    uint8_t position = 0;
    int16_t height = 0;
    stream.UInt8(u"X", position);
    stream.Int16(u"Y", height);
    *this = SlurMidPoint(position, height);
}
