#pragma once

#include "sheenpaint/sheenpaint.h"

#include <memory>

// An object of the drawing calls that goes with its holder.
template <class Object, GpStatus (*destroy)(Object*)>
struct Destroyer {
    void operator()(Object* object) const { destroy(object); }
};
template <class Object, GpStatus (*destroy)(Object*)>
using Owned = std::unique_ptr<Object, Destroyer<Object, destroy>>;

using OwnedPath = Owned<GpPath, GdipDeletePath>;
using OwnedPen = Owned<GpPen, GdipDeletePen>;
using OwnedBrush = Owned<GpBrush, GdipDeleteBrush>;
using OwnedFont = Owned<GpFont, GdipDeleteFont>;
using OwnedFormat = Owned<GpStringFormat, GdipDeleteStringFormat>;
using OwnedFamily = Owned<GpFontFamily, GdipDeleteFontFamily>;

// What is drawn with, and on which device context.
struct SheenpaintContext {
    ~SheenpaintContext() { Bind(nullptr); }

    // Lets go of the old device context and starts with black and no path on the new one.
    void Bind(HDC newDC);
    // A failure is shown once the call that met it has ended.
    void Check(GpStatus status) {
        if (status != Ok) lastStatus = status;
    }

    HDC dc = nullptr;
    Owned<GpGraphics, GdipDeleteGraphics> graphics;
    OwnedPath path;
    OwnedPen pen;
    OwnedBrush fillBrush;
    OwnedBrush textBrush;
    OwnedFont font;
    GpStatus lastStatus = Ok;

    GpPoint point{};           // where lines go on from, in whole pixels
    GpPointF realPoint{};      // the same exactly
    float rotation = 0;        // of text, degrees clockwise
    bool isCollecting = false; // between BeginPath and EndPath lines only join the path
    bool smoothsVertical = true;
    bool smoothsHorizontal = true;

    int saveDepth = 0;
    int savedState = 0; // as SaveDC answered, 0: none
};

// Leaves the device context as it was before a call, and reports what failed during it.
class CallScope {
public:
    explicit CallScope(SheenpaintContext& context);
    ~CallScope();

private:
    SheenpaintContext& context_;
};

OwnedPath MakePath();
OwnedPen MakePen(COLORREF colour, float width);
OwnedBrush MakeBrush(COLORREF colour);
// A family that is not installed becomes the usual one without serifs.
OwnedFont MakeFont(const LOGFONT& record, float emSize);
