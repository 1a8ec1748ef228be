/*
 * Paints one symbol in the middle of a control, on stave lines if wanted. Painter and symbol are
 * references to the caller's objects, so both must outlive the control. The caller changes the
 * symbol in place and then calls Refresh, which repaints only if something differs.
 */
#include "dialogs/controls/symbol_control.h"

#include "gui/screen.h"
#include "gui/surfaces/window_paint_surface.h"
#include "platform/controls.h"
#include "platform/window.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/pen_style.h"
#include "score/music.h"
#include "score/painting/music_painter.h"
#include "score/staves/stave_units.h"

namespace {

constexpr int kScale = 4; // 1/32 spaces a pixel
constexpr int kHighestLine = 2 * kSpace;

} // namespace

SymbolControl::SymbolControl(EventWindow* dialog, int id, MusicPainter& painter,
                             const Symbol& symbol, Stave stave, int y)
    : OwnerDrawControl(dialog, id), painter_(painter), symbol_(symbol), stave_(stave), y_(y) {
    SetDrawingEnabled(true);
}

SymbolControl::~SymbolControl() = default;

void SymbolControl::Refresh() {
    // The reference cannot tell that its object has changed, so a copy is compared. Before the
    // first call there is none, and that call always repaints.
    if (shown_ && shown_->SameAs(symbol_)) return;
    shown_ = std::make_unique<Symbol>(symbol_);
    Invalidate();
}

void SymbolControl::OnPaint(WindowPaintSurface& surface) {
    const RECT client = GetClientRectangle();
    const int width = client.right * kScale;
    surface.FillRect(client, GetSystemColour(COLOR_BTNFACE));
    painter_.SetSurface(&surface);
    painter_.SetViewport(client.right, client.bottom, width, client.bottom * kScale);
    // Half the height becomes y = 0. For 40 pixels that is 160 units, with the origin at 80.
    painter_.SetOrigin(0, client.bottom * kScale / 2);
    if (stave_ == Stave::Shown) {
        const PenStyle* const pen =
            painter_.GetMusic()->GetHouseStyle().PenStyles().Find(StyleIds::PenStave);
        // Five lines, from two spaces below the middle to two above.
        for (int y = -kHighestLine; y <= kHighestLine; y += kSpace)
            painter_.DrawStyledLine({}, pen, {1, y}, {width, y});
    }
    const SymbolExtents& extents = symbol_.GetExtents(painter_.GetPart());
    // Centres the extents rather than the symbol's origin: for a width of 400 and extents from -10
    // to 50, x is 180 and the symbol covers 170 to 230.
    painter_.DrawSymbol({}, symbol_, {(width - extents.left - extents.right) / 2, y_});
    // The surface lasts only for this paint, while the painter lives on with the caller.
    painter_.SetSurface(nullptr);
}
