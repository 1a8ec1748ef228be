/*
 * Shows a strip of small pages around the visible part of a score and moves the view by mouse.
 * OnViewMoved leads to Recalculate, which picks the pages and sets the width; a timer then draws
 * missing or stale pictures one at a time into pages_, and OnPaint puts together what is there.
 * Mouse moves are turned into places on the pages and given to the view as focus policies. Since a
 * move of the view can shift the strip itself, left_ and anchor_ have to be kept in step.
 */
#include "toolwindows/radar_control.h"

#include "document/page_layouts.h"
#include "document/score.h"
#include "graphics/gui_font.h"
#include "gui/screen.h"
#include "gui/surfaces/window_paint_surface.h"
#include "layout/page.h"
#include "platform/gdi.h"
#include "platform/rectangles.h"
#include "platform/window.h"
#include "score/music.h"
#include "score/options/score_options.h"
#include "score/painting/drawn_region.h"
#include "score/painting/music_painter.h"
#include "view/focus/navigation_policies.h"
#include "view/geometry/score_geometry.h"
#include "view/painting/page_picture.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"

#include <algorithm>
#include <utility>

namespace {

constexpr GuiColor kDesk = 0x000000;
constexpr GuiColor kPaper = 0xDEDEE6;
constexpr GuiColor kFrame = 0x525252;
constexpr GuiColor kDragFrame = 0x1C1CE0;
constexpr GuiColor kNumber = 0x00BBFF;
constexpr GuiColor kShadow = 0x808080;

constexpr int kNumberSize = 18; // pixels

// Of a view: below, it shows the pages itself, and those here stay as they are.
constexpr float kSmallestZoom = 0.1F;
constexpr int kEdge = 5;         // pixels: the view scrolls while the pointer is held there
constexpr int kFullSpeed = 20;   // pixels beyond
constexpr int kScrollStep = 200; // ms
// Pages are drawn one by one while nothing else is to be done, after edits a little later (ms).
constexpr int kNextPage = 20;
constexpr int kAfterEdit = 1000;

void Frame(GraphicSurface& surface, const RECT& area, GuiColor colour) {
    surface.FillRect(RECT{area.left, area.top, area.right, area.top + 1}, colour);
    surface.FillRect(RECT{area.left, area.bottom - 1, area.right, area.bottom}, colour);
    surface.FillRect(RECT{area.left, area.top, area.left + 1, area.bottom}, colour);
    surface.FillRect(RECT{area.right - 1, area.top, area.right, area.bottom}, colour);
}

// Made at the first call and not deleted, so no destructor runs for it at exit.
const GuiFont& GetNumberFont() {
    static const GuiFont& font = *new GuiFont([] {
        FontSpec spec;
        spec.faceName = u"Arial";
        spec.size = kNumberSize;
        spec.bold = true;
        return spec;
    }());
    return font;
}

// Below and at the right: the view lies on the pages.
void DrawShadow(GraphicSurface& surface, const RECT& area) {
    constexpr int depth = 2; // pixels
    surface.FillRect(RECT{area.left + depth, area.bottom, area.right + depth, area.bottom + depth},
                     kShadow);
    surface.FillRect(RECT{area.right, area.top + depth, area.right + depth, area.bottom + depth},
                     kShadow);
}

// Page and part are both in client pixels, and the source starts at their offset: with a page at x
// 70 and a part from x 90, copying begins at column 20 of the picture.
void Copy(GraphicSurface& surface, const PagePicture& picture, const RECT& page, const RECT& part) {
    const RECT shown = platform::Intersection(page, part);
    if (!platform::IsEmpty(shown))
        surface.CopyFrom(shown, picture.GetSurface(),
                         {shown.left - page.left, shown.top - page.top});
}

// The same colours on grey paper.
TVArray<GuiColor> Shade(const PagePicture& picture) {
    BITMAPINFOHEADER header{};
    const std::vector<BYTE> bits =
        picture.GetSurface().GetBitmap().GetBits(picture.GetSurface(), BitmapLook::Picture, header);
    const int width = picture.GetWidth(), height = picture.GetHeight();
    // Rows of a 24-bit bitmap are padded to a multiple of four bytes: 70 pixels take 210 bytes,
    // and the stride is 212.
    const size_t stride = (static_cast<size_t>(width) * 3 + 3) & ~size_t{3};
    TVArray<GuiColor> colours(width * height);
    // With fewer bytes than the stride asks for, the loop would read beyond the buffer.
    if (bits.size() < stride * static_cast<size_t>(height)) return colours;
    // Scales a channel so that white becomes the paper colour and black stays black: 128 on 0xDE
    // gives 128 * 222 / 255 = 111. The mask drops the higher channels that the shift leaves in
    // paper.
    const auto dim = [](BYTE part, GuiColor paper) { return part * (paper & 0xFF) / 0xFF; };
    for (int y = 0; y < height; ++y) {
        // The bitmap holds its lowest row first, the result its top row first.
        const BYTE* pixel = bits.data() + stride * static_cast<size_t>(height - 1 - y);
        for (int x = 0; x < width; ++x, pixel += 3)
            colours[y * width + x] = dim(pixel[2], kPaper >> 16) << 16 |
                                     dim(pixel[1], kPaper >> 8) << 8 | dim(pixel[0], kPaper);
    }
    return colours;
}

} // namespace

