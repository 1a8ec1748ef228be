/*
 * Checks recorded playback values after edits to a whole selection. The fixture builds one bar
 * with four chords. Each test first selects that bar, since the editor takes its notes from the
 * selection, then runs the editor and reads the notes back from the bar.
 */
#include "score/edits/live_playback_editor.h"

#include "score/bars/bar_editor.h"
#include "score/selection/music_selection_list.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

// Four crotchets, all selected, the first and the last one recorded.
class LivePlayback : public testing::Test {
protected:
    LivePlayback() {
        BuildEmptyScore(music_, 1, 1);
        Bar& bar = *music_.GetStaveAt(0).GetBarAt(1);
        for (int i = 0; i < 4; ++i) {
            auto chord = MakeChord(i * 256, {35});
            Note& note = *chord->BuildNotes().begin();
            // True for 0 and 3, which gives velocities of 40 and 100. The two chords between lack
            // the flag and are the gap to be filled.
            if (i % 3 == 0) {
                note.SetLiveVelocity(40 + 20 * i);
                note.SetLiveFlag(Note::HasLiveVelocity, true);
            }
            BarEditor(bar, music_.GetMeter(1), edit_).InsertNoteRest(chord);
        }
    }

    std::vector<int> GetVelocities() {
        std::vector<int> velocities;
        for (const Item* const item : music_.GetStaveAt(0).GetBarAt(1)->Items())
            velocities.push_back(static_cast<const NoteRest&>(*item).Notes()[0].LiveVelocity());
        return velocities;
    }

    Music music_;
    EditContext edit_;
};

} // namespace

TEST_F(LivePlayback, VelocitiesLeadFromTheFirstRecordedNoteToTheLast) {
    music_.GetSelectionList().SelectRange(SelectionRange(music_, 1), edit_);
    LivePlaybackEditor(music_, edit_).Interpolate({}, {});
    // The chords stand 256 units apart, so each one is a third of the way further from 40 to 100,
    // which is 20.
    EXPECT_EQ(GetVelocities(), std::vector({40, 60, 80, 100}));
}

// A fraction like 0.2 is a little less than that: 40 would lose a unit.
TEST_F(LivePlayback, SharesAreExact) {
    music_.GetSelectionList().SelectRange(SelectionRange(music_, 1), edit_);
    LivePlaybackEditor editor(music_, edit_);
    const struct {
        int start;
        int duration;
        int percent;
        int newStart;
        int newDuration; // the end stays
    } cases[] = {{40, 200, 50, 20, 220}, {40, 200, 20, 8, 232}, {-40, 200, 60, -24, 184}};
    const Note& note =
        static_cast<const NoteRest&>(*music_.GetStaveAt(0).GetBarAt(1)->Items().At(0)).Notes()[0];
    for (const auto& each : cases) {
        editor.SetDurations(each.duration);
        // The note still holds the result of the case before, so the move is the difference to the
        // wanted start. In the first case the end is 40 + 200 = 240; half the start is 20, and the
        // duration grows to 220.
        editor.MoveStarts(each.start - note.LiveStart());
        editor.ScaleStarts(each.percent, false);
        EXPECT_EQ(note.LiveStart(), each.newStart);
        EXPECT_EQ(note.LiveDuration(), each.newDuration);
    }
}
