/*
 * Shows one chord diagram as large as the control allows and turns mouse presses and drags on it
 * into edits of the frame that the owner passed in. GetPlace works out the scale and the height of
 * the grid from the current client size. OnPaint uses it to go from score units to pixels and
 * EditAt to go back, so what is drawn and what is hit agree. A left press starts an edit, moves
 * continue it, and a release or a lost capture ends it with frame_.Release().
 */
#include "dialogs/chords/guitar_frame_control.h"

#include "dialogs/chords/dynamic_guitar_frame.h"
#include "graphics/memory_surface.h"
#include "graphics/smoothing.h"
#include "gui/surfaces/window_paint_surface.h"
#include "score/chords/frame_measures.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr uint32_t kPainting = PaintsThinLinesGrey;
constexpr int kMargin = 16;         // 1/32 spaces
constexpr int kCellsBesideGrid = 9; // on both sides together: "12fr" stands there

} // namespace

GuitarFrameControl::GuitarFrameControl(EventWindow* dialog, int id, Music& music,
                                       DynamicGuitarFrame& frame)
    : OwnerDrawControl(dialog, id), music_(music), frame_(frame),
      painter_(std::make_unique<MusicPainter>(PartSelection(), kPainting)) {
    painter_->AttachMusic(&music);
    painter_->SetTextQuality(SmoothsDiagonalLines | SmoothsPolygons | SmoothsCurves |
                             SmoothsTextLikeSystem);
    SetDrawingEnabled(true);
}

GuitarFrameControl::~GuitarFrameControl() {
    // Undoes the AttachMusic of the constructor before the painter is destroyed.
    painter_->AttachMusic(nullptr);
}

// As large as the control allows, with room for the name and the fingerings.
GuitarFrameControl::Place GuitarFrameControl::GetPlace() const {
    const FrameMeasures measures(music_.GetEngravingRules(), frame_.GetNumStrings(), true);
    const RECT client = GetClientRectangle();
    const int below = measures.HeightBelow(true) + kMargin;
    const int height = below + measures.HeightAbove(true, true) + kMargin;
    const int width = measures.Width() + kCellsBesideGrid * measures.cellWidth + 2 * kMargin;
    const auto fit = [](int units, LONG pixels) {
        return static_cast<float>(units) / static_cast<float>(std::max<LONG>(pixels, 1));
    };
    // The larger ratio wins so that both directions fit. If 400 units of height and 300 of width
    // go into 200 by 100 pixels (height by width), the ratios are 2 and 3. At 3 units a pixel the
    // control is 600 units high, and half of the 200 unused ones go below the diagram.
    const float scale = std::max(fit(height, client.bottom), fit(width, client.right));
    const int unused = static_cast<int>(client.bottom * scale) - height;
    return {scale, below + unused / 2};
}

void GuitarFrameControl::OnPaint(WindowPaintSurface& surface) {
    const RECT client = GetClientRectangle();
    if (client.right <= 0 || client.bottom <= 0) return;
    const Place place = GetPlace();
    const int width = static_cast<int>(std::lround(client.right * place.scale));
    MemorySurface picture(surface, client.right, client.bottom);
    picture.FillRect(client, GuiColors::White);
    painter_->SetSurface(&picture);
    painter_->SetViewport(client.right, client.bottom, width,
                          static_cast<int>(std::lround(client.bottom * place.scale)));
    // The settings for display are made on a copy, so painting leaves the edited frame as it is.
    GuitarFrame shown(frame_);
    shown.SetShown(true, true);
    shown.SetShowsFingerings(true);
    shown.DrawFrame(*painter_, {width / 2, place.gridBottom - GuitarFrame::kGridAbovePoint});
    // The picture is local, so the painter must let go of it before it is destroyed.
    painter_->SetSurface(nullptr);
    surface.CopyFrom(client, picture, POINT{0, 0});
}

void GuitarFrameControl::EditAt(int x, int y) {
    const RECT client = GetClientRectangle();
    const Place place = GetPlace();
    // The inverse of the placing in OnPaint. At 2 units a pixel and 200 pixels of width, x = 150
    // is 100 units right of the middle.
    const int fromMiddle = static_cast<int>(std::lround((x - client.right / 2.0F) * place.scale));
    const int fromBottom = static_cast<int>(std::lround((client.bottom - y) * place.scale));
    if (frame_.PressOrDrag(music_.GetEngravingRules(), fromMiddle, fromBottom - place.gridBottom))
        Invalidate();
}

void GuitarFrameControl::OnMouseDown(int button, KeyCode, int x, int y) {
    if (button != kLeftButton) return;
    CaptureMouse();
    isButtonDown_ = true;
    EditAt(x, y);
}

void GuitarFrameControl::OnMouseDoubleClick(int button, KeyCode modifiers, int x, int y) {
    // Windows sends a double click in place of the second press, so without this a quick second
    // click would do nothing.
    OnMouseDown(button, modifiers, x, y);
}

void GuitarFrameControl::OnMouseMove(int, KeyCode, int x, int y) {
    if (isButtonDown_ && !HasCapture()) { // another window took the mouse
        isButtonDown_ = false;
        frame_.Release();
    }
    if (isButtonDown_) EditAt(x, y);
}

void GuitarFrameControl::OnMouseUp(int, KeyCode, int, int) {
    if (HasCapture()) ReleaseMouse();
    isButtonDown_ = false;
    frame_.Release();
}
