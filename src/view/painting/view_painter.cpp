/*
 * Paints a score view in layers: the desk, then a stored picture of each visible page, then the
 * passage frame, caret, playback line and mouse feedback. A page's picture is kept in its
 * VisiblePage and drawn again only when it lacks a needed part or has another zoom, while the top
 * layer is drawn at every paint. One MusicPainter serves both the pictures and the top layer, so
 * whatever is set on it for one must be set back or replaced for the other.
 */
#include "view/painting/view_painter.h"

#include "core/logging/diagnostics_options.h"
#include "core/resources/res_id.h"
#include "document/score.h"
#include "document/score_context.h"
#include "document/score_data_cache.h"
#include "graphics/gui_bitmap.h"
#include "gui/default_font.h"
#include "gui/surfaces/back_buffer.h"
#include "gui/surfaces/window_paint_surface.h"
#include "layout/page.h"
#include "platform/rectangles.h"
#include "score/bars/bar_spacing.h"
#include "score/engraving/start_signs.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/pen_style.h"
#include "score/items/item.h"
#include "score/music.h"
#include "score/painting/music_painter.h"
#include "score/painting/view_options.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "texts/view.h"
#include "view/edit/score_view_mouse_editor.h"
#include "view/geometry/score_geometry.h"
#include "view/painting/page_picture.h"
#include "view/painting/passage_frame.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/tools/tool.h"

#include <algorithm>
#include <chrono>
#include <deque>
#include <numeric>

namespace {

// By a few pixels, so that rounding leaves no gap at the window's edges.
ScoreRect WidenOn(const ScoreRect& sheet, const ScoreRect& part) {
    // In score units, not in pixels.
    constexpr int32_t margin = 64;
    const ScoreRect wide = part.WidenedBy(margin);
    // Score coordinates grow upwards, so the overlap takes the smaller top and the larger bottom.
    // A part that starts at 30 on a sheet from 0 is widened to -34 and cut back to 0.
    return {std::max(wide.left, sheet.left), std::min(wide.top, sheet.top),
            std::min(wide.right, sheet.right), std::max(wide.bottom, sheet.bottom)};
}

} // namespace

// The view must have its part, owner, music and context by now, as they are read here. ScoreView
// therefore declares its painter after them.
ViewPainter::ViewPainter(ScoreView& view)
    : view_(view), painter_(std::make_unique<MusicPainter>(view.GetPart(), ScreenPainting,
                                                           view.GetOwner().GetViewOptions())) {
    painter_->AttachMusic(&view.GetMusic());
    painter_->SetTimes(view.GetScoreContext().GetScoreDataCache());
}

// Defined here because the header only declares MusicPainter, and unique_ptr needs the whole type
// to delete it.
ViewPainter::~ViewPainter() = default;

void ViewPainter::Paint(WindowPaintSurface& window) {
    const RECT client = view_.GetClientRectangle();
    const RECT area = platform::Intersection(window.GetPaintRect(), client);
    // The flag belongs to the score, not to the view: a paint that is set off while any view of
    // the score paints does nothing.
    if (platform::IsEmpty(area) || view_.GetScore().IsPainting()) return;
    if (view_.GetScore().GetScoreOptions().IsLayoutSuspended()) return;
    // Read at every paint, so that a changed option counts at once.
    painter_->SetTextQuality(painter_->GetViewOptions().antiAliasLevel);
    view_.GetScore().SetPainting(true);
    const auto start = std::chrono::steady_clock::now();
    // The buffer has the size of the whole client area, though only the area is painted. Without
    // one the same drawing goes straight to the window.
    if (const BackBuffer* buffer = view_.GetBackBuffer(client.right, client.bottom)) {
        // Lives only in this block, so it is gone before the score stops counting as painting and
        // before the time is taken.
        BufferedSurface surface(*buffer, window, area);
        DrawEverything(surface, area);
    } else {
        DrawEverything(window, area);
    }
    view_.GetScore().SetPainting(false);
    ReportTime(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start)
                   .count());
}

