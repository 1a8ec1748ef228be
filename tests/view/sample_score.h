/*
 * Builds a score by calculation and not by chance, so the same numbers of staves and bars give the
 * same notes. Each stave gets bars with rests and a clef, joins the score, and is then filled with
 * notes from start to end. Spacing comes last, when the notes are there.
 */
#pragma once

#include "document/blank_score.h"
#include "document/score.h"
#include "score/bars/bar.h"
#include "score/bars/bar_rest.h"
#include "score/bars/bar_spacing.h"
#include "score/edits/note_entry.h"
#include "score/edits/respacer.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/signatures/clef.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"

#include <memory>

// A score to look at: staves with running notes, rests and chords, all different.
inline std::unique_ptr<Score> MakeSampleScore(int staves, int bars) {
    constexpr int length = kWholeNote;
    std::unique_ptr<Score> score = MakeBlankScore();
    Music& music = score->GetMusic();
    const EditContext building;
    // The blank score already has bar 1, so bars - 1 more make up the number.
    music.AddBars(1, bars - 1, length, building);
    for (int i = 0; i < staves; ++i) {
        auto stave = std::make_shared<Stave>(music);
        stave->SetInitialStaveType(music.GetHouseStyle().GetDefaultStaveType());
        for (int index = 0; index <= bars; ++index) {
            Bar* bar = stave->AppendBar(std::make_shared<Bar>(*stave, music.GetScoreBar(index)));
            if (index > 0) bar->AddItem(std::make_shared<BarRest>(length));
        }
        // A single stave keeps the treble clef.
        const bool isLow = i == staves - 1 && i > 0;
        ClefStyle* const clef = music.GetHouseStyle().ClefStyles().Find(
            isLow ? StyleIds::ClefBass : StyleIds::ClefTreble);
        stave->GetBarAt(0)->AddItem(std::make_shared<Clef>(clef));
        music.InsertStave(stave, i, building);
        NoteEntry entry(music, *stave, building);
        const int lowest = isLow ? 24 : 35;
        for (int position = 0, n = i; position < bars * length; ++n) {
            // A multiple of 5 doubles the crotchet, and n % 7 above 3 halves it: n = 0 gives 512,
            // n = 4 gives 128, and n = 5, where both apply, 256.
            const int value = kQuarterNote << (n * 7 % 5 == 0) >> (n % 7 > 3);
            const int duration = std::min(value, bars * length - position);
            NoteRest note(0, 1, duration);
            // If n % 13 is 7 the loop doesn't run and a rest remains. If n % 11 is 5 there is a
            // second note two steps higher: n = 5 gives 41 and 43 in treble clef.
            for (int chord = 0; chord <= (n % 11 == 5) && n % 13 != 7; ++chord) {
                const int step = lowest + (n * 5 + n / 3) % 10 + 2 * chord;
                note.BuildNotes().Insert(Note(step, NaturalPitch(step)));
            }
            entry.InsertNoteRest(note, position);
            position += duration;
        }
    }
    Respacer(music, building).ResetRange({1, 0}, {bars, kPastBarEnd});
    return score;
}
