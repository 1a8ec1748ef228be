#pragma once

#include "core/files/disk_file.h"
#include "graphics/display_surface.h"
#include "graphics/postscript/font_embedding.h"
#include "graphics/postscript/postscript_text.h"
#include "graphics/postscript/used_fonts.h"
#include "graphics/surface.h"

#include <string>
#include <vector>

// Writes what is drawn on it as Encapsulated PostScript. Logical units stay, with y upwards; the
// first mapping tells how many make a point.
class PostScriptSurface : public Surface {
public:
    struct Settings {
        RealRect box; // of the picture on its page, in inches; the top is the larger y
        std::string creator;
        bool embedsFonts = true;
        DiskFile preview; // a TIFF file for programs that can't read PostScript; unset: none
    };

    // Fonts that can't be embedded go into the list, and the printer has to have them.
    PostScriptSurface(const DiskFile& file, const Settings& settings, FontEmbeddingErrors& errors);

    // Writes the file. Until then the one that was there stays; throws when it can't be written.
    void Finish();

    void BeginMapping(int deviceWidth, int deviceHeight, int logicalWidth, int logicalHeight,
                      float scaleWidth, float scaleHeight) override;
    void SetOrigin(int x, int y) override;
    void ToDevice(POINT&) const override {}
    void ToLogicalSize(int& width, int& height) const override;
    SIZE GetResolution() const override { return {0, 0}; }

    void FillRect(const RECT& rectangle, GuiColor colour) override;
    void FillRect(const RealRect& rectangle, GuiColor colour) override;
    void DrawRectangle(const RECT& rectangle, const GuiPen& pen) override;
    void DrawLeftBracket(int x1, int y1, int x2, int y2, const GuiPen& pen) override;
    void DrawRightBracket(int x1, int y1, int x2, int y2, const GuiPen& pen) override;
    void FillCircle(int x, int y, int radius, GuiColor colour) override;
    void FillCircle(double x, double y, double radius, GuiColor colour) override;
    void DrawCircle(int x, int y, int radius, const GuiPen& pen) override;
    void DrawLine(const GuiPen& pen, int x1, int y1, int x2, int y2,
                  GuiColor colour = GuiColors::None, int gap = 0, int dash = 0) override;
    void Bezier(std::span<const POINT> points, const GuiPen& pen) override;
    void Bezier(std::span<const RealPoint> points, const GuiPen& pen) override;
    void BezierFilled(std::span<const POINT> points, const GuiBrush& brush) override;
    void FillPolygon(std::span<POINT> points, const GuiPen& pen, const GuiBrush& brush) override;

    void BeginPath() override;
    void MoveTo(int x, int y) override;
    void MoveTo(double x, double y) override;
    void LineTo(int x, int y) override;
    void LineTo(double x, double y) override;
    void PolyBezierTo(std::span<const POINT> points) override;
    void PolyBezierTo(std::span<const RealPoint> points) override;
    void CloseFigure() override;
    void EndPath() override {}
    void StrokePath(const GuiPen& pen) override;
    void StrokeAndFillPath(const GuiPen& pen, const GuiBrush& brush) override;
    void FillPath(const GuiBrush& brush) override;

    void DrawString(int x, int y, const String& text, const GuiFont& font,
                    GuiColor colour) override;
    void DrawChar(int x, int y, char16_t character, const GuiFont& font, GuiColor colour,
                  int scaleX = 8192, int scaleY = 8192) override;
    void SelectFont(const GuiFont& font, bool isUnscaled = false) override;
    UINT SetTextAlign(UINT) override { return 0; }

    void StretchBitmap(const GuiBitmap& bitmap, int x1, int y1, int x2, int y2,
                       BitmapLook look = BitmapLook::Picture) override;
    void DrawBitmap(const GuiBitmap&, int, int, int, int, int, int) override {}

    void SetClipRegion(const GuiRegion& region, GuiRegion* previous = nullptr) override;
    int BeginXorDrawing() override { return 0; }
    void EndXorDrawing(int) override {}

private:
    // While it lives, a shape is drawn inside the clip and in a colour; then black is back.
    class Shape;
    // Characters of one encoding, which strings show together.
    struct TextPiece {
        std::string fontName;
        std::string text;         // as PostScript writes it
        bool hasTwoBytes = false; // for each character
    };
    struct TextState {
        double angle = 0;
        double scaleX = 0;
        double scaleY = 0;
        double baseline = 0;
        double size = 0;
        std::string fontName;
        bool operator==(const TextState&) const = default;
    };

    void OpenClip();
    void CloseClip();
    void SetColour(GuiColor colour);
    void ResetColour(GuiColor colour);
    template <class Point>
    void WriteBezier(std::span<const Point> points);
    template <class Point>
    void DrawBezier(std::span<const Point> points, const GuiPen& pen);

    std::vector<TextPiece> MakePieces(const char16_t* text, int length, UsedFont& font);
    void DrawPieces(int x, int y, const std::vector<TextPiece>& pieces, const GuiFont& font);
    void DrawMadeText(int x, int y, const std::vector<TextPiece>& pieces, const GuiFont& font,
                      const UsedFace& face);
    void DrawOutline(int x, int y, const String& text, const GuiFont& font, GuiColor colour);
    void KeepTextsApart(TextState state);
    void DrawUnderline(int x, int y, const String& text, const GuiFont& font);

    void WriteComments(PostScriptText& out) const;
    void WriteSetup(PostScriptText& out);
    void WriteEncodings(PostScriptText& out) const;
    void Save(const PostScriptText& out) const;

    const DiskFile file_;
    const Settings settings_;
    FontEmbeddingErrors& errors_;
    DisplaySurface display_; // to measure text

    PostScriptText body_;
    UsedFonts fonts_;
    std::vector<const UsedFont*> suppliedFonts_;
    POINT origin_{};
    RECT clip_;
    bool hasClip_ = false;
    TextState lastText_;
    POINT firstLineStart_{};
    bool hasLine_ = false;
};
