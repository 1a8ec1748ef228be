/*
 * Reads TrueType glyphs and writes them as procedures of a Type 3 font. LoadGlyph finds the data
 * through loca and hands it to ReadPoints for a simple glyph or to ReadComponents for a composite
 * one, which calls LoadGlyph again for each part and joins the results with Append. One count of
 * points left goes through the whole recursion, so that it limits the glyph with all its parts.
 * WriteGlyphProcedure then passes the finished contours to WriteQuadContour.
 */
#include "graphics/postscript/ttf_glyf.h"

#include "core/resources/res_id.h"
#include "graphics/postscript/font_exception.h"
#include "graphics/postscript/postscript_text.h"
#include "texts/pictures.h"

#include <cmath>

namespace {

constexpr int kMostNested = 8;
// Of a glyph with all that it consists of: damaged ones can repeat each other without end.
constexpr size_t kMostPoints = 100'000;

enum PointFlag : uint8_t { OnCurve = 0x01, Repeats = 0x08 };
// How a coordinate is stored.
struct AxisFlags {
    uint8_t isByte;
    // For a byte this is the sign; otherwise it says that the coordinate is unchanged and nothing
    // is stored.
    uint8_t isPositiveOrSame;
};
constexpr AxisFlags kXFlags{0x02, 0x10};
constexpr AxisFlags kYFlags{0x04, 0x20};

enum ComponentFlag : uint16_t {
    HasWordArguments = 0x001,
    HasOffsets = 0x002, // else it is joined to a point
    HasScale = 0x008,
    HasMore = 0x020,
    HasTwoScales = 0x040,
    HasMatrix = 0x080,
    GivesWidth = 0x200,
};

// A stored byte 5 gives 5 or -5, depending on the flag. A word carries its own sign.
int ReadDelta(ByteReader& reader, uint8_t flags, AxisFlags axis) {
    const bool isPositiveOrSame = flags & axis.isPositiveOrSame;
    if (flags & axis.isByte) return isPositiveOrSame ? reader.ReadByte() : -reader.ReadByte();
    return isPositiveOrSame ? 0 : reader.ReadSignedWord();
}

} // namespace

struct TTF_glyf::Component {
    uint16_t flags = 0;
    int glyph = 0;
    int first = 0; // offsets, or the points to join
    int second = 0;
    // The identity, which stays when no scale is stored. The new x is a * x + c * y, the new y is
    // b * x + d * y.
    double a = 1, b = 0, c = 0, d = 1;
};

TTF_glyf::TTF_glyf(const GuiFont& font)
    : TTFTable(font, MakeTableTag("glyf")), head_(font), offsets_(font, head_.HasLongOffsets()),
      widths_(font, TTF_hhea(font).NumberOfHMetrics()) {}

void TTF_glyf::WriteGlyphProcedure(PostScriptText& out, int glyph, const char* prefix,
                                   bool isCjk) const {
    // Begins anew for each glyph that is written.
    size_t pointsLeft = kMostPoints;
    const Outline outline = LoadGlyph(glyph, 0, pointsLeft);
    out << prefix << outline.advance << " 0 ";
    // setcachedevice needs the box of the glyph, setcharwidth only its width.
    if (isCjk) {
        out << "setcharwidth\n";
    } else {
        for (const int side : outline.box)
            out << side << ' ';
        out << "setcachedevice\n";
    }
    out << prefix << "newpath\n";
    const std::span<const OutlinePoint> points = outline.points;
    // The ends count from the first point of the glyph: ends 4 and 9 give the points 0 to 3 and 4
    // to 8.
    size_t start = 0;
    for (const size_t end : outline.contourEnds) {
        WriteQuadContour(out, points.subspan(start, end - start), prefix);
        start = end;
    }
    // A single fill for all contours, so that inner ones running the other way leave holes. It
    // also closes the contours before the last by itself.
    out << prefix << "closepath\n" << prefix << "fill\n\n";
}

TTF_glyf::Outline TTF_glyf::LoadGlyph(int glyph, int depth, size_t& pointsLeft) const {
    Outline outline;
    outline.advance = widths_.AdvanceWidth(glyph);
    const int64_t offset = offsets_.GlyphOffset(glyph);
    // A glyph without an outline, such as a space, still has its width; its box stays zero.
    if (offset == TTF_loca::kNoOutline) return outline;
    ByteReader reader(GetReader().GetBytes(), static_cast<size_t>(offset));
    const int contourCount = reader.ReadSignedWord();
    for (int& side : outline.box)
        side = reader.ReadSignedWord();
    // With 0 contours the outline stays empty.
    if (contourCount > 0)
        ReadPoints(reader, contourCount, outline, pointsLeft);
    else if (contourCount == -1)
        ReadComponents(reader, outline, depth, pointsLeft);
    return outline;
}

