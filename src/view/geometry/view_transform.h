#pragma once

#include "platform/types.h"
#include "view/geometry/score_rect.h"

// How large a view shows the score: by a factor, or so that something fits into the window.
struct ZoomSetting {
    enum Mode : int32_t { Free, PageWidth, WholePage, TwoPages, ActualSize, TextWidth };

    Mode mode = Free;
    float requested = 1; // the factor that was chosen
    float factor = 1;    // the one in force

    bool operator==(const ZoomSetting&) const = default;
};

// Which part of the score a view shows, and how large. At a factor of 1, a pixel is 4 score units.
class ViewTransform {
public:
    static constexpr int kUnitsPerPixel = 4;

    RECT window{};     // the view's client area, in pixels
    ScoreRect visible; // what it shows
    ZoomSetting zoom;

    // Window points count from the upper left corner, and y grows downwards.
    POINT PixelToScore(POINT pixel) const;
    POINT ScoreToPixel(POINT point) const;
    ScoreRect PixelRectToScore(const RECT& pixels) const;
    RECT ScoreRectToPixel(const ScoreRect& area) const;
    int32_t PixelsToScoreLength(int32_t pixels) const;
    int32_t ScoreLengthToPixels(int32_t length) const;

    static int32_t LengthToPixels(int32_t length, float zoom);

    bool operator==(const ViewTransform& other) const;
};