RadarControl::RadarControl(EventWindow* parent, RadarControlCallback& listener, int id)
    : CustomControl(parent, String(), id, 0, 0, 2 * kHeight, kHeight), listener_(listener) {}

RadarControl::~RadarControl() {
    // The view is used here, so it has to outlive this control or be taken away with
    // SetView(nullptr) before.
    if (view_) view_->GetScore().RemoveListener(*this);
}

void RadarControl::SetView(ScoreView* view) {
    if (view == view_) return;
    if (view_) view_->GetScore().RemoveListener(*this);
    view_ = view;
    if (view_) view_->GetScore().AddListener(*this);
    drag_ = Drag::None;
    pages_.clear();
    // Differs from a real zoom, so Recalculate starts the strip at the first page that the new
    // view shows.
    viewZoom_ = 0;
    OnViewMoved();
}

void RadarControl::OnViewMoved() {
    if (!view_) return;
    if (view_->GetPart().part != part_.part) {
        part_ = view_->GetPart();
        // The same index now stands for a page of another part, so the old pictures can't serve
        // even for a while.
        pages_.clear();
    }
    const bool isTooSmall = view_->GetViewTransform().zoom.factor < kSmallestZoom;
    if (!isTooSmall || pages_.empty()) Recalculate();
}

void RadarControl::PagesChanged(int32_t part, const PageChanges& changes) {
    if (!view_ || part != part_.part) return;
    // From firstLayout on, all pages count as changed, before it those of the redraw range, both
    // ends included. With firstLayout 5 and a redraw of 2 to 3, page 4 keeps its picture. Pages
    // without an entry need no mark, as DrawOnePage takes them anyway.
    for (auto& [index, page] : pages_)
        if (index >= changes.firstLayout ||
            (index >= changes.firstRedraw && index <= changes.lastRedraw))
            page.isStale = true;
    // The new timer takes the place of a waiting one, so a run of edits keeps putting the drawing
    // off.
    DrawSoon(kAfterEdit);
}

// --- Which pages it shows ---

