#include "view/painting/view_painter.h"

#include "core/res_id.h"
#include "core/resource_number.h"
#include "document/score.h"
#include "graphics/gui_bitmap.h"
#include "gui/default_font.h"
#include "gui/surfaces/back_buffer.h"
#include "gui/surfaces/window_paint_surface.h"
#include "layout/page.h"
#include "layout/system.h"
#include "score/bars/bar_spacing.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/pen_style.h"
#include "score/music.h"
#include "score/painting/music_painter.h"
#include "view/edit/score_view_mouse_editor.h"
#include "view/geometry/score_geometry.h"
#include "view/painting/page_picture.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"

#include <algorithm>

namespace {

RECT Intersect(const RECT& a, const RECT& b) {
    return {std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
            std::min(a.bottom, b.bottom)};
}

bool IsEmpty(const RECT& area) {
    return area.left >= area.right || area.top >= area.bottom;
}

} // namespace

ViewPainter::ViewPainter(ScoreView& view)
    : view_(view), painter_(std::make_unique<MusicPainter>(view.GetPart(), ScreenPainting)) {
    painter_->AttachMusic(&view.GetMusic());
}

ViewPainter::~ViewPainter() = default;

void ViewPainter::Paint(WindowPaintSurface& window) {
    const RECT client = view_.GetClientRectangle();
    const RECT area = Intersect(window.GetPaintRect(), client);
    if (IsEmpty(area) || view_.GetScore().IsPainting()) return;
    if (view_.GetScore().GetScoreOptions().IsLayoutSuspended()) return;
    painter_->SetTextQuality(view_.GetOwner().GetAntiAliasLevel());
    view_.GetScore().SetPainting(true);
    if (const BackBuffer* buffer = view_.GetBackBuffer(client.right, client.bottom)) {
        BufferedSurface surface(*buffer, window, area);
        DrawEverything(surface, area);
    } else {
        DrawEverything(window, area);
    }
    view_.GetScore().SetPainting(false);
}

void ViewPainter::DrawEverything(GraphicSurface& surface, const RECT& area) {
    FillDesk(surface, area);
    for (VisiblePage& page : view_.EditVisiblePages()) {
        if (DrawPage(surface, page)) continue;
        page.regions.Clear();
        surface.DrawString(100, 100, ResId(8075_text).GetString(), GetDefaultGuiFont(),
                           GuiColors::Black);
        return;
    }
    DrawOnTop(surface);
}

void ViewPainter::FillDesk(GraphicSurface& surface, const RECT& area) const {
    const ViewTexture texture = view_.GetOwner().GetDeskTexture(view_.GetPart());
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
    const ScoreRect needed = {std::max(visible.left, sheet.left), std::min(visible.top, sheet.top),
                              std::min(visible.right, sheet.right),
                              std::max(visible.bottom, sheet.bottom)};
    if (needed.Width() <= 0 || needed.Height() <= 0) return true;
    const ScoreRect onPage = needed.MovedBy(-page.x, 0);
    const bool isReady = page.picture && page.picture->Shows(onPage, transform.zoom.factor);
    if (!isReady && !RenewPicture(page, onPage)) return false;

    const ScoreRect& area = page.picture->GetArea();
    const RECT place = transform.ScoreRectToPixel(area.MovedBy(page.x, 0));
    const RECT shown = Intersect(place, view_.GetClientRectangle());
    if (!IsEmpty(shown))
        surface.CopyFrom(shown, page.picture->GetSurface(),
                         {shown.left - place.left, shown.top - place.top});
    return true;
}

bool ViewPainter::RenewPicture(VisiblePage& page, const ScoreRect& needed) {
    const Page* const laidOut = view_.GetPage(page.index);
    const float zoom = view_.GetViewTransform().zoom.factor;
    const ScoreRect sheet = view_.GetGeometry().GetPageRect(page.index).MovedBy(-page.x, 0);
    page.picture.reset(); // before the new one needs the memory
    auto picture = std::make_unique<PagePicture>(ChoosePictureArea(sheet, needed, zoom), zoom);
    if (!picture->IsUsable()) return false;
    DrawPaper(*picture);
    if (laidOut) picture->DrawPage(*laidOut, *painter_, page.regions);
    page.picture = std::move(picture);
    return true;
}

