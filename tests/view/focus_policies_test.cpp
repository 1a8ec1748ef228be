/*
 * Checks the arithmetic that decides which part of a score a view shows. The first tests take the
 * conversion between pixels and units and the placing of intervals by themselves; the others run
 * focus and zoom policies on a FakeView and compare the visible rectangle. Expected values follow
 * from the layout in FakeGeometry and from 4 units a pixel at a zoom factor of 1, so a change to
 * either changes the numbers here.
 */
#include "score/housestyle/text_style.h"
#include "score/text/text_item.h"
#include "view/focus/goto_policies.h"
#include "view/focus/interval_placement.h"
#include "view/focus/navigation_policies.h"
#include "view/focus/note_input_focus_policy.h"
#include "view/focus/text_edit_focus_policy.h"
#include "view/focus/zoom_levels.h"
#include "view/focus/zoom_policies.h"

#include "view/fake_view.h"

#include <gtest/gtest.h>

#include <ostream>

static std::ostream& operator<<(std::ostream& out, const Span& span) {
    return out << '[' << span.start << ", " << span.end << ']';
}
// gtest prints values with this when a comparison fails, in the order in which the rectangles are
// written in the tests.
std::ostream& operator<<(std::ostream& out, const ScoreRect& area) {
    return out << '{' << area.left << ", " << area.top << ", " << area.right << ", " << area.bottom
               << '}';
}

TEST(ViewTransform, ConvertsBetweenPixelsAndTheScore) {
    ViewTransform transform;
    transform.visible = {1000, 5000, 2000, 4000};
    // 10 pixels are 40 units to the right of 1000. In height, 20 pixels down are 80 units less
    // than 5000, as pixels count downwards and the score upwards.
    EXPECT_EQ(transform.PixelToScore({10, 20}).x, 1040);
    EXPECT_EQ(transform.PixelToScore({10, 20}).y, 4920);
    EXPECT_EQ(transform.ScoreToPixel({1040, 4920}).x, 10);
    EXPECT_EQ(transform.ScoreToPixel({1040, 4920}).y, 20);
    // 994 is 6 units left of the edge, -1.5 pixels, which becomes -2 and not -1.
    EXPECT_EQ(transform.ScoreToPixel({994, 5000}).x, -2); // halves go away from 0
    EXPECT_EQ(transform.PixelRectToScore({0, 10, 10, 30}), (ScoreRect{1000, 4960, 1040, 4880}));
    transform.zoom.factor = 1.5f;
    // At 1.5 a pixel is 4 / 1.5 units, so 10 pixels are 26.67, cut to 26. The way back gives 9.75,
    // which is rounded to 10, so the two lengths match again.
    EXPECT_EQ(transform.PixelsToScoreLength(10), 26);
    EXPECT_EQ(transform.ScoreLengthToPixels(26), 10);
}

// The window keeps its length and only moves. Of the candidates that are no longer than the window
// the longest wins, so the one of 80 beats both the one of 30 and the one of 150, which is too
// long for 100.
TEST(IntervalPlacement, TakesTheLongestThatFits) {
    const auto place = [](Span window, std::vector<IntervalPlacement> candidates) {
        ApplyPlacements(window, candidates);
        return window;
    };
    using enum IntervalPlacement::Kind;
    EXPECT_EQ(place({100, 200}, {{{500, 530}, Centre}, {{500, 580}, AlignStart}, {{0, 150}}}),
              (Span{500, 600}));
    EXPECT_EQ(place({100, 200}, {{{500, 600}, AlignEnd}}), (Span{500, 600}));
    // The middle of 10 to 20 is 15, and half of 101 is cut to 50, so the window starts at -35.
    EXPECT_EQ(place({0, 101}, {{{10, 20}, Centre}}), (Span{-35, 66}));
    // Too long to fit, so the window goes only as far as it must to lie within the interval: 50 to
    // the right here, 50 to the left in the next case.
    EXPECT_EQ(place({100, 200}, {{{150, 400}}}), (Span{150, 250}));
    EXPECT_EQ(place({100, 200}, {{{0, 150}}}), (Span{50, 150}));
    EXPECT_EQ(place({100, 200}, {}), (Span{100, 200}));
}

