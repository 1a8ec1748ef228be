#pragma once

#include "platform/types.h"

struct SCROLLINFO;

namespace platform {

// What a scroll bar shows, and where its parts lie. Window scroll bars and the control share it.
class ScrollBarPart {
public:
    enum class Part : uint8_t { None, LineUp, PageUp, Thumb, PageDown, LineDown };

    // Takes what `info`'s mask names; answers whether the bar looks different.
    bool Set(const SCROLLINFO& info);
    bool Get(SCROLLINFO& info) const;
    int Position() const { return position_; }
    bool CanScroll() const; // there is more than one page
    void Enable(bool enable) { isEnabled_ = enable; }
    bool IsEnabled() const { return isEnabled_ && CanScroll(); }

    // `bar` is the whole bar's rectangle, in the same coordinates as the point and the DC.
    Part HitTest(const RECT& bar, bool vertical, POINT point) const;
    RECT ThumbRect(const RECT& bar, bool vertical) const; // empty without room or use
    void Draw(HDC dc, const RECT& bar, bool vertical) const;

    // Follows the mouse from a press to its release and sends WM_HSCROLL or WM_VSCROLL to `target`,
    // with `sender` as lParam. `bar` is in screen coordinates; `redraw` is called when the look
    // changes and may be empty.
    struct Look {
        virtual void Redraw() = 0;

    protected:
        ~Look() = default;
    };
    void Track(HWND owner, HWND target, HWND sender, const RECT& bar, bool vertical, POINT press,
               Look& look);

private:
    int LastPosition() const;
    int PositionAt(const RECT& bar, bool vertical, int thumbStart) const;

    int minimum_ = 0;
    int maximum_ = 100;
    int page_ = 0;
    int position_ = 0;
    int trackPosition_ = 0;
    bool isEnabled_ = true;
    bool isTracking_ = false;
    Part pressed_ = Part::None;
};

} // namespace platform
