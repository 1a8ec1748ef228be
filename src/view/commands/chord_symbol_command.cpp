/*
 * Names the chord that the selected notes form and writes the name at their place as a chord
 * symbol. NameSelectedChord gathers the notes of the first selected chord and those selected at
 * the same time on other staves, turns them into a name, and begins an edit only once it has both
 * a name and a text style. Within that edit the old symbols at that place go before the new one is
 * added and placed, so that one undo takes back both.
 */
#include "view/commands/chord_symbol_command.h"

#include "score/bars/bar.h"
#include "score/chords/chord_naming.h"
#include "score/edits/item_state.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/options/music_options.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/text/score_text_source.h"
#include "score/text/text_item.h"
#include "score/undo/edit_history.h"
#include "texts/chord_diagrams.h"
#include "view/score_view.h"

namespace {

struct SelectedChord {
    Bar* bar = nullptr; // of the first chord; null for none
    const NoteRest* first = nullptr;
    std::vector<Note> notes; // on all staves, with those that begin together with it
};

// The first selected chord in the order of the walk sets bar and position; later entries add their
// notes only if they match both. Rests, entries without a bar and other objects are passed over.
SelectedChord FindSelectedChord(const ScoreView& view) {
    SelectedChord chord;
    MusicSelectionListIterator walk(view.GetPart(), view.GetMusic().GetSelectionList());
    while (const Selection* const entry = walk.Next()) {
        const auto* noteRest = As<NoteRest>(entry->GetObject());
        if (!noteRest || !entry->GetBar() || !noteRest->HasNotes()) continue;
        if (!chord.first) {
            chord.first = noteRest;
            chord.bar = entry->GetBar();
        }
        if (entry->GetBar()->GetIndex() != chord.bar->GetIndex() ||
            noteRest->Position() != chord.first->Position())
            continue;
        // The mask has a bit for each note from NoteRestPart::Notes on: with only the bit Notes +
        // 1 set, the second note alone counts.
        for (int i = 0; i < noteRest->NoteCount(); ++i)
            if (entry->GetMask().Test(NoteRestPart::Notes + i))
                chord.notes.push_back(noteRest->Notes()[i]);
    }
    return chord;
}

void RemoveChordSymbols(Bar& bar, int position, const EditContext& edit) {
    // Goes over a copy of the list, since RemoveItem changes the one in the bar.
    for (const std::shared_ptr<Item>& item : bar.Items().Copy())
        if (item->TypeId() == TypeCode::Text && item->Position() == position &&
            static_cast<const Text&>(*item).IsChordSymbol())
            bar.RemoveItem(*item, edit);
}

// Symbols are stored as the full score shows them, which may be transposed for the player.
String GetChordSymbol(const std::vector<Note>& notes, const StaveState& state,
                      const MusicOptions& rules) {
    std::optional<ChordName> name = NameChord(notes);
    if (!name) return {};
    const bool isTransposed = rules.GetTransposingScore(kFullScore);
    // The stave's transposition is taken off the name: where it is 1 diatonic and 2 chromatic, the
    // name moves by -1 and -2.
    name->Transpose(-state.GetTranspositionDiatonic(isTransposed),
                    -state.GetTranspositionChromatic(isTransposed));
    return name->GetText();
}

} // namespace

void NameSelectedChord(ScoreView& view) {
    Music& music = view.GetMusic();
    if (music.GetSelectionList().IsEmpty()) return view.ShowNothingSelected();
    const SelectedChord chord = FindSelectedChord(view);
    TextStyle* const style =
        music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffSpaceChordsymbol);
    const String name = chord.first
                            ? GetChordSymbol(chord.notes, GetStateAt(*chord.first, view.GetPart()),
                                             music.GetEngravingRules())
                            : String();
    if (name.IsEmpty() || !style) return view.ShowTextMessage(Texts::NotesMakeNoNamedChord);

    const ScopedEdit edit = view.BeginEdit(Texts::ChangeChord);
    const StyledString text(name, style, &music.GetTextSource());
    const int16_t position = chord.first->Position();
    RemoveChordSymbols(*chord.bar, position, edit);
    Item* const symbol = chord.bar->AddItemUndoable(std::make_shared<Text>(position, text), edit);
    const EditContext inAll(PartSelection(), edit); // the parts share its place
    symbol->ResetPosition({}, GetStateAt(*symbol, inAll), chord.bar->Context(inAll), true, true);
}
