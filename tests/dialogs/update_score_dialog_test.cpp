/*
 * The dialogs that offer to update an older score are opened for a file version, and the tests
 * check which boxes can be used and what OK leaves in the options. The options belong to the
 * fixture, so what one dialog stores is what the next one begins with.
 */
#include "dialogs/files/update_score_appearance_options_dialog.h"
#include "dialogs/files/update_score_dialog.h"
#include "gui/application/gui_framework.h"
#include "platform/dialogs.h"
#include "platform/window.h"
#include "score/music.h"
#include "score/stream/score_stream_base.h"
#include "support/program_resources.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

using Options = ScoreUpdateOptions;

class UpdateDialogs : public testing::Test {
protected:
    UpdateDialogs() {
        StartGuiFramework();
        UseProgramResources();
        BuildEmptyScore(music, 1, 1);
    }
    static bool IsEnabled(const GuiDialog& dialog, int id) {
        return IsWindowEnabled(dialog.GetControl(id));
    }

    Music music;
    Options options;
};

TEST_F(UpdateDialogs, OfferWhatTheScoreNeeds) {
    UpdateScoreDialog dialog(nullptr, options, FileVersion(20, 0), music, u"Old.vlm"_s);
    dialog.Create();
    EXPECT_TRUE(dialog.GetText().EndsWith(u": Old.vlm"));
    constexpr int parts = 1016, aboutParts = 1019, sounds = 1017, aboutSounds = 1018;
    // For this version the parts can be updated, and the button that tells about them goes with
    // the box. Both controls for sounds are switched off.
    EXPECT_TRUE(IsEnabled(dialog, parts) && IsEnabled(dialog, aboutParts));
    EXPECT_FALSE(IsEnabled(dialog, sounds) || IsEnabled(dialog, aboutSounds));
    EXPECT_TRUE(dialog.IsButtonChecked(sounds)); // as it is for other scores
    dialog.CheckButton(parts, false);
    dialog.OnCommand(IDOK, 0, nullptr);
    EXPECT_FALSE(options.Has(Options::CreateVirtualParts));
    // A box that cannot be used keeps its choice: OK must not clear the flag because the box was
    // disabled for this score.
    EXPECT_TRUE(options.Has(Options::ResetSounds));

    // A second dialog on the same options has to show the choice made in the first.
    UpdateScoreDialog next(nullptr, options, FileVersion(20, 0), music, u"Older.vlm"_s);
    next.Create();
    EXPECT_FALSE(next.IsButtonChecked(parts));
    next.CheckButton(parts, true);
    // Cancel drops the check just made, so the flag is still off from before.
    next.OnCommand(IDCANCEL, 0, nullptr);
    EXPECT_FALSE(options.Has(Options::CreateVirtualParts));
}

TEST_F(UpdateDialogs, LooksAreCheckedTogether) {
    UpdateScoreAppearanceOptionsDialog dialog(nullptr, options, FileVersion(20, 0), music);
    dialog.Create();
    // Three of these eleven boxes can be used for this version; the number is printed with a
    // failure to tell which one is wrong.
    const struct {
        int id;
        bool isEnabled;
    } boxes[] = {{1002, false}, {1003, false}, {1005, false}, {1007, false},
                 {1008, false}, {1009, false}, {1013, false}, {1010, true},
                 {1011, false}, {1014, true},  {1015, true}};
    for (const auto& [id, isEnabled] : boxes)
        EXPECT_EQ(IsEnabled(dialog, id), isEnabled) << id;
    constexpr int checkAll = 3;
    dialog.OnCommand(checkAll, 0, nullptr);
    dialog.OnCommand(IDOK, 0, nullptr);
    // The updates in front of ResetSounds are those of the looks. They must all be set, also where
    // a box is disabled, so checking all does not stop at those the user could reach.
    for (int update = 0; update < Options::ResetSounds; ++update)
        EXPECT_TRUE(options.Has(update)) << update;
}

} // namespace
