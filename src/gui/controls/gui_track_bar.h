#pragma once

#include "gui/controls/subclassed_control.h"

class SliderCallback;

// The platform's own slider.
class GuiTrackBar : public SubclassedControl {
public:
    GuiTrackBar(EventWindow* dialog, int id, SliderCallback* callback);
    GuiTrackBar(EventWindow* parent, int id, SliderCallback* callback, int x, int y, int width,
                int height, bool hasTicks);

    void SetRange(int minimum, int maximum);
    void SetPosition(int position);
    using SubclassedControl::SetPosition;
    int GetPosition() const;
    bool IsPressed() const { return isPressed_; }

    void OnParentScroll(ScrollCode code, int position) override;

protected:
    LRESULT HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void SetPressed(bool isPressed);

    SliderCallback* callback_;
    bool isPressed_ = false;
};
