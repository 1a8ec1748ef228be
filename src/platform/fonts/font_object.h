#pragma once

#include "platform/fonts.h"
#include "platform/fonts/scaled_font.h"
#include "platform/gdi/object.h"

struct FontObject : platform::GdiObject {
    explicit FontObject(const LOGFONT& record);

    // The face and its glyphs are found on first use.
    platform::ScaledFont& Scaled() { return scaled_ ? *scaled_ : Resolve(); }
    platform::FontFace& Face() { return *Scaled().Scale().face; }
    void FillMetrics(TEXTMETRIC& metrics);

    LOGFONT record;

private:
    platform::ScaledFont& Resolve();

    platform::ScaledFont* scaled_ = nullptr;
};
