/*
 * Moves the view over the row of pages and keeps what depends on its place in step. Scrolling,
 * zooming and jumps to a page, bar or item become a focus policy that ApplyFocusPolicy runs: the
 * policy may change transform_, an open text field follows or is closed and opened again, the
 * visible pages and scroll bars are brought up to date, and then the window is redrawn and the
 * owner told. FollowPageSize instead shifts transform_ itself and leaves the rest to its caller.
 * Vertical places grow upwards, so the top of a rectangle is its larger number, while scroll
 * positions grow downwards.
 */
#include "core/logging/diagnostics_options.h"
#include "core/maths.h"
#include "core/resources/res_id.h"
#include "document/page_layouts.h"
#include "document/score.h"
#include "layout/page.h"
#include "platform/window.h"
#include "score/items/item.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/score_options.h"
#include "score/selection/music_selection_list.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "view/focus/goto_policies.h"
#include "view/focus/navigation_policies.h"
#include "view/focus/zoom_policies.h"
#include "view/geometry/score_geometry.h"
#include "view/painting/page_picture.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/text/score_view_text.h"

#include <utility>

// Where the view looks: scrolling, zooming, and bringing things into view.

namespace {

constexpr int32_t kDeskMargin = 256; // around the pages
constexpr int32_t kLineStep = 128;   // that one click of a scroll arrow moves
constexpr int kNotch = 100;          // of the mouse wheel

} // namespace

// --- Policies ---

void ScoreView::SetFocusPolicy(std::unique_ptr<ScoreFocusPolicy> policy) {
    if (isDetached_) return;
    const ViewTransform before = transform_;
    policy->MoveFocus(*this);
    if (before == transform_) return;
    // FollowView can shift an open field by pixels as long as the zoom is the same. It also
    // returns false when no text is being edited; Interrupt then simply runs the update. Otherwise
    // the text is finished first and the field opened again on the pages found by the update.
    if (textEditor_->FollowView(before)) return UpdateVisiblePages();
    owner_.FinishTyping();
    textEditor_->Interrupt([this] { UpdateVisiblePages(); });
}

void ScoreView::ApplyFocusPolicy(std::unique_ptr<ScoreFocusPolicy> policy) {
    // The redraw and the notice to the owner follow even if the policy left the transform as it
    // was. Callers that want neither must return before they come here, as ScrollTo does.
    SetFocusPolicy(std::move(policy));
    ViewMoved();
}

void ScoreView::ViewMoved() {
    Invalidate();
    owner_.ViewChanged(*this, nullptr);
}

const ScoreScrollBehaviour& ScoreView::GetScrollBehaviour() const {
    return owner_.GetScrollBehaviour();
}

std::vector<ScoreRect> ScoreView::GetObscuredAreas(const ScoreRect& visible) const {
    // The area asked about need not be the one on screen, so a copy of the transform is given that
    // area before the pixels of the tool windows are turned into places in the score.
    ViewTransform shown = transform_;
    shown.visible = visible;
    std::vector<ScoreRect> areas;
    for (const GuiWindow* tool : owner_.GetFloatingToolWindows())
        if (tool->IsVisible())
            areas.push_back(shown.PixelRectToScore(ScreenToClientRect(tool->GetScreenRectangle())));
    return areas;
}

void ScoreView::RestoreView() {
    const ScoreOptions& options = score_.GetScoreOptions();
    ZoomSetting zoom;
    // The stored number is forced into the range of the modes before it is used as one.
    zoom.mode = static_cast<ZoomSetting::Mode>(
        Clamp<int>(options.GetSaveScoreZoomType(part_), ZoomSetting::Free, ZoomSetting::TextWidth));
    zoom.requested = options.GetSaveZoomFactor(part_);
    ApplyFocusPolicy(std::make_unique<RestoreViewStatePolicy>(
        GetClientRectangle(), options.GetSaveFirstPageXOffset(part_),
        options.GetSaveFirstPageYOffset(part_), zoom));
    // SetFocusPolicy skips this when the restored place equals the present one, so the list is
    // built here in any case.
    UpdateVisiblePages();
    if (visiblePages_.empty()) GoToPage(0);
}

