/*
 * Shows one page of a score, scaled to the control and centred in it. The control listens to the
 * score and repaints when pages of its part change. SetScore, SetPage and KeepPageInRange change
 * what is shown and then invalidate, and OnPaint does the drawing. A painter exists from
 * construction on, even without a score, and is made anew whenever the score or the part is set.
 */
#include "dialogs/controls/score_preview.h"

#include "document/score.h"
#include "gui/screen.h"
#include "gui/surfaces/window_paint_surface.h"
#include "layout/page_painter.h"
#include "platform/window.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int kMargin = 30; // pixels: both sides together
constexpr uint32_t kPainting = PaintsThinLinesGrey | PaintsSystemMarks;

} // namespace

ScorePreview::ScorePreview(const PartSelection& part, EventWindow* dialog, int id, Score* score)
    : OwnerDrawControl(dialog, id), part_(part) {
    SetDrawingEnabled(true);
    SetScore(score);
}

ScorePreview::~ScorePreview() {
    // Ends the listening; otherwise the score would go on calling a control that is gone.
    SetScore(nullptr);
}

void ScorePreview::SetScore(Score* score) {
    // The old score has to be left before the pointer is replaced, or it would keep this listener.
    if (score_) score_->RemoveListener(*this);
    score_ = score;
    if (score_) score_->AddListener(*this);
    MakePainter();
    Invalidate();
}

// A painter draws for one part.
void ScorePreview::MakePainter() {
    // The old painter lets go of its music before it is replaced.
    if (painter_) painter_->AttachMusic(nullptr);
    painter_ = std::make_unique<MusicPainter>(part_, kPainting);
    if (score_) painter_->AttachMusic(&score_->GetMusic());
}

void ScorePreview::SetPage(const PartSelection& part, int page) {
    // Part and page are taken over only when the page exists, so a failed call leaves the picture
    // as it was.
    if (!score_ || page < 0 || !score_->GetPages().GetPage(part, page)) return;
    part_ = part;
    page_ = page;
    MakePainter();
    Invalidate();
}

void ScorePreview::KeepPageInRange() {
    if (!score_) return;
    // With three pages left, index 5 goes down to 2. It stops at 0 even if there is no page at
    // all.
    while (page_ > 0 && !score_->GetPages().GetPage(part_, page_))
        --page_;
    Invalidate();
}

void ScorePreview::PagesChanged(int32_t part, const PageChanges&) {
    if (part == part_.part) Invalidate();
}

void ScorePreview::OnPaint(WindowPaintSurface& surface) {
    const RECT client = GetClientRectangle();
    surface.FillRect(client, GetSystemColour(COLOR_BTNFACE));
    // A control no larger than the margin would make the divisors below zero or negative.
    if (!score_ || client.right <= kMargin || client.bottom <= kMargin) return;

    const MusicOptions& rules = score_->GetMusic().GetEngravingRules();
    const int width = rules.GetPageW(part_.part);
    const int height = rules.GetPageH(part_.part);
    // Page units to a pixel.
    const float scale = std::max(static_cast<float>(width) / (client.right - kMargin),
                                 static_cast<float>(height) / (client.bottom - kMargin));
    // The larger ratio wins, so that both sides fit. A page of 3000 by 4000 in 430 by 430 pixels
    // gives 7.5 and 10, so the scale is 10, the surface 4300 by 4300 units and the origin 650,
    // 150.
    const int logicalWidth = static_cast<int>(std::lround(client.right * scale));
    const int logicalHeight = static_cast<int>(std::lround(client.bottom * scale));

    painter_->SetSurface(&surface);
    painter_->SetViewport(client.right, client.bottom, logicalWidth, logicalHeight);
    painter_->SetOrigin((logicalWidth - width) / 2, (logicalHeight - height) / 2);
    painter_->FillRect({0, 0, width, height}, 0xFFFFFF);
    // If the page is missing, the white sheet stays empty.
    if (const Page* const page = score_->GetPages().GetPage(part_, page_))
        PagePainter(*page, *painter_).Draw();
    // The surface belongs to this paint call alone, so the painter must not keep it.
    painter_->SetSurface(nullptr);
}
