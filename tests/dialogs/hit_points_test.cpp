/*
 * Checks the list of hit points and the timecode dialog against an empty score of two staves and
 * eight bars. The tests edit cells and press buttons by calling the handlers directly, so no user
 * input is needed. The list works on points of its own, while the dialog writes to the video
 * settings, the position and the undo history of the open score. Times are compared as whole
 * numbers, so a lost frame shows up.
 */
#include "core/resources/resource_number.h"
#include "dialogs/video/hit_point_list_control.h"
#include "dialogs/video/timecode_settings_dialog.h"
#include "document/open_score.h"
#include "document/score.h"
#include "document/time_text.h"
#include "gui/application/gui_framework.h"
#include "gui/dialogs/gui_dialog.h"
#include "platform/dialogs.h"
#include "score/options/music_options.h"
#include "score/playback/playback_data.h"
#include "score/undo/edit_history.h"
#include "support/program_resources.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

enum Column { Time, Place, Name };
constexpr int kList = 100;
constexpr int kScoreStart = 107;
constexpr int kVideoStart = 108;
constexpr int kStartsWithScore = 1044;
constexpr int kStartsLater = 1045;

class Grid : public HitPointListControl {
public:
    using HitPointListControl::HitPointListControl;
    // Hands the text to the handler for edited cells, and so skips the edit field and its focus.
    void Type(int row, int column, const String& text) { CellEdited(text, row, column, 0); }
};

class HitPoints : public testing::Test {
protected:
    HitPoints() {
        StartGuiFramework();
        UseProgramResources();
        auto made = std::make_unique<Score>();
        BuildEmptyScore(made->GetMusic(), 2, 8);
        score = std::make_unique<OpenScore>(std::move(made), nullptr);
    }

    Music& GetMusic() const { return score->GetMusic(); }
    VideoSettings& Video() const { return GetMusic().GetPlaybackData().video; }

    std::unique_ptr<OpenScore> score;
};

} // namespace

TEST_F(HitPoints, KeepTheirFramesHoweverOftenTheyAreEdited) {
    GuiDialog dialog(ResId(1911_dialog));
    dialog.Create();
    Grid grid(&dialog, kList, *score);
    grid.AddPoint();
    // Both ways of counting have a frame 13 in the fifth second: drop-frame counting leaves out
    // the numbers 00 and 01 only, at the start of nine minutes in ten.
    for (const TimecodeFrameType type : {TimecodeFrameType::F24, TimecodeFrameType::F2997Drop}) {
        const ScopedEdit edit(GetMusic(), u"Timecode");
        GetMusic().GetEngravingRules().SetTimeCodeFrameRate(static_cast<int32_t>(type), edit);
        GetMusic().GetEngravingRules().SetTimeCodeDisplay(0, edit);
        grid.Type(0, Time, u"00:00:05:13");
        // Typing back what the cell shows must lose nothing. A conversion that rounded down by a
        // frame would be ten frames off after this loop.
        for (int i = 0; i < 10; ++i)
            grid.Type(0, Time, grid.GetItemText(0, Time));
        EXPECT_EQ(grid.GetItemText(0, Time), u"00:00:05:13");
    }
    // Texts that show less than the time has change nothing either.
    const int64_t time = grid.GetPoints().At(0).Time;
    // This display shows whole seconds, but the stored time has 13 frames more, about 0.43 seconds
    // at 29.97 frames a second. Taking the text at its word would cut them off.
    const ScopedEdit edit(GetMusic(), u"Timecode");
    GetMusic().GetEngravingRules().SetTimeCodeDisplay(1, edit);
    grid.Type(0, Time, u"00:00'05\"");
    EXPECT_EQ(grid.GetPoints().At(0).Time, time);
}

