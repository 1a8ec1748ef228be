#pragma once

// The zoom factors that users step through.
constexpr float kZoomLevels[] = {0.125f, 0.25f, 0.375f, 0.5f, 0.625f, 0.75f, 0.875f, 1,
                                 1.25f,  1.5f,  2,      3,    4,      8,     16};
constexpr float kSmallestZoom = kZoomLevels[0];
constexpr float kLargestZoom = 16;

// Some levels up, or down. Between two levels the count starts at the larger one.
float StepZoom(float factor, int steps);
