#include "score/notes/held_chord.h"

#include "score/bars/bar.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave.h"
#include "support/score_text.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

// Damaged files have them. Whoever looks for the start of a tie goes on from chord to chord.
TEST(HeldChord, NoTieLeadsFromANoteToItself) {
    Music music;
    BuildEmptyScore(music, 1, 1);
    Bar& bar = *music.GetStaveAt(0).GetBarAt(1);
    constexpr int16_t shortest = 1;
    for (const uint8_t voice : {1, 2}) {
        const auto chord = MakeChord(256, {35}, shortest, voice);
        chord->BuildNotes()[0].SetTied(true);
        bar.AddItem(chord);
    }
    for (const Item* const item : bar.Items()) {
        const auto* const chord = As<NoteRest>(item);
        if (!chord) continue;
        EXPECT_EQ(FindStartOfTie(*chord, chord->Notes()[0], PartSelection()), nullptr);
        EXPECT_EQ(FindEndOfTie(*chord, 0).chord, nullptr);
    }
}

} // namespace
