/*
 * Holds the state of a bar rest, which can also be a sign that repeats one, two or four bars, and
 * makes its changes undoable. Setters return early if nothing changes; otherwise they record or
 * store the value under an id of this class. Undo comes back through the two Apply methods, which
 * pick the same setters by that id. Some values can differ between the score and its parts, and
 * storing has an older form that knows only their defaults.
 */
#include "score/bars/bar_rest.h"

#include "score/music.h"
#include "score/music_parts.h"
#include "score/stream/part_map_stream.h"
#include "score/undo/set_property.h"

#include <algorithm>
#include <iterator>

namespace {

// The ids count up from the type code times 1000: a code of 7 would give 7000 to 7003. Each needs
// a case in one of the two Apply methods, or undoing it ends up in RhythmItem.
enum UndoId : int32_t {
    kSymbolId = TypeCode::BarRest * 1000,
    kCueSizeId,
    kDurationId,
    kMakesStaveVisibleId,
};

constexpr int16_t kOldSymbol = 391; // of old files

struct RepeatSign {
    int16_t symbol;
    int bars;
};
// Searched by symbol and by number of bars, and the first match wins, so neither column may hold a
// value twice.
constexpr RepeatSign kRepeatSigns[] = {
    {MusicSymbol::BarRepeat, 1}, {MusicSymbol::TwoBarRepeat, 2}, {MusicSymbol::FourBarRepeat, 4}};

} // namespace

// The duration is narrowed to 16 bits, so it must not exceed 32767.
BarRest::BarRest(int duration, uint8_t voice)
    : RhythmItem(0, voice), duration_(static_cast<int16_t>(duration)) {}

int BarRest::GetRepeatedBars() const {
    const auto* const sign = std::ranges::find(kRepeatSigns, symbol_, &RepeatSign::symbol);
    return sign == std::end(kRepeatSigns) ? 0 : sign->bars;
}

// A number without a sign of its own, such as 3, gives the ordinary symbol.
int16_t BarRest::FindRepeatSymbol(int bars) {
    const auto* const sign = std::ranges::find(kRepeatSigns, bars, &RepeatSign::bars);
    return sign == std::end(kRepeatSigns) ? kOrdinarySymbol : sign->symbol;
}

void BarRest::SetDuration(int duration, const BarEditContext& context) {
    if (duration == duration_) return;
    // Recorded before the assignment, as the record needs the old value. Unlike a new symbol, a
    // new duration asks for no redrawing.
    RecordProperty(*this, kDurationId, duration_, context, DrawAgain::Nothing);
    duration_ = static_cast<int16_t>(duration);
}

void BarRest::SetSymbol(int16_t symbol, const BarEditContext& context) {
    if (symbol == symbol_) return;
    RecordProperty(*this, kSymbolId, symbol_, context);
    symbol_ = symbol;
}

void BarRest::SetCueSize(bool on, const BarEditContext& context) {
    if (!ChangesPartValue(cueSize_, on, context)) return;
    StorePartValue(*this, cueSize_, on, kCueSizeId, context);
}

bool BarRest::MakesStaveVisible(const PartSelection& part) const {
    // A repeat sign makes the stave visible in every part, whatever the stored flag says.
    return GetRepeatedBars() > 0 || makesStaveVisible_.Get(part);
}

void BarRest::SetMakesStaveVisible(bool on, const BarEditContext& context) {
    if (!ChangesPartValue(makesStaveVisible_, on, context)) return;
    StorePartValue(*this, makesStaveVisible_, on, kMakesStaveVisibleId, context);
}

bool BarRest::CanShareBarWith(const Item& other) const {
    // At the same position the answer depends on which rest is asked: voice index 0 accepts index
    // 1, but not the reverse, and equal indexes refuse each other.
    return Position() != other.Position() || GetSingleVoiceIndex() < other.GetSingleVoiceIndex();
}

bool BarRest::DiffersInParts(const PartSelection& part, const Music& music, int index) const {
    // For the full score, overrides that belong to removed parts do not count; a part looks only
    // at its own.
    const bool isOwn =
        part.part == kFullScore
            ? makesStaveVisible_.HasOverrideOutside(music.GetParts().GetRemovedPartIds())
            : makesStaveVisible_.HasOverride(part.part);
    return isOwn || RhythmItem::DiffersInParts(part, music, index);
}

void BarRest::ResetDesign(const BitMask192& selected, const BarEditContext& context) {
    RhythmItem::ResetDesign(selected, context);
    SetCueSize(false, context);
}

void BarRest::ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                                  const BarEditContext& context) {
    // Handles the values that are the same in all parts; those that can differ by part come
    // through ApplyUndoValue.
    switch (id) {
    case kSymbolId:
        return SetSymbol(static_cast<int16_t>(value.AsInt()), context);
    case kDurationId:
        return SetDuration(value.AsInt(), context);
    default:
        return RhythmItem::ApplyPlainUndoValue(id, value, context);
    }
}

void BarRest::ApplyUndoValue(int32_t id, const PropertyValue& value,
                             const BarEditContext& context) {
    switch (id) {
    case kCueSizeId:
        return SetCueSize(value.AsBool(), context);
    case kMakesStaveVisibleId:
        return SetMakesStaveVisible(value.AsBool(), context);
    default:
        return RhythmItem::ApplyUndoValue(id, value, context);
    }
}

void BarRest::Serialize(ScoreOutStream& stream) const {
    RhythmItem::Serialize(stream);
    stream.Int16(u"Symbol", symbol_);
    stream.Int16(u"Duration", duration_);
    if (stream.GetFormatVersion() < kCurrentSaveKind) {
        // Packs three flags into one byte: visible and kept out of multirests, but not cue size,
        // gives 1 + 4 = 5. There is room only for defaults, so overrides of parts are not written
        // in this form.
        stream.UInt8(u"Flags", makesStaveVisible_.Default() | cueSize_.Default() << 1 |
                                   cannotBeInMultirest_ << 2);
        return; // readers of that form expect the next item here
    }
    stream.PerPart(u"MakesStaveVisible", makesStaveVisible_);
    stream.PerPart(u"CueSize", cueSize_);
    stream.Bool(u"CannotBeInMultirest", cannotBeInMultirest_);
}

void BarRest::Read(ScoreInStream& stream) {
    RhythmItem::Read(stream);
    stream.Int16(u"Symbol", symbol_);
    if (symbol_ == kOldSymbol) symbol_ = kOrdinarySymbol;
    stream.Int16(u"Duration", duration_);
    // A negative duration from a file becomes 0.
    duration_ = std::max<int16_t>(duration_, 0);
    const bool isOld = !stream.IsFrom(11, 0);
    // A tree can be asked whether it has the packed flags; in any other stream only the version
    // tells, and a wrong guess would shift all later reads.
    if (stream.IsTreeNodeMode() ? stream.HasKey(u"Flags") : isOld) {
        uint8_t flags = 0;
        stream.UInt8(u"Flags", flags);
        makesStaveVisible_ = PartMap<bool>((flags & 1) != 0);
        cueSize_ = PartMap<bool>((flags & 2) != 0);
        cannotBeInMultirest_ = flags & 4;
    }
    // Here the version alone decides: a newer tree that also has Flags still goes on to the
    // separate fields.
    if (isOld) return;
    stream.PerPart(u"MakesStaveVisible", makesStaveVisible_);
    stream.PerPart(u"CueSize", cueSize_);
    stream.Bool(u"CannotBeInMultirest", cannotBeInMultirest_);
}
