#include "score/edits/live_playback_editor.h"

#include "score/bar_editor.h"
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
    EXPECT_EQ(GetVelocities(), std::vector({40, 60, 80, 100}));
}
