#include "score/items/item.h"

#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/bars/multirest_changes.h"
#include "score/bars/respaced_bars.h"
#include "score/items/item_create_spec.h"
#include "score/items/user_property.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/repeat_marker.h"
#include "score/staves/drawn_stave_state.h"
#include "score/stream/part_map_stream.h"
#include "score/undo/item_part_flags_action.h"
#include "score/undo/set_property.h"

#include <algorithm>
#include <bit>

namespace {

enum UndoId : int32_t {
    kPositionId = TypeCode::Item * 1000,
    kDxId,
    kDyId,
    kVoicesId,
    kColourId = TypeCode::Item * 1000 + 6,
    kPlayTimesId,
};

constexpr int kPasses = 8;

// Highlighted items without a colour of their own.
constexpr uint32_t kSystemObjectColour = 0x7C00E1;
constexpr uint32_t kOtherObjectColour = 0x3C8AFF;
constexpr uint32_t kVoiceColours[] = {0x1C1CE0, 0x33B500, 0xFFB300, 0xFF7BDB};

uint32_t HalfwayToWhite(uint32_t colour) {
    const uint32_t half = (0xFFFFFF - colour) >> 1;
    return colour + (half & 0x7F7F7F);
}

// Pages behind show a running header again, and a line that goes on there.
void RedrawBehind(const Item& item, const BarEditContext& context) {
    const Bar* const bar = item.GetBar();
    if (bar && item.ChangesDrawState(static_cast<int16_t>(bar->GetLength())))
        context.Changes().RedrawFrom(context.bar);
}

int IndexOfSingleVoice(uint8_t voices) {
    return std::has_single_bit(voices) ? std::countr_zero(voices) : -1;
}

} // namespace

Item::Item(int16_t position, uint8_t voices, int16_t dx, int16_t dy)
    : position_(position), voices_(voices), dx_(dx), dy_(dy) {}

Item::Item(const Item& other)
    : Editable(other), position_(other.position_), voices_(other.voices_),
      playTimes_(other.playTimes_), hiddenInScore_(other.hiddenInScore_),
      hiddenInPart_(other.hiddenInPart_), dx_(other.dx_), dy_(other.dy_), colour_(other.colour_),
      repeatMarker_(other.repeatMarker_) {}

Item::~Item() = default;

void Item::SetRepeatMarker(std::unique_ptr<RepeatMarker> marker) {
    repeatMarker_ = std::move(marker);
}

void Item::SetUsesStyles(bool on) {
    if (on == usesStyles_) return;
    usesStyles_ = on;
    CountStyleUses(on ? 1 : -1);
}

int32_t Item::GetStart() const {
    return ResolveBarPosition(position_, bar_->GetStartPosition(), bar_->GetLength());
}

int Item::GetSingleVoiceIndex() const {
    return IndexOfSingleVoice(voices_);
}

bool Item::PlaysOnPass(int pass) const {
    return playTimes_ >> (std::clamp(pass, 1, kPasses) - 1) & 1;
}

// Out of the bar and in again: undo finds the same places.
template <typename Change>
void Item::ChangeOrder(const EditContext& edit, Change change) {
    Bar* const bar = bar_;
    if (!bar) return change();
    std::shared_ptr<Item> self = bar->DetachItem(*this, edit);
    change();
    bar->InsertItem(std::move(self), edit, false);
}

void Item::SetPosition(int16_t position, const BarEditContext& context) {
    if (position == position_) return;
    ChangeOrder(context, [&] {
        RecordProperty(*this, kPositionId, position_, context, DrawAgain::Nothing);
        position_ = position;
    });
}

// One voice where only one is allowed: the first that is new, so that a tool that adds a voice
// moves the item to it.
uint8_t Item::ChooseVoices(uint8_t voices) const {
    voices &= kAllVoices;
    if (voices == 0) return 1;
    if (AllowsSeveralVoices() || std::has_single_bit(voices)) return voices;
    if (voices == kAllVoices) return 1;
    const uint8_t added = voices & ~voices_;
    return added ? added & -added : voices_;
}

void Item::SetVoices(uint8_t voices, const BarEditContext& context) {
    if (IsVoiced()) Item::ApplyPlainUndoValue(kVoicesId, int32_t{ChooseVoices(voices)}, context);
}

