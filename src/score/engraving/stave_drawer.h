#pragma once

#include "score/bars/system_stave_state.h"
#include "score/engraving/bar_range.h"
#include "score/engraving/engraving_styles.h"

#include <span>
#include <vector>

class Bar;
class Item;
class LinesInProgress;
class MusicPainter;
class Stave;
class DrawnStaveState;
class StaveState;
class StaveType;

// Draws staves of a system: their lines, and the bars with everything that stands in them. The
// layout has written the places of the bars and their positions (BarSpacing); x is the page's.
class StaveDrawer {
public:
    StaveDrawer(MusicPainter& painter, const EngravingStyles& styles)
        : painter_(painter), styles_(styles) {}

    struct Stretch {
        const Stave* stave = nullptr;
        int y = 0;    // of the middle of the stave
        int left = 0; // of its lines
        int right = 0;
        int firstBar = 1;
        int lastBar = 1;
        std::span<const BarRange> ranges = {};   // where bars are shown as one
        std::span<const DrawnStave> staves = {}; // of the system: notes can go to the next one
    };
    void DrawLines(const Stretch& stretch);
    void DrawBars(const Stretch& stretch);
    // The clef and the key at the start of a system. Answers where they end.
    int DrawSystemStart(const Stretch& stretch);

private:
    void EnterStave(const Stretch& stretch, const StaveState& state);
    int DrawSignsOfReturn(int x, const StaveState& state);
    void DrawLinesOf(const StaveType* type, int left, int right);
    void DrawBar(const Bar& bar, bool beginsSystem, DrawnStaveState& state,
                 LinesInProgress& lines);
    void DrawRestsBehindCues(const Bar& bar, const StaveType* type);
    void DrawMultirest(const Stretch& stretch, const BarRange& range, DrawnStaveState& state);
    void EnterStretch(const Stretch& stretch, LinesInProgress& lines);
    void TieIntoEndings(const Stretch& stretch, LinesInProgress& lines);
    void LookBeyond(const Stretch& stretch, LinesInProgress& lines);
    void RecordBars(const Stretch& stretch, const StaveState& state);
    void DrawAids();

    struct HangingItem {
        const Item* item;
        const Bar* bar;
        int x;
        int halfStave;
    };

    MusicPainter& painter_;
    const EngravingStyles& styles_;
    std::vector<HangingItem> hanging_; // in the bars that are drawn
};
