#pragma once

#include "core/text/text.h"
#include "score/edit_context.h"

#include <memory>
#include <vector>

class Music;
class NoteRest;
class Score;

// A note by its step, as the model counts them, and how many semitones it is altered.
struct SheetNote {
    int step;
    int alteration = 0;
};

// What a worksheet says of itself.
struct SheetText {
    const WChar* title;
    const WChar* difficulty;
    const WChar* instructions;
};

// Writes the questions of a worksheet into voice 1 and their answers into voice 2, one staff, bar
// by bar. Gaps are filled with hidden rests.
class SheetWriter {
public:
    SheetWriter(const SheetText& text, int questions, int barsPerQuestion,
                bool hasSourceBox = false);
    ~SheetWriter();

    enum Voice { Question, Answer };
    void AddChord(int bar, Voice voice, int position, int duration,
                  const std::vector<SheetNote>& notes);
    // An answer in words, over the bar.
    void AddAnswer(int bar, const String& text);
    void SetClef(int bar, const class StyleId& clef);
    void SetKey(int bar, int sharps);
    void SetTime(int bar, int top, int bottom);
    void FrameSource();

    Music& GetMusic() const;
    std::unique_ptr<Score> Finish(); // hides the rests

private:
    std::unique_ptr<Score> score_;
    EditContext edit_;
};

// The accidental of a step in a key, in semitones; keys count sharps, flats below 0.
int GetAlteration(int step, int sharps);
