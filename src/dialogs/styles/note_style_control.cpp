/*
 * Draws the heads of a notehead style on a stave line and turns a click into a choice among them.
 * The style is read through a reference at each paint, so it must outlive the control, and a
 * change to it shows after Invalidate. A click sets kind_, asks for a repaint and then tells the
 * owner.
 */
#include "dialogs/styles/note_style_control.h"

#include "graphics/memory_surface.h"
#include "gui/surfaces/window_paint_surface.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/pen_style.h"
#include "score/music.h"

#include <algorithm>

namespace {

constexpr int kScale = 3; // 1/32 spaces a pixel
constexpr Colour kSelectedColour = 0xE01C1C;

} // namespace

NoteStyleControl::NoteStyleControl(EventWindow* dialog, int id, Music& music,
                                   const NoteStyle& style, NoteStyleControlOwner& owner)
    : OwnerDrawControl(dialog, id), style_(style), owner_(owner), painter_(music) {
    SetDrawingEnabled(true);
}

// Made ready in memory, so that it does not flicker.
void NoteStyleControl::OnPaint(WindowPaintSurface& surface) {
    const RECT client = GetClientRectangle();
    if (client.right <= 0 || client.bottom <= 0) return;
    MemorySurface picture(surface, client.right, client.bottom);
    picture.FillRect(client, GuiColors::White);
    const int width = client.right * kScale;
    const int middle = client.bottom * kScale / 2;
    painter_.SetSurface(&picture);
    painter_.SetViewport(client.right, client.bottom, width, client.bottom * kScale);
    painter_.SetOrigin(0, 0);
    painter_.DrawStyledLine(
        {}, painter_.GetMusic()->GetHouseStyle().PenStyles().Find(StyleIds::PenStave), {1, middle},
        {width, middle});
    for (int kind = 0; kind < NoteStyle::SlotCount; ++kind) {
        const Symbol* const head = style_.GetNotehead(kind);
        if (!head) continue;
        const SymbolExtents& extents = head->GetExtents(painter_.GetPart());
        // The middle of each quarter: for 200 pixels, width is 600 and the centres are 75, 225,
        // 375 and 525. Half the extents are then taken off, as symbols are placed by their origin
        // and not by their middle.
        const int centre = width / 8 + kind * width / NoteStyle::SlotCount;
        if (kind == kind_) painter_.ForceColour(kSelectedColour);
        painter_.DrawSymbol({}, *head, {centre - (extents.left + extents.right) / 2, middle});
        painter_.ClearForcedColour();
    }
    // The picture ends with this method but the painter does not, so it must not keep the pointer.
    painter_.SetSurface(nullptr);
    surface.CopyFrom(client, picture, POINT{0, 0});
}

void NoteStyleControl::OnMouseDown(int, KeyCode, int x, int) {
    // At least 1, so that a very narrow control does not divide by zero. The clamp takes the
    // pixels left over: at a width of 203, x = 202 gives 4 and becomes 3.
    const int quarter = std::max<int>(GetClientRectangle().right / NoteStyle::SlotCount, 1);
    kind_ = std::clamp(x / quarter, 0, NoteStyle::SlotCount - 1);
    Invalidate();
    owner_.OnKindChanged(kind_);
}
