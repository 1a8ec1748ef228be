/*
 * Makes, saves, restores and deletes device contexts and answers what their devices measure. A
 * context draws through its target, which is a window's surface, a memory bitmap or, for the
 * display, nothing at all. Measures are copied into a context when it is made, so SetDisplaySize
 * reaches only display contexts opened later. The target has its own clip, so ApplyClip must
 * follow a change of the state's clip or of the target.
 */
#include "platform/gdi/device_context.h"

#include "platform/fonts/font_object.h"
#include "platform/gdi/device_context_object.h"
#include "platform/gdi/pixel_target.h"
#include "platform/printing/print_job.h"
#include "platform/printing/printer_device.h"

#include <string_view>

using namespace platform;

namespace {

constexpr int kScreenDpi = 96;

DeviceMeasures& Display() {
    // Values until SetDisplaySize is called: 1600 pixels at 96 to the inch are about 423 mm. The
    // dpi stays as it is here.
    static DeviceMeasures display{{1600, 1000}, {423, 265}, {kScreenDpi, kScreenDpi}};
    return display;
}

PixelTarget& PixelsOf(HDC dc) {
    // The cast is unchecked, so the context must have a PixelTarget, as those from OpenSurfaceDC
    // do.
    return static_cast<PixelTarget&>(*dc->target);
}

} // namespace

DeviceContext::DeviceContext(const DeviceMeasures& device) : device(device) {
    state.pen = ObjectReference(static_cast<PenObject*>(GetStockObject(BLACK_PEN)));
    state.brush = ObjectReference(static_cast<BrushObject*>(GetStockObject(WHITE_BRUSH)));
    state.font = ObjectReference(static_cast<FontObject*>(GetStockObject(SYSTEM_FONT)));
    palette = ObjectReference(GdiObject::Of(GetStockObject(DEFAULT_PALETTE)));
}

DeviceContext::~DeviceContext() {
    // Members go in reverse order of declaration, which would destroy `job` before `target`; the
    // target has to go while the document still exists.
    target.reset(); // draws on the job's document
}

void DeviceContext::SelectBitmap(BitmapObject* selected) {
    // This reference keeps the bitmap alive while the target draws on its pixels.
    bitmap = ObjectReference(selected);
    const auto [width, height] = selected->pixels.Units();
    const RECT all{0, 0, width, height};
    auto pixels = std::make_unique<PixelTarget>(selected->pixels, POINT{}, Region(all));
    pixels->SetMonochrome(selected->isMonochrome);
    target = std::move(pixels);
    // The new target does not know the clip that the state may already hold.
    ApplyClip();
}

void DeviceContext::ApplyClip() {
    if (target) target->SetClip(state.hasClip ? &state.clip : nullptr);
}

HDC platform::OpenSurfaceDC(PixelSurface& surface, POINT origin, const Region& visible) {
    auto* dc = new DeviceContext(Display());
    dc->target = std::make_unique<PixelTarget>(surface, origin, visible);
    return dc;
}

void platform::MoveSurfaceDC(HDC dc, POINT origin, const Region& visible) {
    PixelsOf(dc).Move(origin, visible);
}

void platform::CloseSurfaceDC(HDC dc) {
    DeleteDC(dc);
}

HDC platform::OpenDisplayDC() {
    return new DeviceContext(Display());
}

void platform::SetDisplaySize(SIZE pixels, SIZE millimetres) {
    Display().pixels = pixels;
    Display().millimetres = millimetres;
}

HDC CreateDC(const WCHAR* driver, const WCHAR* device, const WCHAR*, const DEVMODE* mode) {
    // The match is exact, capitals included; any other driver, or null, leads to the printers.
    const bool isDisplay = driver && std::u16string_view(driver) == u"DISPLAY";
    return isDisplay ? OpenDisplayDC() : OpenPrinterDC(device, mode);
}

HDC CreateIC(const WCHAR* driver, const WCHAR* device, const WCHAR* output, const DEVMODE* mode) {
    return CreateDC(driver, device, output, mode);
}

HDC CreateCompatibleDC(HDC reference) {
    // The reference's measures are taken over whole, so a memory context made for a printer also
    // answers with the printer's dpi.
    auto* dc = new DeviceContext(reference ? reference->device : Display());
    dc->SelectBitmap(&BitmapObject::Initial());
    return dc;
}

BOOL DeleteDC(HDC dc) {
    delete dc;
    return dc != nullptr;
}

int SaveDC(HDC dc) {
    if (!dc) return 0;
    dc->saved.push_back(dc->state);
    // Levels count from 1, which leaves 0 for failure.
    return static_cast<int>(dc->saved.size());
}

BOOL RestoreDC(HDC dc, int saved) {
    if (!dc) return FALSE;
    const int count = static_cast<int>(dc->saved.size());
    // With three states saved, both -1 and 3 give index 2, and 1 gives index 0. A level of 0 gives
    // -1 and is refused.
    const int index = saved < 0 ? count + saved : saved - 1;
    if (index < 0 || index >= count) return FALSE;
    dc->state = std::move(dc->saved[index]);
    // The restored level and those saved after it are gone. The selected bitmap and palette are
    // not part of the state and stay as they are.
    dc->saved.resize(index);
    dc->ApplyClip();
    return TRUE;
}

int GetDeviceCaps(HDC dc, int index) {
    if (!dc) return 0;
    const DeviceMeasures& device = dc->device;
    switch (index) {
    case TECHNOLOGY:
        return device.isPrinter ? DT_RASPRINTER : DT_RASDISPLAY;
    case HORZSIZE:
        return device.millimetres.cx;
    case VERTSIZE:
        return device.millimetres.cy;
    case HORZRES:
        return device.pixels.cx;
    case VERTRES:
        return device.pixels.cy;
    case BITSPIXEL:
        // A new memory context answers 1 here until a colour bitmap replaces its initial one.
        return dc->bitmap && dc->bitmap->isMonochrome ? 1 : 32;
    case PLANES:
        return 1;
    case NUMCOLORS:
        return dc->bitmap && dc->bitmap->isMonochrome ? 2 : -1;
    case LOGPIXELSX:
        return device.dpi.cx;
    case LOGPIXELSY:
        return device.dpi.cy;
    case PHYSICALWIDTH:
        return device.paper.cx;
    case PHYSICALHEIGHT:
        return device.paper.cy;
    case PHYSICALOFFSETX:
        return device.margin.x;
    case PHYSICALOFFSETY:
        return device.margin.y;
    default:
        return 0;
    }
}