void ScoreView::SaveView() const {
    ScoreOptions& options = score_.GetScoreOptions();
    // Parts that nobody has looked at begin at their first page, not where the score was left.
    for (const int32_t id : music_.GetParts().GetPartIds()) {
        // This copying is done just when the full score is saved, and leaves out the full score
        // itself, whose position is stored at the end. A view of a part stores no position but its
        // own.
        if (part_.part != kFullScore || id == kFullScore) continue;
        PartSelection part(id);
        part.force = true;
        options.SetSavedPagePosition(part, options.GetSaveFirstPageXOffset(id),
                                     options.GetSaveFirstPageYOffset(id));
    }
    // The vertical offset is stored as the distance from the top of the first page down to the top
    // of the view. With the page top at 3000 and the view top at 3256 it is -256: the view begins
    // above the page.
    const int32_t pageTop = geometry_->GetPageRect(0).top;
    options.SetSavedZoom(part_, transform_.zoom.mode, transform_.zoom.requested);
    options.SetSavedPagePosition(part_, transform_.visible.left, pageTop - transform_.visible.top);
}

// --- Targets ---

void ScoreView::GoToPage(int index) {
    ApplyFocusPolicy(std::make_unique<GotoPageFocusPolicy>(index));
}

void ScoreView::GoToBar(int bar) {
    {
        // The inner block ends the edit of the selection before the view moves. GoToPlace goes to
        // a bar without touching the selection.
        const ScopedEdit edit(music_, ResId(Texts::MoveSelection).GetString(), part_.part);
        music_.GetSelectionList().SelectRange(SelectionRange(music_, bar), edit);
    }
    ApplyFocusPolicy(std::make_unique<GotoBarFocusPolicy>(bar));
}

void ScoreView::GoToPlace(const BarPlace& place) {
    ApplyFocusPolicy(std::make_unique<GotoBarFocusPolicy>(place.bar));
}

void ScoreView::GoToItem(int stave, int bar, const Editable& item) {
    ApplyFocusPolicy(std::make_unique<GotoItemFocusPolicy>(stave, bar, item));
}

// --- Zoom ---

void ScoreView::ZoomOneStep(bool in) {
    ZoomBySteps(in, 1);
}

void ScoreView::ZoomBySteps(bool in, int count) {
    ApplyFocusPolicy(std::make_unique<ZoomStepFocusPolicy>(in ? count : -count));
}

void ScoreView::ZoomStepAt(bool in, int32_t x, int32_t y) {
    ApplyFocusPolicy(std::make_unique<ZoomStepAtPointFocusPolicy>(in, x, y));
}

void ScoreView::ZoomToRectangle(const ScoreRect& area) {
    ApplyFocusPolicy(std::make_unique<ZoomToRectFocusPolicy>(area));
}

void ScoreView::ZoomTo(const ZoomSetting& zoom) {
    ApplyFocusPolicy(std::make_unique<ZoomFocusPolicy>(zoom));
}

// --- Pages in the window ---

// Pages that stay in view keep their pictures.
void ScoreView::UpdateVisiblePages() {
    PageLayouts& pages = score_.GetPages();
    int dx = 0;
    // Works from the right edge to the left: the last page is found first, moved back to one that
    // is laid out, and the first page is then held at or before it. Both are raised to 0 at least,
    // so the loop below has a page to show even when the view lies beside the row.
    int last = std::max(pages.GetPageAtX(part_, transform_.visible.right, dx), 0);
    if (dx < 0 && last > 0) --last; // the gap before it
    last = std::max(pages.FindLaidOutPage(part_, last), 0);
    const int first = std::min(
        std::max(pages.GetPageAtX(part_, std::max(transform_.visible.left, 0), dx), 0), last);

    // Entries of pages that stay are moved over from the old list rather than made anew, which is
    // how their pictures survive. What is left in the old list goes away with it.
    VisiblePageList before = std::move(visiblePages_);
    visiblePages_.clear();
    for (int index = first; index <= last; ++index) {
        const auto known =
            std::find_if(before.begin(), before.end(),
                         [index](const VisiblePage& page) { return page.index == index; });
        if (known == before.end())
            visiblePages_.emplace_back(index, pages.GetPageX(part_, index));
        else
            visiblePages_.splice(visiblePages_.end(), before, known);
        VisiblePage& shown = visiblePages_.back();
        shown.x = pages.GetPageX(part_, index);
        const Page* const page = pages.GetPage(part_, index);
        // The picture is dropped when the page has another layout than the one it was kept for. A
        // page without a layout counts as 0.
        const int64_t layout = page ? page->GetId() : 0;
        if (std::exchange(shown.layout, layout) != layout) shown.Forget();
    }
    arePagesOutdated_ = false;
    // Remembered for FollowPageSize, which compares the page with this rectangle later to see how
    // far its corner has moved.
    if (!visiblePages_.empty()) firstPage_ = geometry_->GetPageRect(visiblePages_.front().index);
    UpdateScrollBars();
}

