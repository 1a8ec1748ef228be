/*
 * Carries out the voice commands on the selection: exchanging two voices, putting items into all
 * voices, switching one voice, and making a tuplet. Voices come in as numbers from 0 and are
 * turned into bit masks, bit 0 for voice 0. Unsuitable selections are mostly turned away before an
 * edit begins, so they leave the score as it was.
 */
#include "view/commands/voice_commands.h"

#include "commands/command.h"
#include "core/resources/res_id.h"
#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/bars/changed_bars.h"
#include "score/clipboard/paste_selection.h"
#include "score/edits/selection_editor.h"
#include "score/music.h"
#include "score/notes/note_properties.h"
#include "score/notes/note_rest.h"
#include "score/selection/common_properties.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "texts/score_commands.h"
#include "view/commands/item_commands.h"
#include "view/commands/long_work.h"
#include "view/edit/caret_mover.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/tools/tuplet_tool.h"

#include <algorithm>

namespace {

// Whether all that is selected can be in several voices at once.
bool TakesSeveralVoices(const ScoreView& view) {
    // An empty selection gives false, and so does a single note or rest among the items.
    const MusicSelectionList& selection = view.GetMusic().GetSelectionList();
    MusicSelectionListIterator walk(view.GetPart(), selection);
    const Selection* entry = walk.Next();
    if (!entry) return false;
    for (; entry; entry = walk.Next()) {
        const Item* const item = entry->GetItem();
        if (!item || item->IsRhythmic() || !item->AllowsSeveralVoices()) return false;
    }
    return true;
}

} // namespace

void ExchangeVoices(ScoreView& view, int first, int second) {
    Music& music = view.GetMusic();
    const MusicSelectionList& selection = music.GetSelectionList();
    if (!selection.IsRange()) return view.ShowNotAPassage();
    const SelectionRange range = selection.GetRange();
    // A tuplet that lies partly outside the passage could not change voice as a whole, so nothing
    // is exchanged at all.
    if (CutsTuplet(music, range, view.GetPart()))
        return view.ShowTextMessage(Texts::PassageCutsTuplet);

    const ScopedEdit edit = view.BeginEdit(Texts::ExchangeVoices);
    // The passage may end beyond the last bar of the score.
    const int last = std::min(range.GetEndBar(), music.GetNumBars());
    const StaveSet staves = range.FilteredStaves(music, edit);
    constexpr int fewBars = 500;
    // The total matches the calls of Advance below: two staves over bars 3 to 6 make 8 steps.
    LongWork work(view, ResId(Texts::ExchangingVoices).GetString(),
                  staves.Count() * (last + 1 - range.GetStartBar()), fewBars);
    for (int number : staves) {
        // Negative numbers are left out before they reach GetStaveAt.
        if (number < 0) continue;
        for (int i = range.GetStartBar(); i <= last; ++i) {
            work.Advance();
            // The limits inside a bar matter in the first and last bars of the passage. From bar 2
            // at 512 to bar 4 at 256, bar 2 is done from 512 on, bar 3 in full and bar 4 from 0 to
            // 257, one past the end. If the passage ends beyond the score, endsInside stays false
            // and the last bar is done to its end.
            const bool isFirst = i == range.GetStartBar();
            const auto from = isFirst ? std::max<int16_t>(range.GetStartSr(), 0) : int16_t(0);
            const bool endsInside = i == range.GetEndBar() && range.GetEndSr() != kBarEnd;
            const auto to = endsInside ? static_cast<int16_t>(range.GetEndSr() + 1) : kPastBarEnd;
            // Voices 0 and 2 become the masks 1 and 4.
            BarEditor(*music.GetStaveAt(number).GetBarAt(i), music.GetMeter(i), edit)
                .SwapVoices(from, to, static_cast<uint8_t>(1 << first),
                            static_cast<uint8_t>(1 << second));
        }
    }
}

void PutIntoAllVoices(ScoreView& view) {
    Music& music = view.GetMusic();
    const MusicSelectionList& selection = music.GetSelectionList();
    if (!selection.GetFirst(view.GetPart())) return view.ShowNothingSelected();
    const ScopedEdit edit = view.BeginEdit(Texts::Change);
    MusicSelectionListIterator walk(edit, selection);
    while (const Selection* entry = walk.Next()) {
        Item* const item = entry->GetItem();
        // Tuplets are left out along with notes and rests, as they belong to the voice of their
        // notes.
        if (item && entry->GetBar() && !item->IsRhythmic() && item->TypeId() != TypeCode::Tuplet)
            item->SetVoices(kAllVoices, entry->GetBar()->Context(edit));
    }
}

void ToggleVoice(ScoreView& view, int voice) {
    const Tool* const tool = view.GetOwner().GetTool();
    // With another tool in hand, or with an item that needs a single voice, this is the ordinary
    // voice command. The sum relies on the four voice commands being numbered in a row.
    if ((tool && !tool->IsArrowTool()) || !TakesSeveralVoices(view))
        return DoItemCommand(view, Command::Voice1 + voice);
    Music& music = view.GetMusic();
    const ItemCreateSpec present =
        music.GetSelectionList().GetCommonProperties(view.GetPart()).GetValue(UserProperty::Voice);
    const ScopedEdit edit = view.BeginEdit(Texts::Change);
    // The shift is done before the exclusive or, which flips one bit. With voices 0 and 2 present
    // (5), voice 1 gives 5 ^ 2 = 7 and joins; voice 2 gives 5 ^ 4 = 1 and leaves.
    SelectionEditor(music, edit)
        .SetProperty(
            ItemCreateSpec::FromSwitches(UserProperty::Voice, present.AsInt() ^ 1 << voice));
}

void MakeQuickTuplet(ScoreView& view, int notes) {
    Music& music = view.GetMusic();
    ScoreViewOwner& owner = view.GetOwner();
    const Selection* const entry = music.GetSelectionList().GetFirst(view.GetPart());
    const auto* first = entry ? As<NoteRest>(entry->GetObject()) : nullptr;
    // Without a selected note or rest in a bar there is no place to begin, and nothing happens.
    if (!first || !entry->GetBar()) return;
    // Starts from the ratio used last, so that its other settings carry over; just the two numbers
    // are replaced.
    TupletTool::Ratio ratio = TupletTool::LastRatio();
    ratio.notes = notes;
    ratio.inTimeOf = TupletTool::GetUsualTime(notes);
    const ScopedEdit edit = view.BeginEdit(Texts::AddTuplet);
    if (!TupletTool::MakeTuplet(*entry->GetBar(), first->Position(), first->Voices(), ratio, owner,
                                edit))
        return view.ShowTextMessage(Texts::NoRoomForTuplet);
    // What is typed next goes into the tuplet.
    if (owner.GetInputMode() == Caret::NoteInput)
        CaretMover(view).PlaceAt(CaretMover::Where::AfterSelection, edit);
}
