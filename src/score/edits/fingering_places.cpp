/*
 * Moves selected fingerings beside the heads of the chord at their position and voice. The walk
 * over the selection first gathers the fingerings of each chord, because they are dealt out to its
 * notes together, and only then is each group placed. Fingerings without such a chord, as over a
 * rest or a grace note, stay where they are.
 */
#include "score/edits/fingering_places.h"

#include "score/bars/bar.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/text/text_item.h"

#include <algorithm>
#include <map>
#include <vector>

namespace {

NoteRest* FindChordOf(const Text& text, const Bar& bar) {
    if (!text.IsFingering()) return nullptr;
    for (Item* const item : bar.Items()) {
        const bool isHere = item->TypeId() == TypeCode::NoteRest &&
                            item->Position() == text.Position() && item->SharesVoice(text.Voices());
        auto* const chord = isHere ? static_cast<NoteRest*>(item) : nullptr;
        if (chord && chord->HasNotes() && !chord->IsGraceNote()) return chord;
    }
    return nullptr;
}

// From where the text stands to its right edge.
int GetReachToRight(const Text& text, const PartSelection& part) {
    const int width = text.GetStyledString().Measure(part).width;
    // The alignment tells which point of the text its place means: right-aligned text ends there,
    // centred text has half its width to the right of it.
    switch (text.GetTextStyle()->GetAlignment()) {
    case TextStyle::Align::Right:
        return 0;
    case TextStyle::Align::Centre:
        return width / 2;
    default:
        return width;
    }
}

void PutBeside(const NoteRest& chord, std::vector<Text*>& fingerings, const EditContext& edit) {
    constexpr int gap = 8;
    const Bar& bar = *chord.GetBar();
    // The state just before the chord, so that a clef earlier in the bar counts for the heights of
    // the notes.
    StaveState state =
        static_cast<const Stave&>(bar.GetStave()).GetPartStateBefore(edit, bar.GetIndex(), chord);
    int16_t left = 0;
    int16_t right = 0;
    chord.GetExtent(edit, state, left, right);
    // Highest first; fingerings at the same height keep the order of the selection.
    std::ranges::stable_sort(fingerings, std::greater(),
                             [&](const Text* text) { return text->GetDy(edit); });
    int note = chord.NoteCount();
    for (Text* const text : fingerings) {
        // Three notes are served as 2, 1, 0. A fourth fingering gets note 0 again instead of
        // running below the array.
        note = std::max(note - 1, 0);
        const int halfDigit = text->GetTextStyle()->GetScaledSize(edit) / 3;
        const BarEditContext context = bar.Context(edit);
        // With left at -20 and centred text 10 wide, the offset is -20 - 8 - 5 = -33, so the text
        // ends at -28, one gap before the chord.
        text->SetDx(static_cast<int16_t>(left - gap - GetReachToRight(*text, edit)), context);
        text->SetDy(static_cast<int16_t>(state.GetNoteHeight(chord.Notes()[note]) - halfDigit),
                    context);
    }
}

} // namespace

void PutFingeringsBesideNotes(Music& music, const EditContext& edit) {
    std::map<NoteRest*, std::vector<Text*>> fingerings;
    MusicSelectionListIterator walk(edit, music.GetSelectionList());
    while (const Selection* const entry = walk.Next()) {
        Item* const item = entry->IsBarItem() ? entry->GetItem() : nullptr;
        if (!item || !entry->GetBar() || item->TypeId() != TypeCode::Text) continue;
        auto* const text = static_cast<Text*>(item);
        if (NoteRest* const chord = FindChordOf(*text, *entry->GetBar()))
            fingerings[chord].push_back(text);
    }
    for (auto& [chord, texts] : fingerings)
        PutBeside(*chord, texts, edit);
}
