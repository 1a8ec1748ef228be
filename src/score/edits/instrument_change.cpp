/*
 * Gives the player of a stave another instrument, from the first bar on or from a place further
 * in. SignsOfInstrument turns a catalogue entry into a stave type, a clef and a transposition, and
 * old signs at the place are cleared before these go in. The transposition also serves as the
 * record: FindInstrumentAt reads the instrument back from it and falls back on the player's own. A
 * text with the plain base name goes with the signs, and RemoveInstrumentChange acts only when it
 * finds both.
 */
#include "score/edits/instrument_change.h"

#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/edits/item_placer.h"
#include "score/edits/item_state.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type_provider.h"
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/taken_instrument.h"
#include "score/music.h"
#include "score/signatures/clef.h"
#include "score/signatures/stave_type_change.h"
#include "score/signatures/transposition.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/text/text_item.h"

#include <algorithm>
#include <vector>

namespace {

constexpr int kSigns[] = {TypeCode::Clef, TypeCode::StaveTypeChange, TypeCode::Transposition};

// What is in force at the place, with the signs that stand there.
const StaveState& GetStateWithSigns(const Stave& stave, const BarPlace& place) {
    // Position 0 is asked for as kBeforeBarStart of the same bar, though the signs themselves
    // stand in the bar before.
    const int16_t position = place.position > 0 ? place.position : kBeforeBarStart;
    return stave.GetPartStateAtBar(PartSelection(), place.bar, position);
}

// Where signs for the place stand: those of a bar are at the end of the one before.
BarPlace GetPlaceOfSigns(const BarPlace& place) {
    // Bar 5, position 0 gives bar 4, kBarEnd, while a later position in bar 5 stays as it is. This
    // mirrors what ItemPlacer::Add does with signs at position 0, so what was put in for a place
    // is found here again.
    return place.position > 0 ? place : BarPlace{place.bar - 1, kBarEnd};
}

// Takes at most one sign of each type, and only from that exact position. The place must lie in a
// bar that the stave has.
void RemoveSigns(Music& music, const Stave& stave, const BarPlace& place, const EditContext& edit) {
    const BarPlace signs = GetPlaceOfSigns(place);
    const Bar& bar = *stave.GetBarAt(signs.bar);
    for (const int type : kSigns)
        if (Item* const old = bar.FindItem(type, signs.position, signs.position))
            ItemPlacer(music, edit).Remove(*old);
}

// Keeps references to the music, stave and edit, so it is made for one change and used at once.
// The constructor looks everything up; then one of the two Put methods is called.
class SignsOfInstrument {
public:
    SignsOfInstrument(Music& music, Stave& stave, const DefaultInstrument& entry, int staveOfPlayer,
                      const EditContext& edit)
        : music_(music), stave_(stave), edit_(edit) {
        HouseStyle& house = music.GetHouseStyle();
        const bool repeatsNotes = entry.RepeatsNotesOn(staveOfPlayer);
        type_ =
            ProvideStaveType(house, repeatsNotes ? entry.otherStaveType : entry.staveType, edit);
        // The first stave takes clef and any further one otherClef. When no clef style is found,
        // clef_ is null and no clef is put in.
        const String& clef = staveOfPlayer == 0 ? entry.clef : entry.otherClef;
        clef_ = house.ClefStyles().Find(StyleId(clef));
        if (repeatsNotes) return; // frets are as they sound
        transposed_ = {entry.partDiat, entry.partChrom2};
        concert_ = {entry.scoreDiat, entry.scoreChrom2};
    }

    // In the place of those that the stave begins with.
    void PutAtStart() {
        // This clears the end of bar 0. A sign left there would hold from bar 1 on, instead of
        // those that the stave now begins with.
        RemoveSigns(music_, stave_, {1, 0}, edit_);
        stave_.ChangeInitialStaveType(type_, edit_);
        if (clef_) ReplaceFirst(std::make_shared<Clef>(clef_));
        ReplaceFirst(std::make_shared<Transposition>(transposed_, concert_));
    }

