#pragma once

#include <cstdint>

// Follows something that takes a while, and can stop it.
class ProgressCallback {
public:
    virtual ~ProgressCallback() = default;

    virtual void Begin(int32_t stepCount) = 0;
    // Before each step, from 0. False: stop.
    virtual bool Step(int32_t step) = 0;
};
