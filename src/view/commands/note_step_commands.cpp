#include "view/commands/note_step_commands.h"

#include "core/resources/res_id.h"
#include "score/bars/bar.h"
#include "score/bars/bar_rest.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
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

constexpr int kFret = 2; // quarter-tones
constexpr int kHighestPitch = 255;

void StepFret(Note& note, const StaveType& type, bool up) {
    const size_t string = static_cast<size_t>(note.StringNum());
    if (string >= type.GetTuning()->size()) return;
    const int pitch = note.Chrom2() + (up ? kFret : -kFret);
    if (pitch >= (*type.GetTuning())[string] && pitch <= kHighestPitch)
        note.SetPitch(note.Diat(), pitch, true);
}

void StepChord(const Selection& entry, bool up, const EditContext& edit) {
    NoteRest& chord = static_cast<NoteRest&>(*entry.GetObject());
    const Stave& stave = static_cast<const Stave&>(*entry.GetStave());
    const Bar& bar = *entry.GetBar();
    const StaveType* const type = stave.GetStaveTypeAt(bar.GetIndex(), chord.Position(), edit);
    const int heads = static_cast<int>(stave.GetMusic().GetHouseStyle().NoteStyles().size());
    for (int i = 0; i < chord.NoteCount(); ++i) {
        if (!entry.GetMask().Test(NoteRestPart::Notes + i)) continue;
        Note note = chord.Notes()[i];
        if (type && type->IsTab())
            StepFret(note, *type, up);
        else if (heads > 0)
            note.SetNoteStyle((note.NoteStyle() + (up ? 1 : heads - 1)) % heads);
        chord.ReplaceNote(i, note, bar.Context(edit));
    }
}

// Without a sign, as a semibreve or a breve, and the sign for the bar before.
void StepBarRest(BarRest& rest, bool up, const BarEditContext& context) {
    constexpr int16_t symbols[] = {0, BarRest::kOrdinarySymbol, 378, 6};
    constexpr size_t count = std::size(symbols);
    const auto at =
        static_cast<size_t>(std::ranges::find(symbols, rest.GetSymbol()) - std::begin(symbols));
    rest.SetSymbol(at == count ? symbols[0] : symbols[(at + (up ? count - 1 : 1)) % count],
                   context);
}

} // namespace

void StepSelectedNotes(ScoreView& view, bool up) {
    Music& music = view.GetMusic();
    const MusicSelectionList& selection = music.GetSelectionList();
    const Selection* const first = selection.GetFirst(view.GetPart());
    if (!first) return view.ShowNothingSelected();
    const ScopedEdit edit(music, ResId(Texts::ChangeNoteheads).GetString(), view.GetPart().part);
    MusicSelectionListIterator walk(edit, selection);
    while (const Selection* entry = walk.Next()) {
        if (!entry->GetBar()) continue;
        Editable& object = *entry->GetObject();
        if (object.TypeId() == TypeCode::NoteRest) StepChord(*entry, up, edit);
        if (auto* rest = As<BarRest>(object))
            StepBarRest(*rest, up, entry->GetBar()->Context(edit));
    }
    const auto* chord = As<NoteRest>(first->GetObject());
    if (chord && !selection.IsRange() && selection.GetNumEntries() == 1)
        view.GetOwner().PlayNotes(*chord, music, static_cast<const Stave&>(*first->GetStave()),
                                  first->GetBarNumber(), false);
}
