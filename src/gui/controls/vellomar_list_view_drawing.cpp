// How the grid draws its cells.

#include "gui/controls/vellomar_list_view_control.h"

#include "core/resources/res_id.h"
#include "graphics/graphic_surface.h"
#include "gui/screen.h"
#include "platform/controls.h"
#include "platform/gdi.h"
#include "platform/window.h"

#include <algorithm>

namespace {

// Selection shows in the colour of the text alone; the ground stays white.
constexpr GuiColor kSelectedColour = 0x1C1CE0;
constexpr int kTextMargin = 5; // pixels

// Where a text's baseline stands when it is in the middle.
int Baseline(const RECT& cell, const GuiFont& font) {
    // In a cell from 20 to 40 with an X 9 high this gives 34, so the letter fills 25 to 34.
    // Measuring the same letter for every text keeps a row on one line.
    return (cell.top + cell.bottom + font.GetInkHeight(u"X")) / 2;
}

// A frame of one pixel; its upper left and its lower right half have colours of their own.
void DrawEdge(GraphicSurface& surface, const RECT& box, int upperLeft, int lowerRight) {
    const GuiColor light = GetSystemColour(upperLeft), dark = GetSystemColour(lowerRight);
    surface.FillRect(RECT{box.left, box.top, box.right, box.top + 1}, light);
    surface.FillRect(RECT{box.left, box.top, box.left + 1, box.bottom}, light);
    // Drawn after the light sides, so the dark colour wins in the two corners they share, upper
    // right and lower left.
    surface.FillRect(RECT{box.left, box.bottom - 1, box.right, box.bottom}, dark);
    surface.FillRect(RECT{box.right - 1, box.top, box.right, box.bottom}, dark);
}

} // namespace

void VellomarListViewControl::OnDrawItem(int row, GraphicSurface& surface, const RECT& place,
                                         UINT state, UINT_PTR) {
    if (row < 0) return;
    surface.FillRect(place, GuiColors::White);
    // DrawText passes the height of the baseline, not of the top of the text.
    surface.SetTextAlign(TA_BASELINE);
    RECT cell = place;
    // Each column starts where the last one ended: widths of 50 and 70 give 0 to 50 and 50 to 120
    // in a row that starts at 0.
    for (int column = 0; column < GetColumnCount(); ++column, cell.left = cell.right) {
        cell.right = cell.left + GetColumnWidth(column);
        const String text = GetItemText(row, column);
        const bool isSelected = IsCellSelected(row, column);
        const ListViewColumnSpec& spec = Spec(column);
        // Tested first, so a custom drawn column gets no standard drawing, even if its kind is
        // Button.
        if (spec.isCustomDrawn)
            DrawCustomCell(surface, text, row, column, isSelected, cell.left, cell.top,
                           cell.bottom);
        else if (spec.kind == ListCellKind::Button)
            DrawButton(surface, text.IsEmpty() ? ResId(spec.emptyTextId).GetString() : text, cell,
                       GetCellChecked(row, column));
        else
            DrawText(surface, text, cell, spec.kind == ListCellKind::Action,
                     isSelected ? kSelectedColour : GuiColors::Black);
    }
    // Comes last because DrawFocusRect inverts the pixels that are there; the fill of the row
    // would wipe out an earlier frame.
    if (state & ODS_FOCUS) DrawFocusRect(surface.GetDC(), &place);
}

void VellomarListViewControl::DrawText(GraphicSurface& surface, const String& text,
                                       const RECT& cell, bool isCentred, GuiColor colour) const {
    const GuiFont font(GetFont());
    const int width = isCentred ? font.MeasureStringWidth(surface, text) : 0;
    // Centred text wider than its cell starts left of it: 140 pixels in a cell from 100 to 200
    // begin at 80, and the clipping cuts both ends alike.
    const int x = isCentred ? (cell.left + cell.right - width) / 2 : cell.left + kTextMargin;
    surface.DrawClippedString(x, Baseline(cell, font), cell, text, font, colour);
}

void VellomarListViewControl::DrawButton(GraphicSurface& surface, const String& text,
                                         const RECT& cell, bool isPressed) const {
    const RECT box{cell.left + kTextMargin, cell.top, cell.right - kTextMargin, cell.bottom};
    const RECT inner{box.left + 1, box.top + 1, box.right - 1, box.bottom - 1};
    surface.FillRect(box, GetSystemColour(COLOR_BTNFACE));
    // Two nested frames make the relief. Pressing swaps the dark and light sides, so the light
    // seems to fall into the button; the text stays in place.
    if (isPressed) {
        DrawEdge(surface, inner, COLOR_BTNSHADOW, COLOR_BTNFACE);
        DrawEdge(surface, box, COLOR_3DDKSHADOW, COLOR_BTNHIGHLIGHT);
    } else {
        DrawEdge(surface, inner, COLOR_BTNFACE, COLOR_BTNSHADOW);
        DrawEdge(surface, box, COLOR_BTNHIGHLIGHT, COLOR_3DDKSHADOW);
    }
    DrawText(surface, text, inner, true, GuiColors::Black);
}
