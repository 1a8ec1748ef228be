#pragma once

#include "platform/gdi/drawing_target.h"

#include <map>
#include <vector>

struct _cairo;
struct _cairo_font_face;

namespace platform {

// Drawings of one colour that wait to go out together. The PDF library spends far more time on each
// call than on what it draws, and in one colour the order doesn't show.
class PdfBatch {
public:
    PdfBatch();
    ~PdfBatch();

    bool IsEmpty() const;
    void AddRectangle(const RECT& rectangle);
    void AddShape(const Path& path);
    void AddStroke(const Path& path, int width, bool isRound);
    void AddGlyphs(const GlyphRun& run);

    // Draws all in the colour that is set, and forgets it.
    void Draw(_cairo* cairo);

private:
    struct Typeface {
        _cairo_font_face* face;
        double xx, yx, xy, yy;
        bool isOutlined; // drawn as shapes

        auto operator<=>(const Typeface&) const = default;
    };
    struct Text;
    struct Pen {
        int width;
        bool isRound;

        auto operator<=>(const Pen&) const = default;
    };

    Text& TextFor(const GlyphRun& run, const Glyph& glyph);
    void AddShaped(const GlyphRun& run);
    void AddRightToLeft(const GlyphRun& run, size_t first, size_t count);
    void DrawText(_cairo* cairo, const Typeface& typeface, const Text& text) const;

    Path shapes_;             // all figures turn the same way
    std::vector<Path> woven_; // those that may cross themselves
    std::map<Pen, Path> lines_;
    std::map<Typeface, Text> texts_;
};

} // namespace platform
