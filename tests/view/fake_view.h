/*
 * Gives focus policies a window and a page layout with round numbers, without a real score.
 * FakeView hands out a FakeGeometry, which works out pages, systems and bars from the bar number
 * alone. A test sets the selection, caret, cover or scroll behaviour, lets a policy move the view
 * and then reads transform.visible. Rectangles are written as left, top, right, bottom, and
 * heights grow upwards from 0 at the foot of a page.
 */
#pragma once

#include "document/score_layout_view.h"
#include "score/music.h"
#include "view/focus/score_focus_policy.h"
#include "view/geometry/score_geometry.h"
#include "view/geometry/view_transform.h"
#include "view/scroll_behaviour.h"
#include "view/view_appearance.h"

// Three pages of 2000 x 2800 in a row, 256 apart, each with two systems of one stave and four bars
// that are 400 wide.
class FakeGeometry : public ScoreGeometry {
public:
    static constexpr int kPages = 3;
    static constexpr int kBarsInSystem = 4;

    ScoreRect GetPageRect(int page) const override {
        const int left = page * 2256;
        return {left, 2800, left + 2000, 0};
    }
    ScoreRect GetPageMarginRect(int page) const override {
        return GetPageRect(page).WidenedBy(-200);
    }
    int GetPageCount() const override { return kPages; }
    // Limits the upper end only; a negative page comes back as it is.
    int LimitPage(int page) const override { return std::min(page, kPages - 1); }
    bool IsLeftHandPage(int page) const override { return page % 2 != 0; }
    // The gap before a page counts as part of it: x = 2000 gives 2256 / 2256 = 1, while 1999 still
    // gives 0. Whatever lies left of the first page gives 0.
    int GetPageAtX(int32_t x) const override { return LimitPage(std::max(x + 256, 0) / 2256); }
    // Bars count from 1 and pages from 0, so bar 8 is on page 0 and bar 9 on page 1. Nothing
    // limits the result: a bar above 24 gives a page that the row does not have.
    int GetPageIndexOfBar(int bar) const override { return (bar - 1) / (2 * kBarsInSystem); }
    BarLocation LocateBar(int) const override { return {}; }
    BarLocation LocatePoint(int32_t, int32_t) const override { return {}; }
    ScoreRect GetSystemRect(int bar) const override {
        const int page = GetPageIndexOfBar(bar);
        // Bars 1 to 4 are in the upper system and 5 to 8 in the lower one; bar 9 is at the top
        // again, a page further on.
        const int top = (bar - 1) / kBarsInSystem % 2 == 0 ? 2400 : 1200;
        return {page * 2256 + 200, top, page * 2256 + 1800, top - 128};
    }
    BarSpan GetSystemBars(int, int) const override { return {}; }
    ScoreRect GetStaveRect(int, int bar) const override { return GetSystemRect(bar); }
    ScoreRect GetBarRect(int, int bar) const override {
        ScoreRect area = GetSystemRect(bar);
        // Bar 6 is the second of its system and reaches from 200 + 400 = 600 to 1000.
        area.left += (bar - 1) % kBarsInSystem * 400;
        area.right = area.left + 400;
        return area;
    }
    ScoreRect GetShownBarRect(int bar) const override { return GetBarRect(0, bar); }
    // Spreads the 1024 positions of a bar over its 400 units: position 512 of bar 2 is at 200 +
    // 400 + 200 = 800.
    int32_t GetXAt(const BarPlace& place) const override {
        return GetBarRect(0, place.bar).left + place.position * 400 / 1024;
    }
    int32_t GetStaveCentreY(int, int bar) const override { return GetSystemRect(bar).CentreY(); }
    ScoreRect GetPlaybackLineRect(const BarPlace& place) const override {
        const ScoreRect area = GetSystemRect(place.bar);
        return {GetXAt(place), area.top, GetXAt(place), area.bottom};
    }
    ScoreRect GetSelectionRect(SelectionPart) const override { return selection; }
    ScoreRect GetItemRect(int, int bar, const Item&, bool, const BitMask192*) const override {
        return GetBarRect(0, bar);
    }
    ScoreRect GetObjectRect(int, int bar, const Editable&) const override {
        return GetBarRect(0, bar);
    }
    BarPlace GetSelectionStart(bool) const override { return caret; }
    int GetSelectionStave() const override { return 0; }
    float GetStaveHeight() const override { return 7; }
    BarPlace GetFollowedPlace() const override { return followed; }
    void SetFollowedPlace(const BarPlace& place) override { followed = place; }

    ScoreRect selection;
    BarPlace caret;
    BarPlace followed;
};

// A window of 500 x 250 pixels, which shows 2000 x 1000 units at first.
class FakeView : public ScoreLayoutView {
public:
    explicit FakeView(const ScoreRect& visible = {0, 1000, 2000, 0}) {
        // 2000 units on 500 pixels make 4 units a pixel, the scale for a zoom factor of 1.
        transform.window = {0, 0, 500, 250};
        transform.visible = visible;
    }

    // There is no score to return, so a policy that asks for one ends the test program.
    ScoreContext& GetScoreContext() const override { std::abort(); }
    const PartSelection& GetPart() const override { return part; }
    ScoreGeometry& GetGeometry() const override { return geometry; }
    const ViewTransform& GetViewTransform() const override { return transform; }
    void SetViewTransform(const ViewTransform& value) override { transform = value; }
    // Runs the policy at once and destroys it on return, so nothing of it is left for a later
    // layout.
    void SetFocusPolicy(std::unique_ptr<ScoreFocusPolicy> policy) override {
        policy->MoveFocus(*this);
    }
    const ScoreScrollBehaviour& GetScrollBehaviour() const override { return behaviour; }
    std::vector<ScoreRect> GetObscuredAreas(const ScoreRect& visible) const override {
        if (cover.IsEmpty()) return {};
        // The cover is kept relative to the window, so it is moved to wherever the given visible
        // part lies.
        return {cover.MovedBy(visible.left, visible.bottom)};
    }
    void SetCaption(const String&, bool) override {}
    void SetAppearance(const ViewAppearance&) override {}
    void Refresh() override {}

    // Mutable because GetGeometry is const but returns a reference through which the followed
    // place can be set.
    mutable FakeGeometry geometry;
    ViewTransform transform;
    ScoreScrollBehaviour behaviour;
    PartSelection part;
    ScoreRect cover; // from the lower left corner of the window, in score units
};