TEST(FocusPolicies, MoveTheViewAsFarAsNeeded) {
    struct Case {
        const char* what;
        std::shared_ptr<ScoreFocusPolicy> policy;
        ScoreRect before;
        ScoreRect after;
        ScoreRect selection = {};
    };
    using Align = AlignViewFocusPolicy;
    // Both numbers count windows or pages, to the right and upwards; negative ones go back or
    // down.
    const auto shift = [](float across, float up) {
        return std::make_shared<PageShiftNavigationFocusPolicy>(across, up);
    };
    const ScoreRect home = {0, 1000, 2000, 0};
    // Bar 5 shows a corner between 500 and 600, so the view stays. Bar 9 ends at 2856 and its top
    // is 2400; the view stops 192 beyond both, at 3048 and 2592. The same 192 follow the end of
    // the wide selection at 5000. A view beyond the pages returns until its middle is on their
    // edge: 6512 - 1000 = 5512 across, and 2800 + 500 = 3300 for the top. Nine tenths of 1000 make
    // 900 up, while the way down ends at -256, just below the page.
    const Case cases[] = {
        {"past the last page",
         std::make_shared<GotoPageFocusPolicy>(99),
         home,
         {4512, 2800, 6512, 1800}},
        {"a bar that is partly seen",
         std::make_shared<GotoBarFocusPolicy>(5),
         {500, 1100, 2500, 100},
         {500, 1100, 2500, 100}},
        {"a bar out of sight",
         std::make_shared<GotoBarFocusPolicy>(9),
         home,
         {1048, 2592, 3048, 1592}},
        {"the end of a wide selection",
         std::make_shared<GotoSelectionFocusPolicy>(),
         home,
         {3192, 1000, 5192, 0},
         {100, 500, 5000, 300}},
        {"back from beyond the pages",
         std::make_shared<GotoSelectionFocusPolicy>(),
         {8000, 1000, 10000, 0},
         {5512, 1000, 7512, 0}},
        {"up by nine tenths", shift(0, 1), home, {0, 1900, 2000, 900}},
        {"down to the desk below", shift(0, -1), {0, 1100, 2000, 100}, {0, 744, 2000, -256}},
        {"a page to the right", shift(1, 0), {0, 1000, 2300, 0}, {2256, 1000, 4556, 0}},
        {"pages to the right, past the last",
         shift(5, 0),
         {0, 1000, 2300, 0},
         {4512, 1000, 6812, 0}},
        {"to the end",
         std::make_shared<PageAbsoluteNavigationFocusPolicy>(1, 1),
         home,
         {4512, 2800, 6512, 1800}},
        {"limited to the pages",
         std::make_shared<ManualScoreFocusShifter>(99999, 99999, true),
         home,
         {5512, 3300, 7512, 2300}},
        {"a corner at a point",
         std::make_shared<Align>(100, Align::Near, 200, Align::Far),
         home,
         {100, 1200, 2100, 200}},
    };
    for (const Case& one : cases) {
        // A new view for each case, so that none starts where another has stopped.
        FakeView view(one.before);
        view.geometry.selection = one.selection;
        one.policy->MoveFocus(view);
        EXPECT_EQ(view.transform.visible, one.after) << one.what;
    }
}

// The tool window covers the selection at first. As it goes along with the window, its place has
// to be worked out again from the new visible part before the two are compared.
TEST(FocusPolicies, KeepClearOfToolWindows) {
    FakeView view;
    view.geometry.selection = {400, 500, 500, 400};
    view.cover = {300, 600, 700, 300};
    GotoSelectionFocusPolicy().MoveFocus(view);
    // Left of the middle: the selection shows right of the tool window.
    const ScoreRect& visible = view.transform.visible;
    const ScoreRect cover = view.cover.MovedBy(visible.left, visible.bottom);
    EXPECT_FALSE(cover.Overlaps(view.geometry.selection)) << visible;
    EXPECT_TRUE(visible.Contains(view.geometry.selection)) << visible;
}

