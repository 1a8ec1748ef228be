/*
 * Opens real view windows on a sample score and checks what they show: pixels, recorded regions,
 * geometry, scroll places and the effect of view commands. A test changes the music, the selection
 * or the view, then reads the result from the view transform, the geometry or the visible pages.
 * Edits sit in a block of their own, since the scope must close before the views are asked what
 * has changed. Pictures and regions come from painting, so a test that needs them calls
 * UpdateWindow first. Score coordinates grow upwards, and at 100 % four of their units make one
 * pixel.
 */
#include "commands/command.h"
#include "gui/application/gui_framework.h"
#include "gui/surfaces/window_surface.h"
#include "layout/page.h"
#include "platform/gdi.h"
#include "platform/window.h"
#include "score/bars/bar.h"
#include "score/bars/bar_number.h"
#include "score/edits/selection_editor.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/options/score_options.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/time_signature.h"
#include "score/staves/system_stave.h"
#include "score/symbols/rehearsal_mark.h"
#include "score/undo/edit_history.h"
#include "view/click_area_info.h"
#include "view/commands/score_view_commands.h"
#include "view/edit/score_view_mouse_editor.h"
#include "view/geometry/score_geometry.h"
#include "view/plain_view_owner.h"
#include "view/sample_score.h"
#include "view/view_frame.h"

#include <gtest/gtest.h>

namespace {

constexpr int kMargin = 256; // of desk around the pages

// A quartet in a window, at 100 %.
class ScoreViewTest : public testing::Test {
protected:
    // The comma makes the framework start before the score is made, and owner is the first member,
    // so both come before any window. The sample has four staves, counted from 0, and 30 bars,
    // counted from 1.
    ScoreViewTest() : owner((StartGuiFramework(), MakeSampleScore(4, 30))) {
        view = Open(PartSelection());
    }

    // Paints the new view at once, so that its pages have pictures and regions when it is
    // returned. The fixture does not delete it; a test that closes a view early detaches it from
    // the score and then destroys its window.
    ScoreView* Open(const PartSelection& part) {
        ScoreView::Settings settings;
        settings.part = part;
        settings.isMaximized = true;
        auto* const opened = new ScoreView(&frame, owner, owner, settings);
        UpdateWindow(opened->GetHandle());
        return opened;
    }
    // A reference into the view's state, so a test that compares with an earlier place has to copy
    // the rectangle before it scrolls.
    const ScoreRect& Visible() const { return view->GetViewTransform().visible; }
    // Also the height of the page, as the lower edge of the page lies at 0.
    int PageTop() const { return view->GetGeometry().GetPageRect(0).top; }
    // Position matters for thumb codes only; the line and page steps in these tests leave it at 0.
    void Scroll(bool isHorizontal, ScrollCode code, int position = 0) {
        view->OnScroll(isHorizontal, code, position, nullptr);
    }
    // The colour of the window at a point of the score.
    COLORREF ColourAt(int32_t x, int32_t y) {
        // Paints what is still pending, else GetPixel would read the window as it was before the
        // last change.
        UpdateWindow(view->GetHandle());
        const POINT at = view->GetViewTransform().ScoreToPixel({x, y});
        return GetPixel(WindowSurface(view->GetHandle()).GetDC(), at.x, at.y);
    }
    // The note at position 0 in the first voice of bar 1, on the top stave. The pointer is not
    // checked, so the sample score must have a note there.
    NoteRest& FirstNote() { return *music.GetStaveAt(0).GetBarAt(1)->FindNoteRestItem(0, 1); }