    // Only those that say something new.
    void PutAt(const BarPlace& place, const String& instrument) {
        // ChangeInstrument has removed the old signs by now, so this compares with what comes from
        // before the place. The state is asked again for the clef, so that it takes in a stave
        // type just added.
        if (type_ != GetStateWithSigns(stave_, place).GetStaveType())
            Add(place, std::make_shared<StaveTypeChange>(type_, place.position));
        if (clef_ && clef_ != GetStateWithSigns(stave_, place).GetClefStyle())
            Add(place, std::make_shared<Clef>(clef_, place.position));
        // Added even when the intervals are those in force already: without it, FindInstrumentAt
        // couldn't tell the new instrument and RemoveInstrumentChange would find nothing to undo.
        const auto change = std::make_shared<Transposition>(transposed_, concert_, place.position);
        change->SetInstrumentName(instrument);
        Add(place, change);
    }

private:
    void Add(const BarPlace& place, std::shared_ptr<Item> sign) {
        ItemPlacer(music_, edit_).Add(stave_, place.bar, std::move(sign));
    }
    void ReplaceFirst(std::shared_ptr<Item> sign) {
        // The new sign takes over the position of the one found in bar 0. ItemPlacer leaves it
        // there, as it moves signs to the bar before only from bar 1 on.
        const Item* const first = stave_.GetBarAt(0)->FindItem(sign->TypeId(), kBarStart, kBarEnd);
        if (first) sign->StorePosition(first->Position());
        Add({0, 0}, std::move(sign));
    }

    Music& music_;
    Stave& stave_;
    const EditContext& edit_;
    StaveType* type_;
    ClefStyle* clef_;
    TransposingInterval transposed_;
    TransposingInterval concert_;
};

// The text that names the instrument there.
Item* FindName(const Stave& stave, const BarPlace& place, const DefaultInstrument& instrument) {
    // The text must match whole and stand exactly at the place. Unlike the signs it isn't moved to
    // the bar before: a change at bar 5, position 0 has its name in bar 5 and its signs at the end
    // of bar 4.
    const String name = instrument.GetPlainBaseName();
    const auto isName = [&](const Item* item) {
        return item->TypeId() == TypeCode::Text && item->Position() == place.position &&
               static_cast<const Text*>(item)->GetStyledString().GetPlainText({}) == name;
    };
    const ItemList& items = stave.GetBarAt(place.bar)->Items();
    const auto found = std::find_if(items.begin(), items.end(), isName);
    return found == items.end() ? nullptr : *found;
}

// Those that change together.
std::vector<Stave*> GetStavesFor(const DefaultInstrument& entry, Stave& stave) {
    const Instrument& player = *stave.GetInstrument();
    // An entry for two staves on a player with two changes both. With unequal counts only the
    // given stave changes, and as the first in the list it gets the entry's first clef.
    return entry.numStaves == player.GetStaveCount() ? player.GetStaves() : std::vector{&stave};
}

void NoteChange(const EditContext& edit) {
    edit.Changes().SetInstrumentsChanged(true);
    edit.Changes().SetPlaybackChanged();
}

void AddName(Music& music, Stave& stave, const BarPlace& place, const DefaultInstrument& entry,
             const EditContext& edit) {
    TextStyle* const style = music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffTechnique);
    const StyledString name(entry.GetPlainBaseName(), style);
    Item* const text =
        ItemPlacer(music, edit).Add(stave, place.bar, std::make_shared<Text>(place.position, name));
    // Only now that the text stands in a bar can its state and context be asked for.
    text->ResetPosition(BitMask192::All(), GetStateAt(*text, edit), text->GetBar()->Context(edit),
                        true, true);
}

} // namespace

bool IsStartOfPiece(const BarPlace& place) {
    return place.bar <= 1 && place.position <= 0;
}