TEST_F(HitPoints, StandInTheOrderOfTheirTimesAndAreStoredAsOneStep) {
    GuiDialog dialog(ResId(1911_dialog));
    dialog.Create();
    Grid grid(&dialog, kList, *score);
    for (int i = 0; i < 3; ++i)
        grid.AddPoint();
    grid.Type(0, Time, u"20");
    grid.Type(0, Time, u"10");
    grid.Type(0, Time, u"30");
    grid.Type(0, Name, u"Door");
    EXPECT_EQ(grid.GetItemText(0, Name), u"Hit 02");
    // Ten seconds are 16.67 beats: four bars of four beats, then 0.67 of the first beat in bar 5.
    EXPECT_EQ(grid.GetItemText(0, Place), u"5.1.67"); // at 100 beats a minute
    // The earliest point goes from 10 seconds to -1, which is before the first bar.
    grid.ShiftAll(-11 * kTimePerSecond);
    EXPECT_EQ(grid.GetItemText(0, Place), u"<1.1");
    // Read as 10:00:05:13, this is far beyond the eight bars. The point therefore moves from the
    // first row to the last, where the next line looks for it.
    grid.Type(0, Time, u"10000513"); // a timecode without its colons
    EXPECT_TRUE(grid.GetItemText(2, Place).StartsWith(u">8."));
    // The points are still the list's own; none of the edits has reached the score.
    EXPECT_EQ(Video().GetHitPoints().Count(), 0);
}

TEST_F(HitPoints, TimesOfScoreAndFilmMoveTogether) {
    score->GetCurrentPosition()->time = 7 * kTimePerSecond;
    Video().AddHitPoint({4 * kTimePerSecond, u"Door"}, false, EditContext());
    for (const bool isLater : {true, false}) {
        TimecodeSettingsDialog dialog(nullptr, *score, PartSelection());
        dialog.Create();
        dialog.SetControlText(kScoreStart, u"2");
        dialog.SetControlText(kVideoStart, u"3");
        dialog.CheckButton(kStartsWithScore, !isLater);
        dialog.CheckButton(kStartsLater, isLater);
        dialog.OnCommand(IDOK, 0, nullptr);
        // A film that starts later counts from the start of the score, 2 + 3 = 5 seconds; one that
        // starts with the score takes its 2.
        EXPECT_EQ(Video().GetVideoStartTime(), (isLater ? 5 : 2) * kTimePerSecond);
        // The position moves by the change of the start, 7 + 2 = 9. The second pass leaves the
        // start at 2, so the position must not move again.
        EXPECT_EQ(score->GetCurrentPosition()->time, 9 * kTimePerSecond);
        EXPECT_EQ(Video().GetHitPoints().At(0).Time, 4 * kTimePerSecond);
    }
    // Each pass made one step. Undoing both brings back the start at 0, and the redo of the first
    // moves the position once more.
    GetMusic().GetHistory().Undo();
    GetMusic().GetHistory().Undo();
    EXPECT_EQ(Video().GetScoreStartTime(), 0);
    EXPECT_EQ(score->GetCurrentPosition()->time, 7 * kTimePerSecond);
    GetMusic().GetHistory().Redo();
    EXPECT_EQ(score->GetCurrentPosition()->time, 9 * kTimePerSecond);
}

TEST_F(HitPoints, TheFirstStandsWhereTheMusicBeginsInTheFilm) {
    constexpr int64_t start = 600 * kTimePerSecond;
    auto made = std::make_unique<Score>();
    BuildEmptyScore(made->GetMusic(), 1, 8);
    // The start has to be set before the score is opened, since the position is looked at straight
    // after that.
    made->GetMusic().GetPlaybackData().video.SetScoreStartTime(start, EditContext());
    EXPECT_EQ(OpenScore(std::move(made), nullptr).GetCurrentPosition()->time, start);
}

TEST_F(HitPoints, TypedTimesCountInTheFramesThatAreChosenBesideThem) {
    constexpr int thirtyFrames = 135;
    TimecodeSettingsDialog dialog(nullptr, *score, PartSelection());
    dialog.Create();
    // Each button of the group gets its state, so that just one is ticked when OK reads them.
    for (int button = 130; button <= 136; ++button)
        dialog.CheckButton(button, button == thirtyFrames);
    // Frame 29 is the last one at 30 frames a second and doesn't exist at 24 or 25. The text must
    // be read at the rate ticked in the dialog.
    dialog.SetControlText(kScoreStart, u"10:00:00:29");
    dialog.OnCommand(IDOK, 0, nullptr);
    EXPECT_EQ(Video().GetScoreStartTime(), TimecodeToTime(10, 0, 0, 29, TimecodeFrameType::F30));
}
