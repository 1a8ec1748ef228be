/*
 * Ties a surface to a device context, converts logical coordinates to device pixels and keeps the
 * canvas for smoothed drawing in step with the context. AttachDC records what the context had
 * selected and DetachDC puts it back. Pen, brush and clip go both to the context and to the
 * canvas, if there is one. The canvas is built anew when the context or the smoothing options
 * change, and then receives the remembered pen, brush and text colour.
 */
#include "graphics/graphic_surface.h"

#include "graphics/gui_palette.h"
#include "graphics/gui_region.h"
#include "graphics/sheenpaint_library.h"
#include "graphics/smoothing.h"
#include "platform/gdi.h"
#include "platform/window.h"

#include <cmath>

// How the surface is set up: its device context, the mapping, clips and options. What it draws lies
// in the files beside this one.

namespace {

// Text rendering hints of the drawing library
constexpr int kUnspecifiedHint = 0;
constexpr int kPlainHint = 2;
constexpr int kSmoothedHint = 4;
constexpr int kSubpixelHint = 5;
constexpr int kSubpixelSmoothing = 2; // as the system names it

int SystemTextHint() {
    // Both start at zero, so a failed query counts as no smoothing, or as smoothing that is not
    // subpixel.
    BOOL isSmoothing = FALSE;
    UINT type = 0;
    SystemParametersInfo(SPI_GETFONTSMOOTHING, 0, &isSmoothing, 0);
    SystemParametersInfo(SPI_GETFONTSMOOTHINGTYPE, 0, &type, 0);
    if (!isSmoothing) return kPlainHint;
    return type == kSubpixelSmoothing ? kSubpixelHint : kSmoothedHint;
}

int TextHint(uint32_t smoothing) {
    // The masked bits must match one case exactly; a combination of modes ends at the default.
    switch (smoothing & TextModeMask) {
    case 0:
        return kPlainHint;
    case SmoothsTextLikeSystem:
        return SystemTextHint();
    case SmoothsLargeText:
        return kSubpixelHint;
    default:
        return kUnspecifiedHint;
    }
}

} // namespace

GraphicSurface::GraphicSurface(HDC dc, bool isScreen) {
    if (isScreen)
        options_ = IsScreen;
    if (dc) GraphicSurface::AttachDC(dc);
}

GraphicSurface::~GraphicSurface() {
    GraphicSurface::DetachDC();
}

void GraphicSurface::AttachDC(HDC dc) {
    // The old context gets its objects back before its handle is overwritten.
    if (dc_) DetachDC();
    dc_ = dc;
    if (!dc) return;
    isDetached_ = false;
    initialPen_ = static_cast<HPEN>(GetCurrentObject(dc, OBJ_PEN));
    initialBrush_ = static_cast<HBRUSH>(GetCurrentObject(dc, OBJ_BRUSH));
    initialFont_ = static_cast<HFONT>(GetCurrentObject(dc, OBJ_FONT));
    pen_ = GuiPen();
    brush_ = GuiBrush();
    font_ = GuiFont();
    // Forces the first selection: without it, a request equal to the default pen or brush would be
    // skipped although the context still holds its initial one.
    hasPen_ = hasBrush_ = hasFont_ = false;
    initialBackMode_ = SetBkMode(dc, TRANSPARENT);
    initialTextAlign_ = ::SetTextAlign(dc, TA_BASELINE);
    textColour_ = FromColorRef(GetTextColor(dc));
    // Comes last, since it passes on the pen, brush and text colour set above.
    RenewCanvas();
}

void GraphicSurface::DetachDC() {
    if (!dc_ || isDetached_) return;
    isDetached_ = true;
    // The canvas was made for this context, so it goes before the context is restored.
    canvas_.reset();
    // A context must not be left holding a pen, brush or font whose owner may delete it.
    SelectObject(dc_, initialPen_);
    SelectObject(dc_, initialBrush_);
    SelectObject(dc_, initialFont_);
    SetBkMode(dc_, initialBackMode_);
    ::SetTextAlign(dc_, initialTextAlign_);
}

// --- Mapping ---

