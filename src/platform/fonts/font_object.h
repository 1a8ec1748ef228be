/*
 * Keeps a LOGFONT together with the ScaledFont that was found for it.
 */
#pragma once

#include "platform/fonts.h"
#include "platform/fonts/scaled_font.h"
#include "platform/gdi/object.h"

namespace platform {
struct FontFile;
}

struct FontObject : platform::GdiObject {
    explicit FontObject(const LOGFONT& record);

    // The face and its glyphs are found on first use.
    platform::ScaledFont& Scaled() { return scaled_ ? *scaled_ : Resolve(); }
    platform::FontFace& Face() { return *Scaled().Scale().face; }
    platform::FontFile& File() const;
    void FillMetrics(TEXTMETRIC& metrics);

    LOGFONT record;

private:
    bool IsBold() const { return record.lfWeight >= 600; }
    platform::ScaledFont& Resolve();

    // Owned by the table behind ScaledFont::Get, so it isn't freed here. Once set it stays, even
    // if the record is changed.
    platform::ScaledFont* scaled_ = nullptr;
};
