#pragma once

#include "platform/controls/control.h"

namespace platform {

// msctls_trackbar32: a slider. What the user does reaches the parent as scroll messages.
class TrackBar : public Control {
protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc, const RECT& client) override;

private:
    bool IsVertical() const;
    int Length() const;     // pixels that the thumb can travel
    int ThumbStart() const; // from the bar's end
    int PositionAt(int thumbStart) const;
    RECT ThumbPlace(const RECT& client) const;
    void SetPosition(int position);
    void MoveByUser(int position, int code);
    void Press(POINT point);
    LRESULT HandleRequest(UINT message, WPARAM wParam, LPARAM lParam);
    void HandleKey(int key);
    void PaintTicks(HDC dc, const RECT& client) const;

    int low_ = 0;
    int high_ = 100;
    int position_ = 0;
    int page_ = 0; // 0: a fifth of the range
    int tickDistance_ = 1;
    int grip_ = 0; // where the thumb is held, from its start
    bool isDragging_ = false;
};

} // namespace platform