void GraphicSurface::BeginMapping(int, int deviceHeight, int logicalWidth, int logicalHeight,
                                  float scaleWidth, float scaleHeight) {
    // One unit is one pixel for the system; Map does the scaling, shifting and flipping itself.
    SetMapMode(dc_, MM_TEXT);
    flipHeight_ = deviceHeight;
    // The scale is in logical units per pixel: a logical width of 1000 over a scale width of 500
    // gives 2.
    SetScale(static_cast<float>(logicalWidth) / scaleWidth,
             static_cast<float>(logicalHeight) / scaleHeight);
}

void GraphicSurface::SetScale(float x, float y) {
    Surface::SetScale(x, y);
    // The device origin is derived from the scale and would otherwise belong to the old one.
    UpdateDeviceOrigin();
}

void GraphicSurface::EndMapping() {
    // Cleared before SetScale, which computes the device origin from it.
    origin_ = {};
    flipHeight_ = 0;
    SetScale(1, 1);
}

void GraphicSurface::SetOrigin(int x, int y) {
    // Negated because Map adds it: the given point lands on device 0, before any flip.
    origin_ = {-x, -y};
    UpdateDeviceOrigin();
}

void GraphicSurface::UpdateDeviceOrigin() {
    deviceOrigin_ = {static_cast<LONG>(static_cast<float>(origin_.x) / scaleX_),
                     static_cast<LONG>(static_cast<float>(origin_.y) / scaleY_)};
}

POINT GraphicSurface::Map(int x, int y) const {
    // Coordinate and origin are cut to whole pixels separately. With scale 2 and SetOrigin(3, 0),
    // the origin is -1 and x = 4 maps to 2 - 1 = 1, not to (4 - 3) / 2 cut to 0.
    const int deviceX = static_cast<int>(static_cast<float>(x) / scaleX_) + deviceOrigin_.x;
    const int deviceY = static_cast<int>(static_cast<float>(y) / scaleY_) + deviceOrigin_.y;
    // With a flip height of 600, device y 50 becomes 550.
    return {deviceX, flipHeight_ != 0 ? flipHeight_ - deviceY : deviceY};
}

RealPoint GraphicSurface::Map(double x, double y) const {
    // Keeps the fraction of the point, but shifts by the same whole pixels as the integer version.
    const double deviceY = y / scaleY_ + deviceOrigin_.y;
    return {x / scaleX_ + deviceOrigin_.x, flipHeight_ != 0 ? flipHeight_ - deviceY : deviceY};
}

void GraphicSurface::ToDevice(POINT& point) const {
    point = Map(point.x, point.y);
}

void GraphicSurface::ToLogicalSize(int& width, int& height) const {
    // Sizes only scale; origin and flip do not concern them.
    width = static_cast<int>(static_cast<float>(width) * scaleX_);
    height = static_cast<int>(static_cast<float>(height) * scaleY_);
}

SIZE GraphicSurface::GetResolution() const {
    return {GetDeviceCaps(dc_, LOGPIXELSX), GetDeviceCaps(dc_, LOGPIXELSY)};
}

// --- What is selected ---

void GraphicSurface::SelectPen(const GuiPen& pen) {
    if (hasPen_ && pen == pen_) return;
    SelectObject(dc_, pen.GetHandle());
    // Remembered for the comparison above and for the next canvas.
    pen_ = pen;
    hasPen_ = true;
    if (canvas_)
        canvas_->Call(&SheenpaintCalls::SetPen, ToColorRef(pen.GetColour()), pen.GetDeviceWidth());
}

void GraphicSurface::SelectBrush(const GuiBrush& brush) {
    if (hasBrush_ && brush == brush_) return;
    SelectObject(dc_, brush.GetHandle());
    brush_ = brush;
    hasBrush_ = true;
    if (canvas_) canvas_->Call(&SheenpaintCalls::SetBrush, ToColorRef(brush.GetColour()));
}

GuiPalette GraphicSurface::SelectPalette(const GuiPalette& palette, bool isBackground) {
    // The system answers null when it fails; the caller then gets an empty palette.
    const HPALETTE previous = ::SelectPalette(dc_, palette.GetHandle(), isBackground);
    return previous ? GuiPalette(previous) : GuiPalette();
}