// As many as the view, and two more. They stay as long as the view looks at them.
void RadarControl::Recalculate() {
    const ScoreGeometry& geometry = view_->GetGeometry();
    const ScoreRect& visible = view_->GetViewTransform().visible;
    const ScoreRect page = geometry.GetPageRect(0);
    const float zoom = view_->GetViewTransform().zoom.factor;
    // The first page's width stands for all. A view 2500 units wide over pages of 1000 gives 2 + 2
    // = 4 pages.
    const int count = std::max(visible.Width() / std::max(page.Width(), 1) + 2, 1);
    const int first = std::max(geometry.GetPageAtX(visible.left), 0);
    const int last = std::max(geometry.GetPageAtX(visible.right), first);
    // The exchange must stay first in the condition: behind another test it could be skipped, and
    // viewZoom_ would keep an old value.
    if (std::exchange(viewZoom_, zoom) != zoom || count != pageCount_ || first < firstPage_)
        firstPage_ = first;
    else if (last >= firstPage_ + count)
        firstPage_ = std::min(first, last - count + 1); // the view may show more of them
    pageCount_ = count;
    // ToClient measures from left_, so this has to be set before the width is worked out below.
    left_ = geometry.GetPageRect(firstPage_).left;
    // Pictures up to one strip before and one behind are kept for scrolling back and forth: with
    // four pages from 4 on, those of 0 to 12 stay.
    std::erase_if(pages_, [&](const auto& entry) {
        return entry.first < firstPage_ - pageCount_ || entry.first > firstPage_ + 2 * pageCount_;
    });

    const int width = ToClient(geometry.GetPageRect(firstPage_ + pageCount_ - 1)).right;
    if (width != GetWidth()) {
        SetSize(width, kHeight);
        listener_.SizeChanged(width, kHeight);
    }
    Invalidate();
    DrawSoon(kNextPage);
}

// The zoom at which the first page is as high as the control: if that page is 20000 units high,
// 5000 units become 25 pixels.
float RadarControl::GetZoom() const {
    const int32_t height = std::max(view_->GetGeometry().GetPageRect(0).Height(), 1);
    return static_cast<float>(kHeight * ViewTransform::kUnitsPerPixel) / static_cast<float>(height);
}

// The reverse of ToClient, but for rounding. On the pages y grows upwards from the lower edge, so
// client y 0 is the full height of a page and kHeight is 0.
POINT RadarControl::ToPages(POINT client) const {
    const float scale = ViewTransform::kUnitsPerPixel / GetZoom();
    return {static_cast<LONG>(static_cast<float>(client.x) * scale) + left_,
            static_cast<LONG>(static_cast<float>(kHeight - client.y) * scale)};
}

RECT RadarControl::ToClient(const ScoreRect& onPages) const {
    const float scale = GetZoom() / ViewTransform::kUnitsPerPixel;
    const auto toPixels = [&](int32_t length) {
        return static_cast<LONG>(static_cast<float>(length) * scale);
    };
    return {toPixels(onPages.left - left_), kHeight - toPixels(onPages.top),
            toPixels(onPages.right - left_), kHeight - toPixels(onPages.bottom)};
}

// --- Drawing ---

void RadarControl::DrawSoon(int milliseconds) {
    drawing_ = GuiTimer::Start(milliseconds, *this);
}

// Both timers arrive here. The one for scrolling runs on until it is reset, while the one for
// drawing is started anew after each page drawn, so the chain ends once DrawOnePage has nothing to
// do or the control is hidden. Recalculate and PagesChanged start it again.
void RadarControl::OnTimer(GuiTimer* timer) {
    if (timer == scrolling_.get()) return ScrollAtEdge();
    drawing_.reset();
    if (view_ && IsVisible() && DrawOnePage()) DrawSoon(kNextPage);
}

// The view lays out no more than it shows. Those that follow come here, one at a time.
bool RadarControl::DrawOnePage() {
    for (int i = firstPage_; i < firstPage_ + pageCount_; ++i) {
        const auto known = pages_.find(i);
        if (known != pages_.end() && !known->second.isStale) continue;
        const Page* const page = view_->GetPage(i);
        // Without a page here, the pages behind it aren't tried either.
        if (!page) return false;
        DrawPage(*page, i, pages_[i]);
        Invalidate();
        return true;
    }
    return false;
}

