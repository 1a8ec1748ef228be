#pragma once

class GuiTrackBar;

class SliderCallback {
public:
    virtual void OnSliderMoved(GuiTrackBar*) {}
    virtual void OnSliderPressed(GuiTrackBar*) {}
    virtual void OnSliderReleased(GuiTrackBar*) {}

protected:
    ~SliderCallback() = default;
};