void GraphicSurface::RealizePalette() {
    ::RealizePalette(dc_);
}

// --- State ---

void GraphicSurface::SetClipRegion(const GuiRegion& region, GuiRegion* previous) {
    if (previous) {
        GuiRegion clip;
        // Without a clip there is none to go back to: an empty one would hide all that follows.
        *previous = GetClipRgn(dc_, clip.GetHandle()) == 1 ? clip : GuiRegion::None();
    }
    if (canvas_) canvas_->Call(&SheenpaintCalls::SetClip, region.GetHandle());
    SelectClipRgn(dc_, region.GetHandle());
}

int GraphicSurface::BeginXorDrawing() {
    smoothingOutsideXor_ = smoothing_;
    // With no option set CanvasFor answers null, so what asks it draws directly on the context,
    // where the raster mode applies. The canvas itself is kept.
    smoothing_ = 0;
    return SetROP2(dc_, R2_NOTXORPEN);
}

void GraphicSurface::EndXorDrawing(int mode) {
    smoothing_ = smoothingOutsideXor_;
    SetROP2(dc_, mode);
}

void GraphicSurface::Control(int code, void* value) {
    // The code fixes what value points to: a RECT to fill, options to read, or options to write.
    // Other codes are ignored.
    switch (code) {
    case FillInBlack:
        FillRect(*static_cast<const RECT*>(value), GuiColors::Black);
        break;
    case SetSmoothing:
        UseSmoothing(*static_cast<const uint32_t*>(value));
        break;
    case GetSmoothing:
        *static_cast<uint32_t*>(value) = smoothing_;
        break;
    default:
        break;
    }
}

void GraphicSurface::UseSmoothing(uint32_t smoothing) {
    smoothing_ = smoothing;
    // Options and hint are set before RenewCanvas, which reads both.
    textHint_ = TextHint(smoothing);
    RenewCanvas();
    // One of the bits in SmoothsAllText is enough, provided the library is there.
    const bool isTextSmoothed = SheenpaintLibrary::Get() && smoothing & SmoothsAllText;
    options_ = isTextSmoothed ? options_ | DrawsSmoothedText : options_ & ~DrawsSmoothedText;
}

void GraphicSurface::RenewCanvas() {
    // Dropped first, so that no old canvas survives when the conditions below rule out a new one.
    canvas_.reset();
    const SheenpaintCalls* library = SheenpaintLibrary::Get();
    if (!dc_ || isDetached_ || smoothing_ == 0 || !library) return;
    canvas_ = std::make_unique<SheenpaintCanvas>(*library, dc_);
    SetCanvasTextHint(textHint_);
    // A new canvas knows nothing of what was selected earlier.
    canvas_->Call(&SheenpaintCalls::SetPen, ToColorRef(pen_.GetColour()), pen_.GetDeviceWidth());
    canvas_->Call(&SheenpaintCalls::SetBrush, ToColorRef(brush_.GetColour()));
    canvas_->Call(&SheenpaintCalls::SetTextColour, ToColorRef(textColour_));
}

void GraphicSurface::SetCanvasTextHint(int hint) const {
    // Line options and text hint travel in one call, so changing the hint means passing the line
    // options again. The canvas must exist.
    canvas_->Call(&SheenpaintCalls::SetLineSmoothingOptions,
                  (smoothing_ & SmoothsHorizontalLines) != 0,
                  (smoothing_ & SmoothsVerticalLines) != 0, hint);
}

const SheenpaintCanvas* GraphicSurface::CanvasFor(uint32_t smoothing) const {
    return smoothing_ & smoothing ? canvas_.get() : nullptr;
}

const SheenpaintCanvas* GraphicSurface::CanvasForPath() const {
    // Within a line its own flag decides; otherwise all bits of SmoothsPaths have to be set, where
    // CanvasFor is content with one.
    const bool isSmoothed =
        isInLine_ ? isLineSmoothed_ : (smoothing_ & SmoothsPaths) == SmoothsPaths;
    return isSmoothed ? canvas_.get() : nullptr;
}
