#pragma once

#include "platform/types.h"
#include "platform/window/plain_drawing.h"

struct _cairo;

// How the parts of the controls look: flat, with thin lines in the system's colours.
namespace platform {

// Draws smoothed shapes on a device context for as long as it lives. Whole coordinates are the
// corners of pixels.
class SmoothDrawing {
public:
    SmoothDrawing(HDC dc, const RECT& touched);
    ~SmoothDrawing();
    SmoothDrawing(const SmoothDrawing&) = delete;
    SmoothDrawing& operator=(const SmoothDrawing&) = delete;

    explicit operator bool() const { return cairo_ != nullptr; }
    void Box(const RECT& box, double radius, COLORREF fill, COLORREF line);
    void Disc(double x, double y, double radius, COLORREF fill);
    void Line(const double (&points)[3][2], double width, COLORREF colour); // two joined strokes

private:
    void SetColour(COLORREF colour);

    HDC dc_;
    RECT touched_;
    _cairo* cairo_;
};

struct ControlState {
    bool isEnabled = true;
    bool isPressed = false;
    bool isHot = false; // under the pointer
    bool isFocused = false;
    bool isDefault = false;
};

enum class Mark : uint8_t { None, Checked, Mixed };
enum class Arrow : uint8_t { Up, Down, Left, Right };

constexpr int kMarkSize = 13; // of check boxes and radio buttons
constexpr int kDropButtonWidth = 17;

COLORREF Blend(COLORREF first, COLORREF second, int percentOfSecond);
COLORREF TextColour(bool isEnabled);

void DrawButtonFace(HDC dc, const RECT& place, const ControlState& state);
void DrawCheckMark(HDC dc, POINT corner, Mark mark, const ControlState& state);
void DrawRadioMark(HDC dc, POINT corner, bool isChecked, const ControlState& state);
// `width` is that of an arrow pointing up or down.
void DrawArrow(HDC dc, const RECT& place, Arrow direction, COLORREF colour, double width = 7);
void DrawFieldFrame(HDC dc, const RECT& place, const ControlState& state); // a white field
void DrawGroupFrame(HDC dc, const RECT& place);
void DrawTrack(HDC dc, const RECT& place, COLORREF fill); // of sliders and progress bars

} // namespace platform
