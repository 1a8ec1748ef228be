/*
 * Records drawing into an enhanced metafile on disk: the constructor opens the recording and
 * Finish closes it, after which nothing more can be drawn.
 */
#include "graphics/enhanced_metafile.h"

#include "core/resources/res_id.h"
#include "graphics/graphics_export_exception.h"
#include "platform/gdi.h"
#include "platform/metafile.h"
#include "texts/pictures.h"

EnhancedMetafile::EnhancedMetafile(const DiskFile& file, const Size* size,
                                   bool drawsLinesAsRectangles)
    : GraphicSurface(nullptr, false) {
    // The frame is given in hundredths of a millimetre, so 210 mm become 21000.
    constexpr float frameUnitsPerMm = 100;
    RECT frame{};
    if (size)
        frame = {0, 0, static_cast<LONG>(size->width * frameUnitsPerMm),
                 static_cast<LONG>(size->height * frameUnitsPerMm)};
    AttachDC(
        CreateEnhMetaFile(nullptr, file.GetPathString().Chars(), size ? &frame : nullptr, nullptr));
    SetLinesAsRectangles(drawsLinesAsRectangles);
}

EnhancedMetafile::~EnhancedMetafile() {
    if (!dc_) return;
    DetachDC();
    DeleteDC(dc_);
    AttachDC(nullptr);
}

void EnhancedMetafile::Finish() {
    DetachDC();
    // Closing also ends the device context, so it isn't deleted here as in the destructor.
    const HENHMETAFILE written = CloseEnhMetaFile(dc_);
    AttachDC(nullptr);
    if (!written) throw GraphicsExportException(ResId(Texts::CannotWritePicture));
    // Frees the handle; the file on disk remains.
    DeleteEnhMetaFile(written);
}