void TTF_glyf::ReadPoints(ByteReader& reader, int contourCount, Outline& outline,
                          size_t& pointsLeft) {
    size_t count = 0;
    for (int i = 0; i < contourCount; ++i) {
        // The font stores the last point of each contour: 3 and 7 become the ends 4 and 8. Ends
        // that go back are refused, as the length of a contour would fall below zero.
        const size_t end = reader.ReadWord() + size_t{1};
        if (end < count) throw FontException(ResId(Texts::FontDataOutOfBounds), i);
        outline.contourEnds.push_back(count = end);
    }
    // Checked before memory is taken for the points, and before the subtraction, which would wrap
    // around.
    if (count > pointsLeft)
        throw FontException(ResId(Texts::FontDataOutOfBounds), static_cast<int>(count));
    pointsLeft -= count;
    const size_t instructions = reader.ReadWord();
    // The hinting instructions are not used, but the flags begin only after them.
    reader.SetPosition(reader.GetPosition() + instructions);

    std::vector<uint8_t> flags;
    while (flags.size() < count) {
        const uint8_t flag = reader.ReadByte();
        // The byte after a repeated flag counts the further times: 3 means four points in all.
        const size_t times = flag & Repeats ? reader.ReadByte() + size_t{1} : 1;
        flags.insert(flags.end(), times, flag);
    }
    outline.points.resize(count);
    // Coordinates are stored as differences from the point before, all of x and then all of y, so
    // the two loops can't be joined.
    int x = 0, y = 0;
    for (size_t i = 0; i < count; ++i) {
        outline.points[i].x = x += ReadDelta(reader, flags[i], kXFlags);
        outline.points[i].isOnCurve = flags[i] & OnCurve;
    }
    for (size_t i = 0; i < count; ++i)
        outline.points[i].y = y += ReadDelta(reader, flags[i], kYFlags);
}

TTF_glyf::Component TTF_glyf::ReadComponent(ByteReader& reader) {
    Component component;
    component.flags = reader.ReadWord();
    component.glyph = reader.ReadWord();
    const bool isWord = component.flags & HasWordArguments;
    const auto readArgument = [&]() -> int {
        // A single byte is widened with its sign: 0xFE is an offset of -2.
        return isWord ? reader.ReadSignedWord() : static_cast<int8_t>(reader.ReadByte());
    };
    component.first = readArgument();
    component.second = readArgument();
    if (component.flags & HasScale) {
        component.a = component.d = reader.ReadFixed2_14();
    } else if (component.flags & HasTwoScales) {
        component.a = reader.ReadFixed2_14();
        component.d = reader.ReadFixed2_14();
    } else if (component.flags & HasMatrix) {
        component.a = reader.ReadFixed2_14();
        component.b = reader.ReadFixed2_14();
        component.c = reader.ReadFixed2_14();
        component.d = reader.ReadFixed2_14();
    }
    return component;
}

void TTF_glyf::ReadComponents(ByteReader& reader, Outline& outline, int depth,
                              size_t& pointsLeft) const {
    // Also ends the recursion for a glyph that contains itself.
    if (depth == kMostNested) throw FontException(ResId(Texts::FontDataOutOfBounds), depth);
    Component component;
    do {
        component = ReadComponent(reader);
        if (pointsLeft == 0) throw FontException(ResId(Texts::FontDataOutOfBounds), depth);
        --pointsLeft; // also of empty ones there is an end
        // Parts are added in the order of the font, because a later one may be joined to a point
        // of those before it.
        Append(outline, LoadGlyph(component.glyph, depth + 1, pointsLeft), component);
    } while (component.flags & HasMore);
}

// The part is taken by value, as its points are changed in place. The box of the outline stays the
// one from the composite glyph's own header.
void TTF_glyf::Append(Outline& outline, Outline part, const Component& component) {
    if (component.flags & GivesWidth) outline.advance = part.advance;
    for (OutlinePoint& point : part.points) {
        const double x = point.x, y = point.y;
        // With a and d at 0.5, the point (101, 40) becomes (51, 20), halves being rounded away
        // from zero.
        point.x = static_cast<int>(std::lround(component.a * x + component.c * y));
        point.y = static_cast<int>(std::lround(component.b * x + component.d * y));
    }
    // Offsets are added after the matrix and so are not scaled themselves.
    int dx = component.first, dy = component.second;
    if (!(component.flags & HasOffsets)) {
        // A negative number becomes a huge one here and fails the check below.
        const auto from = static_cast<size_t>(component.second);
        const auto to = static_cast<size_t>(component.first);
        if (to >= outline.points.size() || from >= part.points.size())
            throw FontException(ResId(Texts::GlyphComponentMissing), component.first);
        // Moves the part so that its point, already transformed, meets that of the outline: (20,
        // 10) onto (100, 50) gives 80 and 40.
        dx = outline.points[to].x - part.points[from].x;
        dy = outline.points[to].y - part.points[from].y;
    }
    const size_t before = outline.points.size();
    for (OutlinePoint& point : part.points) {
        point.x += dx;
        point.y += dy;
        outline.points.push_back(point);
    }
    // The part counts from its own first point: after 10 points, its end 4 becomes 14.
    for (const size_t end : part.contourEnds)
        outline.contourEnds.push_back(before + end);
}
