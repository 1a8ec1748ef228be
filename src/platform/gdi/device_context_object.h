#pragma once

#include "platform/gdi/bitmap_object.h"
#include "platform/gdi/drawing_target.h"
#include "platform/gdi/object.h"
#include "platform/printing/system_printers.h"

#include <vector>

struct FontObject;

namespace platform {

class PrintJob;

// What GetDeviceCaps tells about a device.
struct DeviceMeasures {
    SIZE pixels;      // that can be drawn on
    SIZE millimetres; // of the same
    SIZE dpi;
    SIZE paper{};   // printers: the whole sheet in pixels
    POINT margin{}; // printers: of the part that can be drawn on
    bool isPrinter = false;
};

// The attributes that SaveDC keeps and RestoreDC brings back.
struct DrawingState {
    ObjectReference<PenObject> pen;
    ObjectReference<BrushObject> brush;
    ObjectReference<FontObject> font;
    COLORREF textColour = 0;
    COLORREF backColour = 0xFFFFFF;
    int backMode = OPAQUE;
    int drawingMode = R2_COPYPEN;
    int stretchMode = BLACKONWHITE;
    UINT textAlign = TA_LEFT | TA_TOP;
    POINT windowOrigin{};
    POINT viewportOrigin{};
    POINT position{};
    bool hasClip = false;
    Region clip;
};

} // namespace platform

struct DeviceContext {
    explicit DeviceContext(const platform::DeviceMeasures& device);
    ~DeviceContext();

    POINT ToDevice(int x, int y) const {
        return {x - state.windowOrigin.x + state.viewportOrigin.x,
                y - state.windowOrigin.y + state.viewportOrigin.y};
    }
    void SelectBitmap(BitmapObject* bitmap);
    void ApplyClip(); // after a change of the state's

    platform::DeviceMeasures device;
    platform::DrawingState state;
    std::vector<platform::DrawingState> saved;
    std::unique_ptr<platform::DrawingTarget> target; // none: for measuring only
    platform::ObjectReference<BitmapObject> bitmap;  // of memory contexts
    platform::ObjectReference<platform::GdiObject> palette;

    std::unique_ptr<platform::PrintJob> job; // of printers, between StartDoc and EndDoc
    std::u16string printer;                  // of the system; empty: files are written
    platform::SystemPrintOptions printOptions;

    platform::Path path;
    bool isCollectingPath = false;
};

namespace platform {

// The target of a context while something is drawn there: false when there is none.
class DrawingAccess {
public:
    explicit DrawingAccess(HDC dc) : dc_(dc && dc->target ? dc : nullptr) {
        if (dc_ && dc_->bitmap) dc_->bitmap->TakeSharedBits();
    }
    ~DrawingAccess() {
        if (dc_ && dc_->bitmap) dc_->bitmap->GiveSharedBits();
    }
    DrawingAccess(const DrawingAccess&) = delete;
    DrawingAccess& operator=(const DrawingAccess&) = delete;

    explicit operator bool() const { return dc_ != nullptr; }
    DrawingTarget* operator->() const { return dc_->target.get(); }

private:
    HDC dc_;
};

} // namespace platform
