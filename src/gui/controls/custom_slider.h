#pragma once

#include "core/resources/res_id.h"
#include "gui/gui_control_window.h"

class CustomSlider;
class GuiBitmap;

class CustomSliderCallback {
public:
    virtual void OnSliderDragStarted(CustomSlider*) {}
    virtual void OnSliderValueChanged(CustomSlider*) {}
    virtual void OnSliderDragEnded(CustomSlider*) {}

protected:
    ~CustomSliderCallback() = default;
};

// The pictures that a slider is made of.
struct SliderPictures {
    ResId thumb;
    ResId background; // the whole track; unset: it is put together from the others
    ResId start;
    ResId middle; // repeated between the ends
    ResId end;
};

// A slider made of pictures. One value can attract it while it is dragged.
class CustomSlider : public GuiControlWindow {
public:
    struct Track {
        RECT place{};
        bool isVertical = false; // then the maximum is at the top
        int minimum = 0;
        int maximum = 100;
        int thumbSize = 0;   // pixels along the track
        int thumbLength = 0; // across it; 0: as wide as the slider
    };

    CustomSlider(EventWindow* parent, CustomSliderCallback* callback, int id, const Track& track,
                 int value, const SliderPictures& pictures, const SliderPictures& otherPictures);

    void SetSnap(int value, int tolerance);
    void SetValue(int value);
    int GetValue() const { return value_; }
    void UseOtherPictures(bool isOn);
    void SetBounds(int x, int y, int width, int height) override;

    void OnMouseDown(int button, KeyCode modifiers, int x, int y) override;
    void OnMouseMove(int button, KeyCode modifiers, int x, int y) override;
    void OnMouseUp(int button, KeyCode modifiers, int x, int y) override;
    void OnPaint(WindowPaintSurface& surface) override;
    LRESULT HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                          bool& callDefault) override;

private:
    void EndDrag();
    int Extent() const;
    int TrackLength() const { return Extent() - track_.thumbSize; }
    int ValueAt(int x, int y) const;
    int PixelOf(int value) const; // the middle of the thumb
    void DrawTrack(GraphicSurface& surface) const;
    void DrawThumb(GraphicSurface& surface) const;

    CustomSliderCallback* callback_;
    Track track_;
    int value_;
    SliderPictures pictures_[2];
    int look_ = 0;
    bool isDragging_ = false;
    int snapValue_ = 0;
    int snapTolerance_ = 0; // 0: nothing attracts
};