void ViewPainter::DrawPaper(PagePicture& picture) const {
    const ViewTransform& transform = view_.GetViewTransform();
    const ScoreRect& area = picture.GetArea();
    const int width = transform.ScoreLengthToPixels(area.Width());
    const int height = transform.ScoreLengthToPixels(area.Height());
    const ViewTexture texture = view_.GetOwner().GetPaperTexture(view_.GetPart());
    MemorySurface& surface = picture.GetPaper();
    if (!view_.GetLook().hasTexturedPaper || !texture.bitmap)
        surface.FillRect(RECT{0, 0, width, height}, view_.GetLook().paper);
    else if (texture.isTiled)
        surface.TileBitmap(*texture.bitmap, RECT{0, 0, width, height},
                           {-transform.ScoreLengthToPixels(area.left), 0});
    else
        surface.StretchBitmap(*texture.bitmap, 0, 0, width, height);
}

// --- On top of the pages ---

void ViewPainter::DrawOnTop(GraphicSurface& surface) {
    const ViewTransform& transform = view_.GetViewTransform();
    const ScoreRect& visible = transform.visible;
    const float scale = transform.zoom.factor / ViewTransform::kUnitsPerPixel;
    painter_->SetSurface(&surface);
    painter_->SetViewport(transform.ScoreLengthToPixels(visible.Width()),
                          transform.ScoreLengthToPixels(visible.Height()), visible.Width(),
                          visible.Height(), static_cast<float>(visible.Width()) * scale,
                          static_cast<float>(visible.Height()) * scale);
    for (const VisiblePage& page : view_.GetVisiblePages()) {
        painter_->SetOrigin(page.x - visible.left, -visible.bottom);
        DrawCaret(page);
        DrawPlaybackLine(page);
        view_.GetMouseEditor().DrawFeedback(*painter_, page.x);
    }
    surface.EndMapping();
    painter_->SetSurface(nullptr);
}

void ViewPainter::DrawCaret(const VisiblePage& page) {
    constexpr int32_t reach = 32; // above and below the stave
    if (view_.GetOwner().GetInputMode() == Caret::None) return;
    const Caret& caret = view_.GetOwner().GetCaret();
    const ScoreGeometry& geometry = view_.GetGeometry();
    const int bar = std::clamp<int>(caret.bar, 1, std::max(view_.GetMusic().GetNumBars(), 1));
    if (geometry.GetPageIndexOfBar(bar) != page.index) return;
    const ScoreRect stave = geometry.GetStaveRect(caret.stave, bar);
    if (stave.IsEmpty()) return;
    const int16_t position = caret.bar > bar ? kBarEnd : caret.position;
    const int32_t x = geometry.GetXAt({bar, position});
    static const PenStyle pen(StyleId(), u"Caret", 5);
    DrawRequest request;
    request.flags = 0;
    painter_->DrawStyledLine(request, &pen, {x, stave.top + reach}, {x, stave.bottom - reach});
}

void ViewPainter::DrawPlaybackLine(const VisiblePage& page) {
    constexpr int32_t reach = 32; // above and below the system
    const BarPlace* const place = view_.GetPlaybackPlace();
    if (!place || view_.GetGeometry().GetPageIndexOfBar(place->bar) != page.index) return;
    const ScoreRect line = view_.GetGeometry().GetPlaybackLineRect(*place);
    const PenStyle* const pen =
        view_.GetMusic().GetHouseStyle().PenStyles().Find(StyleIds::PenPlayline);
    DrawRequest request;
    request.flags = 0;
    const int32_t x = line.left - page.x;
    if (!line.IsEmpty())
        painter_->DrawStyledLine(request, pen, {x, line.top + reach}, {x, line.bottom - reach});
}