    PlainViewOwner owner; // outlives its views
    // Declared behind the owner and therefore destroyed before it.
    ViewFrame frame;
    // Bound to the owner's music, so it has to stay below owner in the order of members.
    Music& music = owner.GetMusic();
    ScoreView* view = nullptr;
};

TEST_F(ScoreViewTest, ShowsPagesOnADesk) {
    const ScoreRect page = view->GetGeometry().GetPageRect(0);
    // Both points lie 500 units under the top of the page: the one 100 units left of the paper has
    // the colour of the desk, the one 100 units inside it is white.
    EXPECT_EQ(ColourAt(page.left - 100, page.top - 500), RGB(0xA9, 0xB4, 0xC2));
    EXPECT_EQ(ColourAt(page.left + 100, page.top - 500), RGB(255, 255, 255));
    ASSERT_FALSE(view->GetVisiblePages().empty());
    const ScoreView::FoundRegion found = view->FindRegionOf(FirstNote());
    ASSERT_TRUE(found.region);
    // What was recorded lies where the geometry says.
    const ScoreRect note = view->GetGeometry().GetItemRect(0, 1, FirstNote(), false, nullptr);
    // Regions are recorded relative to their page horizontally, so the page's x has to be added
    // before they are compared with the geometry.
    EXPECT_NEAR(found.page->x + found.region->left, note.CentreX(), 50);
}

TEST_F(ScoreViewTest, KnowsWhereSignsOfTheSystemAre) {
    Bar& bar = *music.GetSystemStave().GetBarAt(2);
    const Item& time = *bar.AddItem(std::make_shared<TimeSignature>(3, 4));
    auto made = std::make_shared<RehearsalMark>();
    made->SetDy(200, bar.Context(EditContext()));
    const Item& mark = *bar.AddItem(made);
    const Item& number = *bar.AddItem(std::make_shared<BarNumber>());
    const ScoreGeometry& geometry = view->GetGeometry();
    const ScoreRect system = geometry.GetSystemRect(2);

    // Stave -1 stands for the system stave. A time signature there covers the whole height of the
    // system, yet stays a narrow strip and does not take the width of the bar.
    const ScoreRect ofTime = geometry.GetItemRect(-1, 2, time, false, nullptr);
    EXPECT_EQ(ofTime.top, system.top);
    EXPECT_EQ(ofTime.bottom, system.bottom);
    EXPECT_LT(ofTime.right - ofTime.left, 100);

    const ScoreRect ofMark = geometry.GetItemRect(-1, 2, mark, false, nullptr);
    // The height of the mark counts from the centre of the top stave, here 200 units upwards. The
    // mark is a square of 160 units standing on that line, so its top is 360 above the centre.
    EXPECT_EQ(ofMark.bottom, geometry.GetStaveCentreY(0, 2) + 200);
    EXPECT_EQ(ofMark.top, ofMark.bottom + 160);
    EXPECT_EQ(ofMark.right, ofMark.left + 160);

    // A bar number gets the height of the top stave, not that of the system.
    const ScoreRect ofNumber = geometry.GetItemRect(-1, 2, number, false, nullptr);
    EXPECT_EQ(ofNumber.top, geometry.GetStaveRect(0, 2).top);
    EXPECT_EQ(ofNumber.bottom, geometry.GetStaveRect(0, 2).bottom);
}

TEST_F(ScoreViewTest, TellsWhereObjectsAreInTheWindow) {
    const std::vector<ClickAreaInfo> areas = view->GetItemRectangles({&FirstNote()});
    ASSERT_FALSE(areas.empty());
    const DrawnRegion& drawn = areas[0].area;
    const RECT there = areas[0].rectangle;
    EXPECT_EQ(areas[0].page, 0);
    // Four units make a pixel at 100 %, and rounding may cost one pixel. The height needs std::abs
    // because top is the larger value in the score but the smaller one in the window.
    EXPECT_NEAR(there.right - there.left, (drawn.right - drawn.left) / 4.0, 1);
    EXPECT_NEAR(there.bottom - there.top, std::abs(drawn.top - drawn.bottom) / 4.0, 1);

    const int before = Visible().top;
    Scroll(false, ScrollCode::PageDown);
    const std::vector<ClickAreaInfo> scrolled = view->GetItemRectangles({&FirstNote()});
    ASSERT_EQ(scrolled.size(), areas.size());
    // Scrolling down lowers the visible top, and the note moves up in the window by a quarter of
    // that: 400 units further down would put it 100 pixels higher.
    EXPECT_NEAR(scrolled[0].rectangle.top, there.top - (before - Visible().top) / 4.0, 1);
}

TEST_F(ScoreViewTest, ScrollsWithinTheDesk) {
    const ScoreRect start = Visible();
    Scroll(false, ScrollCode::LineDown);
    // One line is 128 units, or 32 pixels at 100 %. It is subtracted because y falls towards the
    // foot of the page.
    EXPECT_EQ(Visible().top, start.top - 128);
    // Twenty pages are more than the desk has, so the last steps run against its end and have to
    // stop exactly at the margin.
    for (int i = 0; i < 20; ++i)
        Scroll(false, ScrollCode::PageDown);
    EXPECT_EQ(Visible().bottom, -kMargin);
    for (int i = 0; i < 20; ++i)
        Scroll(false, ScrollCode::PageUp);
    EXPECT_EQ(Visible().top, PageTop() + kMargin);
    // Thumb position 0 is the left end of the desk, which lies a margin left of x = 0.
    Scroll(true, ScrollCode::ThumbTrack, 0);
    EXPECT_EQ(Visible().left, -kMargin);

    // The bars say the same.
    EXPECT_EQ(view->GetScrollPos(false), 0);
    EXPECT_EQ(view->GetScrollPos(true), 0);
    int low = 0, high = 0, shown = 0;
    view->GetScrollRange(false, low, high, shown);
    // The range covers the page and the desk both above and below it, hence two margins. Positions
    // count from the upper left corner of the desk and not in score coordinates, so both are 0
    // here.
    EXPECT_EQ(high, PageTop() + 2 * kMargin);
    EXPECT_EQ(shown, Visible().Height());
}

TEST_F(ScoreViewTest, TheWheelScrollsOrZooms) {
    const ScoreRect start = Visible();
    view->OnMouseWheel(KeyCode(), -100, 0, 0);
    // A turn of -100 scrolls three lines down, 3 * 128 = 384 units. With Shift the same turn goes
    // 384 units to the right.
    EXPECT_EQ(Visible().top, start.top - 3 * 128);
    view->OnMouseWheel(KeyCode(KeyCode::kShift), -100, 0, 0);
    EXPECT_EQ(Visible().left, start.left + 3 * 128);
    const int32_t centre = Visible().CentreY();
    view->OnMouseWheel(KeyCode(KeyCode::kCtrl), -200, 0, 0);
    // With Ctrl a negative turn enlarges, here from 1 to 1.5, and the middle of the window stays
    // over the same height of the score.
    EXPECT_EQ(view->GetViewTransform().zoom.factor, 1.5f);
    EXPECT_NEAR(Visible().CentreY(), centre, 2);
}

TEST_F(ScoreViewTest, AWholePageStaysWholeWhenThePaperChanges) {
    view->ZoomTo({ZoomSetting::WholePage});
    const float before = view->GetViewTransform().zoom.factor;
    {
        const ScopedEdit edit(music, u"Paper");
        MusicOptions& rules = music.GetEngravingRules();
        rules.SetPageHmm(2 * rules.GetPageHmm(kFullScore), edit);
    }
    // Paper of twice the size fits at half the factor. The tolerance of before / 20 is a tenth of
    // the expected value, which leaves room for the desk and for rounding.
    EXPECT_NEAR(view->GetViewTransform().zoom.factor, before / 2, before / 20);
}

TEST_F(ScoreViewTest, OnlyPagesThatChangedAreDrawnAgain) {
    // At a quarter of the size several pages fit in the window, which the test needs to tell pages
    // that changed from pages that did not.
    view->ZoomTo({ZoomSetting::Free, 0.25f});
    UpdateWindow(view->GetHandle());
    ASSERT_GE(view->GetVisiblePages().size(), 3u);
    // The addresses only serve to recognise a picture; nothing is read through them after the
    // edit.
    std::vector<const PagePicture*> before;
    for (const VisiblePage& page : view->GetVisiblePages())
        before.push_back(page.picture.get());

    const int lastBar = music.GetNumBars();
    {
        const ScopedEdit edit(music, u"Add Note");
        NoteRest note(0, 1, kQuarterNote);
        note.BuildNotes().Insert(Note(40, NaturalPitch(40)));
        NoteEntry(music, music.GetStaveAt(0), edit)
            .InsertNoteRest(note, music.GetBarStartPosition(lastBar));
    }
    // The edit in the last bar leaves the first page its very picture. The last visible page loses
    // its own and has none until the next paint, after which the new note has a region.
    EXPECT_EQ(view->GetVisiblePages().front().picture.get(), before.front());
    EXPECT_EQ(view->GetVisiblePages().back().picture.get(), nullptr);
    UpdateWindow(view->GetHandle());
    const NoteRest* const added = music.GetStaveAt(0).GetBarAt(lastBar)->FindNoteRestItem(0, 1);
    EXPECT_TRUE(view->FindRegionOf(*added).region);
}

TEST_F(ScoreViewTest, SelectedNotesChangeTheirColour) {
    // A copy, so that the rectangle stays the same for both counts whatever becomes of the page's
    // recording.
    const DrawnRegion head = *view->GetVisiblePages().front().regions.FindRegionOf(&FirstNote(), 0);
    const ScoreRect page = view->GetGeometry().GetPageRect(0);
    // Counts the pixels of exactly this colour in the note's rectangle. The x of a region needs
    // the left edge of the page added, while its y is used as it stands. Painting comes first, so
    // the count shows the current selection.
    const auto countInk = [&](COLORREF colour) {
        UpdateWindow(view->GetHandle());
        const POINT a = view->GetViewTransform().ScoreToPixel({page.left + head.left, head.top});
        const POINT b =
            view->GetViewTransform().ScoreToPixel({page.left + head.right, head.bottom});
        const WindowSurface surface(view->GetHandle());
        int count = 0;
        for (int y = a.y; y <= b.y; ++y)
            for (int x = a.x; x <= b.x; ++x)
                count += GetPixel(surface.GetDC(), x, y) == colour;
        return count;
    };
    constexpr COLORREF firstVoice = RGB(0x1C, 0x1C, 0xE0);
    EXPECT_EQ(countInk(firstVoice), 0);
    Stave& stave = music.GetStaveAt(0);
    // Nothing is painted here: the selection itself has to make the window ask for a paint, which
    // countInk then carries out.
    music.GetSelectionList().SelectItem(stave, *stave.GetBarAt(1), FirstNote(), 0, EditContext());
    EXPECT_GT(countInk(firstVoice), 5);
}

TEST_F(ScoreViewTest, FollowsWhatItsPartShows) {
    constexpr int32_t part = 3;
    owner.GetScore().GetScoreOptions().MakeOverridesForPart(part);
    // The part has only the second stave. The first note of the top stave therefore gets no region
    // in it, while the note at the same place one stave below does.
    music.GetParts().StorePartStaves(part, {&music.GetStaveAt(1)});
    view->ShowPart(PartSelection(part));
    UpdateWindow(view->GetHandle());
    EXPECT_FALSE(view->FindRegionOf(FirstNote()).region);
    const NoteRest* const shown = music.GetStaveAt(1).GetBarAt(1)->FindNoteRestItem(0, 1);
    EXPECT_TRUE(view->FindRegionOf(*shown).region);

    // Back to the score as it was left.
    view->ShowPart(PartSelection());
    EXPECT_EQ(view->GetViewTransform().zoom.factor, 1);
    // A place other than the start, so that coming back from the part shows whether the view
    // remembered where the full score stood.
    view->GoToPage(2);
    const ScoreRect left = Visible();
    view->ShowPart(PartSelection(part));
    view->ShowPart(PartSelection());
    EXPECT_EQ(Visible().left, left.left);
    EXPECT_EQ(Visible().top, left.top);
}

TEST_F(ScoreViewTest, TwoViewsShowTheSameEdit) {
    ScoreView* const second = Open(PartSelection());
    {
        const ScopedEdit edit(music, u"Rest");
        NoteRest rest(0, 1, kQuarterNote);
        NoteEntry(music, music.GetStaveAt(0), edit).InsertNoteRest(rest, 0);
    }
    // The edit takes the picture of the first page from both views, not just from the one opened
    // last.
    EXPECT_FALSE(view->GetVisiblePages().front().picture);
    EXPECT_FALSE(second->GetVisiblePages().front().picture);
    // The view leaves the score before its window goes. The other view must still be able to paint
    // the edited page afterwards.
    second->DetachFromScore();
    DestroyWindow(second->GetHandle());
    UpdateWindow(view->GetHandle());
    EXPECT_TRUE(view->GetVisiblePages().front().picture);
}

// Up to the last page, all would have to be laid out.
TEST_F(ScoreViewTest, ViewsBehindOthersLayOutTheirPagesWhenTheyAreSeen) {
    // The temporary ScopedEdit lives until the end of this statement, so the bars are complete
    // when the pages are counted in the next lines.
    music.AddBars(1, 90, kWholeNote, ScopedEdit(music, u"Bars"));
    PageLayouts& pages = owner.GetScore().GetPages();
    const int count = pages.GetPageCount(PartSelection());
    ASSERT_GT(count, 5);
    view->GoToPage(count - 1);
    UpdateWindow(view->GetHandle());
    ScoreView* const second = Open(PartSelection());
    // The second view, standing at the start, is now the current one. The first still stands on
    // the last page and would need every page before it laid out again after an edit.
    owner.SetCurrentView(*second);
    {
        const ScopedEdit edit(music, u"Rest");
        NoteRest rest(0, 1, kQuarterNote);
        NoteEntry(music, music.GetStaveAt(0), edit).InsertNoteRest(rest, 0);
    }
    // After the edit in bar 1 some pages are still without a layout, so the view behind has not
    // asked for its last page yet. Its next paint does, and it finds itself on the same page as
    // before.
    EXPECT_LT(pages.CountLaidOutPages(PartSelection()), count);
    second->DetachFromScore();
    DestroyWindow(second->GetHandle());
    UpdateWindow(view->GetHandle());
    EXPECT_EQ(view->GetVisiblePages().back().index, count - 1);
    EXPECT_TRUE(view->GetVisiblePages().back().picture);
}

// --- Where things are ---

TEST_F(ScoreViewTest, GeometryAgreesWithItself) {
    const ScoreGeometry& geometry = view->GetGeometry();
    EXPECT_EQ(geometry.GetPageRect(0).left, 160);
    // Runs through all bars and goes both ways: from a bar to its rectangle, and from the middle
    // of that rectangle back to the same page and bar.
    for (int bar = 1; bar <= music.GetNumBars(); ++bar) {
        const ScoreRect area = geometry.GetBarRect(2, bar);
        const ScoreRect system = geometry.GetSystemRect(bar);
        EXPECT_TRUE(system.Contains(area)) << bar;
        const BarLocation at = geometry.LocateBar(bar);
        const BarLocation found = geometry.LocatePoint(area.CentreX(), area.CentreY());
        EXPECT_EQ(found.page, at.page) << bar;
        EXPECT_EQ(found.system, 2) << bar; // the stave
        EXPECT_EQ(found.bar, at.bar) << bar;
        // LocateBar counts from 0 within the system, so a bar above 0 has its left neighbour on
        // the same line and the two have to touch without a gap.
        if (at.bar > 0) {
            EXPECT_EQ(geometry.GetBarRect(2, bar - 1).right, area.left) << bar;
        }
    }
    const ScoreRect first = geometry.GetSystemRect(1);
    const ScoreGeometry::BarSpan bars = geometry.GetSystemBars(1, 0);
    // The end of a span is the first bar behind it, so end - 1 is the last bar of the system and
    // must reach its right edge.
    EXPECT_EQ(geometry.GetBarRect(-1, bars.end - 1).right, first.right);
    // A bar behind the last one is taken as the end of the last: with 30 bars, bar 35 gives the x
    // of the end of bar 30. In the same way an x beside the pages gives the first or the last
    // page.
    EXPECT_EQ(geometry.GetXAt({music.GetNumBars() + 5, 0}),
              geometry.GetXAt({music.GetNumBars(), kBarEnd}));
    EXPECT_EQ(geometry.GetPageAtX(-100), 0);
    EXPECT_EQ(geometry.GetPageAtX(9'000'000), geometry.GetPageCount() - 1);
}

TEST_F(ScoreViewTest, SelectionsHaveAPlace) {
    const ScoreGeometry& geometry = view->GetGeometry();
    // The exclusive end of the first system is the first bar of the second one, so a selection up
    // to it crosses the line break.
    const int nextSystem = geometry.GetSystemBars(1, 0).end;
    const auto select = [&](int from, int to) {
        music.GetSelectionList().SelectRange(SelectionRange(1, from, kBarStart, 2, to, kBarEnd),
                                             EditContext());
    };
    select(2, 2);
    const ScoreRect bar = geometry.GetBarRect(1, 2);
    const ScoreRect one = geometry.GetSelectionRect(ScoreGeometry::SelectionStart);
    // A selection on staves 1 and 2 reaches from the top of the upper to the bottom of the lower
    // one.
    EXPECT_EQ(one.top, bar.top);
    EXPECT_EQ(one.bottom, geometry.GetBarRect(2, 2).bottom);
    EXPECT_EQ(one.left, bar.left);
    EXPECT_EQ(one.right, bar.right);

    select(2, nextSystem);
    const ScoreRect start = geometry.GetSelectionRect(ScoreGeometry::SelectionStart);
    const ScoreRect end = geometry.GetSelectionRect(ScoreGeometry::SelectionEnd);
    // Across the break the start piece runs to the right edge of its system and the end piece
    // begins at the left edge of the next. Only the whole selection contains both.
    EXPECT_EQ(start.right, geometry.GetSystemRect(1).right);
    EXPECT_EQ(end.left, geometry.GetSystemRect(nextSystem).left);
    EXPECT_LT(end.top, start.bottom);
    EXPECT_TRUE(geometry.GetSelectionRect(ScoreGeometry::WholeSelection).Contains(end));
}

TEST_F(ScoreViewTest, KeysSelectAllBarsOfAMultirest) {
    MusicSelectionList& selection = music.GetSelectionList();
    // Bars 3 to 6 are emptied on all four staves, since one stave with notes would keep them from
    // being shown as a multirest.
    selection.SelectRange(SelectionRange(0, 3, kBarStart, 3, 6, kBarEnd), EditContext());
    {
        const ScopedEdit edit(music, u"Multirest");
        SelectionEditor(music, edit).Delete({});
        owner.GetScore().GetScoreOptions().SetShowMultiRests(true, edit);
    }
    const struct {
        int command;
        int from;
        int start;
        int end;
    } cases[] = {{Command::ExtendSelectionRight, 2, 2, 6},
                 {Command::ExtendSelectionRightByABar, 2, 2, 6},
                 {Command::ExtendSelectionLeft, 7, 3, 7},
                 {Command::ExtendSelectionLeftByABar, 7, 3, 7}};
    // Extending from bar 2 to the right takes in the whole rest, giving 2 to 6 instead of 2 to 3.
    // From bar 7 to the left it gives 3 to 7. Steps and steps by a bar agree here.
    for (const auto& [command, from, start, end] : cases) {
        selection.SelectRange(SelectionRange(0, from, kBarStart, 0, from, kBarEnd), EditContext());
        DoViewCommand(*view, command);
        EXPECT_EQ(selection.GetRange().GetStartBar(), start) << command;
        EXPECT_EQ(selection.GetRange().GetEndBar(), end) << command;
    }
}

TEST_F(ScoreViewTest, ArrowsGoOnFromTheCaretAtABarRest) {
    MusicSelectionList& selection = music.GetSelectionList();
    selection.SelectRange(SelectionRange(1, 5, kBarStart, 1, 7, kBarEnd), EditContext());
    SelectionEditor(music, EditContext()).Delete({});
    Stave& stave = music.GetStaveAt(1);
    for (const auto& [command, bar] :
         {std::pair(Command::MoveOrSelectRight, 7), std::pair(Command::MoveOrSelectLeft, 6),
          std::pair(Command::MoveLeftALot, 5)}) {
        // Each round starts anew from the rest in bar 6, as the one before ended on another bar.
        // InputNotes turns the selection into a caret, and the arrow must leave the caret and
        // select again: right gives bar 7, left the rest of bar 6 itself, the long step bar 5.
        Bar& rest = *stave.GetBarAt(6);
        selection.SelectItem(stave, rest, *rest.FindItem(TypeCode::BarRest, 0, 0), 0,
                             EditContext());
        DoViewCommand(*view, Command::InputNotes);
        ASSERT_TRUE(selection.IsEmpty());
        DoViewCommand(*view, command);
        EXPECT_EQ(owner.GetInputMode(), Caret::None);
        const Selection* const selected = selection.GetFirst(PartSelection());
        ASSERT_TRUE(selected);
        EXPECT_EQ(selected->GetBarNumber(), bar);
        EXPECT_EQ(selected->GetStave(), &stave);
    }
}

TEST_F(ScoreViewTest, FacingPagesFollowTheArrowKeys) {
    view->ZoomTo({ZoomSetting::TwoPages});
    music.GetSelectionList().SelectItem(music.GetStaveAt(0), *music.GetStaveAt(0).GetBarAt(1),
                                        FirstNote(), 0, EditContext());
    ASSERT_GT(view->GetGeometry().GetPageCount(), 2);
    // The first bar behind the second page. The walk goes on until it is reached, so it includes
    // the turn to the next pair of pages, and the check for a third page above makes sure there is
    // one.
    const int end = view->GetPage(1)->GetEndBar();
    for (int bar = 1; bar < end;) {
        DoViewCommand(*view, Command::MoveOrSelectRight);
        bar = music.GetSelectionList().GetFirst(PartSelection())->GetBarNumber();
        ASSERT_TRUE(
            Visible().Contains(view->GetGeometry().GetSelectionRect(ScoreGeometry::WholeSelection)))
            << bar;
    }
}

TEST_F(ScoreViewTest, ASelectedPassageBecomesTheRectangleOfAPicture) {
    music.GetSelectionList().SelectRange(SelectionRange(1, 2, kBarStart, 2, 3, kBarEnd),
                                         EditContext());
    DoViewCommand(*view, Command::SelectGraphic);
    EXPECT_TRUE(music.GetSelectionList().IsEmpty());
    const GraphicRectangle& rectangle = view->GetMouseEditor().GetGraphicRectangle();
    ASSERT_TRUE(rectangle.IsValid());
    // The rectangle has to hold opposite corners of the passage: bar 2 on the upper stave and bar
    // 3 on the lower. The selection itself is given up.
    EXPECT_TRUE(rectangle.GetArea().Contains(view->GetGeometry().GetBarRect(1, 2)));
    EXPECT_TRUE(rectangle.GetArea().Contains(view->GetGeometry().GetBarRect(2, 3)));
}

TEST_F(ScoreViewTest, MarginsAreThoseOfTheLeftOrTheRightPage) {
    const EditContext edit;
    MusicOptions& rules = music.GetEngravingRules();
    constexpr float inside = 40;
    constexpr float outside = 10;
    // The plain margins are set as for a left page, with 10 outside and 40 towards the spine, and
    // those of the right page mirror them. So a wide left margin marks a right page, whichever of
    // the two page 0 is.
    rules.SetPageLMarginmm(outside, edit);
    rules.SetPageRMarginmm(inside, edit);
    rules.SetRightPageLMarginmm(inside, edit);
    rules.SetRightPageRMarginmm(outside, edit);
    const ScoreGeometry& geometry = view->GetGeometry();
    for (const int page : {0, 1}) {
        const ScoreRect text = geometry.GetPageMarginRect(page);
        const ScoreRect paper = geometry.GetPageRect(page);
        const bool hasWideLeft = text.left - paper.left > paper.right - text.right;
        EXPECT_EQ(!geometry.IsLeftHandPage(page), hasWideLeft) << page;
    }
}

// Else the far edge would seem to be on the page still.
TEST(GraphicRectangle, AHandleCanPassTheOppositeEdge) {
    GraphicRectangle rectangle;
    rectangle.Set({100, 90, 200, 50});
    rectangle.Grab(GraphicRectangle::TopLeft);
    // The left edge moves from 100 to 600 and passes the right one at 200; the top moves from 90
    // to 20 and passes the bottom at 50. The result is put in order again: 200 to 600 across, 50
    // down to 20.
    EXPECT_EQ(rectangle.Resized(500, -70, false), (ScoreRect{200, 50, 600, 20}));
}

TEST_F(ScoreViewTest, FromItsFirstToItsLastNoteABarOfAllStavesIsWhole) {
    // The range begins at position 0 and stops one unit before the end of bar 3, on one stave
    // only. The command widens it to full bars and to all staves, from -1 for the system stave to
    // 3.
    music.GetSelectionList().SelectRange(SelectionRange(0, 2, 0, 0, 3, kWholeNote - 1),
                                         EditContext());
    DoViewCommand(*view, Command::SelectBar);
    EXPECT_EQ(music.GetSelectionList().GetRange(), SelectionRange(-1, 2, kBarStart, 3, 3, kBarEnd));
}

// New bars come behind the last one, and move to other systems while they get their notes.
TEST_F(ScoreViewTest, PastedMusicIsInViewWhereverItCameToStand) {
    const auto select = [&](int first, int last) {
        music.GetSelectionList().SelectRange(SelectionRange(0, first, kBarStart, 3, last, kBarEnd),
                                             EditContext());
    };
    select(1, 12);
    DoViewCommand(*view, Command::Copy);
    select(30, 30);
    DoViewCommand(*view, Command::Paste);
    // Twelve bars pasted from bar 30 on end in bar 30 + 12 - 1 = 41, so eleven new ones were
    // needed.
    EXPECT_EQ(music.GetNumBars(), 41);
    const ScoreGeometry& geometry = view->GetGeometry();
    EXPECT_TRUE(Visible().Contains(geometry.GetSelectionRect(ScoreGeometry::SelectionEnd)));
}

} // namespace
