#pragma once

#include "score/bars/system_stave_state.h"
#include "score/engraving/bar_range.h"
#include "score/engraving/engraving_styles.h"

#include <memory>
#include <span>

class Bar;
class LinesInProgress;
class MusicPainter;
class NoteRest;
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
        bool isAbsent = false; // the stave isn't drawn, only its notes on the staves beside

        bool Shows(const NoteRest& chord, const PartSelection& part) const;
    };
    void DrawLines(const Stretch& stretch);
    void DrawBars(const Stretch& stretch) { DrawBars({&stretch, 1}); }
    // Of a whole system: staves that show notes of each other are drawn together.
    void DrawBars(std::span<const Stretch> stretches);
    // The clef and the key at the start of a system. Answers where they end.
    int DrawSystemStart(const Stretch& stretch);

private:
    struct OpenStave;
    using OpenStaves = std::span<const std::unique_ptr<OpenStave>>;
    void DrawTogether(OpenStaves staves);
    void CollectBars(OpenStave& stave);
    void FollowNotes(OpenStave& stave);
    void EnterStave(const Stretch& stretch, const StaveState& state);
    int DrawSignsOfReturn(int x, const StaveState& state);
    void DrawLinesOf(const StaveType* type, int left, int right);
    void DrawBar(const Bar& bar, bool beginsSystem, OpenStave& stave);
    void CollectRestsBehindCues(const Bar& bar, OpenStave& stave);
    void DrawRestsBehindCues(const OpenStave& stave);
    void DrawMultirest(const Stretch& stretch, const BarRange& range, DrawnStaveState& state);
    void EnterStretch(const Stretch& stretch, LinesInProgress& lines);
    void TieIntoEndings(const Stretch& stretch, LinesInProgress& lines);
    void LookBeyond(const Stretch& stretch, LinesInProgress& lines);
    void RecordBars(const Stretch& stretch, const StaveState& state);

    MusicPainter& painter_;
    const EngravingStyles& styles_;
};
