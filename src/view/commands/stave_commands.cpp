/*
 * Adds a stave above or below the selected passage: an ordinary extra one, or a small, muted ossia
 * that shows only for the length of the passage. FindStaveOfPassage picks the stave it goes
 * beside. The ossia then gets its barlines and clefs from that stave, and stave type changes hide
 * it before and after the passage. Each command works in one edit inside an inner block, and the
 * owner hears of the new instruments only when that edit has ended.
 */
#include "view/commands/stave_commands.h"

#include "core/resources/res_id.h"
#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/edits/item_placer.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/style_edits.h"
#include "score/instruments/instrument_list.h"
#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/clef.h"
#include "score/signatures/stave_type_change.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/undo/edit_history.h"
#include "texts/score_commands.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"

#include <algorithm>
#include <memory>

namespace {

// The outer stave of the selected passage; null when the user has to be told what is missing.
Stave* FindStaveOfPassage(ScoreView& view, bool isLowest) {
    const Music& music = view.GetMusic();
    const MusicSelectionList& selection = music.GetSelectionList();
    const StaveSet staves = selection.IsRange()
                                ? selection.GetRange().FilteredStaves(music, view.GetPart())
                                : StaveSet();
    // The comma operator shows the message and then yields null, so the callers need only return.
    if (staves.IsEmpty()) return view.ShowNotAPassage(), nullptr;
    // Numbers below 0 don't belong to ordinary staves. One such stave in the passage is enough to
    // refuse it, in either direction.
    if (staves.First() < 0) return view.ShowTextMessage(Texts::SelectStavesNotSystem), nullptr;
    Stave& stave = music.GetStaveAt(isLowest ? staves.Last() : staves.First());
    return stave.GetInstrument() ? &stave : nullptr; // lost in a damaged file
}

// All of these have to be off. If one were left on, such as the barlines, it would still be drawn
// where the ossia has to be hidden.
bool IsInvisible(const StaveType& type) {
    return type.StaveLines == 0 && !type.Barlines && !type.InitBarline && !type.InitialClef &&
           !type.KeySignatures && !type.BarRests && !type.Bracket;
}

// Takes the first invisible type that the house style has, so a second ossia shares it instead of
// adding another. A new type is added within the caller's edit.
StaveType& GetInvisibleType(Music& music, const EditContext& edit) {
    StyleTable<StaveType>& types = music.GetHouseStyle().StaveTypes();
    const auto found =
        std::ranges::find_if(types, [](const auto& type) { return IsInvisible(*type); });
    if (found != types.end()) return **found;
    auto type = std::make_unique<StaveType>(StyleId(), ResId(Texts::NoLinesHidden).GetString());
    type->SetStaveLines(0);
    type->Barlines = type->InitBarline = type->Bracket = false;
    type->InitialClef = type->KeySignatures = type->BarRests = type->LegerLines = false;
    return *AddStyle(types, std::move(type), NewStyleId::Derive, edit);
}

// The type has to come from the house style's table, as both types that AddOssia passes do.
void ChangeType(Stave& stave, const BarPlace& place, StaveType& type, const EditContext& edit) {
    ItemPlacer(stave.GetMusic(), edit)
        .Add(stave, place.bar, std::make_shared<StaveTypeChange>(&type, place.position));
}

// At the edge of its group it has barlines of its own.
void PartBarlines(const Stave& ossia, const Stave& beside, const EditContext& edit) {
    InstrumentList& instruments = ossia.GetMusic().GetInstruments();
    const int number = ossia.GetMusic().GetStaveNumber(ossia);
    const bool isAbove = number < ossia.GetMusic().GetStaveNumber(beside);
    // Join n links staves n and n + 1. For an ossia above as stave 3, with its neighbour as stave
    // 4, join 2 leads outwards: if it exists, the ossia is inside the group and stays joined. If
    // not, join 3 to the neighbour is cut. The comparisons with 0 and the number of staves keep
    // the index in range at the outer staves.
    const bool isInside = isAbove ? number > 0 && instruments.AreBarlinesJoined(number - 1)
                                  : number + 1 < ossia.GetMusic().GetNumStaves() &&
                                        instruments.AreBarlinesJoined(number);
    const Barline* const group = FindContaining(instruments.GetBarlines(), beside);
    if (group && !isInside)
        instruments.JoinBarlines(isAbove ? number : number - 1, false, *group,
                                 EditContext(PartSelection(), edit));
}

// It is read as the stave beside it: no clef shows where it begins.
void TakeClefs(Stave& ossia, const Stave& beside, const BarPlace& start, int lastBar,
               const EditContext& edit) {
    Bar& initial = *ossia.GetBarAt(0);
    // The clef in force where the passage starts, which may stand in a much earlier bar.
    const Clef* const first =
        beside.GetPartStateAtBar(PartSelection(), start.bar, start.position).GetClef();
    Item* const old = initial.FindItem(TypeCode::Clef, kBarStart, kBarEnd);
    if (first && old) {
        // The clone takes over the old clef's position, which has to be read before the old one is
        // removed.
        std::shared_ptr<Item> clef = first->Clone();
        clef->StorePosition(old->Position());
        initial.RemoveItem(*old, edit);
        initial.AddItemUndoable(std::move(clef), edit);
    }
    // For a passage from bar 5, position 0, to bar 8, a clef at position 0 of bar 5 is skipped,
    // since the initial clef stands for it, and one at 256 is copied. A clef at the end of bar 8
    // is left out, as it is meant for the music that follows.
    for (int bar = start.bar; bar <= lastBar; ++bar)
        for (const Item* const item : beside.GetBarAt(bar)->Items())
            if (item->TypeId() == TypeCode::Clef &&
                (bar > start.bar || item->Position() > start.position) &&
                (bar < lastBar || item->Position() != kBarEnd))
                ossia.GetBarAt(bar)->AddItemUndoable(item->Clone(), edit);
}

// Other systems have no room for it. Short bars hold rests, which its lines would leave behind.
void HideOutside(Stave& stave, int firstBar, int lastBar, const EditContext& edit) {
    const Music& music = stave.GetMusic();
    // Starts at bar 1, so bar 0 keeps the initial clef that TakeClefs has put there.
    for (int bar = 1; bar <= music.GetNumBars(); ++bar) {
        if (bar >= firstBar && bar <= lastBar) continue;
        Bar& hidden = *stave.GetBarAt(bar);
        BarEditor(hidden, music.GetMeter(bar), edit).ClearVoices(true, false, kAllVoices);
        hidden.ChangeMakesStaveVisible(false, edit);
    }
}

} // namespace

