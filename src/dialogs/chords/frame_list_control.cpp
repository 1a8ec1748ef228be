/*
 * Paints chord diagrams as cells in the rows of a list view and keeps its own selection by diagram
 * index. Rebuild sets the cell width and the number of rows; OnDrawItem finds each diagram as row
 * times cells plus cell, and clicks and arrow keys use the same order. Selection by mouse or arrow
 * key is reported to the dialog through NotifyChanged.
 */
#include "dialogs/chords/frame_list_control.h"

#include "graphics/memory_surface.h"
#include "graphics/smoothing.h"
#include "gui/controls/list_view_control_callback.h"
#include "platform/controls.h"
#include "platform/messages.h"
#include "platform/window.h"
#include "score/chords/frame_measures.h"
#include "score/chords/guitar_frame.h"
#include "score/chords/guitar_frame_list.h"
#include "score/music.h"
#include "score/painting/music_painter.h"

#include <algorithm>

namespace {

constexpr uint32_t kPainting = PaintsThinLinesGrey;
constexpr Colour kSelectedColour = 0xE01C1C;
// The margins of 14 above and below thus add 28 units, about 9 pixels, to a row.
constexpr int kScale = 3;         // 1/32 spaces a pixel
constexpr int kMargin = 14;       // above and below, in 1/32 spaces
constexpr int kLeftOfMiddle = 24; // the number of the first fret stands on the right
// Rows are measured for this many strings whatever a diagram has, so all have one height.
constexpr int kUsualStrings = 6;

} // namespace

FrameListControl::FrameListControl(EventWindow* dialog, ListViewControlCallback* callback, int id,
                                   Music& music, const GuitarFrameList& frames)
    : ListViewControl(dialog, callback, id), music_(music), frames_(frames),
      painter_(std::make_unique<MusicPainter>(PartSelection(), kPainting)) {
    painter_->AttachMusic(&music);
    painter_->SetTextQuality(SmoothsDiagonalLines | SmoothsPolygons | SmoothsCurves |
                             SmoothsTextLikeSystem);
}

FrameListControl::~FrameListControl() {
    // Detaches the score before the painter is destroyed.
    painter_->AttachMusic(nullptr);
}

void FrameListControl::OnMeasureItem(int, int&, int& height) {
    const FrameMeasures measures(music_.GetEngravingRules(), kUsualStrings, true);
    height = (measures.HeightBelow(showFingerings_) +
              measures.HeightAbove(showNames_, showFingerings_) + 2 * kMargin) /
             kScale;
}

void FrameListControl::SetShown(bool names, bool fingerings) {
    // Remembered here because Rebuild clears the selection.
    const int selected = selected_;
    showNames_ = names;
    showFingerings_ = fingerings;
    Rebuild();
    Select(selected);
}

void FrameListControl::Rebuild() {
    MeasureRowsAgain();
    const int cells = GetCellsPerRow();
    // Leaves room for a scroll bar, and is never below 1. A width of 320 with a bar of 17 and 5
    // cells gives 299 / 5 = 59 pixels.
    cellWidth_ = std::max((GetWidth() - GetSystemMetrics(SM_CXVSCROLL) - 4) / cells, 1);
    SetColumns(ListViewColumnList(static_cast<size_t>(cells), {cellWidth_, String()}));
    // Rounds up: 7 diagrams in rows of 3 need 3 rows, the last with one diagram.
    for (int row = 0; row * cells < frames_.Count(); ++row)
        InsertItem(row, 0);
    selected_ = -1;
    Invalidate();
}

void FrameListControl::Select(int index) {
    // An index outside the list keeps the old selection, so an arrow key at either end doesn't
    // move it.
    if (index < 0 || index >= frames_.Count()) return;
    selected_ = index;
    SelectItem(index / GetCellsPerRow());
    Invalidate();
}

void FrameListControl::OnDrawItem(int row, GraphicSurface& surface, const RECT& place, UINT,
                                  UINT_PTR) {
    const int width = place.right - place.left;
    const int height = place.bottom - place.top;
    if (row < 0 || width <= 0 || height <= 0) return;
    // The whole row is drawn in memory and copied to the screen in one piece.
    MemorySurface picture(surface, width, height);
    picture.FillRect(RECT{0, 0, width, height}, GuiColors::White);
    painter_->SetSurface(&picture);
    // The same scale as in OnMeasureItem, so a row holds exactly the height that was measured.
    painter_->SetViewport(width, height, width * kScale, height * kScale);

    const FrameMeasures measures(music_.GetEngravingRules(), kUsualStrings, true);
    const int y = kMargin + measures.HeightBelow(showFingerings_) - GuitarFrame::kGridAbovePoint;
    for (int cell = 0; cell < GetCellsPerRow(); ++cell) {
        const int index = row * GetCellsPerRow() + cell;
        if (index >= frames_.Count()) break;
        // A copy, since the display settings below must not reach the diagrams in the list.
        GuitarFrame frame(frames_[index]);
        frame.SetDrawStandardSize(true);
        frame.SetShown(showNames_, true);
        frame.SetShowsFingerings(showFingerings_);
        if (index == selected_) painter_->ForceColour(kSelectedColour);
        // In pixels, scaled to units below: cell 1 of width 60 has its middle at 90, so its
        // diagram is drawn at 270 - 24 = 246.
        const int middle = cell * cellWidth_ + cellWidth_ / 2;
        frame.DrawFrame(*painter_, {middle * kScale - kLeftOfMiddle, y});
        // Otherwise the diagrams after the selected one would take its colour too.
        painter_->ClearForcedColour();
    }
    // The painter outlives the picture and must not keep pointing to it.
    painter_->SetSurface(nullptr);
    surface.CopyFrom(place, picture, POINT{0, 0});
    // Outside 0 to the cells of a row when the selection is in another row; with none selected it
    // is negative in every row.
    const int cell = selected_ - row * GetCellsPerRow();
    if (cell < 0 || cell >= GetCellsPerRow()) return;
    const int left = place.left + cell * cellWidth_;
    surface.DrawRectangle(RECT{left + 1, place.top + 1, left + cellWidth_ - 1, place.bottom - 1},
                          MakePen(kSelectedColour, 1));
}

void FrameListControl::ItemClicked(POINT client, KeyCode) {
    int row = -1;
    int column = -1;
    const bool isHit = HitTest(client, row, column) && row >= 0;
    const int index = isHit ? row * GetCellsPerRow() + column : -1;
    // A click beside the rows, or on an empty cell after the last diagram, clears the selection.
    selected_ = index < frames_.Count() ? index : -1;
    Invalidate();
    NotifyChanged();
}

// The keys go from diagram to diagram, not from row to row.
bool FrameListControl::MoveSelection(WPARAM key) {
    int step = 0;
    if (key == VK_LEFT) step = -1;
    if (key == VK_RIGHT) step = 1;
    if (key == VK_UP) step = -GetCellsPerRow();
    if (key == VK_DOWN) step = GetCellsPerRow();
    if (step == 0) return false;
    // With nothing selected, the right arrow goes from -1 to 0, the first diagram.
    Select(selected_ + step);
    NotifyChanged();
    return true;
}

LRESULT FrameListControl::HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    // Arrow keys stop here, or the list view would also move its own selection by rows.
    if (message == WM_KEYDOWN && MoveSelection(wParam)) return 0;
    return ListViewControl::HandleControlMessage(message, wParam, lParam);
}
