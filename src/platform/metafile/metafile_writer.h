#pragma once

#include "platform/gdi/path.h"

#include <cstddef>
#include <initializer_list>
#include <string>
#include <vector>

namespace platform {

enum class MetafileRecord : uint32_t {
    Header = 1,
    PolyBezierTo = 5,
    EndOfFile = 14,
    SetBackgroundMode = 18,
    SetFillMode = 19,
    SetTextAlign = 22,
    SetTextColour = 24,
    MoveTo = 27,
    SelectObject = 37,
    CreateBrush = 39,
    LineTo = 54,
    BeginPath = 59,
    EndPath = 60,
    CloseFigure = 61,
    FillPath = 62,
    StrokePath = 64,
    SelectClip = 75,
    StretchBits = 81,
    CreateFont = 82,
    DrawText = 84,
    CreatePen = 95,
};

// The bytes of an enhanced metafile: a header, and a record for each call. All numbers are 32 bits,
// the low byte first.
class MetafileWriter {
public:
    MetafileWriter();

    void Begin(MetafileRecord kind);
    void Put(uint32_t value);
    void Put(int value) { Put(static_cast<uint32_t>(value)); }
    void Put(float value);
    void PutBytes(const void* bytes, size_t count); // filled up to whole numbers
    void PutBox(const RECT& box);                   // with the right and lower edge inside
    size_t RecordSize() const { return bytes_.size() - start_; }
    void End();
    void Write(MetafileRecord kind, std::initializer_list<int> values = {});

    uint32_t NextObject() { return ++objectCount_; }
    void Include(const RECT& drawn);

    // `frame` is in 0.01 mm; null: what was included.
    std::vector<uint8_t> Finish(const RECT* frame, double pixelsPerMm);

private:
    std::vector<uint8_t> bytes_;
    size_t start_ = 0; // of the record that is written
    uint32_t recordCount_ = 0;
    uint32_t objectCount_ = 0;
    RECT bounds_{};
    bool hasBounds_ = false;
};

} // namespace platform
