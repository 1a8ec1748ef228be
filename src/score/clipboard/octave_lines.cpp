/*
 * Handles octave lines when music is copied and pasted, as they change the pitch of notes far from
 * where they begin. A copied passage gets the rest of each line that runs into it as an entry of
 * its own, and GetOctaves later adds up the entries that lie over a chord.
 */
#include "score/clipboard/octave_lines.h"

#include "score/bars/bar.h"
#include "score/clipboard/paste_selection.h"
#include "score/housestyle/line_style.h"
#include "score/lines/line.h"
#include "score/lines/lines_over_bars.h"
#include "score/music.h"
#include "score/selection/selection.h"
#include "score/staves/stave.h"

#include <algorithm>

void AddOctaveLinesInto(const Music& music, CopiedMusic& copied) {
    if (!copied.isPassage) return;
    const int first = copied.range.GetStartBar();
    // The start can be a negative mark for the beginning of the bar, which counts as 0 here.
    const int16_t position = std::max<int16_t>(copied.range.GetStartSr(), 0);
    const int32_t start = music.GetBarStartPosition(first) + position;
    for (const int number : copied.staves) {
        if (number < 0) continue;
        Stave& stave = music.GetStaveAt(number);
        // Before its notes, with which it stands in one bar.
        const auto place = std::ranges::find_if(copied.entries, [&](const PasteSelection& entry) {
            return entry.stave == number && entry.bar == first;
        });
        std::vector<PasteSelection> lines;
        for (const Line* const line : FindOctaveLinesOver(stave, start)) {
            const std::shared_ptr<Item> rest = line->Clone();
            rest->StorePosition(position);
            // The copy lasts from the start of the passage to the old end: a line from 1000 to
            // 3000 gives 1200 to a passage that starts at 1800.
            static_cast<Line&>(*rest).SetDurationRaw(line->GetEnd() - start);
            lines.emplace_back(Selection(&stave, stave.GetBarAt(first), rest.get(), BitMask192(0)),
                               music);
        }
        // Inserting makes iterators into the entries invalid, so the place is looked up anew for
        // each stave.
        copied.entries.insert(place, lines.begin(), lines.end());
    }
}

std::vector<Line*> FindOctaveLinesOver(const StaveBase& stave, int32_t time) {
    std::vector<Line*> lines = FindLinesOver(stave, time);
    std::erase_if(lines, [](const Line* line) { return line->TypeId() != TypeCode::OctavaLine; });
    return lines;
}

int GetOctaves(const CopiedMusic& copied, const PasteSelection& chord) {
    int quarterTones = 0;
    for (const PasteSelection& entry : copied.entries) {
        if (entry.item->TypeId() != TypeCode::OctavaLine || entry.stave != chord.stave) continue;
        const auto& line = static_cast<const Line&>(*entry.item);
        const int32_t start = entry.GetStart();
        // A chord that starts exactly where the line ends is no longer under it.
        const bool isUnder =
            chord.GetStart() >= start && chord.GetStart() < start + line.GetDuration();
        if (isUnder && line.GetLineStyle())
            quarterTones += line.GetLineStyle()->OctavaLineDeltaQuarterTones;
    }
    return quarterTones;
}
