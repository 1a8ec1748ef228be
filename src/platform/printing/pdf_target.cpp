#include "platform/printing/pdf_target.h"

#include "core/text_buffer.h"
#include "platform/fonts/code_point.h"
#include "platform/fonts/font_face.h"
#include "platform/fonts/scaled_font.h"
#include "platform/gdi/cairo_path.h"
#include "platform/gdi/object.h"
#include "platform/gdi/pixel_surface.h"

#include <cairo-ft.h>
#include <cairo.h>

#include <algorithm>
#include <unordered_map>
#include <vector>

namespace platform {
namespace {

struct CairoDestroyer {
    void operator()(cairo_t* cairo) const { cairo_destroy(cairo); }
};
using OwnedCairo = std::unique_ptr<cairo_t, CairoDestroyer>;

bool Paints(int mode) {
    return mode != R2_NOP && mode != R2_XORPEN && mode != R2_NOTXORPEN && mode != R2_NOT;
}

// One for each face, as long as the faces themselves: for the whole run.
cairo_font_face_t* CairoFaceOf(FontFace& face, bool isEmboldened) {
    static auto* const faces = new std::unordered_map<FontFace*, cairo_font_face_t*>[2];
    cairo_font_face_t*& found = faces[isEmboldened][&face];
    if (!found) {
        found = cairo_ft_font_face_create_for_ft_face(face.Handle(),
                                                      FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP);
        if (isEmboldened) cairo_ft_font_face_set_synthesize(found, CAIRO_FT_SYNTHESIZE_BOLD);
    }
    return found;
}

// Cairo guesses how far glyphs reach, and cuts off braces and clefs. Their outlines stay whole.
bool DrawOversized(cairo_t* cairo, FontFace& face, const std::vector<cairo_glyph_t>& glyphs) {
    const bool isOversized =
        std::any_of(glyphs.begin(), glyphs.end(), [&face](const cairo_glyph_t& glyph) {
            return face.IsOversized(static_cast<unsigned>(glyph.index));
        });
    if (!isOversized) return false;
    cairo_glyph_path(cairo, glyphs.data(), static_cast<int>(glyphs.size()));
    cairo_set_fill_rule(cairo, CAIRO_FILL_RULE_WINDING);
    cairo_fill(cairo);
    return true;
}

} // namespace

PdfTarget::PdfTarget(_cairo_surface* document, SIZE pixels, double pointsPerPixel)
    : document_(document), pixels_(pixels), pointsPerPixel_(pointsPerPixel) {}

void PdfTarget::SetClip(const Region* clip) {
    hasClip_ = clip != nullptr;
    clip_ = clip ? *clip : Region();
}

RECT PdfTarget::ClipBounds() const {
    return hasClip_ ? clip_.Bounds() : RECT{0, 0, pixels_.cx, pixels_.cy};
}

_cairo* PdfTarget::CreateCairo() {
    cairo_t* cairo = cairo_create(document_);
    cairo_scale(cairo, pointsPerPixel_, pointsPerPixel_);
    if (hasClip_) {
        for (const RECT& r : clip_.Rectangles())
            cairo_rectangle(cairo, r.left, r.top, r.right - r.left, r.bottom - r.top);
        cairo_clip(cairo);
    }
    cairo_translate(cairo, 0.5, 0.5); // whole coordinates are the middle of pixels
    cairo_set_fill_rule(cairo, CAIRO_FILL_RULE_EVEN_ODD);
    return cairo;
}

void PdfTarget::FillRect(const RECT& r, uint32_t colour, int mode) {
    if (!Paints(mode)) return;
    const OwnedCairo cairo(CreateCairo());
    SetColour(cairo.get(), colour);
    cairo_rectangle(cairo.get(), r.left - 0.5, r.top - 0.5, r.right - r.left, r.bottom - r.top);
    cairo_fill(cairo.get());
}

void PdfTarget::FillPath(const Path& path, uint32_t colour, int mode) {
    if (!Paints(mode)) return;
    const OwnedCairo cairo(CreateCairo());
    SetColour(cairo.get(), colour);
    AppendPath(cairo.get(), path);
    cairo_fill(cairo.get());
}

void PdfTarget::StrokePath(const Path& path, const PenObject& pen, int mode) {
    if (!Paints(mode) || pen.IsNull()) return;
    const OwnedCairo cairo(CreateCairo());
    const bool isRound = pen.width > 1 && !(pen.style & PS_ENDCAP_FLAT);
    SetColour(cairo.get(), ColourOf(pen.colour));
    cairo_set_line_width(cairo.get(), std::max(pen.width, 1));
    cairo_set_line_cap(cairo.get(), isRound ? CAIRO_LINE_CAP_ROUND : CAIRO_LINE_CAP_BUTT);
    cairo_set_line_join(cairo.get(), isRound ? CAIRO_LINE_JOIN_ROUND : CAIRO_LINE_JOIN_MITER);
    AppendPath(cairo.get(), path);
    cairo_stroke(cairo.get());
}

void PdfTarget::DrawGlyphs(const GlyphRun& run, uint32_t colour) {
    const OwnedCairo cairo(CreateCairo());
    SetColour(cairo.get(), colour);
    // Characters that the font lacks come from another one.
    size_t first = 0;
    for (size_t i = 1; i <= run.glyphs.size(); ++i) {
        if (i < run.glyphs.size() && run.glyphs[i].glyph->face == run.glyphs[first].glyph->face)
            continue;
        DrawRun(cairo.get(), run, first, i);
        first = i;
    }
}

// Glyphs `first` to `last` - 1, which are of one face.
void PdfTarget::DrawRun(_cairo* cairo, const GlyphRun& run, size_t first, size_t last) {
    const Glyph& glyph = *run.glyphs[first].glyph;
    cairo_set_font_face(cairo, CairoFaceOf(*glyph.face, run.font->Scale().isEmboldened));
    const GlyphMatrix m = run.font->MatrixFor(glyph);
    const double em = glyph.face->Metrics().unitsPerEm;
    const cairo_matrix_t matrix{m.xx * em, m.yx * em, -m.xy * em, -m.yy * em, 0, 0};
    cairo_set_font_matrix(cairo, &matrix);

    // What each glyph says, so that the text can be searched and copied.
    Utf8Buffer text;
    std::vector<cairo_glyph_t> glyphs;
    std::vector<cairo_text_cluster_t> clusters;
    size_t index = 0;
    for (int i = 0; i < run.length && index < last; ++index) {
        const int length = ReadCodePoint(run.text + i, run.length - i).length;
        if (index >= first) {
            const PlacedGlyph& placed = run.glyphs[index];
            glyphs.push_back({placed.glyph->index, double(placed.x), double(placed.y)});
            const size_t before = text.Length();
            text.AppendText(TextRef(run.text + i, length));
            clusters.push_back({static_cast<int>(text.Length() - before), 1});
        }
        i += length;
    }
    if (DrawOversized(cairo, *glyph.face, glyphs)) return;
    cairo_show_text_glyphs(cairo, text.Chars(), static_cast<int>(text.Length()), glyphs.data(),
                           static_cast<int>(glyphs.size()), clusters.data(),
                           static_cast<int>(clusters.size()), cairo_text_cluster_flags_t{});
}

void PdfTarget::DrawPicture(const PixelSurface& picture, const PicturePlacement& placement, DWORD,
                            uint32_t) {
    const RECT &target = placement.target, &source = placement.source;
    const int width = source.right - source.left, height = source.bottom - source.top;
    const RECT all{0, 0, picture.Width(), picture.Height()};
    if (width <= 0 || height <= 0 || source.left < 0 || source.top < 0 ||
        source.right > all.right || source.bottom > all.bottom)
        return;
    cairo_surface_t* pixels = cairo_image_surface_create(CAIRO_FORMAT_RGB24, width, height);
    if (cairo_surface_status(pixels) == CAIRO_STATUS_SUCCESS) {
        unsigned char* row = cairo_image_surface_get_data(pixels);
        for (int y = source.top; y < source.bottom; ++y) {
            std::copy_n(picture.Row(y) + source.left, width, reinterpret_cast<uint32_t*>(row));
            row += cairo_image_surface_get_stride(pixels);
        }
        cairo_surface_mark_dirty(pixels);
        const OwnedCairo cairo(CreateCairo());
        const double boxWidth = target.right - target.left, boxHeight = target.bottom - target.top;
        cairo_translate(cairo.get(), (placement.mirrorX ? target.right : target.left) - 0.5,
                        (placement.mirrorY ? target.bottom : target.top) - 0.5);
        cairo_scale(cairo.get(), boxWidth / width * (placement.mirrorX ? -1 : 1),
                    boxHeight / height * (placement.mirrorY ? -1 : 1));
        cairo_set_source_surface(cairo.get(), pixels, 0, 0);
        cairo_pattern_set_filter(cairo_get_source(cairo.get()),
                                 placement.smooth ? CAIRO_FILTER_GOOD : CAIRO_FILTER_NEAREST);
        cairo_rectangle(cairo.get(), 0, 0, width, height);
        cairo_fill(cairo.get());
    }
    cairo_surface_destroy(pixels);
}

} // namespace platform