// For those who look for what makes views slow.
void ViewPainter::ReportTime(double elapsed) const {
    // Read once, at the first paint of the program's run; a later change of the option has no
    // effect until the next start.
    static const bool isWanted =
        GetDiagnosticsOption(DiagnosticsGroup::WindowsOptions, u"TimeRedraws", false);
    constexpr size_t keptTimes = 5;
    static std::deque<int> times; // of all views
    const int milliseconds = static_cast<int>(elapsed);
    // Fractions were cut off above, so a paint of 0.9 ms counts as 0 and is left out of the mean.
    if (!isWanted || milliseconds < 1) return;
    times.push_back(milliseconds);
    if (times.size() > keptTimes) times.pop_front();
    // Whole numbers again: times of 4, 7 and 8 add up to 19 and give a mean of 6.
    const int mean =
        std::accumulate(times.begin(), times.end(), 0) / static_cast<int>(times.size());
    view_.GetOwner().ShowRedrawTime(String(milliseconds) + u"ms (mean: " + String(mean) + u"ms)");
}

void ViewPainter::DrawEverything(GraphicSurface& surface, const RECT& area) {
    FillDesk(surface, area);
    // The list is taken for editing because DrawPage may replace a page's picture and regions.
    for (VisiblePage& page : view_.EditVisiblePages()) {
        if (DrawPage(surface, page)) continue;
        // Nothing of this page is to be seen, so searches such as ScoreView::FindRegionOf must not
        // find items on it. The pages after it and the top layer are left out of this paint.
        page.regions.Clear();
        surface.DrawString(100, 100, ResId(Texts::NoMemoryToDrawPage).GetString(),
                           GetDefaultGuiFont(), GuiColors::Black);
        return;
    }
    DrawOnTop(surface);
}

void ViewPainter::FillDesk(GraphicSurface& surface, const RECT& area) const {
    const ViewTexture texture = view_.GetOwner().GetDeskTexture(view_.GetPart());
    // A look may ask for a texture when there is no bitmap: the plain colour takes its place, and
    // the branches below can rely on the bitmap.
    if (!view_.GetLook().hasTexturedDesk || !texture.bitmap)
        surface.FillRect(area, view_.GetLook().desk);
    else if (texture.isTiled)
        surface.TileBitmap(*texture.bitmap, area, {0, 0});
    else
        surface.StretchBitmap(*texture.bitmap, area.left, area.top, area.right, area.bottom);
}

// False when there was no memory for it.
bool ViewPainter::DrawPage(GraphicSurface& surface, VisiblePage& page) {
    const ViewTransform& transform = view_.GetViewTransform();
    const ScoreRect sheet = view_.GetGeometry().GetPageRect(page.index);
    const ScoreRect& visible = transform.visible;
    // The part of the sheet that is in the window, again with the smaller top and the larger
    // bottom.
    const ScoreRect needed = {std::max(visible.left, sheet.left), std::min(visible.top, sheet.top),
                              std::min(visible.right, sheet.right),
                              std::max(visible.bottom, sheet.bottom)};
    // A page out of sight needs no picture. That counts as success, or DrawEverything would stop
    // and report a lack of memory.
    if (needed.Width() <= 0 || needed.Height() <= 0) return true;
    // From the row of pages to the page's own coordinates: with page.x at 5000, a left of 5200
    // becomes 200. The picture is kept in these, so it stays usable when the page gets another
    // place in the row.
    const ScoreRect onPage = needed.MovedBy(-page.x, 0);
    const bool isReady = page.picture && page.picture->Shows(onPage, transform.zoom.factor);
    if (!isReady && !RenewPicture(page, onPage)) return false;

    const POINT corner = transform.ScoreToPixel({sheet.left, sheet.top});
    // In pixels from the corner of the sheet, as the picture may hold only a part of the page.
    const RECT& part = page.picture->GetPlace();
    const RECT place = {corner.x + part.left, corner.y + part.top, corner.x + part.right,
                        corner.y + part.bottom};
    // The offset into the picture follows from this cut. With the corner at -300 and part.left at
    // 200, place.left is -100; the window shows from 0, so copying starts 100 pixels into the
    // picture.
    const RECT shown = platform::Intersection(place, view_.GetClientRectangle());
    if (!platform::IsEmpty(shown))
        surface.CopyFrom(shown, page.picture->GetSurface(),
                         {shown.left - place.left, shown.top - place.top});
    return true;
}

