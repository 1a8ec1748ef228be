// Characters of the music fonts, and text.
#include "core/text/text.h"
#include "graphics/gui_font.h"
#include "graphics/smoothing.h"
#include "graphics/surface.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/symbol.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/painting/drawn_region.h"
#include "score/painting/music_painter.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

// Stretching factors are counted in parts of this: 8192 keeps the size and 16384 doubles it.
constexpr int kFullSize = 8192;
constexpr int kMaxDepth = 16; // of symbols that consist of symbols
constexpr uint8_t kLinePriority = 128;

} // namespace

// Draws the symbol's own character, if it has one, and then its parts by recursion. The point is
// on the page already, so offsets are scaled and added, not converted.
void MusicPainter::DrawSymbolParts(const Symbol& symbol, PagePoint page, Colour colour, int depth) {
    if (symbol.GetCharacter() != 0 && symbol.GetTextStyle())
        surface_->DrawChar(page.x + ScaleLength(symbol.GetDx()),
                           page.y + ScaleLength(symbol.GetDy()), symbol.GetUnicodeCharacter(),
                           GetStyleFont(*symbol.GetTextStyle()), colour);
    // Ends the recursion for a symbol that contains itself. At depth 16 the character is still
    // drawn, but no parts.
    if (depth == kMaxDepth) return;
    for (const SubSymbol& part : symbol.SubSymbols())
        if (part.symbol)
            DrawSymbolParts(*part.symbol,
                            {page.x + ScaleLength(part.Dx), page.y + ScaleLength(part.Dy)}, colour,
                            depth + 1);
}

void MusicPainter::DrawSymbol(const DrawRequest& request, const Symbol& symbol, PagePoint point) {
    // Goes on without a surface if ink is wanted, as the box is needed for that.
    if ((!surface_ && !ink_) || symbol.IsEmpty()) return;
    const PagePoint page = Convert(point);
    const SymbolExtents& extents = symbol.GetExtents(GetPart());
    // The extents are relative to the symbol's point, so they are scaled like lengths and then
    // added to it.
    const PageRect box{page.x + ScaleLength(extents.left), page.y + ScaleLength(extents.top),
                       page.x + ScaleLength(extents.right), page.y + ScaleLength(extents.bottom)};
    TellInk(request, box);
    if (!surface_ || !IsVisible(box)) return;
    bool regionFlag = false;
    const Colour colour = DrawColour(request, &regionFlag);
    if (colour != kNoColour) DrawSymbolParts(symbol, page, colour, 0);
    RecordRect(request, box, regionFlag);
}

// Number 0 stands for no symbol, and without music there is no house style to look in.
void MusicPainter::DrawSymbolByIndex(const DrawRequest& request, int symbol, PagePoint point) {
    if (music_ && symbol != 0)
        DrawSymbol(request, music_->GetHouseStyle().Symbols().At(symbol), point);
}

void MusicPainter::DrawSymbolStretched(const DrawRequest& request, const Symbol& symbol,
                                       const PageRect& box) {
    const PageRect page = Convert(box);
    TellInk(request, page);
    if (!surface_ || !IsVisible(page)) return;
    bool regionFlag = false;
    const Colour colour = DrawColour(request, &regionFlag);
    // Recorded before the return for no colour, so that the region does not depend on anything
    // being drawn.
    RecordRect(request, page, regionFlag);
    if (colour == kNoColour) return;

    const SymbolExtents& extents = symbol.GetExtents(GetPart());
    // A box 300 wide for a symbol 200 wide gives 300 * 8192 / 200 = 12288, one and a half times
    // the size. The lower limit of 1 prevents a division by zero for a symbol without width.
    const int scaleX =
        std::max(1, page.right - page.left) * kFullSize / std::max(1, ScaleLength(extents.Width()));
    const int scaleY =
        (page.top - page.bottom) * kFullSize / std::max(1, ScaleLength(extents.Height()));
    // Everything keeps its place in the symbol's box.
    const auto draw = [&](const Symbol& part, int dx, int dy) {
        if (part.GetCharacter() == 0 || !part.GetTextStyle()) return;
        // Measured from the left edge of the symbol, then stretched. If the extents begin at -10,
        // a character at 0 is 10 from the edge, and a factor of 12288 makes that 15.
        const int x = ScaleLength(part.GetDx() + dx - extents.left);
        // Measured up from the bottom edge, which lands on the bottom of the box.
        const int y = ScaleLength(part.GetDy() + dy - extents.bottom);
        surface_->DrawChar(page.left + x * scaleX / kFullSize, page.bottom + y * scaleY / kFullSize,
                           part.GetUnicodeCharacter(), GetStyleFont(*part.GetTextStyle()), colour,
                           scaleX, scaleY);
    };
    draw(symbol, 0, 0);
    // Takes the direct parts alone and does not go down into parts of parts, unlike
    // DrawSymbolParts.
    for (const SubSymbol& part : symbol.SubSymbols())
        if (part.symbol) draw(*part.symbol, part.Dx, part.Dy);
}

