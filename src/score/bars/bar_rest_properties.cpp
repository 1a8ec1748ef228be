// The numbered properties of a bar rest.
#include "score/bars/bar_rest.h"

#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/bars/bar_spacing.h"
#include "score/items/item_create_spec.h"
#include "score/items/user_property.h"
#include "score/music.h"
#include "score/notes/duration.h"
#include "score/notes/note_properties.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave_base.h"

#include <algorithm>

namespace {

// SetUserProperty replaces the bar rest as soon as one of these two bits comes back unset.
constexpr int kRestSwitches = 3; // a rest, and one that fills its bar

// Pauses of the whole bar are the three highest of the further marks.
constexpr int kFirstPauseBit = 12;

// Kind 1 gives bit 12 (4096), kind 2 gives 8192 and kind 3 gives 16384. Kind 0, no pause, gives no
// bit.
int SwitchesOfPause(int kind) {
    return kind > 0 ? 1 << (kFirstPauseBit - 1 + kind) : 0;
}

// There is one pause at most: a new one takes the place of the old.
int PauseOfSwitches(int switches, int old) {
    // The old pause's bit is masked out first, so a pause bit that remains was newly switched on.
    // With old kind 1 and switches 4096 + 16384, added is 16384 and the result is 3. Of several
    // new ones the highest kind wins.
    const int added = switches & ~SwitchesOfPause(old);
    for (int kind = BarRest::kPauseKinds; kind > 0; --kind)
        if (added & SwitchesOfPause(kind)) return kind;
    // Nothing new: the old pause stays while its bit is on and gives way to 0 once that is
    // switched off.
    return switches & SwitchesOfPause(old) ? old : 0;
}

} // namespace

ItemTypeSet BarRest::GetUserPropertyIds() const {
    using namespace UserProperty;
    static constexpr ItemTypeSet own = {Voice,
                                        Duration,
                                        Rest,
                                        FurtherMarks,
                                        Dots,
                                        UserProperty::CueSize,
                                        UserProperty::BarRestSymbol};
    return own.Union(RhythmItem::GetUserPropertyIds());
}

ItemCreateSpec BarRest::GetUserProperty(int id, const PartSelection& part) const {
    using namespace UserProperty;
    switch (id) {
    // Listed among the ids because they can be set, but the bar rest has no value to show for
    // them.
    case Duration:
    case Dots:
        return ItemCreateSpec();
    case Rest:
        return ItemCreateSpec::FromSwitches(id, kRestSwitches);
    case FurtherMarks:
        // The pause belongs to the bar's shared spacing and not to this rest, so bar rests on
        // other staves report the same one.
        return ItemCreateSpec::FromSwitches(
            id, GetBar() ? SwitchesOfPause(GetBar()->GetSpacing().GetPauseType()) : 0);
    case UserProperty::CueSize:
        return ItemCreateSpec::FromSwitches(id, cueSize_.Get(part));
    case UserProperty::BarRestSymbol:
        return ItemCreateSpec::FromInteger(id, symbol_);
    default:
        return RhythmItem::GetUserProperty(id, part);
    }
}

void BarRest::SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) {
    using namespace UserProperty;
    if (value.IsEmpty()) return;
    const int number = value.AsInt();
    switch (value.Id()) {
    case Voice:
        // number & -number keeps the lowest voice bit: 6 gives 2. A 0 stays 0, which max turns
        // into 1.
        return MoveToVoice(static_cast<uint8_t>(std::max(number & -number, 1)), context);
    case Duration:
        return ReplaceByRest(NoteValue{number, 0}.Duration(), context);
    case Dots:
        // Gives a quarter rest with that many dots, whatever length this rest has.
        return ReplaceByRest(NoteValue{NoteValue::kQuarter, number}.Duration(), context);
    case Rest:
        // 3 leaves the bar rest alone; with either bit missing an ordinary rest of the same
        // duration takes its place.
        if ((number & kRestSwitches) != kRestSwitches) ReplaceByRest(duration_, context);
        return;
    case FurtherMarks:
        if (GetBar()) {
            BarSpacing& bar = GetBar()->GetSpacing();
            bar.SetPauseType(PauseOfSwitches(number, bar.GetPauseType()), context);
        }
        return;
    case UserProperty::CueSize:
        return SetCueSize(number != 0, context);
    case UserProperty::BarRestSymbol:
        return SetSymbol(static_cast<int16_t>(number), context);
    default:
        return RhythmItem::SetUserProperty(value, context);
    }
}

// Notes and a bar rest exclude each other in one voice.
void BarRest::MoveToVoice(uint8_t voice, const BarEditContext& context) {
    const Bar* const bar = GetBar();
    // Voices are compared as whole masks, so an item blocks the move only if it has exactly this
    // voice. The rest then stays where it is, and the caller isn't told.
    const bool isTaken =
        bar && std::any_of(bar->Items().begin(), bar->Items().end(), [&](const Item* item) {
            return item != this && item->IsRhythmic() && item->Voices() == voice;
        });
    if (!isTaken) SetVoices(voice, context);
}

void BarRest::ReplaceByRest(int duration, const BarEditContext& context) {
    Bar* const bar = GetBar();
    if (!bar) return;
    const std::shared_ptr<Item> self = bar->Items().Share(this); // until this is done
    Music& music = bar->GetStave().GetMusic();
    MusicSelectionList& selection = music.GetSelectionList();
    // Asked before the insertion, which can take this rest out of the bar.
    const bool isSelected = selection.FindEntry(context, *this) != nullptr;
    auto rest = std::make_shared<NoteRest>(0, Voices(), duration);
    NoteRest& made = *rest;
    BarEditor editor(*bar, music.GetMeter(bar->GetIndex()), context);
    // The editor takes over the new rest, so `made` may be used only after the insertion has
    // succeeded.
    if (!editor.InsertNoteRest(std::move(rest)) || !isSelected) return;
    selection.AddItem(bar->GetStave(), *bar, made, 0, context);
}
