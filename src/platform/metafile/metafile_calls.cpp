/*
 * Ties metafile handles to device contexts whose drawing goes into a MetafileTarget.
 */
#include "platform/gdi/device_context_object.h"
#include "platform/metafile.h"
#include "platform/metafile/metafile_target.h"

using namespace platform;

struct MetafileObject {};

HDC CreateEnhMetaFile(HDC, const WCHAR* path, const RECT* frame, const WCHAR*) {
    constexpr int side = 1 << 16; // pixels
    // At 1,200 dots an inch, 65,536 pixels make 1,387 mm.
    constexpr int millimetres = side * 254 / 10 / MetafileTarget::kDpi;
    auto* const dc = new DeviceContext(
        {{side, side}, {millimetres, millimetres}, {MetafileTarget::kDpi, MetafileTarget::kDpi}});
    dc->target = std::make_unique<MetafileTarget>(path, frame);
    return dc;
}

HENHMETAFILE CloseEnhMetaFile(HDC dc) {
    auto* const target = dc ? dynamic_cast<MetafileTarget*>(dc->target.get()) : nullptr;
    // Must come before DeleteDC, since the context owns the target.
    const bool isSaved = target && target->Save();
    DeleteDC(dc);
    return isSaved ? new MetafileObject : nullptr;
}

BOOL DeleteEnhMetaFile(HENHMETAFILE file) {
    delete file;
    return file != nullptr;
}
