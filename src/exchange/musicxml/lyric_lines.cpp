/*
 * Measures how far hyphens and extenders reach and how many notes they cover. Add takes the items
 * of a part one by one; within a voice each verse has at most one open line, which AddNote carries
 * on from note to note. The next syllable of the verse closes it, or the note that ends an
 * extender, or Finish. Open lines point to their syllables, which have to live until then.
 */
#include "exchange/musicxml/lyric_lines.h"

#include "exchange/musicxml/measure_timeline.h"
#include "exchange/musicxml/nodes/lyric_node.h"
#include "exchange/musicxml/nodes/note_node.h"
#include "exchange/musicxml/nodes/slur_node.h"

#include <algorithm>

// With the last note that is sung, or where the file says. In a refrain that only one verse has,
// the others are over: they end with what ties their notes together, or at a rest.
const LyricLines::Place& LyricLines::FindEndOfExtender(const Line& line, bool hasNext) {
    if (line.endsHere) return line.last;
    // AddSyllable gives hasNext as false after a rest, so that a syllable behind a rest does not
    // draw the extender to itself.
    const bool isOver = line.hasRest || !hasNext;
    if (isOver && line.othersSing && line.lastOfTie.notes > 0) return line.lastOfTie;
    const bool endsAtRest = line.hasRest && (line.othersSing || line.othersSingLater);
    return endsAtRest ? line.lastBeforeRest : line.last;
}

// Hyphens lead to the next syllable.
void LyricLines::Close(Line& line, const Place& end, bool hasNext) const {
    // A closed line has no syllable, so Finish can go over all lines without setting one twice.
    if (!line.syllable) return;
    const bool isExtender = line.syllable->HasExtender();
    const Place& last = isExtender ? FindEndOfExtender(line, hasNext) : end;
    // With notes at 0 and 240 and the next syllable at 480, a hyphen gets the length 480 and an
    // extender 240, both over 2 notes.
    line.syllable->SetLine(
        timeline_.GetDistance(line.start.measure, line.start.position, last.measure, last.position),
        isExtender ? last.notes : line.last.notes);
    line.syllable = nullptr;
}

void LyricLines::AddNote(const NoteNode& note, const Place& place) {
    Voice& voice = voices_[note.voice];
    const int64_t time = timeline_.GetTime(place.measure, place.position);
    for (auto& [verse, line] : voice.lines) {
        if (!line.syllable) continue;
        if (note.IsRest()) {
            // Only the first rest may set this: a later one would put notes behind the first rest
            // before it.
            if (!line.hasRest) line.lastBeforeRest = line.last;
            line.hasRest = true;
            continue;
        }
        const bool isFirst = line.last.notes == 0;
        line.last = {place.measure, place.position, line.last.notes + 1};
        if (isFirst) {
            line.endOfSlur = voice.endOfSlur;
            line.isTied = note.IsTied();
        } else {
            // The words are of other verses: a syllable of this verse would have closed the line,
            // and this note could not be a later one of it.
            if (voice.hasWords) (line.hasRest ? line.othersSingLater : line.othersSing) = true;
            if (line.isTied || time <= line.endOfSlur) line.lastOfTie = line.last;
            line.isTied = line.isTied && note.IsTied();
        }
        if (line.endsHere) Close(line, place, true);
    }
    voice.hasWords = false;
    voice.endOfSlur = -1;
}

void LyricLines::AddSyllable(LyricNode& syllable, const Place& place) {
    Voice& voice = voices_[syllable.voice];
    Line& line = voice.lines[syllable.GetVerse()];
    if (!syllable.IsSyllable()) {
        // The line stays open here, as AddNote has to count the next note before it closes it.
        line.endsHere = syllable.EndsExtender() && line.syllable && line.syllable->HasExtender();
        return;
    }
    voice.hasWords = true;
    Close(line, place, !line.hasRest);
    if (!syllable.HasLine()) return;
    line = Line();
    line.syllable = &syllable;
    line.start = place;
}

// The length of a slur is used here, so LineMatcher must have found its end before.
void LyricLines::Add(MeasureItemNode& item, int measure) {
    const Place place{measure, item.position};
    if (const auto* const note = dynamic_cast<const NoteNode*>(&item))
        AddNote(*note, place);
    else if (auto* const syllable = dynamic_cast<LyricNode*>(&item))
        AddSyllable(*syllable, place);
    else if (const auto* const slur = dynamic_cast<const SlurNode*>(&item);
             slur && slur->IsStart() && slur->isEnded)
        voices_[slur->voice].endOfSlur =
            timeline_.GetTime(measure, slur->position) + slur->lineLength;
}

void LyricLines::Finish() {
    const Place end{timeline_.GetCount() - 1, timeline_.GetLength(timeline_.GetCount() - 1)};
    for (auto& [number, voice] : voices_)
        for (auto& [verse, line] : voice.lines)
            Close(line, end, false);
}