void Item::SetDx(int16_t dx, const BarEditContext& context) {
    if (!ChangesPartValue(dx_, dx, context)) return;
    if (TakesRoom(*this)) context.Changes().AddRespacedBar(context.bar);
    RedrawBehind(*this, context);
    StorePartValue(*this, dx_, dx, kDxId, context);
}

void Item::SetDy(int16_t dy, const BarEditContext& context) {
    if (!ChangesPartValue(dy_, dy, context)) return;
    RedrawBehind(*this, context);
    StorePartValue(*this, dy_, dy, kDyId, context);
}

void Item::SetColour(uint32_t colour, const BarEditContext& context) {
    if (!ChangesPartValue(colour_, colour, context)) return;
    RedrawBehind(*this, context);
    StorePartValue(*this, colour_, colour, kColourId, context);
}

void Item::SetPlayTimes(uint8_t passes, const BarEditContext& context) {
    if (passes == playTimes_) return;
    if (ChangesPlayback() || repeatMarker_) context.Changes().SetPlaybackChanged();
    RecordProperty(*this, kPlayTimesId, playTimes_, context, DrawAgain::Nothing);
    playTimes_ = passes;
}

void Item::SetPlaysOnPass(int pass, bool on, const BarEditContext& context) {
    if (pass < 1 || pass > kPasses) return;
    const uint8_t bit = 1 << (pass - 1);
    SetPlayTimes(on ? playTimes_ | bit : playTimes_ & ~bit, context);
}

void Item::NoteVisibilityChange(const BarEditContext& context) {
    RedrawBehind(*this, context);
    context.Changes().AddRedrawStave(context.bar);
    context.Changes().AddRespacedBar(context.bar); // what is hidden takes no room
    if (GetBar()) NoteMultirestChange(*GetBar(), *this, context.Changes());
    if (context.IsRecording())
        context.AddAction(std::make_unique<ItemPartFlagsAction>(*this, context.bar));
}

void Item::SetVisibility(ItemVisibility visibility, const BarEditContext& context) {
    const bool inScore =
        visibility == ItemVisibility::Hidden || visibility == ItemVisibility::PartsOnly;
    const bool inPart =
        visibility == ItemVisibility::Hidden || visibility == ItemVisibility::ScoreOnly;
    const bool differ = inScore != inPart;
    const bool isForScore = context.part == kFullScore;
    PartMap<bool> parts = hiddenInPart_;
    if (!isForScore) {
        PartSelection part(context);
        part.clear |= !context.force && inPart == parts.Default();
        parts.Set(part, inPart);
    } else if (differ)
        parts = PartMap<bool>(inPart);
    else
        parts.Set(PartSelection(), inPart);
    const bool hidesInScore = isForScore || differ ? inScore : hiddenInScore_;
    if (hidesInScore == hiddenInScore_ && parts == hiddenInPart_) return;
    if (visibility == ItemVisibility::Hidden) context.Changes().AddRedrawStave(context.bar);
    RestoreVisibility(hidesInScore, parts, context);
}

void Item::SetHiddenEverywhere(bool hidden, const BarEditContext& context) {
    const PartMap<bool> parts(hidden);
    if (hidden == hiddenInScore_ && parts == hiddenInPart_) return;
    RestoreVisibility(hidden, parts, context);
}

void Item::RestoreVisibility(bool inScore, const PartMap<bool>& inPart,
                             const BarEditContext& context) {
    NoteVisibilityChange(context);
    hiddenInScore_ = inScore;
    hiddenInPart_ = inPart;
}

ItemVisibility Item::GetVisibility(int32_t part) const {
    const bool inPart = hiddenInPart_.Get(part);
    if (hiddenInScore_) return inPart ? ItemVisibility::Hidden : ItemVisibility::PartsOnly;
    return inPart ? ItemVisibility::ScoreOnly : ItemVisibility::Shown;
}

bool Item::IsHiddenIn(const PartSelection& part) const {
    return part.part == kFullScore ? hiddenInScore_ : hiddenInPart_.Get(part);
}

bool Item::VisibilityDiffersInParts(int32_t part, const PartIdSet& removedParts,
                                    int partCount) const {
    if (part != kFullScore) return hiddenInPart_.Get(part) != hiddenInScore_;

    int alike = 0;
    for (const auto& entry : hiddenInPart_.Overrides()) {
        if (removedParts.Contains(entry.part)) continue;
        if (entry.value != hiddenInScore_) return true;
        ++alike;
    }
    // The default counts while a part follows it; the full score is one of the parts.
    return alike < partCount - 1 && hiddenInPart_.Default() != hiddenInScore_;
}

