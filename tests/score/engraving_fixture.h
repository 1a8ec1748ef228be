#pragma once

#include "score/engraving/note_engraver.h"
#include "score/engraving/stave_drawer.h"
#include "score/painting/drawn_region.h"
#include "score/painting/music_painter.h"
#include "score/staves/drawn_stave_state.h"
#include "support/drawing.h"
#include "support/score_sketch.h"

#include <gtest/gtest.h>

// Places the notes of one bar, and answers them in their order.
class EngravingTest : public testing::Test {
protected:
    std::vector<EngravedChord> Engrave(const std::string& first, const std::string& second = "",
                                       const std::string& third = "") {
        return EngraveStave(0, first, second, third);
    }
    std::vector<EngravedChord> EngraveStave(int index, const std::string& first,
                                            const std::string& second = "",
                                            const std::string& third = "") {
        sketch.Write(index, 1, 1, first);
        if (!second.empty()) sketch.Write(index, 1, 2, second);
        if (!third.empty()) sketch.Write(index, 1, 3, third);
        return EngraveWritten(index);
    }
    std::vector<EngravedChord> EngraveWritten(int index) {
        sketch.Respace();
        sketch.LayOut(1, 1, 0);
        const Stave& stave = sketch.music.GetStaveAt(index);
        painter.AttachMusic(&sketch.music);
        NoteEngraver engraver(painter, styles);
        NoteEngraver::Neighbour above, below;
        if (index > 0) above = {&sketch.music.GetStaveAt(index - 1), kStaveBelow};
        if (index + 1 < sketch.music.GetNumStaves())
            below = {&sketch.music.GetStaveAt(index + 1), -kStaveBelow};
        engraver.SetNeighbours(above, below);
        DrawnStaveState state(stave.GetPartStateAtBar(PartSelection(), 1, kBeforeBarStart));
        state.SetNoteEngraver(&engraver);
        for (const Item* item : stave.GetBarAt(1)->Items())
            item->DrawOnStave(stave.GetBarAt(1)->GetSpacing().GetXForPosition(
                                  kFullScore, item->Position(), true) +
                                  item->GetDx(PartSelection()),
                              painter, state);
        engraver.Finish();
        return {engraver.Chords().begin(), engraver.Chords().end()};
    }

    // Where clicks reach what the first bar of the first stave shows.
    DrawnRegionList DrawFirstBar() {
        constexpr int left = 200;
        sketch.Respace();
        const int right = sketch.LayOut(1, 1, 100);
        DrawnRegionList regions;
        const Drawing drawing(painter, sketch.music, regions);
        StaveDrawer(painter, styles).DrawBars({&sketch.music.GetStaveAt(0), left, 0, right, 1, 1});
        return regions;
    }

    static constexpr int kStaveBelow = 320;
    ScoreSketch sketch{3};
    EngravingStyles styles{sketch.music, PartSelection()};
    MusicPainter painter{PartSelection(), ScreenPainting};
};
