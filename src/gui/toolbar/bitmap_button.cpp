#include "gui/toolbar/bitmap_button.h"

#include "graphics/gui_font.h"
#include "gui/application/gui_application.h"
#include "gui/default_font.h"
#include "gui/screen.h"
#include "gui/surfaces/window_paint_surface.h"
#include "platform/window.h"

#include <utility>

namespace {

constexpr GuiColor kMagenta = 0xFF00FF;
constexpr int kUnsizedButton = 10;

} // namespace

BitmapButton::BitmapButton(EventWindow* parent, BitmapButtonCallback* listener, int id, int x,
                           int y, Kind kind, const ButtonPictures& pictures, bool isTransparent)
    : CustomControl(parent, String(), id, x, y, kUnsizedButton, kUnsizedButton),
      listener_(listener), kind_(kind), pictures_(pictures), isTransparent_(isTransparent) {
    int width = kUnsizedButton, height = kUnsizedButton;
    if (pictures.normal.GetHandle()) pictures.normal.GetSize(width, height);
    SetSize(width, height);
}

BitmapButton::~BitmapButton() {
    if (GuiApplication* const application = GetApplication()) application->GetPoster().Forget(this);
}

void BitmapButton::SetEnabled(bool isEnabled) {
    if (std::exchange(isDisabled_, !isEnabled) != isDisabled_) Invalidate();
}

void BitmapButton::SetDown(bool isDown) {
    if (isDown != isDown_) ToggleDown();
}

void BitmapButton::ToggleDown() {
    isDown_ = !isDown_;
    Invalidate(true);
}

void BitmapButton::ToggleHot() {
    isHot_ = !isHot_;
    Invalidate(true);
}

void BitmapButton::EndHot() {
    if (isHot_) ToggleHot();
    if (!isTracking_) ReleaseMouse();
}

bool BitmapButton::HitTest(int x, int y) const {
    const RECT client = GetClientRectangle();
    return x >= 0 && y >= 0 && x < client.right && y < client.bottom;
}

const GuiBitmap& BitmapButton::CurrentPicture() const {
    if (isDisabled_) return pictures_.disabled;
    if (isDown_) return pictures_.pressed;
    return isHot_ ? pictures_.hot : pictures_.normal;
}

void BitmapButton::OnPaint(WindowPaintSurface& surface) {
    surface.FillRect(GetClientRectangle(), GetSystemColour(COLOR_BTNFACE));
    const GuiBitmap& picture = CurrentPicture();
    if (!picture.GetHandle()) return;
    if (isTransparent_) return surface.DrawTransparentBitmap(picture, 0, 0, kMagenta);
    int width = 0, height = 0;
    picture.GetSize(width, height);
    surface.DrawBitmap(picture, 0, 0, 0, 0, width, height);
}

void BitmapButton::OnMouseDown(int button, KeyCode, int, int) {
    if (button != kLeftButton || isDisabled_ || isTracking_) return;
    isHot_ = false;
    isTracking_ = isInside_ = true;
    if (kind_ != kLatching) ToggleDown();
    CaptureMouse();
    if (listener_) listener_->ButtonPressed(this);
}

void BitmapButton::OnMouseMove(int, KeyCode, int x, int y) {
    if (isTracking_ && HasCapture())
        FollowHeldMouse(HitTest(x, y));
    else if (!isTracking_) // a menu may cover it
        FollowFreeMouse(HitTest(x, y) && WindowFromPoint(ClientToScreenPoint({x, y})) == handle_);
}

void BitmapButton::FollowHeldMouse(bool isInside) {
    if (isInside == std::exchange(isInside_, isInside)) return;
    if (kind_ != kLatching) ToggleDown();
    if (kind_ != kPressAndRelease || !listener_) return;
    if (isInside)
        listener_->ButtonPressed(this);
    else
        listener_->ButtonReleased(this);
}

// It keeps the mouse while it is hot, to see it leave.
void BitmapButton::FollowFreeMouse(bool isInside) {
    if (isInside && !isDisabled_ && !HasCapture()) CaptureMouse();
    const bool isHot = isInside && !isDisabled_;
    if (isHot != isHot_) ToggleHot();
    if (!isHot) ReleaseMouse();
}

void BitmapButton::OnMouseUp(int button, KeyCode, int x, int y) {
    if (button != kLeftButton || !std::exchange(isTracking_, false)) return;
    ReleaseMouse();
    if (isDisabled_ || !HitTest(x, y)) return;
    ToggleDown(); // undoes the press, or latches
    GuiApplication* const application = GetApplication();
    if (listener_ && application) application->GetPoster().Post(this, 0);
    // The command may end the button.
    if (EventWindow* const parent = GetDialog()) parent->OnCommand(GetControlId(), 0, nullptr);
}

// Quick clicks count one by one.
void BitmapButton::OnMouseDoubleClick(int button, KeyCode modifiers, int x, int y) {
    OnMouseDown(button, modifiers, x, y);
}

void BitmapButton::OnPost(int, void*, intptr_t) {
    if (listener_) listener_->ButtonReleased(this);
}

LabelledBitmapButton::LabelledBitmapButton(EventWindow* parent, BitmapButtonCallback* listener,
                                           int id, int x, int y, Kind kind,
                                           const ButtonPictures& pictures, const String& label)
    : BitmapButton(parent, listener, id, x, y, kind, pictures), label_(label) {}

LabelledBitmapButton::~LabelledBitmapButton() = default;

void LabelledBitmapButton::SetLabel(const String& label) {
    label_ = label;
    Invalidate();
}

void LabelledBitmapButton::SetLabelFont(const GuiFont& font) {
    font_ = std::make_unique<GuiFont>(font);
    Invalidate();
}

void LabelledBitmapButton::OnPaint(WindowPaintSurface& surface) {
    BitmapButton::OnPaint(surface);
    const GuiFont& font = font_ ? *font_ : GetDefaultGuiFont();
    const RECT client = GetClientRectangle();
    const TextExtent extent = font.MeasureString(surface, label_);
    surface.DrawString((client.right - extent.width) / 2, (client.bottom + extent.height) / 2,
                       label_, font, GetSystemColour(COLOR_BTNTEXT));
}
