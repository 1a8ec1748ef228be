/*
 * Writes text into the body of a PostScript page, either as strings shown in fonts or, where
 * letters can't be set one by one, as filled outlines. DrawString makes that choice, has
 * MakePieces split the text into strings of one font and encoding each, and passes these to
 * DrawPieces, or to DrawMadeText where bold or italic must be imitated. DrawChar sets a single
 * character, possibly stretched, from the same kind of piece. Pieces are made before anything is
 * written for them. DrawPieces and DrawChar share lastText_, through which KeepTextsApart notices
 * a text in the same state as the one before.
 */
#include "core/resources/res_id.h"
#include "core/text/text.h"
#include "graphics/graphics_export_exception.h"
#include "graphics/measuring_context.h"
#include "graphics/postscript/postscript_surface.h"
#include "platform/font_files.h"
#include "platform/fonts.h"
#include "platform/text_direction.h"
#include "platform/text_outlines.h"
#include "texts/pictures.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr size_t kMostInString = 128;
// A double, so that dividing whole-number scales by it keeps the fraction: half of it gives 0.5,
// not 0.
constexpr double kFullScale = FontSpec::One;

bool IsSurrogate(char16_t unit) {
    // The mask keeps the top five bits, so both halves of a pair match: 0xD800 to 0xDBFF and
    // 0xDC00 to 0xDFFF.
    return (unit & 0xF800) == 0xD800;
}

// PostScript sets letters one after the other, and by their names, which not all have.
bool IsDrawnAsShapes(const String& text, const GuiFont& font) {
    // This comes before the test for symbol fonts because MakePieces takes one UTF-16 unit at a
    // time and would tear a pair apart in any font.
    if (std::ranges::any_of(text, IsSurrogate)) return true;
    if (font.IsSymbol()) return false;
    if (NeedsShaping({text.Chars(), static_cast<size_t>(text.Length())})) return true;
    if (!text.HasEastAsianCharacter()) return false;
    const MeasuringContext context(font.GetHFONT(1));
    // One character whose outlines are CID-keyed or unknown is enough to have the whole text drawn
    // as shapes.
    return std::ranges::any_of(text, [&](char16_t character) {
        const FontOutlines outlines = GetOutlinesFor(context.GetDC(), character);
        return outlines == FontOutlines::CidKeyedCff || outlines == FontOutlines::Unknown;
    });
}

// Of the characters, as PostScript has it.
int SizeOf(const GuiFont& font) {
    TEXTMETRIC metrics{};
    if (!font.GetSpec().cellHeight || !font.GetTextMetrics(metrics)) return font.GetSize();
    // The cell without its internal leading is the em, which scalefont counts in: a cell of 20
    // with a leading of 4 gives 16.
    return metrics.tmHeight - metrics.tmInternalLeading;
}

} // namespace

void PostScriptSurface::SelectFont(const GuiFont& font, bool isUnscaled) {
    // Nothing is written here, as the drawing methods are given their font with each call.
    display_.SelectFont(font, isUnscaled);
}

// A piece ends where the encoding changes, and before strings get too long for some printers.
std::vector<PostScriptSurface::TextPiece>
PostScriptSurface::MakePieces(const char16_t* text, int length, UsedFont& used) {
    std::vector<TextPiece> pieces;
    std::string codes;
    // Null until the first character, which therefore always differs. The piece finished then is
    // empty, so finishPiece skips it without using the pointer.
    const UsedFont* lastFont = nullptr;
    int lastEncoding = 0;
    const auto finishPiece = [&] {
        if (!codes.empty())
            pieces.push_back({lastFont->GetShownName(lastEncoding), MakePostScriptString(codes),
                              lastFont->IsEastAsian()});
        codes.clear();
    };
    for (int i = 0; i < length; ++i) {
        const char16_t character = text[i];
        const ShownCharacter& shown = fonts_.Show(used, character);
        // Thrown while the pieces are still being made, so DrawString and DrawChar have not yet
        // opened a clip or set a colour.
        if (shown.font->IsEastAsian() && !settings_.embedsFonts)
            throw GraphicsExportException(ResId(Texts::EastAsianNeedsEmbedding));
        // The length is checked before a character is added and counts bytes before escaping. A
        // two-byte piece starts empty and so reaches exactly 128 after 64 characters: a character
        // is never split between two strings.
        if (shown.font != lastFont || shown.encoding != lastEncoding ||
            codes.size() >= kMostInString)
            finishPiece();
        lastFont = shown.font;
        lastEncoding = shown.encoding;
        if (shown.font->IsEastAsian()) {
            // High byte first: 0x4E2D becomes the bytes 4E and 2D.
            codes += static_cast<char>(character >> 8);
            codes += static_cast<char>(character);
        } else {
            codes += static_cast<char>(shown.code);
        }
    }
    // The loop finishes a piece only when the next character needs a new one, so the last is still
    // open here.
    finishPiece();
    return pieces;
}