bool Item::DiffersInParts(const PartSelection& part, const Music& music, int index) const {
    // Spacing puts these beside each other anew in every part: that is no difference to show.
    const int type = TypeId();
    const bool isPlacedBySpacing = type == TypeCode::Clef || type == TypeCode::KeySignature ||
                                   type == TypeCode::TimeSignature ||
                                   type == TypeCode::SpecialBarline;
    const PartIdSet& removed = music.GetParts().GetRemovedPartIds();
    const auto differs = [&](const PartMap<int16_t>& map) {
        return part.part == kFullScore ? map.HasOverrideOutside(removed)
                                       : map.HasOverride(part.part);
    };
    if ((!IgnoresPartDy() && differs(dy_)) || (!isPlacedBySpacing && differs(dx_))) return true;
    return VisibilityDiffersInParts(part.part, removed, music.GetParts().GetPartIds().Count()) ||
           Editable::DiffersInParts(part, music, index);
}

void Item::ResetDesign(const BitMask192&, const BarEditContext& context) {
    SetColour(0, context);
}

uint32_t Item::DrawColour(const PartSelection& part, bool highlighted, bool ignoreOwn) const {
    const uint32_t own = ignoreOwn ? 0 : colour_.Get(part);
    if (!highlighted) return own;
    if (own != 0) return HalfwayToWhite(own);
    if (IsSystemObject()) return kSystemObjectColour;
    const int voice = IsVoiced() ? GetSingleVoiceIndex() : -1;
    return voice >= 0 ? kVoiceColours[voice & 3] : kOtherObjectColour;
}

int32_t Item::SortKey() const {
    return position_ * 65536 | TypeId() << 8 | voices_;
}

bool Item::GetExtent(const PartSelection&, StaveState&, int16_t& left, int16_t& right) const {
    left = right = 0;
    return false;
}

void Item::ApplyToState(StaveState& state, int) const {
    state.ReachPosition(position_);
}

void Item::EnterDrawnRange(DrawnStaveState& state, int32_t) const {
    state.ReachPosition(position_);
}

void Item::Layout(StaveState& state) const {
    state.ReachPosition(position_);
}

void Item::DrawOnStave(int, MusicPainter&, DrawnStaveState& state) const {
    state.ReachPosition(position_);
}

void Item::ApplyToTuplets(TupletList& tuplets, uint8_t) const {
    tuplets.DropEnded(position_);
}

void Item::ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                               const BarEditContext& context) {
    switch (id) {
    case kPositionId:
        return SetPosition(static_cast<int16_t>(value.AsInt()), context);
    case kVoicesId: { // taken as it is: an item had it, even if nobody could choose it
        const auto voices = static_cast<uint8_t>(value.AsInt());
        if (voices == voices_) return;
        return ChangeOrder(context, [&] {
            RecordProperty(*this, kVoicesId, voices_, context);
            voices_ = voices;
        });
    }
    case kPlayTimesId:
        return SetPlayTimes(static_cast<uint8_t>(value.AsInt()), context);
    default:
        return Editable::ApplyPlainUndoValue(id, value, context);
    }
}

void Item::ApplyUndoValue(int32_t id, const PropertyValue& value, const BarEditContext& context) {
    switch (id) {
    case kDxId:
        return SetDx(static_cast<int16_t>(value.AsInt()), context);
    case kDyId:
        return SetDy(static_cast<int16_t>(value.AsInt()), context);
    case kColourId:
        return SetColour(static_cast<uint32_t>(value.AsInt64()), context);
    default:
        return Editable::ApplyUndoValue(id, value, context);
    }
}

ItemTypeSet Item::GetUserPropertyIds() const {
    ItemTypeSet ids = Editable::GetUserPropertyIds();
    ids.Set(UserProperty::Voice, IsVoiced());
    for (int id :
         {UserProperty::Dx, UserProperty::Dy, UserProperty::OwnColour, UserProperty::Hidden})
        ids.Set(id, true);
    for (int id = UserProperty::FirstPass; id <= UserProperty::LastPass; ++id)
        ids.Set(id, true);
    return ids;
}

