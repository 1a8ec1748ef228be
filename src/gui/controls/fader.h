#pragma once

#include "gui/controls/custom_slider.h"

class Fader;

class FaderCallback {
public:
    virtual void FaderDragStarted(Fader*) {}
    virtual void FaderValueChanged(Fader*) {}
    virtual void FaderDragEnded(Fader*) {} // however the drag ended

protected:
    ~FaderCallback() = default;
};

// A slider of the mixer: a picture of the track and one of the thumb, each with an alternate look.
class Fader : public CustomSlider, private CustomSliderCallback {
public:
    struct Pictures {
        int background, alternateBackground, thumb, alternateThumb;
    };

    Fader(EventWindow* parent, FaderCallback* listener, int id, const Track& track, int value,
          const Pictures& pictures);

private:
    void OnSliderDragStarted(CustomSlider*) override;
    void OnSliderValueChanged(CustomSlider*) override;
    void OnSliderDragEnded(CustomSlider*) override;

    FaderCallback* const listener_;
};
