/*
 * Holds an offset and a visibility for each place of a system item, with values of their own for
 * parts. The setters pass over what would change nothing and hand the rest to StorePartValue with
 * an id. ApplyUndoValue works out place and property from such an id and calls the same setters.
 * The main block and the right ends share this code, but differ in their ids and in how they are
 * stored.
 */
#include "score/bars/system_item_positions.h"

#include "score/bit_mask192.h"
#include "score/editable.h"
#include "score/stream/part_map_stream.h"
#include "score/undo/set_property.h"

#include <algorithm>
#include <vector>

namespace {

// Every place has two ids: its offset, and whether it is shown.
constexpr int32_t kFirstId = TypeCode::YPosition * 1000;
constexpr int32_t kIdsOfPlace = 2;
constexpr int32_t kIdsOfBlock = SystemItemPositions::kPlaces * kIdsOfPlace;

// Place 0 has the same number, so it cannot be selected alone: its bit stands for all places.
constexpr int kAllPlaces = 0; // as a bit of a selection

using PlaceList = std::vector<YPosition>;

} // namespace

// Found by part_map_stream.h.
static void WriteValue(ScoreOutStream& stream, const YPosition& place) {
    stream.BeginObject(TypeCode::YPosition);
    // ReadValue takes visibility before offset too; the two have to change together.
    stream.PerPart(u"Visible", place.shown);
    stream.PerPart(u"Y", place.dy);
    stream.SizedSection([] {});
    stream.EndObject();
}

static void ReadValue(ScoreInStream& stream, YPosition& place) {
    stream.BeginObject(TypeCode::YPosition);
    stream.PerPart(u"Visible", place.shown);
    stream.PerPart(u"Y", place.dy);
    stream.SizedSection([] {});
    stream.EndObject();
}

bool YPosition::HasPartValues(int32_t part, const PartIdSet& removedParts) const {
    // For the full score this asks whether a part that is not removed has a value of its own; for
    // a part, only its own values matter.
    if (part == kFullScore)
        return shown.HasOverrideOutside(removedParts) || dy.HasOverrideOutside(removedParts);
    return shown.HasOverride(part) || dy.HasOverride(part);
}

SystemItemPositions::SystemItemPositions(int dy, Block block) : block_(block) {
    for (YPosition& place : places_)
        place.dy = PartMap<int16_t>(static_cast<int16_t>(dy));
}

int32_t SystemItemPositions::FirstId() const {
    // The second block starts behind the last id of the first, so that an id belongs to one block
    // only.
    return block_ == Block::Main ? kFirstId : kFirstId + kIdsOfBlock;
}

void SystemItemPositions::SetDy(Editable& owner, int place, int dy, const BarEditContext& context) {
    // Narrowed first, so that the comparison is made with the value that would be stored.
    const auto value = static_cast<int16_t>(dy);
    if (!ChangesPartValue(places_[place].dy, value, context)) return;
    context.Changes().RedrawFrom(context.bar); // where a header or a line is seen again
    // Offsets have the even ids of a block and visibility the odd ones: for place 3 they are
    // FirstId() + 6 and FirstId() + 7.
    StorePartValue(owner, places_[place].dy, value, FirstId() + kIdsOfPlace * place, context);
}

void SystemItemPositions::SetShown(Editable& owner, int place, bool shown,
                                   const BarEditContext& context) {
    if (!ChangesPartValue(places_[place].shown, shown, context)) return;
    StorePartValue(owner, places_[place].shown, shown, FirstId() + kIdsOfPlace * place + 1,
                   context);
}

void SystemItemPositions::ShowAll(Editable& owner, const BarEditContext& context) {
    // Going through SetShown leaves places alone that are shown already.
    for (int place = 0; place < kPlaces; ++place)
        SetShown(owner, place, true, context);
}

bool SystemItemPositions::ApplyUndoValue(Editable& owner, int32_t id, const PropertyValue& value,
                                         const BarEditContext& context) {
    const int32_t index = id - FirstId();
    // An id outside this block is refused with false, and nothing is changed.
    if (index < 0 || index >= kIdsOfBlock) return false;
    // Undoes the sum of the setters: index 7 has the remainder 1 and is the visibility of place 3.
    if (index % kIdsOfPlace == 0)
        SetDy(owner, index / kIdsOfPlace, value.AsInt(), context);
    else
        SetShown(owner, index / kIdsOfPlace, value.AsBool(), context);
    return true;
}

void SystemItemPositions::SetDyByMask(Editable& owner, int dy, const BitMask192& selected,
                                      const BarEditContext& context) {
    const bool all = selected.Test(kAllPlaces);
    for (int place = 0; place < kPlaces; ++place)
        if (all || (place > 0 && selected.Test(place))) SetDy(owner, place, dy, context);
}

bool SystemItemPositions::NudgePositions(Editable& owner, int amount, const BitMask192& selected,
                                         const BarEditContext& context) {
    const bool all = selected.Test(kAllPlaces);
    bool moved = false;
    for (int place = 0; place < kPlaces; ++place) {
        if (!all && (place == 0 || !selected.Test(place))) continue;
        // Below the system the direction turns round: an amount of 8 adds 8 to the other places
        // but takes 8 from this one.
        const int up = place == kBelowSystem ? -amount : amount;
        SetDy(owner, place, GetDy(context, place) + up, context);
        moved = true;
    }
    // Tells whether a place was selected; with an amount of 0 it is still true.
    return moved;
}

bool SystemItemPositions::DiffersInParts(int32_t part, const PartIdSet& removedParts) const {
    for (const YPosition& place : places_)
        if (place.HasPartValues(part, removedParts)) return true;
    return false;
}

// Right ends are stored for each part that moved or hid one, all of them.
void SystemItemPositions::Write(ScoreOutStream& stream) const {
    const PlaceList places(places_.begin(), places_.end());
    if (block_ == Block::Main) {
        stream.Value(u"YPositions", places);
    } else {
        PartMap<PlaceList> ofParts(places);
        // A part is entered if either property of a place has a value for it, and then gets the
        // list of all places. Meeting it again only sets the same list.
        const auto addParts = [&](const auto& values) {
            for (const auto& entry : values.Overrides())
                ofParts.Set(PartSelection(entry.part), places);
        };
        for (const YPosition& place : places) {
            addParts(place.shown);
            addParts(place.dy);
        }
        stream.PerPart(u"RhYPositions", ofParts);
    }
    stream.SizedSection([] {});
}

// Files should have one for every place; others are ignored, and missing ones stay as they are.
void SystemItemPositions::Read(ScoreInStream& stream) {
    PartMap<PlaceList> read(PlaceList(places_.begin(), places_.end()));
    if (block_ == Block::Main)
        stream.Value(u"YPositions", read.Override(kFullScore));
    else
        stream.PerPart(u"RhYPositions", read);
    // The values of the score come first, because those of the parts are compared with them below.
    std::copy_n(read.Default().begin(), std::min(read.Default().size(), places_.size()),
                places_.begin());
    for (const auto& [part, places] : read.Overrides()) {
        // Takes from a part's list only what holds for that part, and only if it differs. With 10
        // in the score, a part's 10 adds no value of its own, but 14 does.
        const auto take = [&, of = PartSelection(part)](auto& values, const auto& own) {
            if (values.Get(of) != own.Get(of)) values.Set(of, own.Get(of));
        };
        for (size_t i = 0; i < std::min(places.size(), places_.size()); ++i) {
            take(places_[i].shown, places[i].shown);
            take(places_[i].dy, places[i].dy);
        }
    }
    stream.SizedSection([] {});
}