// Places count from the lower edge of the pages, and along their row. When the paper or the staves
// get another size, the view stays as far from the upper left corner of its page as it was.
bool ScoreView::FollowPageSize() {
    if (visiblePages_.empty()) return false;
    const ScoreRect page = geometry_->GetPageRect(visiblePages_.front().index);
    // A page that merely moved, with its size unchanged, does not shift the view.
    if (page.Width() == firstPage_.Width() && page.Height() == firstPage_.Height()) return false;
    transform_.visible =
        transform_.visible.MovedBy(page.left - firstPage_.left, page.top - firstPage_.top);
    firstPage_ = page;
    return true;
}

void ScoreView::OnSize(int width, int height) {
    // A window without an area has no place for a field, so the text is committed and the
    // transform left alone.
    if (width <= 0 || height <= 0) return CommitTextEdit();
    owner_.FinishTyping();
    // The text is finished before the policy runs, so the calls to FollowView and Interrupt inside
    // SetFocusPolicy find no open field. It is opened again once the window has its new transform.
    textEditor_->Interrupt([&] {
        ApplyFocusPolicy(std::make_unique<WindowRectFocusPolicy>(RECT{0, 0, width, height}));
    });
}

// --- Scroll bars ---

void ScoreView::SetScrollBarsEnabled(bool isOn) {
    hasScrollBars_ = isOn;
    UpdateScrollBars();
}

// To show a bar makes the window smaller, which can ask for the other one.
void ScoreView::UpdateScrollBars() {
    // A bar that comes or goes resizes the window, which can lead through OnSize and
    // UpdateVisiblePages back here. The flag ends that circle.
    if (isUpdatingScrollBars_) return;
    isUpdatingScrollBars_ = true;
    // The second round checks the vertical bar again after the horizontal one may have taken some
    // height.
    for (int i = 0; i < 2; ++i) {
        UpdateScrollBar(false);
        UpdateScrollBar(true);
    }
    isUpdatingScrollBars_ = false;
}

void ScoreView::UpdateScrollBar(bool isHorizontal) {
    // The platform's scroll positions are short: the row of pages counts in larger steps.
    const int step = isHorizontal ? kLineStep : 1;
    const ScoreRect& visible = transform_.visible;
    const int32_t extent =
        isHorizontal ? score_.GetPages().GetPagesExtent(part_) : geometry_->GetPageRect(0).top;
    const int32_t shown = isHorizontal ? visible.Width() : visible.Height();
    const int32_t position = isHorizontal ? visible.left : extent - visible.top;
    const bool isNeeded = hasScrollBars_ && shown < extent;
    if (isBarShown_[isHorizontal] != isNeeded) {
        isBarShown_[isHorizontal] = isNeeded;
        ShowScrollBar(isHorizontal, isNeeded);
    }
    if (!isNeeded) return;
    // The range has a desk margin at both ends, so position 0 lies one margin before the pages.
    // With a row 12800 wide the horizontal range ends at (12800 + 512) / 128 = 104, and a view
    // whose left edge is at 0 has position 256 / 128 = 2. Scroll does the reverse for the thumb.
    SetScrollRange(isHorizontal, 0, (extent + 2 * kDeskMargin) / step, shown / step);
    SetScrollPos(isHorizontal, (position + kDeskMargin) / step);
}

void ScoreView::OnScroll(bool isHorizontal, ScrollCode code, int position, EventWindow*) {
    Scroll(isHorizontal, code, 1, position);
}