void RadarControl::DrawPage(const Page& page, int index, PageEntry& entry) const {
    // Cleared before anything can fail: if the picture proves unusable, DrawOnePage would
    // otherwise return to this page again and again and not reach the next. The old pictures then
    // stay in the entry.
    entry.isStale = false;
    const ScoreRect sheet = view_->GetGeometry().GetPageRect(index);
    // Moved to x 0, because the picture holds this one sheet and not the row of pages before it.
    auto picture = std::make_unique<PagePicture>(sheet.MovedBy(-sheet.left, 0), GetZoom());
    if (!picture->IsUsable()) return;
    const int width = picture->GetWidth();
    picture->GetPaper().FillRect(RECT{0, 0, width, picture->GetHeight()}, GuiColors::White);
    MusicPainter painter(part_, PaintsSystemMarks | PaintsThinLinesGrey,
                         view_->GetOwner().GetViewOptions());
    painter.AttachMusic(&view_->GetMusic());
    DrawnRegionList regions;
    picture->DrawPage(page, painter, regions);
    // Shade reads the finished picture, so this comes after the painting and before the picture is
    // moved away.
    entry.shadeColours = Shade(*picture);
    entry.shade = GuiBitmap(entry.shadeColours, width);
    entry.lit = std::move(picture);
}

void RadarControl::OnPaint(WindowPaintSurface& surface) {
    const RECT client = GetClientRectangle();
    surface.FillRect(client, kDesk);
    if (!view_) return;
    const RECT seen = ToClient(view_->GetViewTransform().visible);
    const int firstNumber = view_->GetScore().GetScoreOptions().GetFirstPageNumber(part_);
    const int laidOut = view_->GetScore().GetPages().CountLaidOutPages(part_);
    const Page* const last = laidOut > 0 ? view_->GetPage(laidOut - 1) : nullptr;
    // The end bar is the first one behind the page: of 40 bars, an end at 40 leaves one to come,
    // and an end at 41 none.
    const bool goesOn = last && last->GetEndBar() <= view_->GetMusic().GetNumBars();
    const GuiFont& font = GetNumberFont();
    for (int i = firstPage_; i < firstPage_ + pageCount_; ++i) {
        const RECT place = ToClient(view_->GetGeometry().GetPageRect(i));
        // One pixel narrower than its place, so that the desk shows as a line between pages.
        const RECT paper{place.left, place.top, place.right - 1, place.bottom};
        // Pages not laid out yet look like blank paper while the music goes on, and like the
        // window's face behind its end.
        const bool isThere = i < laidOut || goesOn;
        surface.FillRect(paper, isThere ? kPaper : GetSystemColour(COLOR_BTNFACE));
        if (i >= laidOut) continue;
        const auto page = pages_.find(i);
        // An entry can lack its picture if that was unusable; the number then stands on plain
        // paper.
        if (page != pages_.end() && page->second.lit) {
            surface.DrawBitmap(page->second.shade, paper.left, paper.top, 0, 0,
                               paper.right - paper.left, paper.bottom - paper.top);
            Copy(surface, *page->second.lit, paper, seen);
        }
        const String number(firstNumber + i);
        const TextExtent extent = font.MeasureString(surface, number);
        surface.DrawString((place.left + place.right - extent.width) / 2,
                           (kHeight + extent.height) / 2, number, font, kNumber);
    }
    // After all pages, since the visible area may span several of them and its frame must lie on
    // top.
    DrawShadow(surface, seen);
    Frame(surface, seen, drag_ == Drag::None ? kFrame : kDragFrame);
}

// --- The mouse ---

void RadarControl::CentreView(POINT client) {
    const POINT place = ToPages(client);
    view_->ApplyFocusPolicy(std::make_unique<AlignViewFocusPolicy>(
        place.x, AlignViewFocusPolicy::Centre, place.y, AlignViewFocusPolicy::Centre));
    // Worked out again, because the move may have changed left_, and the same pixel then stands
    // for another place.
    anchor_ = ToPages(client);
}

