/*
 * Ties GDI+ drawing to one device context at a time and puts new GDI+ objects into owning
 * pointers. Bind lets go of what belongs to the old device context before it builds graphics,
 * path, pen, brushes and font for the next. CallScope saves and restores the device context around
 * a drawing call; a failure that Check has noted is shown when the scope ends.
 */
#include "sheenpaint/context.h"

#include "platform/dialogs.h"
#include "platform/gdi.h"

#include <cstdio>
#include <string>

namespace {

// Opaque, in the other order of bytes.
ARGB OpaqueColour(COLORREF colour) {
    // COLORREF has red in the lowest byte, ARGB has blue there: 0x00332211 becomes 0xFF112233.
    return 0xFF000000 | (colour & 0xFF) << 16 | (colour & 0xFF00) | (colour >> 16 & 0xFF);
}

void ShowFailure(GpStatus status) {
    char caption[64];
    const int length = std::snprintf(caption, sizeof caption, "GD+ error number %i", status);
    const std::u16string wide(caption, caption + length);
    MessageBox(nullptr, u"status not Ok", wide.c_str(), MB_OK);
}

} // namespace

OwnedPath MakePath() {
    GpPath* path = nullptr;
    GdipCreatePath(&path);
    return OwnedPath(path);
}

OwnedPen MakePen(COLORREF colour, float width) {
    GpPen* pen = nullptr;
    GdipCreatePen1(OpaqueColour(colour), width, &pen);
    return OwnedPen(pen);
}

OwnedBrush MakeBrush(COLORREF colour) {
    GpBrush* brush = nullptr;
    GdipCreateSolidFill(OpaqueColour(colour), &brush);
    return OwnedBrush(brush);
}

OwnedFont MakeFont(const LOGFONT& record, float emSize) {
    const int style = (record.lfWeight >= FW_BOLD ? FontStyleBold : 0) |
                      (record.lfItalic ? FontStyleItalic : 0) |
                      (record.lfUnderline ? FontStyleUnderline : 0) |
                      (record.lfStrikeOut ? FontStyleStrikeout : 0);
    GpFontFamily* family = nullptr;
    if (GdipCreateFontFamilyFromName(record.lfFaceName, &family) != Ok)
        GdipGetGenericFontFamilySansSerif(&family);
    const OwnedFamily owned(family);
    GpFont* font = nullptr;
    // A size of 0 becomes 1, since GDI+ makes no font without a size.
    GdipCreateFont(family, emSize == 0 ? 1 : emSize, style, &font);
    return OwnedFont(font);
}

void SheenpaintContext::Bind(HDC newDC) {
    if (savedState) RestoreDC(dc, savedState);
    savedState = 0;
    saveDepth = 0;
    // Drawing that GDI+ still holds back has to reach the old device context before the graphics
    // object goes.
    if (graphics) GdipFlush(graphics.get());
    graphics.reset();
    path.reset();
    pen.reset();
    fillBrush.reset();
    textBrush.reset();
    font.reset();
    dc = newDC;
    if (!dc) return;
    GpGraphics* made = nullptr;
    // Bind has no scope of its own, so a failure here waits for the end of the next one.
    Check(GdipCreateFromHDC(dc, &made));
    graphics.reset(made);
    path = MakePath();
    pen = MakePen(0, 1);
    fillBrush = MakeBrush(0);
    textBrush = MakeBrush(0);
    GpFont* current = nullptr;
    // When GDI+ cannot use the selected font, font stays empty and DrawString draws nothing.
    GdipCreateFontFromDC(dc, &current);
    font.reset(current);
    GdipSetSmoothingMode(made, SmoothingModeAntiAlias);
    GdipSetTextRenderingHint(made, TextRenderingHintAntiAlias);
}

CallScope::CallScope(SheenpaintContext& context) : context_(context) {
    if (!context_.dc) return;
    if (context_.saveDepth >= 0) {
        context_.saveDepth = 0;
        if (!context_.savedState) context_.savedState = SaveDC(context_.dc);
    }
    ++context_.saveDepth;
}

CallScope::~CallScope() {
    if (context_.dc && --context_.saveDepth >= 0) {
        context_.saveDepth = 0;
        if (context_.savedState) RestoreDC(context_.dc, context_.savedState);
        context_.savedState = 0;
    }
    if (context_.lastStatus == Ok) return;
    const GpStatus status = context_.lastStatus;
    // Cleared before the message box, which runs a message loop: a drawing call from within it
    // would otherwise report the same failure again.
    context_.lastStatus = Ok;
    ShowFailure(status);
}