bool ViewPainter::RenewPicture(VisiblePage& page, const ScoreRect& needed) {
    const Page* const laidOut = view_.GetPage(page.index);
    const float zoom = view_.GetViewTransform().zoom.factor;
    const ScoreRect sheet = view_.GetGeometry().GetPageRect(page.index).MovedBy(-page.x, 0);
    // An old picture of the same zoom means that it only failed to cover what is needed now. This
    // must be asked before the picture is thrown away below.
    const bool isScrolled = page.picture && page.picture->GetZoom() == zoom;
    page.picture.reset(); // before the new one needs the memory
    auto picture = std::make_unique<PagePicture>(
        sheet, isScrolled ? ChoosePictureArea(sheet, needed, zoom) : WidenOn(sheet, needed), zoom);
    // The page is left without a picture, so the next paint tries again.
    if (!picture->IsUsable()) return false;
    DrawPaper(*picture, sheet);
    // A page that has no layout shows as bare paper. Otherwise the regions of the page are handed
    // over along with the drawing.
    if (laidOut) picture->DrawPage(*laidOut, *painter_, page.regions);
    page.picture = std::move(picture);
    return true;
}

void ViewPainter::DrawPaper(PagePicture& picture, const ScoreRect& sheet) const {
    const ViewTransform& transform = view_.GetViewTransform();
    // The corner of the sheet in pixels of the picture. A picture that starts 200 pixels into the
    // page gets -200, so the texture holds still on the sheet whichever part is drawn.
    const int left = -picture.GetPlace().left;
    const int top = -picture.GetPlace().top;
    const ViewTexture texture = view_.GetOwner().GetPaperTexture(view_.GetPart());
    MemorySurface& surface = picture.GetPaper();
    if (!view_.GetLook().hasTexturedPaper || !texture.bitmap)
        surface.FillRect(RECT{0, 0, picture.GetWidth(), picture.GetHeight()},
                         view_.GetLook().paper);
    else if (texture.isTiled)
        surface.TileBitmap(*texture.bitmap, RECT{0, 0, picture.GetWidth(), picture.GetHeight()},
                           {left, top});
    else
        surface.StretchBitmap(*texture.bitmap, left, top,
                              left + transform.ScoreLengthToPixels(sheet.Width()),
                              top + transform.ScoreLengthToPixels(sheet.Height()));
}

// --- On top of the pages ---

void ViewPainter::DrawOnTop(GraphicSurface& surface) {
    const ViewTransform& transform = view_.GetViewTransform();
    const ScoreRect& visible = transform.visible;
    // Pixels for one score unit at this zoom.
    const float scale = transform.zoom.factor / ViewTransform::kUnitsPerPixel;
    // Only lent: the surface belongs to the caller, and the pointer is taken back at the end.
    painter_->SetSurface(&surface);
    painter_->ClearXOrigin(); // those of the stave that was drawn last
    painter_->ClearYOrigin();
    painter_->SetViewport(transform.ScoreLengthToPixels(visible.Width()),
                          transform.ScoreLengthToPixels(visible.Height()), visible.Width(),
                          visible.Height(), static_cast<float>(visible.Width()) * scale,
                          static_cast<float>(visible.Height()) * scale);
    for (const VisiblePage& page : view_.GetVisiblePages()) {
        // Page coordinates from here on: with the window's left at 1000 and the page at 5000, x =
        // 0 of the page lies 4000 units from the window's left edge.
        painter_->SetOrigin(page.x - visible.left, -visible.bottom);
        if (const Page* laidOut = view_.GetPage(page.index)) DrawPassageFrame(*laidOut, *painter_);
        DrawCaret(page);
        DrawPlaybackLine(page);
        view_.GetMouseEditor().DrawFeedback(*painter_, page.x);
    }
    // Comes while the painter still has the surface, after the last drawing that needs the
    // mapping.
    surface.EndMapping();
    painter_->SetSurface(nullptr);
}