// Drawing programs join texts that follow each other on a line. Something that nobody sees keeps
// them apart.
void PostScriptSurface::KeepTextsApart(TextState state) {
    // Both ends of the line are this one point, so it has no length. It is written only if angle,
    // stretch, height on the page, size and font are all those of the last text; any difference
    // already keeps the two apart.
    const POINT nowhere = firstLineStart_;
    if (state == lastText_)
        body_ << nowhere.x << ' ' << nowhere.y << ' ' << nowhere.x << ' ' << nowhere.y
              << " 3 [] Line\n";
    lastText_ = std::move(state);
}

void PostScriptSurface::DrawString(int x, int y, const String& text, const GuiFont& font,
                                   GuiColor colour) {
    // Empty text has to stop here: it would give no pieces, and DrawPieces reads the first one
    // unasked.
    if (colour == GuiColors::None || text.IsEmpty()) return;
    if (IsDrawnAsShapes(text, font)) return DrawOutline(x, y, text, font, colour);
    const UsedFace face = fonts_.Get(font);
    const std::vector<TextPiece> pieces = MakePieces(text.Chars(), text.Length(), *face.font);
    OpenClip();
    SetColour(colour);
    if (face.isMadeBold || face.isMadeItalic)
        DrawMadeText(x, y, pieces, font, face);
    else
        DrawPieces(x, y, pieces, font);
    if (font.IsUnderlined()) DrawUnderline(x, y, text, font);
    ResetColour(colour);
    CloseClip();
}

void PostScriptSurface::DrawPieces(int x, int y, const std::vector<TextPiece>& pieces,
                                   const GuiFont& font) {
    const double angle = font.GetAngle() / kFullScale;
    const int size = SizeOf(font);
    KeepTextsApart(
        {angle, 1, 1, static_cast<double>(y), static_cast<double>(size), pieces.front().fontName});
    body_ << pieces.front().text << ' ' << angle << ' ' << x << ' ' << y << ' ' << size << " /"
          << pieces.front().fontName << " TextBegin\n";
    // TextBegin has set the font of the first piece, and each show goes on where the last one
    // ended. A piece that was only split for its length has the same font name and needs no new
    // font.
    for (size_t i = 1; i < pieces.size(); ++i) {
        if (pieces[i].fontName != pieces[i - 1].fontName)
            body_ << '/' << pieces[i].fontName << " findfont " << size << " scalefont setfont\n";
        body_ << pieces[i].text << " show\n";
    }
    body_ << "TextEnd\n";
}

// Slanted and bolder by as much as on the screen: bolder characters are drawn a little further to
// the right and up again, and move on by as much more.
void PostScriptSurface::DrawMadeText(int x, int y, const std::vector<TextPiece>& pieces,
                                     const GuiFont& font, const UsedFace& face) {
    constexpr double slant = 0.21, emboldening = 1.0 / 32;
    const int size = SizeOf(font);
    // At a size of 64 this is 2 units; without emboldening it is 0, which also leaves the spacing
    // below unchanged.
    const double further = face.isMadeBold ? size * emboldening : 0;
    // The origin moves to the start of the text first, so that the rotation turns around it and
    // the slant follows the turned baseline. The matrix adds 0.21 of the height to x: a point 100
    // above the baseline moves 21 to the right.
    body_ << "gsave\n\t" << x << ' ' << y << " translate\n\t" << font.GetAngle() / kFullScale
          << " rotate\n\t[1 0 " << (face.isMadeItalic ? slant : 0) << " 1 0 0] concat\n";
    constexpr int corners = 4;
    // Corners 0 to 3 start at (0, 0), (further, 0), (0, further) and (further, further). Text that
    // is only slanted is drawn once, at the first.
    for (int corner = 0; corner < (face.isMadeBold ? corners : 1); ++corner) {
        body_ << '\t' << corner % 2 * further << ' ' << corner / 2 * further << " moveto\n";
        for (const TextPiece& piece : pieces)
            body_ << "\t/" << piece.fontName << " findfont " << size << " scalefont setfont "
                  << (piece.hasTwoBytes ? further / 2 : further) << " 0 " << piece.text
                  << " ashow\n";
    }
    body_ << "grestore\n";
}

