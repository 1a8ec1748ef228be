#pragma once

#include "core/text/text.h"
#include "score/engraving/engraving_styles.h"

#include <functional>

class MusicPainter;
class Note;
class NoteRest;
class StaveType;
class TextStyle;

// What a tablature stave shows in place of a notehead: the fret on the note's string, as a number
// or a letter. "?" for a pitch that the string does not have.
struct FretText {
    String text;
    const TextStyle* style = nullptr;
};
constexpr WChar kNoFret = u'?';
FretText GetFretText(const NoteRest& noteRest, const Note& note, const StaveType& type,
                     const EngravingStyles& styles);

// Where the text of a fret stands, from the place of its chord.
struct FretsExtent {
    int left;
    int right;
};
FretsExtent MeasureFret(const FretText& fret, MusicPainter& painter);

// Draws the frets of a chord over their strings, and answers how far they reach to the sides. The
// painter's origin has to be at the chord. `colourOf` answers the colour of a note by its index; 0
// leaves that of the chord.
FretsExtent DrawFrets(const NoteRest& noteRest, const StaveType& type,
                      const EngravingStyles& styles, MusicPainter& painter,
                      const std::function<uint32_t(int)>& colourOf);