void ViewPainter::DrawCaret(const VisiblePage& page) {
    const Caret& caret = view_.GetOwner().GetCaret();
    if (view_.GetOwner().GetInputMode() == Caret::None) return;
    // Bar 0 becomes 1, and bar 12 of a score with 10 bars becomes 10. The inner max keeps the
    // upper bound from falling below 1, for which clamp is undefined.
    const int bar = std::clamp<int>(caret.bar, 1, std::max(view_.GetMusic().GetNumBars(), 1));
    // A caret behind the last bar is shown at the end of that bar; its own position belongs to
    // another one.
    const BarPlace place = {bar, caret.bar > bar ? kBarEnd : caret.position};
    const ScoreGeometry& geometry = view_.GetGeometry();
    if (geometry.GetPageIndexOfBar(bar) != page.index) return;
    const Span height = GetCaretHeight(caret, place);
    // GetCaretHeight returns an empty span when there is no stave to stand on.
    if (height.Length() == 0) return;

    static const PenStyle pen(StyleId(), u"Caret", 5);
    const bool isDashed = view_.GetOwner().GetInputMode() == Caret::Repitch;
    const Music& music = view_.GetMusic();
    int32_t x = geometry.GetXAt(place);
    // Its music would begin behind the signs at its start.
    constexpr int32_t clear = 16;
    // Only for a caret at the start of a bar that is empty in this part. Signs 200 wide move it by
    // 216; without signs it stays where it is.
    if (place.position <= 0 && music.GetScoreBar(bar).IsEmpty(view_.GetPart().part))
        if (const int signs = GetRoomOfStartSigns(music, view_.GetPart(), bar)) x += signs + clear;
    DrawRequest request;
    request.flags = 0;
    Tool* const tool = view_.GetOwner().GetTool();
    const auto item = tool ? tool->GetPreviewItem() : nullptr;
    // The caret takes the colour of what the tool would enter. It must be cleared after the line,
    // or the drawing that follows with this painter would take it too.
    if (item) painter_->ForceColour(item->DrawColour(view_.GetPart(), true, true));
    painter_->DrawStyledLine(request, &pen, {x, height.end}, {x, height.start},
                             isDashed ? LinePattern{16, 16} : LinePattern{});
    painter_->ClearForcedColour();
}

// Over the stave, or over one string of a tablature stave.
Span ViewPainter::GetCaretHeight(const Caret& caret, const BarPlace& place) const {
    constexpr int32_t reach = 32; // above and below the stave
    constexpr int32_t halfNote = 16;
    // All views share the caret: it may come from another score, or from a stave that is gone.
    if (caret.stave < 0 || caret.stave >= view_.GetMusic().GetNumStaves()) return {};
    // Empty when the stave has no place at this bar in the layout.
    const ScoreRect stave = view_.GetGeometry().GetStaveRect(caret.stave, place.bar);
    if (stave.IsEmpty()) return {};
    // The lower end comes first: a stave from 1000 to 1128 gives 968 to 1160.
    if (!caret.isOnTab) return {stave.bottom - reach, stave.top + reach};
    const Stave& music = view_.GetMusic().GetStaveAt(caret.stave);
    // Asked at the caret's own place, as the state of a stave may change along it.
    const int separation = music.GetPartStateAtBar(view_.GetPart(), place.bar, place.position)
                               .GetStaveLineSeparation();
    // Strings count upwards from the bottom line, which is 0. With the bottom at 1000 and a
    // separation of 48, string 2 lies at 1096 and the caret spans 1080 to 1112.
    const int32_t y = stave.bottom + caret.string * separation; // as notes count them
    return {y - halfNote, y + halfNote};
}

void ViewPainter::DrawPlaybackLine(const VisiblePage& page) {
    constexpr int32_t reach = 32; // above and below the system
    constexpr uint32_t colour = 0x00A040;
    const BarPlace* const place = view_.GetPlaybackPlace();
    // No place means that no line is to be shown. Each visible page asks, and only the one with
    // the bar draws it.
    if (!place || view_.GetGeometry().GetPageIndexOfBar(place->bar) != page.index) return;
    const ScoreRect line = view_.GetGeometry().GetPlaybackLineRect(*place);
    // Looked up at each drawing, so that it follows changes of the house style.
    const PenStyle* const pen =
        view_.GetMusic().GetHouseStyle().PenStyles().Find(StyleIds::PenPlayline);
    DrawRequest request;
    request.flags = 0;
    // The rectangle counts from the start of the row of pages, but the painter's origin already
    // holds page.x: a line at 5200 on a page at 5000 is drawn at 200.
    const int32_t x = line.left - page.x;
    if (line.IsEmpty()) return;
    painter_->ForceColour(colour);
    painter_->DrawStyledLine(request, pen, {x, line.top + reach}, {x, line.bottom - reach});
    painter_->ClearForcedColour();
}