TEST(FocusPolicies, ObeyTheScrollBehaviour) {
    FakeView view;
    view.geometry.selection = {4600, 2000, 4700, 1900};
    // Locking holds back the policy that goes to the selection, but not the one that follows a
    // selection being extended.
    view.behaviour.lockView = true;
    GotoSelectionFocusPolicy().MoveFocus(view);
    EXPECT_EQ(view.transform.visible, (ScoreRect{0, 1000, 2000, 0}));
    VerSelectExtendFocusPolicy(true).MoveFocus(view);
    EXPECT_NE(view.transform.visible, (ScoreRect{0, 1000, 2000, 0}));

    view.behaviour = {};
    view.behaviour.keepCentred = true;
    GotoSelectionFocusPolicy().MoveFocus(view);
    // The middle of the selection, 4650 and 1950, becomes the middle of the view: 1000 less on the
    // left and 500 more at the top.
    EXPECT_EQ(view.transform.visible, (ScoreRect{3650, 2450, 5650, 1450}));
}

// All calls share one view, and each starts from the visible part and the followed place that are
// left by the one before, so their order can't be changed.
TEST(NoteInputFocusPolicy, FollowsTheCaret) {
    FakeView view({0, 2800, 2000, 1800});
    const auto type = [&](int bar, int16_t position) {
        view.geometry.caret = {bar, position};
        NoteInputFocusPolicy().MoveFocus(view);
        return view.transform.visible;
    };
    EXPECT_EQ(type(2, 512), (ScoreRect{0, 2800, 2000, 1800})); // in sight already
    // On in the next system: its stave comes to the same height in the window.
    view.behaviour.snapToSystem = false;
    // The system of bar 5 lies 1200 below that of bar 2, so the view goes down by just that, from
    // 2800 to 1600.
    EXPECT_EQ(type(5, 0), (ScoreRect{0, 1600, 2000, 600}));
    // On the next page.
    const ScoreRect onPage2 = type(9, 0);
    EXPECT_TRUE(onPage2.Contains(view.geometry.GetBarRect(0, 9))) << onPage2;
    // The policy has to store the place of the caret in the geometry too, not only move the view.
    EXPECT_EQ(view.geometry.followed.bar, 9);
}

TEST(TextEditFocusPolicy, ShowsTheTextWithItsStave) {
    // The using declarations make the rectangle of the policy public, so it can be compared
    // without moving a view.
    struct Policy : TextEditFocusPolicy {
        using TextEditFocusPolicy::GetFocusRect;
        using TextEditFocusPolicy::TextEditFocusPolicy;
    };
    // Declared before the texts because they are given its address, so it outlives them.
    TextStyle centred;
    centred.SetAlignment(TextStyle::Align::Centre);
    const Text empty(0, StyledString(String(), &centred));
    const Text written(0, StyledString(String(u"dolce"), &centred));
    FakeView view;
    view.geometry.selection = {5000, 2100, 5010, 2050}; // below the stave, which is 128 high
    // An empty centred text has no width yet, so 160 are kept free on both sides of 5000. The top
    // comes from the stave at 2400 and the bottom from the selection at 2050.
    EXPECT_EQ(Policy(0, 1, &empty).GetFocusRect(view), (ScoreRect{4840, 2400, 5160, 2050}));
    EXPECT_EQ(Policy(0, 1, &written).GetFocusRect(view), (ScoreRect{5000, 2400, 5010, 2050}));
    // Without a stave, given as -1, the selection stands alone.
    EXPECT_EQ(Policy(-1, 1, &written).GetFocusRect(view), view.geometry.selection);
    view.geometry.selection = {5000, 1100, 5010, 1050}; // far away from it
    // With the text more than 1000 below the stave, the stave is left out instead of stretching
    // the rectangle over both.
    EXPECT_EQ(Policy(0, 1, &written).GetFocusRect(view), view.geometry.selection);
}

// The steps end at 0.125 and 16, however many are asked for. From a factor between two levels the
// first step goes to the next level in its direction, so 1.1 goes down to 1.
TEST(Zoom, StepsThroughTheLevels) {
    EXPECT_EQ(StepZoom(1, 1), 1.25f);
    EXPECT_EQ(StepZoom(16, 1), 16);
    EXPECT_EQ(StepZoom(0.125f, -1), 0.125f);
    EXPECT_EQ(StepZoom(1.1f, -1), 1);
    EXPECT_EQ(StepZoom(1, 100), 16);
}

