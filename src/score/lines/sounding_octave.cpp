/*
 * Adds up the shifts of the octave lines over a chord's start, looking through the state bars of
 * its showing stave and then the chord's own bar. Lines that overlap there add together.
 */
#include "score/lines/sounding_octave.h"

#include "score/bars/bar.h"
#include "score/housestyle/line_style.h"
#include "score/lines/line.h"
#include "score/notes/note_rest.h"
#include "score/staves/showing_stave.h"
#include "score/staves/stave.h"

int GetOctavesOver(const NoteRest& chord) {
    const Stave& stave = FindShowingStave(chord, PartSelection(), StavesInForce::All);
    const int32_t time = chord.GetStart();
    int quarterTones = 0;
    const auto addLinesOf = [&](const Bar& bar) {
        for (const Item* const item : bar.Items()) {
            if (item->TypeId() != TypeCode::OctavaLine) continue;
            const auto& line = static_cast<const Line&>(*item);
            // The end is exclusive: a line from 0 to 1024 covers a chord at 1023 but not one at
            // 1024.
            if (line.GetStart() <= time && line.GetEnd() > time && line.GetLineStyle())
                quarterTones += line.GetLineStyle()->OctavaLineDeltaQuarterTones;
        }
    };
    const int last = chord.GetBar()->GetIndex();
    for (const int index : stave.GetStateBars(0, last))
        addLinesOf(*stave.GetBarAt(index));
    addLinesOf(*stave.GetBarAt(last));
    return quarterTones;
}
