#pragma once

#include "score/bars/system_stave_state.h"
#include "score/housestyle/text_style.h"

class Item;
class Music;
class MusicPainter;
class StyledString;
class SystemItemPositions;
struct DrawRequest;

// The staves at which the state's system shows a text of that style, each with the number of its
// place. A style that names no places is shown at every stave, with the number 0.
struct SystemPlace {
    const DrawnStave* stave;
    int place;
};
std::vector<SystemPlace> PlacesOfStyle(const TextStyle& style, const SystemStaveState& state);

// Between the barline and what the bar begins with: room for a key or a time signature.
int GetRoomBehindBarline(const Music& music, const PartSelection& part, int barIndex);
// Whether it is no wider than those need. Else the system is in two pieces there.
bool HoldsOnlySignsBehindBarline(const Music& music, const PartSelection& part, int barIndex);
// From a barline to the first note, as rehearsal marks count it: what a new key or time signature
// takes up between the two doesn't push them into the bar.
constexpr int16_t kFromBarlineToNote = 80;
// Where an item of the system stave stands, before its own offset. Words and signs at the end of a
// bar stand over the barline.
int GetXOfSystemItem(const Item& item, const PartSelection& part, bool isInFirstBar);

// Draws at one stave of a system: y counts from the middle of the stave, at its size. The painter's
// own origin is back afterwards.
class StaveOrigin {
public:
    StaveOrigin(MusicPainter& painter, const DrawnStave& stave, bool followsSmallStaves);
    ~StaveOrigin();
    StaveOrigin(const StaveOrigin&) = delete;
    StaveOrigin& operator=(const StaveOrigin&) = delete;

private:
    MusicPainter& painter_;
};

// Draws a text of the whole system wherever its style and its own positions show it.
void DrawSystemText(const StyledString& text, const SystemItemPositions& positions, int x,
                    TextStyle::Align alignment, const DrawRequest& request, MusicPainter& painter,
                    const SystemStaveState& state);
