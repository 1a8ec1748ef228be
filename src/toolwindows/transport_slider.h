#pragma once

#include "core/resources/resource_number.h"
#include "document/score_data_cache.h"
#include "gui/controls/custom_slider.h"

// What the sliders of the transport and of films have in common.

inline constexpr int kTransportSliderHeight = 16; // pixels
inline constexpr GuiColor kTransportFace = 0xD9D9D9;

inline const SliderPictures kTransportSliderPictures{.thumb = ResId(3223_picture),
                                                     .background = ResId(),
                                                     .start = ResId(3224_picture),
                                                     .middle = ResId(3225_picture),
                                                     .end = ResId(3226_picture)};

inline CustomSlider::Track GetTransportTrack(int minimum, int maximum) {
    constexpr int thumb = 10;
    return {.minimum = minimum, .maximum = maximum, .thumbSize = thumb, .thumbLength = 0};
}

// Between a time of a score and its share of the whole one.
inline int GetShareOfScore(ScoreDataCache& times, int64_t time, int whole) {
    const int64_t length = times.Duration();
    if (length <= 0) return 0;
    return static_cast<int>((time - (times.EndTime() - length)) * whole / length);
}
inline int64_t GetTimeOfShare(ScoreDataCache& times, int share, int whole) {
    const int64_t length = times.Duration();
    return times.EndTime() - length + share * length / whole;
}