void MusicPainter::DrawSymbolAlongLine(const DrawRequest& request, int number, PagePoint from,
                                       PagePoint to, int count) {
    if (!music_) return;
    const Symbol& symbol = music_->GetHouseStyle().Symbols().At(number);
    if (symbol.GetCharacter() == 0 || !symbol.GetTextStyle()) return;

    const PagePoint start = Convert(from);
    const PagePoint end = Convert(to);
    TellLineInk(request, start, end, ScaleLength(symbol.GetExtents(GetPart()).Height()));
    if (!surface_ || onlyMeasures_) return;
    const GuiFont& font = GetStyleFont(*symbol.GetTextStyle());
    const GlyphBox glyph = font.GetGlyphBox(symbol.GetUnicodeCharacter());
    const int height = glyph.top - glyph.bottom;
    const int width = font.GetExtent(String(symbol.GetUnicodeCharacter())).width;
    const double length = std::hypot(end.x - start.x, end.y - start.y);
    // A width or length of 0 must not get past this line, because both are divisors below.
    if (width <= 0 || length == 0 || !IsLineVisible(start, end, 2 * height)) return;

    // Counts whole characters: a length of 95 with characters 20 wide has room for 4.
    int repeats = static_cast<int>(length / width);
    if (repeats == count) repeats = count == 0 ? 1 : count - 1;
    bool regionFlag = false;
    const Colour colour = DrawColour(request, &regionFlag);
    DrawRequest region = request;
    region.priority = kLinePriority;
    // Recorded before the return for no colour, with the line's own priority in place of the
    // caller's.
    RecordLine(region, start, end, height, regionFlag);
    if (colour == kNoColour) return;

    // The characters straddle the line and join without gaps, so their edges are not smoothed.
    const double dx = (end.x - start.x) / length;
    const double dy = (end.y - start.y) / length;
    // The height of the glyph's middle above its baseline. Characters are moved by this much at
    // right angles to the line: on one that runs to the right, a glyph from 10 to 30 is drawn 20
    // lower, so that its middle lies on the line.
    const double middle = (glyph.top + glyph.bottom) / 2.0;
    GuiFont turned = font;
    if (dy != 0) {
        FontSpec spec = font.GetSpec();
        // The slope as an angle: equal dx and dy give 45 degrees, which the font specification
        // takes in units of FontSpec::One.
        const double degrees = std::atan2(dy, dx) * 180 / std::numbers::pi;
        spec.angle = static_cast<int32_t>(std::lround(degrees * FontSpec::One));
        turned = GuiFont(spec);
    }
    // Changes a copy, so that textQuality_ still holds the setting to restore after the loop. A
    // return added in between would leave smoothing off for later text.
    uint32_t quality = textQuality_ & ~SmoothsAllText;
    surface_->Control(Surface::SetSmoothing, &quality);
    for (int i = 0; i < repeats; ++i)
        surface_->DrawChar(static_cast<int>(std::lround(start.x + dx * i * width + dy * middle)),
                           static_cast<int>(std::lround(start.y + dy * i * width - dx * middle)),
                           symbol.GetUnicodeCharacter(), turned, colour);
    surface_->Control(Surface::SetSmoothing, &textQuality_);
}

// Text has no request, so no ink is told, no region is recorded and no rule for hidden objects
// applies. The caller chooses the colour, which a forced one replaces.
void MusicPainter::DrawString(PagePoint point, const String& text, const GuiFont& font,
                              Colour colour) {
    if (!surface_ || onlyMeasures_) return;
    const PagePoint page = Convert(point);
    surface_->DrawString(page.x, page.y, text, font, hasForcedColour_ ? forcedColour_ : colour);
}
