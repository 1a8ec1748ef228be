#include "exchange/musicxml/lyric_lines.h"

#include "exchange/musicxml/measure_timeline.h"
#include "exchange/musicxml/nodes/lyric_node.h"
#include "exchange/musicxml/nodes/note_node.h"

// Extenders end with the last note that is sung, hyphens lead to the next syllable.
void LyricLines::Close(Line& line, const Place& end) const {
    if (!line.syllable) return;
    const Place& last = line.syllable->HasExtender() ? line.lastNote : end;
    line.syllable->SetLine(
        timeline_.GetDistance(line.start.measure, line.start.position, last.measure, last.position),
        line.notes);
    line.syllable = nullptr;
}

void LyricLines::Add(MeasureItemNode& item, int measure) {
    const Place place{measure, item.position};
    if (const auto* const note = dynamic_cast<const NoteNode*>(&item)) {
        if (note->IsRest()) return;
        for (auto& [verse, line] : lines_[item.voice]) {
            ++line.notes;
            line.lastNote = place;
            if (line.endsHere) Close(line, place);
        }
    } else if (auto* const syllable = dynamic_cast<LyricNode*>(&item)) {
        Line& line = lines_[item.voice][syllable->GetVerse()];
        if (!syllable->IsSyllable()) {
            line.endsHere =
                syllable->EndsExtender() && line.syllable && line.syllable->HasExtender();
            return;
        }
        Close(line, place);
        if (syllable->HasLine()) line = {.syllable = syllable, .start = place, .lastNote = place};
    }
}

void LyricLines::Finish() {
    const Place end{timeline_.GetCount() - 1, timeline_.GetLength(timeline_.GetCount() - 1)};
    for (auto& [voice, verses] : lines_)
        for (auto& [verse, line] : verses)
            Close(line, end);
}
