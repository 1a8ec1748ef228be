/*
 * A preview of a score is placed on a borrowed dialog and must stay on a page that exists, both
 * when asked for one too many and when the score gets shorter beneath it. The disabled test shows
 * the same dialog to be looked at by hand. Both fill the score before they make the dialog,
 * because the preview is given a pointer to it.
 */
#include "dialogs/controls/score_preview.h"
#include "document/score.h"
#include "gui/application/gui_framework.h"
#include "gui/dialogs/gui_dialog.h"
#include "platform/dialogs.h"
#include "score/options/music_options.h"
#include "score/undo/edit_history.h"
#include "support/driven_program.h"
#include "support/program_resources.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

constexpr int kTimeSignatureDialog = 1230;
constexpr int kPicture = 108;
constexpr int kBars = 400;

void Start() {
    StartGuiFramework();
    UseProgramResources();
}

// Any dialog with a control to draw in.
class PreviewDialog : public GuiDialog {
public:
    explicit PreviewDialog(Score& score) : GuiDialog(ResId(kTimeSignatureDialog)), score_(score) {}

    void BuildControls() override {
        preview = std::make_unique<ScorePreview>(PartSelection(), this, kPicture, &score_);
        preview->SetPosition(0, 0);
        preview->SetSize(300, 400);
    }

    // Empty until BuildControls has run, so a test has to call Create before it uses the preview.
    std::unique_ptr<ScorePreview> preview;

private:
    Score& score_;
};

} // namespace

TEST(ScorePreview, DISABLED_Runs) {
    Start();
    Score score;
    BuildEmptyScore(score.GetMusic(), 2, kBars);
    PreviewDialog(score).DoModal();
}

TEST(ScorePreview, StaysOnAPageThatThereIs) {
    Start();
    Score score;
    Music& music = score.GetMusic();
    BuildEmptyScore(music, 2, kBars);
    PreviewDialog dialog(score);
    dialog.Create();
    ScorePreview& preview = *dialog.preview;
    const int last = score.GetPages().GetPageCount(PartSelection()) - 1;
    // Pages count from 0. With more than two of them, the last one differs from page 0, to which a
    // wrong number leads, and there is room to shrink.
    ASSERT_GT(last, 1);
    preview.SetPage(PartSelection(), last + 1);
    EXPECT_EQ(preview.GetPage(), 0);
    preview.SetPage(PartSelection(), last);
    EXPECT_EQ(preview.GetPage(), last);
    {
        // The edit has to be over before the preview looks at the pages again, hence the block of
        // its own.
        const ScopedEdit edit(music, u"Delete Bars");
        music.DeleteBars(2, kBars - 1, edit);
    }
    // The preview still stands on the page that was last before; this call moves it back among the
    // few that remain.
    preview.KeepPageInRange();
    EXPECT_LT(preview.GetPage(), last);
}
