/*
 * Writes a page as PostScript, with a box in inches that tells which part of it counts. A black
 * and white picture of the page is drawn first if the box has to be fitted to the ink or a preview
 * is wanted. Box and preview go into the settings, and only then is the surface made from them and
 * the page drawn on it. The page is always drawn at full size; cropping changes the box, not the
 * drawing.
 */
#include "document/pictures/eps_graphics_export_filter.h"

#include "core/resources/res_id.h"
#include "core/system/program_version.h"
#include "core/system/system_version.h"
#include "core/text/ansi_string.h"
#include "core/text/text.h"
#include "document/pictures/page_drawing.h"
#include "document/score.h"
#include "graphics/postscript/postscript_surface.h"
#include "graphics/tiff_surface.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "texts/pictures.h"

#include <algorithm>

namespace {

constexpr float kInchesPerMm = 0.03937008f;
constexpr float kMmPerInch = 25.4f;
constexpr float kDeviceUnitsPerInch = 288; // quarters of a point

std::string GetCreator() {
    const auto number = [](uint32_t value) { return std::to_string(value); };
    return "Vellomar for Windows version " + number(ProgramVersion::Major) + '.' +
           number(ProgramVersion::Minor) + '.' + number(ProgramVersion::Release) + " on " +
           AnsiString(GetSystemVersionName(), 0).Chars();
}

// A file that is gone when nobody needs it any more.
class TemporaryFile {
public:
    TemporaryFile() : file_(DiskFile::CreateTemporary(u"tif")) {}
    ~TemporaryFile() { file_.Delete(); }
    // A copy would delete the same file a second time.
    TemporaryFile(const TemporaryFile&) = delete;
    TemporaryFile& operator=(const TemporaryFile&) = delete;
    const DiskFile& Get() const { return file_; }

private:
    DiskFile file_;
};

// Large pages would take long, and more memory than anybody has.
float GetPreviewScale(float scale, const PageDrawing& drawing) {
    constexpr float mostPixels = 4000;
    const int longest = std::max(drawing.GetPageWidth(), drawing.GetPageHeight());
    // Keeps the longest side within 4000 pixels: a side of 32000 units allows at most 4000 * 4 /
    // 32000 = 0.5. A scale that isn't positive counts as 1.
    return std::min(scale > 0 ? scale : 1, mostPixels * 4 / static_cast<float>(longest));
}

// In inches from the lower left corner, with y upwards, so that top is the height of the page and
// bottom is 0.
RealRect GetPageBox(const PictureRequest& request) {
    const MusicOptions& rules = request.score.GetMusic().GetEngravingRules();
    return {0, rules.GetPageHmm(request.part) * kInchesPerMm,
            rules.GetPageWmm(request.part) * kInchesPerMm, 0};
}

RealRect GetRectangleBox(const SaveGraphicsOptions::Rectangle& r, float unitsPerInch) {
    const auto toInches = [&](int length) { return static_cast<float>(length) / unitsPerInch; };
    return {toInches(r.left), toInches(r.top), toInches(r.right), toInches(r.bottom)};
}

// Pixels are counted from the top of the page and the box from its bottom, hence the subtraction.
// On a page of 11 inches, ink that starts at pixel 200 with 100 pixels to the inch gets its top at
// 11 - 2 + 1/36. The margin is two points.
RealRect GetInkBox(const RECT& ink, float pixelsPerInch, double pageHeight) {
    constexpr double margin = 1.0 / 36;
    const auto toInches = [&](LONG pixels) { return static_cast<float>(pixels) / pixelsPerInch; };
    return {toInches(ink.left) - margin, pageHeight - toInches(ink.top) + margin,
            toInches(ink.right) + margin, pageHeight - toInches(ink.bottom) - margin};
}

} // namespace

String EPSGraphicsExportFilter::GetExtension() const {
    return ResId(Texts::EPSExtension).GetString();
}

String EPSGraphicsExportFilter::GetFileType() const {
    return ResId(Texts::EPSFileCode).GetString();
}

void EPSGraphicsExportFilter::Export(const PictureRequest& request) const {
    const SaveGraphicsOptions& options = request.options;
    const PageDrawing drawing(request);
    const float scale = GetPreviewScale(options.scale, drawing);
    drawing.RequireSize(scale);
    const float unitsPerInch = drawing.GetUnitsPerMm() * kMmPerInch;
    const RealRect page = GetPageBox(request);

    PostScriptSurface::Settings settings;
    settings.creator = GetCreator();
    settings.embedsFonts = options.embedsFonts;
    settings.box = options.IsRectangle() ? GetRectangleBox(options.rectangle, unitsPerInch) : page;
    // One picture tells where the music is, and is the preview.
    const bool isCropped = options.isCropped && !options.IsRectangle();
    // Declared before the surface, so it is destroyed after it, and the preview exists for as long
    // as the surface does. It is deleted as well when something throws.
    const TemporaryFile preview;
    if (isCropped || options.hasPreview) {
        // A cropped page is drawn whole here, because GetInkBox needs pixels that are counted from
        // the corner of the page.
        const PageDrawing::Area area =
            options.IsRectangle() ? drawing.FindArea(scale) : drawing.GetWholePage(scale);
        const float pixelsPerInch = unitsPerInch * scale / 4;
        TIFFSurface picture(area.width, area.height, false);
        PageDrawing(request, PageDrawing::Ink::Black).DrawArea(picture, area, scale);
        // Without cropping the preview shows the whole picture, otherwise just the part with ink.
        const RECT ink =
            isCropped ? picture.FindContentBounds() : RECT{0, 0, area.width, area.height};
        if (isCropped) settings.box = GetInkBox(ink, pixelsPerInch, page.top);
        if (options.hasPreview) {
            // The resolution is in pixels per centimetre here: 101.6 per inch become 40.
            picture.Save(preview.Get(), ink, pixelsPerInch / 2.54f, TIFFSurface::RunLengths);
            settings.preview = preview.Get();
        }
    }

    PostScriptSurface surface(request.file, settings, request.errors);
    if (options.isSmoothed) surface.SetOptions(Surface::DrawsSmoothedText);
    // The page box is in inches, so a width of 8.5 becomes 2448 device units.
    drawing.DrawPage(surface, static_cast<float>(page.right) * kDeviceUnitsPerInch,
                     static_cast<float>(page.top) * kDeviceUnitsPerInch, PageDrawing::Paper::None);
    surface.Finish();
}