void PostScriptSurface::DrawOutline(int x, int y, const String& text, const GuiFont& font,
                                    GuiColor colour) {
    using platform::Path, platform::PathPoint;
    const Path outline = GetTextOutline(MeasuringContext(font.GetHFONT(1)).GetDC(),
                                        {text.Chars(), static_cast<size_t>(text.Length())});
    const PathPoint* point = outline.Points().data();
    // Each verb takes its own number of points from the one list, so they must be fetched strictly
    // in order. Heights are subtracted: with the text at (100, 200), the point (5, 10) lands at
    // (105, 190).
    const auto next = [&] {
        const PathPoint& from = *point++;
        return RealPoint{x + from.x, y - from.y};
    };
    BeginPath();
    for (const Path::Verb verb : outline.Verbs()) {
        if (verb == Path::Verb::Close) {
            CloseFigure();
        } else if (verb == Path::Verb::Curve) {
            // Braces evaluate their elements from left to right, which keeps the three points of
            // the curve in order.
            const RealPoint curve[] = {next(), next(), next()};
            PolyBezierTo(curve);
        } else {
            const RealPoint to = next();
            verb == Path::Verb::Move ? MoveTo(to.x, to.y) : LineTo(to.x, to.y);
        }
    }
    FillPath(GuiBrush(colour));
    if (font.IsUnderlined()) DrawUnderline(x, y, text, font);
}

void PostScriptSurface::DrawUnderline(int x, int y, const String& text, const GuiFont& font) {
    OUTLINETEXTMETRIC metrics{};
    // A font without outline metrics, such as a bitmap font, gets no underline.
    if (GetOutlineTextMetrics(MeasuringContext(font.GetHFONT(1)).GetDC(), sizeof metrics,
                              &metrics) == 0)
        return;
    // Line is given the middle of the stroke, half its thickness below the font's position: -10
    // with a thickness of 6 gives -13.
    const int middle = metrics.otmsUnderscorePosition - metrics.otmsUnderscoreSize / 2;
    body_ << "gsave\n\t" << x << ' ' << y << " translate\n\t" << font.GetAngle() / kFullScale
          << " rotate\n\t0 " << middle << ' ' << font.GetExtent(text).width << ' ' << middle << ' '
          << metrics.otmsUnderscoreSize << " [] Line\ngrestore\n";
}

void PostScriptSurface::DrawChar(int x, int y, char16_t character, const GuiFont& font,
                                 GuiColor colour, int scaleX, int scaleY) {
    if (colour == GuiColors::None) return;
    // One character always makes exactly one piece, so there is a first one to take.
    const TextPiece piece = MakePieces(&character, 1, *fonts_.Get(font).font).front();
    const double angle = font.GetAngle() / kFullScale;
    const double stretchX = scaleX / kFullScale, stretchY = scaleY / kFullScale;
    const int size = SizeOf(font);
    OpenClip();
    SetColour(colour);
    // DrawPieces gives a stretch of 1 and 1, so an unstretched character can match a text before
    // it and is then kept apart from it too.
    KeepTextsApart({angle, stretchX, stretchY, static_cast<double>(y), static_cast<double>(size),
                    piece.fontName});
    body_ << piece.text << ' ' << angle << ' ' << stretchX << ' ' << stretchY << ' ' << x << ' '
          << y << ' ' << size << " /" << piece.fontName << " ScaledChar\n";
    ResetColour(colour);
    CloseClip();
}
