/*
 * Drives the radar, a small map of the pages, with mouse events and checks what the score view
 * then shows. Clicks and drags go straight to the control's handlers, and the view's visible
 * rectangle tells the result. The fixture receives the control's callback and counts the ends of
 * drags. The second test lets the program run on and watches how many pages get laid out.
 */
#include "document/page_layouts.h"
#include "document/score.h"
#include "gui/gui_popup_window.h"
#include "toolwindows/radar_control.h"
#include "view/editing_fixture.h"
#include "view/focus/navigation_policies.h"

namespace {

class RadarControlTest : public EditingTest, protected RadarControlCallback {
protected:
    RadarControlTest() : EditingTest(2, 400) {
        parent.Show();
        view->GoToPage(0);
        radar.SetView(view);
    }
    // The middle of a page, when the first one stands at the left.
    POINT PointOnPage(int index) const {
        // The radar's height stands for the height of a page. If a page is 100 times as high as
        // the radar, a centre 3000 units from the first page's left edge lies at x = 30.
        const ScoreGeometry& geometry = view->GetGeometry();
        const ScoreRect page = geometry.GetPageRect(index);
        const int x = page.CentreX() - geometry.GetPageRect(0).left;
        return {x * RadarControl::kHeight / page.Height(), RadarControl::kHeight / 2};
    }
    int CountLaidOutPages() {
        return view->GetScore().GetPages().CountLaidOutPages(PartSelection(kFullScore));
    }
    ScoreRect Visible() const { return view->GetViewTransform().visible; }
    void DragEnded() override { ++drags; }

    GuiPopupWindow parent{&frame, u"Navigator"_s, 0, 0, 300, 130, 0};
    // Declared after the parent, whose address it takes, and so destroyed before it.
    RadarControl radar{&parent, *this, 1};
    int drags = 0;
};

TEST_F(RadarControlTest, AClickBringsTheViewThereAndADragMovesIt) {
    ASSERT_GT(view->GetGeometry().GetPageCount(), 3);
    // Two pixels of the radar, in units of the score: the mouse cannot aim more finely than whole
    // pixels.
    const int tolerance = view->GetGeometry().GetPageRect(0).Height() / RadarControl::kHeight * 2;
    const POINT second = PointOnPage(1);
    radar.OnMouseDown(kLeftButton, KeyCode(), second.x, second.y);
    radar.OnMouseUp(kLeftButton, KeyCode(), second.x, second.y);
    const ScoreRect page = view->GetGeometry().GetPageRect(1);
    EXPECT_NEAR(Visible().CentreX(), page.CentreX(), tolerance);
    EXPECT_NEAR(Visible().CentreY(), page.CentreY(), tolerance);
    // A click without any movement also counts as a drag that ended.
    EXPECT_EQ(drags, 1);

    // By as much as the pointer goes on the pages.
    const POINT start{radar.GetWidth() / 2, 50};
    radar.OnMouseDown(kLeftButton, KeyCode(), start.x, start.y);
    // The first move goes one pixel only, and the measuring starts after it. The next goes from 1
    // to 11, so the view has to move by ten pixels' worth of score.
    radar.OnMouseMove(kLeftButton, KeyCode(), start.x + 1, start.y);
    const int before = Visible().CentreX();
    radar.OnMouseMove(kLeftButton, KeyCode(), start.x + 11, start.y);
    EXPECT_NEAR(Visible().CentreX() - before, page.Height() / RadarControl::kHeight * 10,
                tolerance);
    radar.OnMouseUp(kLeftButton, KeyCode(), start.x + 11, start.y);
    EXPECT_FALSE(radar.HasCapture());
    EXPECT_EQ(drags, 2);
    radar.SetView(nullptr);
}

TEST_F(RadarControlTest, ShowsThePagesThatFollowThoseInView) {
    const int seen = CountLaidOutPages();
    // Pages are laid out while the program idles, so this waits up to 500 times 10 ms and stops at
    // the first change.
    for (int i = 0; i < 500 && CountLaidOutPages() == seen; ++i) {
        SleepMs(10);
        Drive({""}); // what waits
    }
    const int shown = CountLaidOutPages();
    EXPECT_GT(shown, seen);
    EXPECT_LT(shown, view->GetGeometry().GetPageCount()); // not all of them
    radar.SetView(nullptr);
}

} // namespace
