#pragma once

#include "score/bars/system_stave_state.h"

class MusicPainter;
class StyledString;
class SystemItemPositions;
class TextStyle;
struct DrawRequest;

// The staves at which the state's system shows a text of that style, each with the number of its
// place. A style that names no places is shown at every stave, with the number 0.
struct SystemPlace {
    const DrawnStave* stave;
    int place;
};
std::vector<SystemPlace> PlacesOfStyle(const TextStyle& style, const SystemStaveState& state);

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
                    const DrawRequest& request, MusicPainter& painter,
                    const SystemStaveState& state);
