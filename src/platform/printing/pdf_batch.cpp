#include "platform/printing/pdf_batch.h"

#include "core/text/text_buffer.h"
#include "platform/fonts/code_point.h"
#include "platform/fonts/font_face.h"
#include "platform/fonts/glyph_outline.h"
#include "platform/fonts/scaled_font.h"
#include "platform/gdi/cairo_path.h"
#include "platform/text_direction.h"

#include <cairo-ft.h>
#include <cairo.h>

#include <algorithm>
#include <unordered_map>

namespace platform {

struct PdfBatch::Text {
    Utf8Buffer characters; // what each glyph says, so that the text can be searched and copied
    std::vector<cairo_glyph_t> glyphs;
    std::vector<cairo_text_cluster_t> clusters;

    // Without characters it goes on with what the one before it says.
    void Add(unsigned glyph, POINT place, TextRef says) {
        const size_t before = characters.Length();
        characters.AppendText(says);
        const int size = static_cast<int>(characters.Length() - before);
        glyphs.push_back({glyph, double(place.x), double(place.y)});
        if (size == 0 && !clusters.empty())
            ++clusters.back().num_glyphs;
        else
            clusters.push_back({size, 1});
    }
};

namespace {

// One for each face, as long as the faces themselves: for the whole run. The thread that writes
// pages needs handles of its own.
cairo_font_face_t* CairoFaceOf(FontFace& face, bool isEmboldened) {
    static auto* const faces = new std::unordered_map<FontFace*, cairo_font_face_t*>[2];
    cairo_font_face_t*& found = faces[isEmboldened][&face];
    if (!found) {
        found = cairo_ft_font_face_create_for_ft_face(face.OpenAgain(),
                                                      FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP);
        if (isEmboldened) cairo_ft_font_face_set_synthesize(found, CAIRO_FT_SYNTHESIZE_BOLD);
    }
    return found;
}

constexpr char16_t kRightToLeftMark = 0x200F;

// Stands at the ends of texts whose letters join others, and has no meaning of its own there.
bool IsEndSign(const GlyphRun& run, int at) {
    constexpr char16_t joiner = 0x200D;
    const char16_t unit = run.text[at];
    return (at == 0 || at == run.length - 1) && (unit == joiner || unit == kRightToLeftMark);
}

// Twice the area that the points go round, with a sign for the direction.
double SignedArea(std::span<const PathPoint> points) {
    double area = 0;
    PathPoint last = points.back();
    for (const PathPoint& point : points) {
        area += last.x * point.y - point.x * last.y;
        last = point;
    }
    return area;
}

// The verbs of a figure without its closing one, when the path is a single figure.
std::span<const Path::Verb> SingleFigure(const Path& path) {
    std::span<const Path::Verb> verbs = path.Verbs();
    if (!verbs.empty() && verbs.back() == Path::Verb::Close) verbs = verbs.first(verbs.size() - 1);
    if (verbs.empty() || verbs.front() != Path::Verb::Move) return {};
    const auto isInside = [](Path::Verb verb) {
        return verb == Path::Verb::Line || verb == Path::Verb::Curve;
    };
    return std::ranges::all_of(verbs.subspan(1), isInside) ? verbs : std::span<const Path::Verb>();
}

// The same figure from its end to its start.
void AppendReversed(Path& path, std::span<const Path::Verb> verbs,
                    std::span<const PathPoint> points) {
    size_t at = points.size() - 1;
    path.MoveTo(points[at]);
    for (size_t i = verbs.size() - 1; i > 0; --i) {
        if (verbs[i] == Path::Verb::Curve) {
            path.CurveTo(points[at - 1], points[at - 2], points[at - 3]);
            at -= 3;
        } else {
            path.LineTo(points[--at]);
        }
    }
    path.Close();
}

} // namespace

PdfBatch::PdfBatch() = default;
PdfBatch::~PdfBatch() = default;

bool PdfBatch::IsEmpty() const {
    return shapes_.IsEmpty() && woven_.empty() && lines_.empty() && texts_.empty();
}

void PdfBatch::AddRectangle(const RECT& r) {
    const double left = std::min(r.left, r.right) - 0.5, right = std::max(r.left, r.right) - 0.5;
    const double top = std::min(r.top, r.bottom) - 0.5, bottom = std::max(r.top, r.bottom) - 0.5;
    shapes_.MoveTo({left, top});
    shapes_.LineTo({right, top});
    shapes_.LineTo({right, bottom});
    shapes_.LineTo({left, bottom});
    shapes_.Close();
}

void PdfBatch::AddShape(const Path& path) {
    const std::span<const Path::Verb> figure = SingleFigure(path);
    if (figure.size() < 2) {
        woven_.push_back(path);
    } else if (SignedArea(path.Points()) >= 0) {
        shapes_.Append(path);
        shapes_.Close();
    } else {
        AppendReversed(shapes_, figure, path.Points());
    }
}

void PdfBatch::AddStroke(const Path& path, int width, bool isRound) {
    lines_[{width, isRound}].Append(path);
}

PdfBatch::Text& PdfBatch::TextFor(const GlyphRun& run, const Glyph& glyph) {
    const GlyphMatrix m = run.font->MatrixFor(glyph); // the face may be another than the run's
    const double em = glyph.face->Metrics().unitsPerEm;
    // Cairo guesses how far glyphs reach, and cuts off braces and clefs: their outlines stay whole.
    const bool isOutlined = glyph.face->IsOversized(glyph.index);
    return texts_[{CairoFaceOf(*glyph.face, run.font->Scale().isEmboldened), m.xx * em, m.yx * em,
                   -m.xy * em, -m.yy * em, isOutlined}];
}

void PdfBatch::AddGlyphs(const GlyphRun& run) {
    if (run.shaped) return AddShaped(run);
    int at = 0;
    for (const PlacedGlyph& placed : run.glyphs) {
        const int length =
            at < run.length ? ReadCodePoint(run.text + at, run.length - at).length : 0;
        TextFor(run, *placed.glyph)
            .Add(placed.glyph->index, {placed.x, placed.y}, {run.text + at, length});
        at += length;
    }
}

void PdfBatch::AddShaped(const GlyphRun& run) {
    const std::vector<ShapedText::Letter>& letters = run.shaped->letters;
    for (size_t first = 0; first < letters.size();) {
        size_t next = first + 1;
        while (next < letters.size() && letters[next].length == 0)
            ++next;
        if (letters[first].isRightToLeft) {
            AddRightToLeft(run, first, next - first);
        } else {
            for (size_t i = first; i < next; ++i) {
                const PlacedGlyph& placed = run.glyphs[i];
                TextFor(run, *placed.glyph)
                    .Add(placed.glyph->index, {placed.x, placed.y},
                         {run.text + letters[i].start, letters[i].length});
            }
        }
        first = next;
    }
}

// Readers of files take the characters from left to right and turn them round. So each needs a
// place of its own: the letter's glyph says the first one, and empty glyphs before it say those
// that are drawn with it. Marks are shapes.
void PdfBatch::AddRightToLeft(const GlyphRun& run, size_t first, size_t count) {
    const ShapedText::Letter& letter = run.shaped->letters[first];
    const std::span<const PlacedGlyph> glyphs = run.glyphs.subspan(first, count);
    const auto widest = std::ranges::max_element(
        glyphs, {}, [](const PlacedGlyph& placed) { return placed.glyph->exactAdvance; });
    for (auto placed = glyphs.begin(); placed != glyphs.end(); ++placed)
        if (placed != widest) AddShape(OutlineOf(*run.font, *placed->glyph, placed->x, placed->y));

    std::vector<TextRef> characters;
    for (int at = letter.start; at < letter.start + letter.length;) {
        const int length = ReadCodePoint(run.text + at, run.length - at).length;
        if (!IsEndSign(run, at)) characters.emplace_back(run.text + at, length);
        at += length;
    }
    if (characters.empty()) return;
    // Marks and signs at the end would count as part of what stands left of them.
    const bool isLeftmost = first == 0 || !run.shaped->letters[first - 1].isRightToLeft;
    const std::u16string_view last(characters.back().units, 1);
    if (isLeftmost && last != u" " && !StartsRightToLeft(last))
        characters.emplace_back(&kRightToLeftMark, 1);
    const Glyph& glyph = *widest->glyph;
    Text& text = TextFor(run, glyph);
    const POINT place{widest->x, widest->y};
    for (size_t i = characters.size() - 1; i > 0; --i)
        text.Add(glyph.face->EmptyGlyph(), place, characters[i]);
    text.Add(glyph.index, place, characters[0]);
}

void PdfBatch::DrawText(_cairo* cairo, const Typeface& typeface, const Text& text) const {
    const cairo_matrix_t matrix{typeface.xx, typeface.yx, typeface.xy, typeface.yy, 0, 0};
    cairo_set_font_face(cairo, typeface.face);
    cairo_set_font_matrix(cairo, &matrix);
    const int count = static_cast<int>(text.glyphs.size());
    if (typeface.isOutlined) {
        cairo_glyph_path(cairo, text.glyphs.data(), count);
        cairo_fill(cairo);
        return;
    }
    cairo_show_text_glyphs(cairo, text.characters.Chars(),
                           static_cast<int>(text.characters.Length()), text.glyphs.data(), count,
                           text.clusters.data(), static_cast<int>(text.clusters.size()),
                           cairo_text_cluster_flags_t{});
}

void PdfBatch::Draw(_cairo* cairo) {
    cairo_set_fill_rule(cairo, CAIRO_FILL_RULE_WINDING);
    if (!shapes_.IsEmpty()) {
        AppendPath(cairo, shapes_);
        cairo_fill(cairo);
    }
    for (const auto& [typeface, text] : texts_)
        DrawText(cairo, typeface, text);
    for (const auto& [pen, path] : lines_) {
        cairo_set_line_width(cairo, std::max(pen.width, 1));
        cairo_set_line_cap(cairo, pen.isRound ? CAIRO_LINE_CAP_ROUND : CAIRO_LINE_CAP_BUTT);
        cairo_set_line_join(cairo, pen.isRound ? CAIRO_LINE_JOIN_ROUND : CAIRO_LINE_JOIN_MITER);
        AppendPath(cairo, path);
        cairo_stroke(cairo);
    }
    cairo_set_fill_rule(cairo, CAIRO_FILL_RULE_EVEN_ODD);
    for (const Path& path : woven_) {
        AppendPath(cairo, path);
        cairo_fill(cairo);
    }
    shapes_.Clear();
    woven_.clear();
    lines_.clear();
    texts_.clear();
}

} // namespace platform