const DefaultInstrument* FindInstrumentAt(const Stave& stave, const BarPlace& place) {
    // A transposition in force that names a taken instrument comes before the player's own.
    if (const auto* const taken =
            FindTakenInstrument(GetStateWithSigns(stave, place).GetTransposition()))
        return taken;
    const Instrument* const player = stave.GetInstrument();
    return player ? GetDefaultInstruments().FindByName(player->GetDefaultInstrumentName())
                  : nullptr;
}

// From the start of the piece.
static void BecomeInstrument(Music& music, const std::vector<Stave*>& staves,
                             const DefaultInstrument& entry, const EditContext& edit) {
    for (size_t i = 0; i < staves.size(); ++i)
        SignsOfInstrument(music, *staves[i], entry, static_cast<int>(i), edit).PutAtStart();
    staves.front()->GetInstrument()->Become(entry, edit);
}

void ChangeInstrument(Music& music, Stave& stave, const BarPlace& place,
                      const DefaultInstrument& entry, const EditContext& edit) {
    // The stave must have a player; this isn't tested here.
    const Instrument& player = *stave.GetInstrument();
    const std::vector<Stave*> staves = GetStavesFor(entry, stave);
    NoteChange(edit);
    if (IsStartOfPiece(place)) return BecomeInstrument(music, staves, entry, edit);

    const DefaultInstrument* const old = FindInstrumentAt(stave, place);
    // Has to come before the signs are removed, because the transposition among them tells which
    // name to look for.
    Item* const oldName = old ? FindName(*staves.front(), place, *old) : nullptr;
    if (oldName) ItemPlacer(music, edit).Remove(*oldName);
    for (const Stave* const each : staves)
        RemoveSigns(music, *each, place, edit);
    // With the signs gone, this finds what held before the place. If a flute player took a
    // clarinet at bar 5 and is now given the flute there, removing the change was enough.
    // Addresses are compared, so entry must be the catalogue's object and not a copy.
    if (FindInstrumentAt(stave, place) == &entry) return;
    const bool isOwn = entry.GetName() == player.GetDefaultInstrumentName();
    for (size_t i = 0; i < staves.size(); ++i)
        SignsOfInstrument(music, *staves[i], entry, static_cast<int>(i), edit)
            .PutAt(place, isOwn ? String() : entry.GetName());
    AddName(music, *staves.front(), place, entry, edit);
}

bool RemoveInstrumentChange(Music& music, Stave& stave, const Item& item, const EditContext& edit) {
    if (item.TypeId() != TypeCode::Text && item.TypeId() != TypeCode::Transposition) return false;
    // Signs at the end of bar 4 and a text at position 0 of bar 5 both lead to bar 5, position 0.
    const bool isForNextBar = item.Position() == kBarEnd;
    const BarPlace place{item.GetBar()->GetIndex() + isForNextBar,
                         isForNextBar ? int16_t{0} : item.Position()};
    const BarPlace signs = GetPlaceOfSigns(place);
    // A sign at the end of the last bar leads to a bar that doesn't exist. At the start of the
    // piece the player itself was changed, so there is nothing to go back to.
    if (IsStartOfPiece(place) || place.bar > music.GetNumBars() ||
        !stave.GetBarAt(signs.bar)->FindItem(TypeCode::Transposition, signs.position,
                                             signs.position))
        return false;
    const DefaultInstrument* const taken = FindInstrumentAt(stave, place);
    if (!taken) return false;
    const std::vector<Stave*> staves = GetStavesFor(*taken, stave);
    Item* const name = FindName(*staves.front(), place, *taken);
    // Another text at the same place doesn't count as the name. Up to here nothing has been
    // altered, so the caller can treat the item as an ordinary one after false.
    if (!name || (item.TypeId() == TypeCode::Text && name != &item)) return false;
    NoteChange(edit);
    ItemPlacer(music, edit).Remove(*name);
    for (const Stave* const each : staves)
        RemoveSigns(music, *each, place, edit);
    return true;
}
