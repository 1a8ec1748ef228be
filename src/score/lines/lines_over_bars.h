#pragma once

#include "score/music.h"

#include <cstdint>
#include <memory>
#include <vector>

class Bar;
class EditContext;
class Item;
class Line;
class StaveBase;

// Some lines last to the start of their last note, others to where its sound ends.
bool EndsOnNote(const Line& line);
// Without the note that they begin with nothing is left of them.
bool HangsOnFirstNote(const Line& line);

// Those over a place of a stave that begin before it.
std::vector<Line*> FindLinesOver(const StaveBase& stave, int32_t time);

// Lines keep their first and last notes, and barlines, when bars come and go.

// Before time is put in at the start of a bar: lines over that place become longer.
void LengthenLinesOver(Music& music, int bar, int32_t time, const EditContext& edit);
// After bars came between a repeat and the ending that follows it: they belong to that ending.
void JoinEndings(Music& music, int firstBar, int count, const EditContext& edit);
// Before bars go: lines over them become shorter. Those that begin in them, and go on, begin behind
// them.
void ShortenLinesOver(Music& music, int firstBar, int count, const EditContext& edit);
// Before a passage of a stave is cleared: lines that begin in it, and go on, begin behind it.
void BeginLinesBehind(const StaveBase& stave, const BarPlace& from, const BarPlace& behind,
                      const EditContext& edit);

// Lines over notes that a longer one is about to swallow. Slurs and glissandi of the bar that have
// a single note left then join nothing, and go; words end with the last note.
class LinesOverNotes {
public:
    // The notes between both positions go.
    LinesOverNotes(const Bar& bar, uint8_t voice, int from, int to);
    void FitToNotes(const EditContext& edit) const;

private:
    const Bar& bar_;
    bool areNotesSwallowed_;
    std::vector<std::shared_ptr<Item>> lines_;
};

// The line ends at one time and goes on from the other.
void InterruptLine(Line& line, int32_t from, int32_t to, const EditContext& edit);

// The barlines and notes that lines end at, while bars get other lengths.
class LineEnds {
public:
    LineEnds(const Music& music, int firstBar, int endBar);
    void Restore(const EditContext& edit) const;

private:
    struct End {
        Line* line;
        BarPlace place;
    };
    std::vector<End> ends_;
};
