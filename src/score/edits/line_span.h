#pragma once

#include "score/music.h"

class EditContext;
class Item;
class Line;
class LineStyle;
class NoteRest;
class Selection;
class SelectionRange;
class Stave;

// From where a new line goes, and how far.
struct LineSpan {
    BarPlace start;
    int32_t duration = 0;
    bool isOnNotes = false; // of a slur: there is a note that it begins with
    int16_t endDx = 0;      // from where the last note begins to the end of its head
};

// Finds out which music a new line of a style belongs to.
class LineSpanFinder {
public:
    LineSpanFinder(const Stave& stave, uint8_t voices, const LineStyle& style)
        : stave_(stave), voices_(voices), style_(style) {}

    // The note there, up to the next one. Slurs lead on over chords that are tied to it.
    LineSpan FromPlace(const BarPlace& place) const;
    // From where the selected note begins; slurs from where it is struck.
    LineSpan FromNote(const Selection& selected) const;
    LineSpan AlongPassage(const SelectionRange& passage) const;

    // Upright lines reach along their chord, glissandi from one note to the other, and boxes round
    // all of theirs.
    void AimAtNotes(Line& line, const EditContext& edit) const;
    // An arpeggio goes on to the chord of the next stave.
    void ReachDownTo(const Stave& below, Line& line, const EditContext& edit) const;

private:
    void AimArpeggio(Line& line, const EditContext& edit) const;
    void AimGlissando(Line& line, const EditContext& edit) const;
    void AimBox(Line& line, const EditContext& edit) const;
    // Of the highest or the lowest note, on the stave that shows it.
    static int HeightOf(const NoteRest& chord, bool isTop, const EditContext& edit);
    // How far a chord reaches with its accidentals.
    int LeftOf(const NoteRest& chord, int bar, const EditContext& edit) const;
    // Null when none begins there.
    const NoteRest* FindChord(const BarPlace& place) const;
    int32_t ToScore(const BarPlace& place) const;
    LineSpan Between(int32_t start, int32_t end) const;
    LineSpan FromNoteToNote(int32_t start, int32_t end) const;
    bool IsClosedBracket() const;
    int16_t GetHeadWidth(const BarPlace& place) const;
    LineSpan OverBars(int first, int last) const;

    const Stave& stave_;
    uint8_t voices_;
    const LineStyle& style_;
};

// The same for a line that stands in its bar already. Other items stay as they are.
void AimAtItsNotes(Item& item, const EditContext& edit);
// Of a new line: in the score and in every part, which can show the notes at other heights.
void AimNewLine(Item& line, const EditContext& edit);
