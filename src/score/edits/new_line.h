#pragma once

#include "score/bars/bar_position.h"
#include "score/lines/line.h"

#include <memory>
#include <vector>

class NoteRest;
class Stave;

// Where a line that is made begins and ends. Offsets are 1/32 spaces.
struct NewLine {
    int16_t position = 0;
    uint8_t voices = kAllVoices;
    int32_t duration = 0;
    LineOffset start;
    LineOffset end;
    bool isOnNotes = false; // a slur follows them
};

// A line of the kind that its style is for. Null for the styles of tuplets and lyrics, which come
// with the music.
std::shared_ptr<Line> MakeLine(LineStyle& style, const NewLine& values);

// A trill that begins at a note goes to the next one of the key.
void FitTrillToKey(Line& line, const Stave& stave, int bar, const EditContext& edit);
// Whether it does, and not to another one that the user chose.
bool IsTrillOfKey(const Item& item, const Stave& stave, int bar);
// Those of a chord. When its notes change, they have to be fitted again.
std::vector<Line*> FindTrillsOfKey(const NoteRest& chord, const Stave& stave, int bar);
