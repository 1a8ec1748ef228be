#pragma once

#include "platform/types.h"

// A font selected on the display, to measure with while this lives.
class MeasuringContext {
public:
    explicit MeasuringContext(HFONT font); // null: the display's own font
    ~MeasuringContext();
    MeasuringContext(const MeasuringContext&) = delete;
    MeasuringContext& operator=(const MeasuringContext&) = delete;

    HDC GetDC() const { return dc_; }

private:
    HDC dc_;
    HGDIOBJ previous_;
};