TEST(Zoom, ChangesTheScaleAroundWhatCounts) {
    struct Case {
        const char* what;
        std::shared_ptr<ScoreFocusPolicy> policy;
        float factor;
        ScoreRect after;
    };
    const auto fit = [](ZoomSetting::Mode mode) {
        return std::make_shared<ZoomFocusPolicy>(ZoomSetting{mode});
    };
    // At 2 the window shows 1000 x 500 units around the old middle, 1000 and 500. At 1.25 it shows
    // 1600 x 800, and the point 0, 0 stays in its corner. The whole page needs 2800 units of
    // height, which makes the view 5600 wide; its left edge stops at -256 instead of centring the
    // page. The text width is the 1600 between the margins with 96 on each side, 1792 in all.
    const Case cases[] = {
        {"in around the middle",
         std::make_shared<ZoomStepFocusPolicy>(3),
         2,
         {500, 750, 1500, 250}},
        {"in at a corner",
         std::make_shared<ZoomStepAtPointFocusPolicy>(true, 0, 0),
         1.25f,
         {0, 800, 1600, 0}},
        {"to a rectangle",
         std::make_shared<ZoomToRectFocusPolicy>(ScoreRect{1000, 600, 1200, 500}),
         10,
         {1000, 600, 1200, 500}},
        {"page width", fit(ZoomSetting::PageWidth), 1, {0, 1000, 2000, 0}},
        {"whole page", fit(ZoomSetting::WholePage), 1000 / 2800.f, {-256, 2800, 5344, 0}},
        {"text width", fit(ZoomSetting::TextWidth), 2000 / 1792.f, {104, 948, 1896, 52}},
    };
    for (const Case& one : cases) {
        FakeView view;
        one.policy->MoveFocus(view);
        // Factors such as 1000 / 2800 are not exact in a float, so they are compared with a
        // tolerance; the rectangles are whole numbers and have to match.
        EXPECT_NEAR(view.transform.zoom.factor, one.factor, 1e-5) << one.what;
        EXPECT_EQ(view.transform.visible, one.after) << one.what;
    }
}

TEST(Zoom, OutKeepsTheSelectionAtItsPlace) {
    FakeView view;
    view.geometry.selection = {480, 260, 520, 240}; // a quarter from the left and from below
    ZoomStepFocusPolicy(-4).MoveFocus(view);
    EXPECT_EQ(view.transform.zoom.factor, 0.5f);
    // At 0.5 the window shows 4000 x 2000 units. A quarter of that before the middle of the
    // selection, 500 and 250, gives -500 on the left and -250 at the bottom.
    EXPECT_EQ(view.transform.visible, (ScoreRect{-500, 1750, 3500, -250}));
}

TEST(WindowRect, KeepsTheUpperLeftCorner) {
    FakeView view;
    WindowRectFocusPolicy({0, 0, 1000, 100}).MoveFocus(view);
    // The scale stays at 4 units a pixel, so 1000 x 100 pixels show 4000 x 400 units. The top
    // stays at 1000 and the bottom rises to 600.
    EXPECT_EQ(view.transform.visible, (ScoreRect{0, 1000, 4000, 600}));
}

TEST(RestoreViewState, KeepsAPageInSight) {
    FakeView view;
    RestoreViewStatePolicy({0, 0, 500, 250}, -256, 0, {ZoomSetting::Free, 1, 1}).MoveFocus(view);
    EXPECT_EQ(view.transform.visible, (ScoreRect{-256, 2800, 1744, 1800}));
    // The height counts down from the top of the page, so 0 gave 2800 above. 9000 would lie far
    // below the foot, and the view stops with its bottom at 0; at a factor of 2 it is 500 high.
    RestoreViewStatePolicy({0, 0, 500, 250}, 0, 9000, {ZoomSetting::Free, 2, 1}).MoveFocus(view);
    EXPECT_EQ(view.transform.visible, (ScoreRect{0, 500, 1000, 0}));
}