void AddExtraStave(ScoreView& view, bool isBelow) {
    Stave* const beside = FindStaveOfPassage(view, isBelow);
    if (!beside) return;
    Music& music = view.GetMusic();
    {
        const ScopedEdit edit = view.BeginEdit(Texts::AddStave);
        music.GetInstruments().AddStaveBeside(*beside, isBelow, edit);
        // A passage names its staves by number, and the new stave can shift those numbers.
        music.GetSelectionList().Clear(edit);
    }
    view.GetOwner().InstrumentsChanged();
}

void AddOssia(ScoreView& view, bool isBelow) {
    Stave* const beside = FindStaveOfPassage(view, isBelow);
    if (!beside) return;
    Music& music = view.GetMusic();
    // A copy, because its end position is still needed when the list gets its new range at the
    // end.
    const SelectionRange range = music.GetSelectionList().GetRange();
    const BarPlace start{range.GetStartBar(), range.GetStartSr()};
    // An end in bar 12 of a score with 10 bars becomes 10, so the loops over bars stay inside the
    // music.
    const int last = std::min(range.GetEndBar(), music.GetNumBars());
    // A passage can start before position 0 of its bar; the type is then asked for at 0.
    StaveType* const shown = music.GetHouseStyle().StaveTypes().Find(
        beside->GetStaveTypeAt(start.bar, std::max<int16_t>(start.position, 0), PartSelection())
            ->GetId());
    {
        const ScopedEdit step = view.BeginEdit(Texts::AddOssia);
        const EditContext edit(PartSelection(), step); // every part shows it as the score does
        // May add a type to the table. The pointer in shown stays good all the same, because the
        // table holds pointers to its types.
        StaveType& hidden = GetInvisibleType(music, edit);
        const bool startsAtBar = start.position <= 0;
        const bool isFromBeginning = startsAtBar && start.bar <= 1;
        Stave& ossia = music.GetInstruments().AddStaveBeside(*beside, isBelow, edit,
                                                             isFromBeginning ? shown : &hidden);
        ossia.SetSmall(true, edit);
        ossia.GetChannel().SetMuteMode(MuteMode::Muted, edit); // sung instead of the other
        PartBarlines(ossia, *beside, edit);
        TakeClefs(ossia, *beside, start, last, edit);
        HideOutside(ossia, start.bar, last, edit);
        // There are three cases. From the start of bar 1 the ossia was created with the shown type
        // and needs no change. From the start of bar 5 the change goes to the end of bar 4. From
        // the middle of bar 5 it goes to that very position.
        if (!isFromBeginning)
            ChangeType(ossia, startsAtBar ? BarPlace{start.bar - 1, kBarEnd} : start, *shown, edit);
        // After the last bar of the score there is nothing left to hide.
        if (last < music.GetNumBars()) ChangeType(ossia, {last, kBarEnd}, hidden, edit);

        // Asked for only now, since the number depends on where the new stave was inserted.
        const int stave = music.GetStaveNumber(ossia);
        music.GetSelectionList().SelectRange(
            SelectionRange(stave, start.bar, start.position, stave, last, range.GetEndSr()), step);
    }
    // Comes after the block, so the edit is complete when the owner reacts.
    view.GetOwner().InstrumentsChanged();
}