void ScoreView::Scroll(bool isHorizontal, ScrollCode code, int count, int position) {
    const ScoreRect& visible = transform_.visible;
    // Sideways a page is cut to whole line steps: a width of 1000 gives 7 * 128 = 896.
    const int32_t page = isHorizontal ? visible.Width() / kLineStep * kLineStep : visible.Height();
    int32_t distance = 0; // to the right, or down
    switch (code) {
    case ScrollCode::LineUp:
        distance = -kLineStep * count;
        break;
    case ScrollCode::LineDown:
        distance = kLineStep * count;
        break;
    case ScrollCode::PageUp:
        distance = -page * count;
        break;
    case ScrollCode::PageDown:
        distance = page * count;
        break;
    case ScrollCode::ThumbPosition:
    case ScrollCode::ThumbTrack:
        // Turns the position back into a place and takes off where the view is now: horizontal
        // position 2 gives 2 * 128 - 256 = 0 as the new left edge. The count plays no part here.
        distance = isHorizontal
                       ? position * kLineStep - kDeskMargin - visible.left
                       : position - kDeskMargin - (geometry_->GetPageRect(0).top - visible.top);
        break;
    case ScrollCode::EndScroll:
        return;
    }
    ScrollTo(visible.left + (isHorizontal ? distance : 0),
             visible.bottom - (isHorizontal ? 0 : distance));
}

void ScoreView::ScrollTo(int32_t left, int32_t bottom) {
    using Align = AlignViewFocusPolicy;
    const int32_t highest =
        geometry_->GetPageRect(0).top - transform_.visible.Height() + kDeskMargin;
    // The lower edge may go one margin below the pages, and the upper edge one margin above them.
    // With a page top of 3000 and a view 2000 high, the bottom stays from -256 to 1256. In a view
    // 4000 high the upper limit becomes -744, below the lower one, so min and max put the two in
    // order.
    bottom = Clamp(bottom, std::min(highest, -kDeskMargin), std::max(highest, -kDeskMargin));
    if (left == transform_.visible.left && bottom == transform_.visible.bottom) return;
    ApplyFocusPolicy(std::make_unique<Align>(left, Align::Near, bottom, Align::Far));
}

// --- The mouse wheel ---

bool ScoreView::OnMouseWheel(KeyCode modifiers, int amount, int, int) {
    constexpr int linesWhenUnknown = 3;
    constexpr UINT wholePage = UINT32_MAX;
    if (modifiers.IsCtrl()) {
        static int rest = 0; // touchpads send parts of a notch
        // Parts add up while the wheel keeps its direction; a turn the other way starts again from
        // its own amount. Being static, the sum is shared by all views.
        rest = (rest < 0) == (amount < 0) ? rest + amount : amount;
        constexpr int kRounding = 2; // three thirds are a whole
        // Three parts of 33 make 99, and (99 + 2) / 100 is one step; two of them make 66 and wait.
        // What exceeds the whole steps is dropped when the sum is reset.
        const int steps = (std::abs(rest) + kRounding) / kNotch;
        if (steps == 0) return true;
        rest = 0;
        ZoomBySteps(amount < 0, steps);
        return true;
    }
    static const bool scrolls =
        GetDiagnosticsOption(DiagnosticsGroup::Miscellaneous, u"MouseWheelScrolling", true);
    if (!scrolls) return false;
    UINT lines = linesWhenUnknown;
    if (!SystemParametersInfo(SPI_GETWHEELSCROLLLINES, 0, &lines, 0)) lines = linesWhenUnknown;
    // Alt swaps the two ways of scrolling: it gives pages where the system is set to lines, and
    // lines where it is set to pages. In the latter case there is no number of lines to use, so
    // the default stands in.
    const bool scrollsPages = modifiers.IsAlt() != (lines == wholePage);
    if (lines == wholePage) lines = linesWhenUnknown;
    if (!scrollsPages) {
        // A notch of 100 with 3 lines gives 3 steps. A part of 33 would give 99 / 100 = 0 and is
        // raised to 1, so that small movements still scroll.
        const int count = std::max(std::abs(amount) * static_cast<int>(lines) / kNotch, 1);
        Scroll(modifiers.IsShift(), amount > 0 ? ScrollCode::LineUp : ScrollCode::LineDown, count,
               0);
        return true;
    }
    // Pages are not rounded: an amount of 50 moves half a page.
    const float pages = static_cast<float>(amount) / kNotch; // forwards: up, or to the left
    ApplyFocusPolicy(modifiers.IsShift()
                         ? std::make_unique<PageShiftNavigationFocusPolicy>(-pages, 0.f)
                         : std::make_unique<PageShiftNavigationFocusPolicy>(0.f, pages));
    return true;
}
