/*
 * Turns drawing calls into enhanced metafile records, which pile up in writer_ until Save puts
 * them on disk. Shapes are written as a path followed by a fill or stroke record, texts as
 * characters or as glyph outlines, pictures as bitmaps. A reader plays the records in order, so
 * brush_, pen_, font_, textColour_ and fillMode_ mirror the state it will have reached, and a
 * change is written only when it differs. The drawing methods also report their bounds to the
 * writer.
 */
#include "platform/metafile/metafile_target.h"

#include "core/files/new_file.h"
#include "core/maths.h"
#include "platform/fonts.h"
#include "platform/fonts/font_catalog.h"
#include "platform/fonts/glyph_outline.h"
#include "platform/fonts/scaled_font.h"
#include "platform/gdi/object.h"
#include "platform/gdi/pixel_surface.h"

#include <cairo.h>

#include <algorithm>
#include <cmath>
#include <cstring>

namespace platform {
namespace {

// Stands for no clip; its sides of 33,554,432 still fit in an int.
constexpr RECT kEverything{-(1 << 24), -(1 << 24), 1 << 24, 1 << 24};
constexpr double kPixelsPerMm = MetafileTarget::kDpi / 25.4;

// Leaves out the modes that change nothing or invert what is already there. The others are
// recorded as plain painting, without their mode.
bool Paints(int mode) {
    return mode != R2_NOP && mode != R2_XORPEN && mode != R2_NOTXORPEN && mode != R2_NOT;
}

COLORREF ToReference(uint32_t colour) {
    return ColourOf(colour); // the same bytes the other way round
}

// Right and bottom are exclusive, hence the 1: a point at (10, 20) with a reach of 2 gives 8, 18,
// 13, 23. An empty path would leave the box inside out, so callers turn it away first.
RECT BoundsOf(const Path& path, int reach) {
    RECT bounds{INT32_MAX, INT32_MAX, INT32_MIN, INT32_MIN};
    for (const PathPoint& point : path.Points()) {
        const LONG x = RoundToInt(point.x), y = RoundToInt(point.y);
        bounds = {std::min(bounds.left, x - reach), std::min(bounds.top, y - reach),
                  std::max(bounds.right, x + reach + 1), std::max(bounds.bottom, y + reach + 1)};
    }
    return bounds;
}

// Nothing but blanks has an empty box where it stands.
RECT InkOf(const GlyphRun& run) {
    // Starts inside out, so that the first glyph with ink replaces it and a run without ink can be
    // told by left > right.
    RECT ink{INT32_MAX, INT32_MAX, INT32_MIN, INT32_MIN};
    for (const PlacedGlyph& placed : run.glyphs) {
        const Glyph& glyph = *placed.glyph;
        if (glyph.width == 0) continue;
        const LONG left = placed.x + glyph.left, top = placed.y + glyph.top;
        ink = {std::min(ink.left, left), std::min(ink.top, top),
               std::max(ink.right, left + glyph.width), std::max(ink.bottom, top + glyph.height)};
    }
    const PlacedGlyph& first = run.glyphs.front();
    return ink.left <= ink.right ? ink : RECT{first.x, first.y, first.x, first.y};
}

// A font that came with the program, or whose file is unknown, can't be expected on the reader's
// machine, so its text is drawn as outlines.
bool IsOwnFont(const ScaledFont& font) {
    const FontFile* const file = FontCatalog::Get().FindOrigin(*font.Scale().face).file;
    return !file || FontCatalog::IsProgramFont(*file);
}

} // namespace

MetafileTarget::MetafileTarget(const WCHAR* path, const RECT* frame)
    : path_(path ? path : u""), hasFrame_(frame != nullptr), clip_(kEverything) {
    if (frame) frame_ = *frame;
    // Set once, ahead of the drawing: WriteText relies on its positions lying on the baseline and
    // on text leaving the background alone.
    writer_.Write(MetafileRecord::SetBackgroundMode, {TRANSPARENT});
    writer_.Write(MetafileRecord::SetTextAlign, {TA_BASELINE});
}

bool MetafileTarget::Save() {
    const std::vector<uint8_t> bytes = writer_.Finish(hasFrame_ ? &frame_ : nullptr, kPixelsPerMm);
    NewFile file(String(path_.c_str()));
    // The new file takes its place only after a complete write.
    return file.Write(bytes.data(), bytes.size()) && file.PutInPlace(true);
}

void MetafileTarget::SetClip(const Region* clip) {
    // Without a clip now or before there is nothing to undo, so no record is written.
    if (!clip && !hasClip_) return;
    constexpr int copies = 5, headerSize = 32, isRectangles = 1;
    hasClip_ = clip != nullptr;
    clip_ = clip ? clip->Bounds() : kEverything;
    writer_.Begin(MetafileRecord::SelectClip);
    // A region of size zero with the copy mode takes the clip away.
    if (!clip) {
        writer_.Put(0);
        writer_.Put(copies);
        return writer_.End();
    }
    const std::span<const RECT> rectangles = clip->Rectangles();
    const int size = static_cast<int>(rectangles.size() * sizeof(RECT));
    // Size of the region data and mode come first, then a header of eight numbers, 32 bytes. Two
    // rectangles add 2 * 16, so the size is 64.
    for (const int value :
         {headerSize + size, copies, headerSize, isRectangles, static_cast<int>(rectangles.size()),
          size, clip_.left, clip_.top, clip_.right, clip_.bottom})
        writer_.Put(value);
    writer_.PutBytes(rectangles.data(), static_cast<size_t>(size));
    writer_.End();
}

RECT MetafileTarget::ClipBounds() const {
    return clip_;
}

_cairo* MetafileTarget::CreateCairo() {
    // Gives callers a working cairo context although there are no pixels to draw on.
    cairo_surface_t* const nowhere = cairo_image_surface_create(CAIRO_FORMAT_A8, 0, 0);
    cairo_t* const cairo = cairo_create(nowhere);
    // The context holds its own reference to the surface.
    cairo_surface_destroy(nowhere);
    return cairo;
}

// --- What is selected ---

void MetafileTarget::Select(uint32_t object) {
    writer_.Write(MetafileRecord::SelectObject, {static_cast<int>(object)});
}

void MetafileTarget::SelectBrush(uint32_t colour) {
    // A new colour enters the map as 0, which means not created yet; the reference puts the new
    // number into the map. Object numbers must therefore never be 0.
    uint32_t& brush = brushes_[colour];
    if (brush == 0) {
        brush = writer_.NextObject();
        writer_.Write(MetafileRecord::CreateBrush, {static_cast<int>(brush), BS_SOLID,
                                                    static_cast<int>(ToReference(colour)), 0});
    }
    if (brush != brush_) Select(brush);
    brush_ = brush;
}

void MetafileTarget::SelectPen(const PenObject& pen) {
    uint32_t& object = pens_[{pen.style, pen.width, pen.colour}];
    if (object == 0) {
        object = writer_.NextObject();
        // The record takes three colour bytes, and a width below 1 is raised to 1.
        const int colour = static_cast<int>(pen.colour & 0xFFFFFF);
        // Without a picture to draw with, and without dashes of its own.
        writer_.Write(MetafileRecord::CreatePen, {static_cast<int>(object), 0, 0, 0, 0,
                                                  static_cast<int>(pen.style | PS_GEOMETRIC),
                                                  std::max(pen.width, 1), BS_SOLID, colour, 0, 0});
    }
    if (object != pen_) Select(object);
    pen_ = object;
}

void MetafileTarget::SelectFont(const ScaledFont& font) {
    // The key is the font's address, so a ScaledFont has to live as long as this target uses it.
    uint32_t& object = fonts_[&font];
    if (object == 0) {
        object = writer_.NextObject();
        const FontScale& scale = font.Scale();
        const FontCatalog::Origin origin = FontCatalog::Get().FindOrigin(*scale.face);
        LOGFONT record{};
        // Negative asks for the height of the em square, not of the whole line cell.
        record.lfHeight = -scale.emHeight;
        // Otherwise the width stays 0, which leaves the font its natural proportions.
        if (scale.stretch != 1)
            record.lfWidth =
                RoundToInt(font.ToPixels(scale.face->Metrics().averageWidth) * scale.stretch);
        record.lfEscapement = record.lfOrientation = scale.escapement;
        // The origin has a file here: WriteText is the only caller, and DrawGlyphs sends fonts
        // without one to the outlines.
        record.lfWeight = origin.file->isBold || scale.isEmboldened ? FW_BOLD : FW_NORMAL;
        record.lfItalic = origin.file->isItalic || scale.isSlanted;
        record.lfCharSet = DEFAULT_CHARSET;
        const std::u16string& name = origin.family->name;
        // Cut to leave the last place at zero, so the name stays terminated.
        std::copy_n(name.data(), std::min<size_t>(name.size(), LF_FACESIZE - 1), record.lfFaceName);
        // After it there is room for longer names, which nobody needs.
        std::vector<uint8_t> bytes(320);
        std::memcpy(bytes.data(), &record, sizeof record);
        writer_.Begin(MetafileRecord::CreateFont);
        writer_.Put(object);
        writer_.PutBytes(bytes.data(), bytes.size());
        writer_.End();
    }
    if (object != font_) Select(object);
    font_ = object;
}

// --- Shapes ---

void MetafileTarget::WritePath(const Path& path) {
    writer_.Write(MetafileRecord::BeginPath);
    // Moves along with the verbs: one point for a move or line, three for a curve, none for a
    // close.
    const PathPoint* point = path.Points().data();
    for (const Path::Verb verb : path.Verbs()) {
        switch (verb) {
        case Path::Verb::Move:
        case Path::Verb::Line:
            writer_.Write(verb == Path::Verb::Move ? MetafileRecord::MoveTo
                                                   : MetafileRecord::LineTo,
                          {RoundToInt(point->x), RoundToInt(point->y)});
            ++point;
            break;
        case Path::Verb::Curve:
            writer_.Begin(MetafileRecord::PolyBezierTo);
            // The box stays empty here; the fill or stroke record that follows carries the bounds
            // of the whole path.
            writer_.PutBox({0, 0, 0, 0});
            writer_.Put(3);
            for (int i = 0; i < 3; ++i, ++point) {
                writer_.Put(RoundToInt(point->x));
                writer_.Put(RoundToInt(point->y));
            }
            writer_.End();
            break;
        case Path::Verb::Close:
            writer_.Write(MetafileRecord::CloseFigure);
            break;
        }
    }
    // The finished path waits for the next fill or stroke record, so brushes and pens are selected
    // before WritePath, not after.
    writer_.Write(MetafileRecord::EndPath);
}

void MetafileTarget::Fill(const Path& path, uint32_t colour, FillMode mode) {
    if (path.IsEmpty()) return;
    if (mode != fillMode_) writer_.Write(MetafileRecord::SetFillMode, {static_cast<int>(mode)});
    fillMode_ = mode;
    SelectBrush(colour);
    WritePath(path);
    const RECT bounds = BoundsOf(path, 0);
    writer_.Begin(MetafileRecord::FillPath);
    writer_.PutBox(bounds);
    writer_.End();
    writer_.Include(bounds);
}

void MetafileTarget::FillRect(const RECT& r, uint32_t colour, int mode) {
    // Goes through a path like other shapes, so it shares their mode test and brush handling.
    const POINT corners[] = {
        {r.left, r.top}, {r.right, r.top}, {r.right, r.bottom}, {r.left, r.bottom}};
    FillPath(Path::OfPolygon(corners), colour, mode);
}

void MetafileTarget::FillPath(const Path& path, uint32_t colour, int mode) {
    // Alternate leaves doubly covered parts open, while glyphs use Winding.
    if (Paints(mode)) Fill(path, colour, FillMode::Alternate);
}

void MetafileTarget::StrokePath(const Path& path, const PenObject& pen, int mode) {
    if (!Paints(mode) || pen.IsNull() || path.IsEmpty()) return;
    SelectPen(pen);
    WritePath(path);
    // Half the pen's width, rounded up: a pen of 3 reaches 2 pixels to each side.
    const RECT bounds = BoundsOf(path, (pen.width + 1) / 2);
    writer_.Begin(MetafileRecord::StrokePath);
    writer_.PutBox(bounds);
    writer_.End();
    writer_.Include(bounds);
}

// --- Text ---

void MetafileTarget::DrawGlyphs(const GlyphRun& run, uint32_t colour) {
    // InkOf and WriteText read the first glyph without asking.
    if (run.glyphs.empty()) return;
    // Readers would shape a text once more, each in its own way.
    if (!run.shaped && !IsOwnFont(*run.font)) return WriteText(run, colour);
    // Runs already shaped and the program's own fonts end up here, one filled path for each glyph.
    for (const PlacedGlyph& placed : run.glyphs)
        Fill(OutlineOf(*run.font, *placed.glyph, placed.x, placed.y), colour, FillMode::Winding);
}

void MetafileTarget::WriteText(const GlyphRun& run, uint32_t colour) {
    constexpr int compatible = 1;
    // 8 for type and size, 16 for the box, 4 for the mode, 8 for the two scales and 40 for the ten
    // numbers after them.
    constexpr int fixedSize = 76; // of the record, before the text
    SelectFont(*run.font);
    if (colour != textColour_)
        writer_.Write(MetafileRecord::SetTextColour, {static_cast<int>(ToReference(colour))});
    textColour_ = colour;

    const PlacedGlyph& first = run.glyphs.front();
    // Some readers make paragraphs of texts that follow each other, and move them.
    writer_.Write(MetafileRecord::MoveTo, {first.x, first.y});
    const RECT bounds = InkOf(run);
    const auto count = static_cast<size_t>(run.length);
    // Rounded up to whole groups of four bytes: 5 characters take 10 bytes and count as 12, so the
    // advances start at 76 + 12 = 88.
    const int textSize = static_cast<int>((count * sizeof(WCHAR) + 3) / 4 * 4);
    writer_.Begin(MetafileRecord::DrawText);
    writer_.PutBox(bounds);
    writer_.Put(compatible);
    // The size of a pixel in 0.01 mm.
    writer_.Put(static_cast<float>(100 / kPixelsPerMm));
    writer_.Put(static_cast<float>(100 / kPixelsPerMm));
    // Position, length, place of the text, no options, an empty rectangle, and the place of the
    // advances.
    for (const int value :
         {first.x, first.y, run.length, fixedSize, 0, 0, 0, -1, -1, fixedSize + textSize})
        writer_.Put(value);
    writer_.PutBytes(run.text, count * sizeof(WCHAR));
    // How far each character moves on; the second half of a pair doesn't.
    size_t glyph = 0;
    // Writes one number per character, even when the glyphs run out. A letter and a surrogate pair
    // are three characters with two glyphs: two advances, then 0.
    for (size_t i = 0; i < count; ++i) {
        const bool isSecondHalf = i > 0 && (run.text[i] & 0xFC00) == 0xDC00;
        const bool hasGlyph = !isSecondHalf && glyph < run.glyphs.size();
        writer_.Put(hasGlyph ? run.glyphs[glyph++].glyph->advance : 0);
    }
    writer_.End();
    // A text of blanks must not widen the bounds of the picture.
    if (bounds.left < bounds.right) writer_.Include(bounds);
}

// --- Pictures ---

void MetafileTarget::DrawPicture(const PixelSurface& picture, const PicturePlacement& placement,
                                 DWORD operation, uint32_t) {
    // 8 for type and size, 16 for the box and 56 for the fourteen numbers; the bitmap header
    // follows at once.
    constexpr int headerPlace = 80;
    const RECT &target = placement.target, &source = placement.source;
    const int width = source.right - source.left, height = source.bottom - source.top;
    // The rows are read straight from the picture's memory, so a source that reaches outside it is
    // refused.
    if (width <= 0 || height <= 0 || source.left < 0 || source.top < 0 ||
        source.right > picture.Width() || source.bottom > picture.Height())
        return;
    BITMAPINFOHEADER header{};
    header.biSize = sizeof header;
    header.biWidth = width;
    // A positive height means that the bottom row comes first, which is why the rows are written
    // from last to first.
    header.biHeight = height;
    header.biPlanes = 1;
    header.biBitCount = 32;
    // Four bytes a pixel, so rows need no padding.
    const size_t rowSize = static_cast<size_t>(width) * sizeof(uint32_t);
    const int boxWidth = target.right - target.left, boxHeight = target.bottom - target.top;
    writer_.Begin(MetafileRecord::StretchBits);
    writer_.PutBox(target);
    // Mirroring starts at the far edge with a negative size: a target from 10 to 110 is written as
    // 110 and -100.
    for (const int value :
         {placement.mirrorX ? target.right : target.left,
          placement.mirrorY ? target.bottom : target.top, 0, 0, width, height, headerPlace,
          static_cast<int>(sizeof header), headerPlace + static_cast<int>(sizeof header),
          static_cast<int>(rowSize) * height, 0, static_cast<int>(operation),
          placement.mirrorX ? -boxWidth : boxWidth, placement.mirrorY ? -boxHeight : boxHeight})
        writer_.Put(value);
    writer_.PutBytes(&header, sizeof header);
    for (int y = source.bottom - 1; y >= source.top; --y)
        writer_.PutBytes(picture.Row(y) + source.left, rowSize);
    writer_.End();
    writer_.Include(target);
}

} // namespace platform
