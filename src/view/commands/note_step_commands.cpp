/*
 * Steps the selected notes and bar rests up or down. SelectionEditor deals with the notes, then a
 * walk through the selection steps each bar rest through its signs, both within one edit. A chord
 * selected alone is played afterwards.
 */
#include "view/commands/note_step_commands.h"

#include "score/bars/bar.h"
#include "score/bars/bar_rest.h"
#include "score/edits/selection_editor.h"
#include "score/housestyle/music_symbol.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"

#include <algorithm>
#include <iterator>

namespace {

// Without a sign, as a semibreve or a breve, and the sign for the bar before.
void StepBarRest(BarRest& rest, bool up, const BarEditContext& context) {
    constexpr int16_t symbols[] = {0, BarRest::kOrdinarySymbol, MusicSymbol::BreveRest,
                                   MusicSymbol::BarRepeat};
    // Down goes forwards through the list and up goes backwards, round the ends: from entry 0, up
    // gives (0 + 3) % 4 = 3, the repeat sign, and down gives 1. Adding count - 1 steps back
    // without an unsigned value going below 0.
    constexpr size_t count = std::size(symbols);
    const auto at =
        static_cast<size_t>(std::ranges::find(symbols, rest.GetSymbol()) - std::begin(symbols));
    // A sign that is not in the list is found at count, and either direction then leads to the
    // first entry.
    rest.SetSymbol(at == count ? symbols[0] : symbols[(at + (up ? count - 1 : 1)) % count],
                   context);
}

} // namespace

void StepSelectedNotes(ScoreView& view, bool up) {
    Music& music = view.GetMusic();
    const MusicSelectionList& selection = music.GetSelectionList();
    const Selection* const first = selection.GetFirst(view.GetPart());
    if (!first) return view.ShowNothingSelected();
    const ScopedEdit edit = view.BeginEdit(Texts::ChangeNoteheads);
    SelectionEditor(music, edit).StepNotes(up);
    MusicSelectionListIterator walk(edit, selection);
    while (const Selection* entry = walk.Next())
        if (auto* rest = As<BarRest>(entry->GetObject()))
            StepBarRest(*rest, up, entry->GetBar()->Context(edit));
    const auto* chord = As<NoteRest>(first->GetObject());
    // Passages and selections of several entries stay silent.
    if (chord && !selection.IsRange() && selection.GetNumEntries() == 1)
        view.GetOwner().PlayNotes(*chord, music, static_cast<const Stave&>(*first->GetStave()),
                                  first->GetBarNumber(), false);
}
