/*
 * Gives engraving tests a score sketch, written as short text, and shows what becomes of it.
 * Engrave and EngraveStave write voices into the first bar and pass on to EngraveWritten, which
 * lays out the bar, places the notes of all staves together and answers the chords of one stave.
 * DrawFirstBar and DrawStaves run the whole stave drawer instead and answer the regions that
 * clicks would hit. The sketch keeps its notes between calls, so a test can write to several
 * staves or change items before it engraves.
 */
#pragma once

#include "score/engraving/note_engraver.h"
#include "score/engraving/stave_drawer.h"
#include "score/engraving/stave_signs.h"
#include "score/painting/drawn_region.h"
#include "score/painting/music_painter.h"
#include "score/staves/drawn_stave_state.h"
#include "support/drawing.h"
#include "support/score_sketch.h"

#include <gtest/gtest.h>

#include <memory>

// Places the notes of one bar, and answers those of a stave in their order.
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
        // An empty text writes nothing, while the text of the first voice starts the bar anew, so
        // no voices are left from an earlier call.
        if (!second.empty()) sketch.Write(index, 1, 2, second);
        if (!third.empty()) sketch.Write(index, 1, 3, third);
        return EngraveWritten(index);
    }
    std::vector<EngravedChord> EngraveWritten(int index, int number = 1) {
        // Spacing has to be found before the layout, and both before an item asks for its x.
        sketch.Respace();
        sketch.LayOut(number, number, 0);
        painter.AttachMusic(&sketch.music);
        // This list is complete before the first engraver gets it, since notes may be shown on a
        // neighbour stave further down.
        std::vector<DrawnStave> staves;
        for (const auto& stave : sketch.music.Staves())
            staves.push_back({stave.get(), -kStaveBelow * static_cast<int>(staves.size()), 0});
        std::vector<std::unique_ptr<NoteEngraver>> engravers;
        // Plain pointers stay good while the other vector grows, because each engraver has its own
        // place on the heap.
        std::vector<NoteEngraver*> together;
        for (const DrawnStave& drawn : staves) {
            const Bar& bar = *drawn.stave->GetBarAt(number);
            NoteEngraver& engraver =
                *engravers.emplace_back(std::make_unique<NoteEngraver>(painter, styles));
            engraver.SetStaves(*drawn.stave, staves);
            DrawnStaveState state(
                drawn.stave->GetPartStateAtBar(PartSelection(), number, kBeforeBarStart));
            state.SetNoteEngraver(&engraver);
            for (const Item* item : bar.Items())
                item->DrawOnStave(
                    bar.GetSpacing().GetXForPosition(kFullScore, item->Position(), true) +
                        item->GetDx(PartSelection()),
                    painter, state);
            together.push_back(&engraver);
        }
        // All staves are placed in one step before any is drawn, so that visitors and the notes of
        // their host stave can make way for each other.
        NoteEngraver::PlaceTogether(together);
        for (NoteEngraver* const engraver : together)
            engraver->Draw();
        const std::span<const EngravedChord> chords =
            together[static_cast<size_t>(index)]->Chords();
        // The chords are copied, since the engravers that own them end with this function. The
        // items they point to live on in the sketch.
        return {chords.begin(), chords.end()};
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

    // The same for all staves, one under the other.
    DrawnRegionList DrawStaves(int firstBar, int lastBar) {
        sketch.Respace();
        const int right = sketch.LayOut(firstBar, lastBar, 100);
        DrawnRegionList regions;
        const Drawing drawing(painter, sketch.music, regions, 4);
        // The full size is made at once, because the staves keep pointers to the entries and
        // growth would move them.
        std::vector<StaveSigns> signs(sketch.music.Staves().size());
        std::vector<DrawnStave> staves;
        for (const auto& stave : sketch.music.Staves())
            staves.push_back({stave.get(),
                              kTopStave - kStaveBelow * static_cast<int>(staves.size()), 0,
                              &signs[staves.size()]});
        std::vector<StaveDrawer::Stretch> stretches;
        // Each stretch also gets the list of all staves, so that notes and beams between staves
        // find their neighbours.
        for (const DrawnStave& stave : staves)
            stretches.push_back({stave.stave, stave.y, 0, right, firstBar, lastBar, {}, staves});
        StaveDrawer(painter, styles).DrawBars(stretches);
        return regions;
    }

    static constexpr int kTopStave = 1400;
    // Ten spaces of 32 units from one stave to the next: the second stave is drawn at 1400 - 320 =
    // 1080.
    static constexpr int kStaveBelow = 320;
    // Members are built in this order, and the styles need the music of the sketch.
    ScoreSketch sketch{3};
    EngravingStyles styles{sketch.music, PartSelection()};
    MusicPainter painter{PartSelection(), ScreenPainting};
};