void RadarControl::OnMouseDown(int, KeyCode, int x, int y) {
    if (!view_) return;
    pointer_ = {x, y};
    drag_ = Drag::Pressed;
    // Keeps moves and the release coming here when the pointer leaves the control. The view itself
    // stays until the first move or the release.
    CaptureMouse();
    Invalidate(true);
}

void RadarControl::OnMouseDoubleClick(int button, KeyCode modifiers, int x, int y) {
    OnMouseDown(button, modifiers, x, y);
}

// True beyond the control as well, where a captured pointer can be.
bool RadarControl::IsAtEdge(POINT client) const {
    return client.x < kEdge || client.x >= GetWidth() - kEdge || client.y < kEdge ||
           client.y >= kHeight - kEdge;
}

void RadarControl::OnMouseMove(int, KeyCode, int x, int y) {
    const POINT client{x, y};
    // Windows also sends moves when the pointer has stayed in place; these must not turn a click
    // into a drag.
    const bool hasMoved = x != pointer_.x || y != pointer_.y;
    pointer_ = client;
    if (!view_ || drag_ == Drag::None || !hasMoved) return;
    if (!HasCapture()) return OnMouseUp(kLeftButton, KeyCode(), x, y); // it was taken away
    // The first move brings the view under the pointer and sets anchor_, from which FollowDrag
    // then measures.
    if (std::exchange(drag_, Drag::Moving) == Drag::Pressed) CentreView(client);
    if (!IsAtEdge(client)) return FollowDrag(client);
    // A running timer keeps its beat; it reads the new place from pointer_.
    if (scrolling_) return;
    scrolling_ = GuiTimer::Start(kScrollStep, *this);
}

// The pages go on under the pointer as far as it goes.
void RadarControl::FollowDrag(POINT client) {
    const POINT place = ToPages(client);
    // Back from the edge: scrolling has moved the view away from the old anchor, and measuring
    // from there would make it jump. So this move just takes a new hold.
    if (scrolling_) {
        scrolling_.reset();
        anchor_ = place;
        return;
    }
    const int32_t dx = place.x - anchor_.x;
    const int32_t dy = place.y - anchor_.y;
    if (dx == 0 && dy == 0) return;
    view_->ApplyFocusPolicy(std::make_unique<ManualScoreFocusShifter>(dx, dy, true));
    anchor_ = ToPages(client);
}

// The faster, the further the pointer is beyond the edge.
void RadarControl::ScrollAtEdge() {
    if (!view_ || drag_ != Drag::Moving) return;
    const ScoreRect& visible = view_->GetViewTransform().visible;
    const int before = kEdge - pointer_.x;
    const int behind = pointer_.x - (GetWidth() - kEdge);
    // Half a width per step at x -5: before is 5 + 5 = 10, across is -10, and 10 of 20 parts of
    // the visible width are scrolled to the left. From x -15 on, it is a whole width.
    const int across = std::clamp(std::max(behind, 0), 0, kFullSpeed) -
                       std::clamp(std::max(before, 0), 0, kFullSpeed);
    // Upwards is positive, as on the pages. The speed is fixed at a quarter of the visible height.
    const int up = pointer_.y < kEdge ? 1 : pointer_.y > kHeight - kEdge ? -1 : 0;
    if (across == 0 && up == 0) return;
    view_->ApplyFocusPolicy(std::make_unique<ManualScoreFocusShifter>(
        visible.Width() * across / kFullSpeed, visible.Height() * up / 4, true));
}

void RadarControl::OnMouseUp(int, KeyCode, int x, int y) {
    // Set to None first, so that whatever the calls below set off finds no drag under way, and a
    // second release does nothing.
    const Drag drag = std::exchange(drag_, Drag::None);
    if (drag == Drag::None) return;
    scrolling_.reset();
    ReleaseMouse();
    // Still Pressed means that the pointer hasn't moved: a plain click.
    if (view_ && drag == Drag::Pressed) CentreView({x, y});
    Invalidate(true);
    listener_.DragEnded();
}
