/*
 * Makes and keeps the glyphs of a face at one size, stretch, angle and style. Equal scales share
 * one ScaledFont, which lasts for the whole run, while its glyphs, shaped lines and masks can be
 * dropped and made again. A character goes from Load to FaceShowing, which picks the face, then to
 * MakeGlyph for the advance and to Render for the mask. All fonts add to one count of mask bytes,
 * which decides when DropOldGlyphs empties them.
 */
#include "platform/fonts/scaled_font.h"

#include "platform/fonts/font_face.h"
#include "platform/fonts/font_substitutes.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <algorithm>
#include <cmath>
#include <cstring>

namespace platform {
namespace {

constexpr double kSlant = 0.21;           // of a made-up italic
constexpr double kEmboldening = 1.0 / 32; // of the em, for a made-up bold
// Larger ones are drawn from their outlines each time.
constexpr int kLargestMaskedHeight = 400;
// All masks together, in bytes; zooming leaves many sizes behind.
constexpr size_t kMostMasks = size_t{64} << 20;
// Grows in Render and returns to zero in DropOldGlyphs; DropGlyphs on its own doesn't lower it.
size_t maskBytes = 0;

struct ScaleHash {
    size_t operator()(const FontScale& s) const {
        // Scales that differ only in stretch or style get the same hash, which is allowed; the
        // comparison of keys tells them apart.
        return reinterpret_cast<size_t>(s.face) * 31 + static_cast<size_t>(s.emHeight) * 3 +
               static_cast<size_t>(s.escapement) * 7919;
    }
};

// Never destroyed: fonts are still freed after main has ended.
auto& Fonts() {
    // The fonts are held by pointer, so references from Get stay valid when the table grows.
    static auto& fonts = *new std::unordered_map<FontScale, std::unique_ptr<ScaledFont>, ScaleHash>;
    return fonts;
}

FT_Fixed Fixed(double value) {
    // FreeType's 16.16 format: 0.5 becomes 32768.
    return static_cast<FT_Fixed>(std::lround(value * 65536));
}

// Nothing to draw: white space and control characters.
bool IsBlank(char32_t character) {
    return character < 0x20 || character == 0x7F;
}

} // namespace

// Afterwards no Glyph or ShapedText obtained earlier may be used, whichever font it came from. The
// ScaledFonts themselves stay, and so do pointers to them.
void ScaledFont::DropOldGlyphs() {
    if (maskBytes <= kMostMasks) return;
    for (auto& [scale, font] : Fonts())
        font->DropGlyphs();
    maskBytes = 0;
}

ScaledFont& ScaledFont::Get(const FontScale& scale) {
    std::unique_ptr<ScaledFont>& font = Fonts()[scale];
    if (!font) font = std::make_unique<ScaledFont>(scale);
    return *font;
}

ScaledFont::ScaledFont(const FontScale& scale) : scale_(scale) {}

void ScaledFont::DropGlyphs() {
    for (std::unique_ptr<Page>& page : pages_)
        page.reset();
    others_.clear();
    // Shaped lines point to glyphs, so they have to go together with them.
    for (auto& lines : shaped_)
        lines.clear();
    byIndex_.clear();
    glyphs_.clear();
    masks_.clear();
}

int ScaledFont::ToPixels(int fontUnits) const {
    const int em = scale_.face->Metrics().unitsPerEm;
    // Halves go up: 1024 units of 2048 at 15 pixels are 7.5 and give 8.
    return static_cast<int>(std::floor(double(fontUnits) * scale_.emHeight / em + 0.5));
}

int ScaledFont::Ascent() const {
    const FaceMetrics& face = scale_.face->Metrics();
    // Rounded up, so that the cell has room for the whole ascent: 1854 units of 2048 at 14 pixels
    // are 12.67 and give 13.
    return static_cast<int>(
        std::ceil(double(face.windowsAscent) * scale_.emHeight / face.unitsPerEm));
}

int ScaledFont::Descent() const {
    const FaceMetrics& face = scale_.face->Metrics();
    return static_cast<int>(
        std::ceil(double(face.windowsDescent) * scale_.emHeight / face.unitsPerEm));
}

// Takes font units to pixels. At 16 pixels per em of 2048, without slant or rotation, the point
// (1024, 1024) lands at (8, -8); a slant moves it another 1.68 to the right. The escapement counts
// tenths of a degree, anticlockwise.
GlyphMatrix ScaledFont::Matrix() const {
    const double scale = double(scale_.emHeight) / std::max(scale_.face->Metrics().unitsPerEm, 1);
    const double angle = scale_.escapement * (M_PI / 1800);
    const double cosine = std::cos(angle), sine = std::sin(angle);
    const double x = scale * scale_.stretch;
    const double slant = scale_.isSlanted ? scale * kSlant : 0;
    // A point up the page has a negative y here.
    return {x * cosine, slant * cosine - scale * sine, -x * sine, -slant * sine - scale * cosine};
}

GlyphMatrix ScaledFont::MatrixFor(const Glyph& glyph) const {
    // A substitute may divide its em differently. For a font of 2048 units and a substitute of
    // 1000 the ratio is 2.048, so that one em of either comes out equally high.
    const double ratio =
        double(scale_.face->Metrics().unitsPerEm) / glyph.face->Metrics().unitsPerEm;
    const GlyphMatrix m = Matrix();
    return {m.xx * ratio, m.xy * ratio, m.yx * ratio, m.yy * ratio};
}

void ScaledFont::MoveOn(int advance, int& x, int& y) const {
    if (scale_.escapement == 0) {
        x += advance;
        return;
    }
    const double angle = scale_.escapement * (M_PI / 1800);
    x += static_cast<int>(std::lround(advance * std::cos(angle)));
    // Subtracted, because a positive angle leads up the page, where y gets smaller.
    y -= static_cast<int>(std::lround(advance * std::sin(angle)));
}

const Glyph& ScaledFont::Load(char32_t character) {
    // Only characters beyond 0xFFFF are looked up here; one that already has its place on a page
    // would be made again.
    if (const auto found = others_.find(character); found != others_.end()) return *found->second;
    // glyphs_ owns the glyph, while pages_ and others_ merely point to it.
    glyphs_.push_back(MakeGlyph(character));
    const Glyph* glyph = glyphs_.back().get();
    if (character >= 0x10000) {
        others_[character] = glyph;
        return *glyph;
    }
    std::unique_ptr<Page>& page = pages_[character >> 8];
    if (!page) page = std::make_unique<Page>();
    // U+20AC goes to page 0x20, place 0xAC; a page is made when its first character comes.
    page->glyphs[character & 0xFF] = glyph;
    return *glyph;
}

FontFace* ScaledFont::FindSubstitute(char32_t character) const {
    // Boldness that is made up for this font counts too, so a bold line gets bold substitutes
    // where there are some.
    return FontSubstitutes::Get().Find(character, *scale_.face,
                                       scale_.isEmboldened || scale_.face->IsBold());
}

const Glyph& ScaledFont::GlyphAt(FontFace& face, unsigned index) {
    // The face is part of the key, because the same index means another glyph in another face.
    std::unique_ptr<Glyph>& glyph = byIndex_[{&face, index}];
    if (!glyph) glyph = MakeGlyph(face, index);
    return *glyph;
}

const ShapedText& ScaledFont::Shape(std::u16string_view text, bool isRightToLeft) {
    constexpr size_t kMostLines = 2000;
    auto& lines = shaped_[isRightToLeft];
    if (const auto known = lines.find(text); known != lines.end()) return known->second;
    // Voids the references returned earlier for this direction, so a line has to be used before
    // many more are shaped.
    if (lines.size() >= kMostLines) lines.clear();
    return lines.emplace(text, ShapeText(*this, text, isRightToLeft)).first->second;
}

float ScaledFont::Emboldening() const {
    // One 32nd of the em, so 1 pixel at a height of 32.
    return scale_.isEmboldened ? static_cast<float>(scale_.emHeight * kEmboldening) : 0;
}

FontFace& ScaledFont::FaceShowing(char32_t character) const {
    FontFace& own = *scale_.face;
    // A symbol font keeps even the characters it lacks, since letters of another face would not
    // mean the same.
    if (own.IsSymbol() || own.GlyphOf(character) != 0) return own;
    if (FontFace* const other = FindSubstitute(character)) return *other;
    return FontSubstitutes::IsReadable(character) ? FontSubstitutes::Get().FindBoxes(own) : own;
}

std::unique_ptr<Glyph> ScaledFont::MakeGlyph(char32_t character) {
    // Such a character gets no ink and no advance instead of a box, unless the font has a glyph of
    // its own for it.
    if (IsBlank(character) && !scale_.face->GlyphOf(character)) {
        auto blank = std::make_unique<Glyph>();
        blank->face = scale_.face;
        return blank;
    }
    FontFace& face = FaceShowing(character);
    return MakeGlyph(face, face.GlyphOf(character));
}

std::unique_ptr<Glyph> ScaledFont::MakeGlyph(FontFace& face, unsigned index) {
    auto glyph = std::make_unique<Glyph>();
    glyph->face = &face;
    glyph->index = index;
    const double em = face.Metrics().unitsPerEm;
    // Divided by the em of the face that supplies the glyph, not of the wanted one. An advance of
    // 1139 units of 2048 at 16 pixels is 8.9: exactAdvance keeps that, advance becomes 9.
    double advance = face.AdvanceOf(index) * scale_.emHeight / em * scale_.stretch;
    if (scale_.isEmboldened) advance += scale_.emHeight * kEmboldening;
    glyph->advance = static_cast<int>(std::floor(advance + 0.5));
    glyph->exactAdvance = static_cast<float>(advance);
    Render(*glyph);
    return glyph;
}

void ScaledFont::Render(Glyph& glyph) {
    // The outline lies in the face's glyph slot and is changed in place below, so no other glyph
    // of this face may be loaded until the bitmap is done.
    FT_Outline* outline = glyph.face->LoadOutline(glyph.index);
    if (!outline || outline->n_points == 0) return;
    // Coordinates become 64ths of a pixel, y up as the rasteriser wants it.
    const GlyphMatrix m = MatrixFor(glyph);
    // The second row changes sign because the matrix has y down. At 16 pixels per em of 2048 the
    // factor is 0.5, so 1024 units become 512, which is 8 pixels.
    FT_Matrix toPixels{Fixed(m.xx * 64), Fixed(m.xy * 64), Fixed(-m.yx * 64), Fixed(-m.yy * 64)};
    FT_Outline_Transform(outline, &toPixels);
    if (scale_.isEmboldened)
        FT_Outline_Embolden(outline, std::lround(scale_.emHeight * 64 * kEmboldening));

    FT_BBox box;
    FT_Outline_Get_CBox(outline, &box);
    // Left and bottom are rounded down, right and top up, to whole pixels: from -10 to 130 becomes
    // from -1 to 3, a width of 4.
    const int left = static_cast<int>(box.xMin >> 6),
              right = static_cast<int>((box.xMax + 63) >> 6);
    const int bottom = static_cast<int>(box.yMin >> 6),
              top = static_cast<int>((box.yMax + 63) >> 6);
    const int width = right - left, height = top - bottom;
    if (width <= 0 || height <= 0) return;
    glyph.left = left;
    glyph.top = -top;
    glyph.width = width;
    glyph.height = height;
    // The box is already filled in, but mask stays null, which marks the glyph as one to be drawn
    // from its outline.
    if (scale_.emHeight > kLargestMaskedHeight) return;
    // Rounded up to a multiple of four: 5 becomes 8, and 8 stays.
    const int rowSize = (width + 3) / 4 * 4;
    // The array starts out as zeros, which matters because FreeType draws into the buffer without
    // clearing it.
    auto mask = std::make_unique<uint8_t[]>(static_cast<size_t>(rowSize) * height);
    // Moves the lower left corner of the box to (0, 0), as FreeType cuts off what lies outside the
    // bitmap.
    FT_Outline_Translate(outline, -left * 64, -bottom * 64);
    FT_Bitmap bitmap{};
    bitmap.rows = static_cast<unsigned>(height);
    bitmap.width = static_cast<unsigned>(width);
    // A positive pitch puts the top row first in the buffer, matching glyph.top.
    bitmap.pitch = rowSize;
    bitmap.buffer = mask.get();
    bitmap.num_grays = 256;
    bitmap.pixel_mode = FT_PIXEL_MODE_GRAY;
    FT_Outline_Get_Bitmap(glyph.face->Handle()->glyph->library, outline, &bitmap);
    if (!scale_.isSmoothed)
        for (int i = 0; i < rowSize * height; ++i)
            mask[i] = mask[i] >= 128 ? 255 : 0;

    glyph.rowSize = rowSize;
    glyph.mask = mask.get();
    maskBytes += static_cast<size_t>(rowSize) * height;
    // Moving the owner leaves the bytes where they are, so glyph.mask stays valid until
    // DropGlyphs.
    masks_.push_back(std::move(mask));
}

} // namespace platform