ItemCreateSpec Item::GetUserProperty(int id, const PartSelection& part) const {
    if (id >= UserProperty::FirstPass && id <= UserProperty::LastPass)
        return ItemCreateSpec::FromInteger(id, PlaysOnPass(id - UserProperty::FirstPass + 1));
    switch (id) {
    case UserProperty::Voice:
        return ItemCreateSpec::FromSwitches(id, voices_);
    case UserProperty::Dx:
        return ItemCreateSpec::FromInteger(id, dx_.Get(part));
    case UserProperty::Dy:
        return ItemCreateSpec::FromInteger(id, GetDy(part));
    case UserProperty::OwnColour:
        return ItemCreateSpec::FromInteger(id, static_cast<int32_t>(colour_.Get(part)));
    case UserProperty::Hidden:
        return ItemCreateSpec::FromInteger(id, IsHiddenIn(part));
    default:
        return Editable::GetUserProperty(id, part);
    }
}

void Item::SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) {
    if (value.IsEmpty()) return;
    const int id = value.Id();
    if (id >= UserProperty::FirstPass && id <= UserProperty::LastPass)
        return SetPlaysOnPass(id - UserProperty::FirstPass + 1, value.AsBool(), context);
    switch (id) {
    case UserProperty::Voice:
        return SetVoices(static_cast<uint8_t>(value.AsInt()), context);
    case UserProperty::Dx:
        return SetDx(value.AsNearest<int16_t>(), context);
    case UserProperty::Dy:
        return SetDy(value.AsNearest<int16_t>(), context);
    case UserProperty::OwnColour:
        return SetColour(static_cast<uint32_t>(value.AsInt()), context);
    case UserProperty::Hidden:
        return SetVisibility(value.AsBool() ? ItemVisibility::Hidden : ItemVisibility::Shown,
                             context);
    default:
        return Editable::SetUserProperty(value, context);
    }
}

void Item::Serialize(ScoreOutStream& stream) const {
    stream.Int16(u"Sr", position_);
    stream.PerPart(u"Dx", dx_);
    stream.PerPart(u"Dy", dy_);
    stream.Int8(u"Voices", voices_);
    stream.SizedSection([&] {
        // A part that is saved as a score of its own is hidden where the part was.
        const int32_t part = stream.GetCurrentPartId();
        const bool hidden = IsHiddenIn(PartSelection(part));
        if (stream.GetFormatVersion() < kCurrentSaveKind)
            stream.UInt8(u"ItemFlags", hidden | hiddenInPart_.Get(part) << 1);
        stream.PerPart(u"Colour", colour_);
        stream.UInt8(u"PlayTimes", playTimes_);
        stream.Bool(u"HideInScore", hidden);
        stream.PerPart(u"HideInPart", hiddenInPart_);
    });
}

void Item::ReadOldFlags(ScoreInStream& stream) {
    constexpr uint8_t unsetFlags = 204; // some old writers left the byte as it came
    uint8_t flags = 0;
    stream.UInt8(u"ItemFlags", flags);
    if (flags == unsetFlags) flags = 0;
    hiddenInScore_ = flags & 1;
    hiddenInPart_ = PartMap<bool>((flags & 2) != 0);
}

void Item::Read(ScoreInStream& stream) {
    stream.Int16(u"Sr", position_);
    // Behind other places of damaged files, walks along a bar would begin anew.
    position_ = std::clamp(position_, kBarStart, kBarEnd);
    stream.PerPart(u"Dx", dx_);
    stream.PerPart(u"Dy", dy_);
    stream.Int8(u"Voices", voices_);
    voices_ = IsVoiced() ? voices_ & kAllVoices : kAllVoices; // some files have one for clefs
    stream.SizedSection([&] {
        const bool tree = stream.IsTreeNodeMode();
        if (tree ? stream.HasKey(u"ItemFlags") : stream.IsFrom(2, 10) && !stream.IsFrom(11, 0))
            ReadOldFlags(stream);
        if (stream.IsFrom(8, 19)) stream.PerPart(u"Colour", colour_);
        if (stream.IsFrom(8, 22)) stream.UInt8(u"PlayTimes", playTimes_);
        if (stream.IsFrom(11, 0)) {
            stream.Bool(u"HideInScore", hiddenInScore_);
            stream.PerPart(u"HideInPart", hiddenInPart_);
        }
    });
    if (stream.IsAPart()) hiddenInScore_ = hiddenInPart_.Default();
}
