/*
 * Copies the signs in force at a place on each stave, and later adds those to the music that an
 * edit has put out of force there. The constructor must run before the edit, KeepAt and KeepTimeAt
 * after it. Both compare the copies with what is in force by then and add a sign only where the
 * meaning differs, so calling them after an edit that changed nothing adds nothing. Clefs, keys,
 * transpositions and stave types are kept by stave, the time once for all. Without a stored time
 * the object is empty, and the methods do nothing.
 */
#include "score/edits/signs_in_force.h"

#include "score/bars/bar.h"
#include "score/edits/item_placer.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/stave_type_change.h"
#include "score/signatures/time_signature.h"
#include "score/signatures/transposition.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"

#include <algorithm>

namespace {

using Signs = std::vector<std::shared_ptr<Item>>;

// Every stave has one of each kind; where none stands, one that says the same.
Signs FindSigns(const Music& music, const Stave& stave, const BarPlace& place,
                const PartSelection& part) {
    // A sign that stands at the place itself, in mid-bar, is what the music there has.
    const int16_t position = place.position > 0 ? place.position : kBeforeBarStart;
    // At the start of a bar, the signs of that bar itself are left out, and only what comes from
    // before it counts.
    const StaveState& state = stave.GetPartStateAtBar(part, place.bar, position);
    Signs signs;
    if (const StaveType* const type = state.GetStaveType())
        signs.push_back(std::make_shared<StaveTypeChange>(
            music.GetHouseStyle().StaveTypes().Find(type->GetId())));
    if (const Clef* const clef = state.GetClef()) signs.push_back(clef->Clone());
    const KeySignature* const key = state.GetKeySignature();
    signs.push_back(key ? key->Clone() : std::make_shared<KeySignature>(0));
    const Transposition* const transposition = state.GetTransposition();
    signs.push_back(transposition ? transposition->Clone()
                                  : std::make_shared<Transposition>(TransposingInterval{},
                                                                    TransposingInterval{}));
    return signs;
}

// Signs other than keys give false, so KeepAt handles them in its second round.
bool IsKeyOfAll(const Item& sign) {
    const auto* key = As<KeySignature>(sign);
    return key && !key->IsOneStaffOnly();
}

} // namespace

// The casts rely on both signs having the same type code; callers have to see to that.
bool MeansTheSame(const Item& sign, const Item& other) {
    const PartSelection score;
    switch (sign.TypeId()) {
    case TypeCode::Clef:
        return static_cast<const Clef&>(sign).GetClefStyle(score) ==
               static_cast<const Clef&>(other).GetClefStyle(score);
    case TypeCode::KeySignature: {
        const auto& key = static_cast<const KeySignature&>(sign);
        const auto& otherKey = static_cast<const KeySignature&>(other);
        // A key for one stave differs from one for all even with the same sharps, because it
        // reaches other staves.
        return key.GetSharps(score) == otherKey.GetSharps(score) &&
               key.IsOneStaffOnly() == otherKey.IsOneStaffOnly();
    }
    case TypeCode::StaveTypeChange:
        return static_cast<const StaveTypeChange&>(sign).GetStaveType(score) ==
               static_cast<const StaveTypeChange&>(other).GetStaveType(score);
    case TypeCode::Transposition: {
        const auto& change = static_cast<const Transposition&>(sign);
        const auto& otherChange = static_cast<const Transposition&>(other);
        const auto isSame = [&](bool transposed) {
            return change.GetDiatonic(score, transposed) ==
                       otherChange.GetDiatonic(score, transposed) &&
                   change.GetChromatic2(score, transposed) ==
                       otherChange.GetChromatic2(score, transposed);
        };
        // Both views have to agree, or the music would change when somebody switches between them.
        return isSame(true) && isSame(false);
    }
    default:
        return false;
    }
}

SignsInForce::SignsInForce(const Music& music, const BarPlace& place, const PartSelection& part)
    : part_(part.part) {
    // Behind the last bar there is nothing to keep, and time_ stays null as the mark of that.
    if (place.bar > music.GetNumBars()) return;
    // The index here is the number of the stave, by which KeepAt finds it again, so an edit in
    // between must not reorder staves.
    for (const auto& stave : music.Staves())
        staves_.push_back(FindSigns(music, *stave, place, part_));
    time_ = music.GetTimeSignatureInForce(place.bar).Clone();
}

void SignsInForce::KeepAt(Music& music, const BarPlace& place, const EditContext& edit) const {
    if (!time_) return;
    // A key of all staves reaches those that had one of their own: these get it back afterwards.
    for (const bool isForAll : {true, false}) {
        for (size_t i = 0; i < staves_.size(); ++i) {
            Stave& stave = music.GetStaveAt(static_cast<int>(i));
            // Read anew for each stave: a key of all staves added for the first is already in
            // force on the next, which then needs none.
            const Signs now = FindSigns(music, stave, place, part_);
            for (const std::shared_ptr<Item>& sign : staves_[i]) {
                if (IsKeyOfAll(*sign) != isForAll) continue;
                const auto other = std::find_if(now.begin(), now.end(), [&](const auto& one) {
                    return one->TypeId() == sign->TypeId();
                });
                if (other != now.end() && MeansTheSame(*sign, **other)) continue;
                // The music gets a copy of its own, so the stored sign stays as it was and can be
                // used again. It still has the position where it once stood, which the next line
                // replaces; a negative one becomes 0.
                std::shared_ptr<Item> added = sign->Clone();
                added->StorePosition(std::max<int16_t>(place.position, 0));
                ItemPlacer(music, edit, ItemPlacer::Purpose::BringBack)
                    .Add(stave, place.bar, std::move(added));
            }
        }
    }
}

bool SignsInForce::IsTimeAt(const Music& music, int bar) const {
    // Only the beam groups are compared, so a time that is written differently but has the same
    // groups counts as equal.
    return !time_ ||
           music.GetMeter(bar) == static_cast<const TimeSignature&>(*time_).GetBeamGroups();
}

void SignsInForce::KeepTimeAt(Music& music, int bar, const EditContext& edit) const {
    if (IsTimeAt(music, bar)) return;
    Bar& place = *music.GetSystemStave().GetBarAt(bar);
    // A time signature that already stands in the bar is left to rule, even if it differs from the
    // stored one.
    if (place.FindItem(TypeCode::TimeSignature, kBarStart, kBarEnd)) return;
    std::shared_ptr<Item> added = time_->Clone();
    added->StorePosition(kBarStart);
    place.AddItemUndoable(std::move(added), edit);
}
