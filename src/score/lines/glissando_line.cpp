/*
 * Keeps how a glissando is played: its own type, an instrument type and a curve. Each setter goes
 * through Change, which records the old value for undo before it stores the new one. User
 * properties and undo values arrive at the same setters, while Read fills the fields directly and
 * records nothing. What is not known here is passed on to Line.
 */
#include "score/lines/glissando_line.h"

#include "score/items/item_create_spec.h"
#include "score/items/user_property.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"
#include "score/undo/set_property.h"

#include <algorithm>
#include <iterator>

namespace {

// Counts on from the type code times 1000: 16000, 16001 and 16002. A new entry belongs at the end,
// so that the others keep their numbers.
enum UndoId : int32_t { kTypeId = TypeCode::GlissandoLine * 1000, kInstrumentTypeId, kCurveId };

// The index of a name is the number of its Curve, for writing as well as reading, so the order has
// to follow that enumeration.
constexpr const WChar* kCurveNames[] = {u"LINEAR", u"EARLY", u"LATE"};

GlissandoLine::Curve CurveFromName(const String& name) {
    const auto found = std::find(std::begin(kCurveNames), std::end(kCurveNames), name);
    // An unknown name becomes Linear instead of failing.
    return found == std::end(kCurveNames)
               ? GlissandoLine::Curve::Linear
               : static_cast<GlissandoLine::Curve>(found - std::begin(kCurveNames));
}

template <typename T>
T InRange(int value, T last) {
    // Takes the enumerators to count from 0 up to last without gaps: -3 gives the first one, and a
    // number too high gives last.
    return static_cast<T>(std::clamp(value, 0, static_cast<int>(last)));
}

template <typename T>
void Change(GlissandoLine& line, T& field, T value, int32_t id, const BarEditContext& context) {
    if (field == value) return;
    // Has to come before the assignment, as it stores the value that field still has. An equal
    // value has returned by now and leaves no undo step.
    RecordProperty(line, id, static_cast<int32_t>(field), context, DrawAgain::Nothing);
    field = value;
}

} // namespace

void GlissandoLine::SetGlissType(GlissType type, const BarEditContext& context) {
    Change(*this, glissType_, type, kTypeId, context);
}
void GlissandoLine::SetInstrumentGlissType(GlissType type, const BarEditContext& context) {
    Change(*this, instrumentGlissType_, type, kInstrumentTypeId, context);
}
void GlissandoLine::SetCurve(Curve curve, const BarEditContext& context) {
    Change(*this, curve_, curve, kCurveId, context);
}

void GlissandoLine::Serialize(ScoreOutStream& stream) const {
    Line::Serialize(stream);
    // Older streams hold only the part of Line. Read makes the same test and takes the entries in
    // the same order, down to the empty section at the end, so both have to change together.
    if (!stream.IsFrom(3, 10)) return;
    stream.Text(u"GlissType", GlissTypeName(glissType_)); // "Type" is the item's own
    stream.Text(u"InstrumentType", GlissTypeName(instrumentGlissType_));
    stream.Text(u"Curve", kCurveNames[static_cast<size_t>(curve_)]);
    stream.SizedSection([] {});
}

void GlissandoLine::Read(ScoreInStream& stream) {
    Line::Read(stream);
    if (!stream.IsFrom(3, 10)) return;
    String type(GlissTypeName(glissType_));
    String instrumentType(GlissTypeName(instrumentGlissType_));
    String curve;
    stream.Text(u"GlissType", type);
    stream.Text(u"InstrumentType", instrumentType);
    stream.Text(u"Curve", curve);
    glissType_ = GlissTypeFromName(type);
    instrumentGlissType_ = GlissTypeFromName(instrumentType);
    // Assigned without the setter, as loading is no step to undo.
    curve_ = CurveFromName(curve);
    stream.SizedSection([] {});
}

void GlissandoLine::ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                                        const BarEditContext& context) {
    switch (id) {
    case kTypeId:
        // Cast without a range check, since the number was recorded from a field by Change. Going
        // through the setter records the value that is replaced here in its turn.
        return SetGlissType(static_cast<GlissType>(value.AsInt()), context);
    case kInstrumentTypeId:
        return SetInstrumentGlissType(static_cast<GlissType>(value.AsInt()), context);
    case kCurveId:
        return SetCurve(static_cast<Curve>(value.AsInt()), context);
    default:
        return Line::ApplyPlainUndoValue(id, value, context);
    }
}

ItemTypeSet GlissandoLine::GetUserPropertyIds() const {
    // The instrument type is not among these: it is reached only by its setter, the stream and
    // undo.
    return Line::GetUserPropertyIds().Union(
        {UserProperty::GlissandoType, UserProperty::GlissandoCurve, UserProperty::Curve});
}

ItemCreateSpec GlissandoLine::GetUserProperty(int id, const PartSelection& part) const {
    switch (id) {
    case UserProperty::GlissandoType:
        return ItemCreateSpec::FromInteger(id, static_cast<int>(glissType_));
    // Two numbers stand for the one curve, both here and in SetUserProperty.
    case UserProperty::Curve:
    case UserProperty::GlissandoCurve:
        return ItemCreateSpec::FromInteger(id, static_cast<int>(curve_));
    default:
        return Line::GetUserProperty(id, part);
    }
}

void GlissandoLine::SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) {
    if (value.IsEmpty()) return;
    switch (value.Id()) {
    case UserProperty::GlissandoType:
        // Numbers from outside are forced into the range of the enumeration, so that the curve
        // stays a valid index into kCurveNames.
        return SetGlissType(InRange(value.AsInt(), GlissType::Continuous), context);
    case UserProperty::Curve:
    case UserProperty::GlissandoCurve:
        return SetCurve(InRange(value.AsInt(), Curve::Late), context);
    default:
        return Line::SetUserProperty(value, context);
    }
}
