#pragma once

#include "sheenpaint/sheenpaint.h"

// The functions of the drawing library, as it exports them.
struct SheenpaintCalls {
    decltype(&StartupGDIPlus) Startup;
    decltype(&ShutdownGDIPlus) Shutdown;
    decltype(&CreateSheenpaint) Create;
    decltype(&DestroySheenpaint) Destroy;
    decltype(&Sheenpaint_SetPen) SetPen;
    decltype(&Sheenpaint_SetBrush) SetBrush;
    decltype(&Sheenpaint_SetTextColour) SetTextColour;
    decltype(&Sheenpaint_SetFont) SetFont;
    decltype(&Sheenpaint_SetLineSmoothingOptions) SetLineSmoothingOptions;
    decltype(&Sheenpaint_SetClippingRegionInPixels) SetClip;
    decltype(&Sheenpaint_BeginPath) BeginPath;
    decltype(&Sheenpaint_EndPath) EndPath;
    decltype(&Sheenpaint_CloseFigure) CloseFigure;
    decltype(&Sheenpaint_MoveTo) MoveTo;
    decltype(&Sheenpaint_MoveTo_Real) MoveToReal;
    decltype(&Sheenpaint_LineTo) LineTo;
    decltype(&Sheenpaint_LineTo_Real) LineToReal;
    decltype(&Sheenpaint_PolyBezierTo) PolyBezierTo;
    decltype(&Sheenpaint_PolyBezierTo_Real) PolyBezierToReal;
    decltype(&Sheenpaint_StrokePath) StrokePath;
    decltype(&Sheenpaint_FillPath) FillPath;
    decltype(&Sheenpaint_StrokeAndFillPath) StrokeAndFillPath;
    decltype(&Sheenpaint_Bezier) Bezier;
    decltype(&Sheenpaint_Bezier_Real) BezierReal;
    decltype(&Sheenpaint_BezierFilled) BezierFilled;
    decltype(&Sheenpaint_FillPolygon) FillPolygon;
    decltype(&Sheenpaint_CircleFill) CircleFill;
    decltype(&Sheenpaint_CircleFillReal) CircleFillReal;
    decltype(&Sheenpaint_CircleOutline) CircleOutline;
    decltype(&Sheenpaint_DrawString) DrawString;
    decltype(&Sheenpaint_MeasureString) MeasureString;
};

// The drawing library for smoothed shapes. Loaded by name when the first surface needs it, unloaded
// when the process ends; without it everything is drawn unsmoothed.
class SheenpaintLibrary {
public:
    static const SheenpaintCalls* Get(); // null when it is missing

private:
    SheenpaintLibrary();
    ~SheenpaintLibrary();

    HMODULE module_;
    SheenpaintCalls calls_{};
    bool isComplete_ = true;
    uintptr_t token_ = 0;
};

// What a surface draws through on its device context.
class SheenpaintCanvas {
public:
    SheenpaintCanvas(const SheenpaintCalls& calls, HDC dc)
        : calls_(calls), context_(calls.Create(dc)) {}
    ~SheenpaintCanvas() { calls_.Destroy(context_); }
    SheenpaintCanvas(const SheenpaintCanvas&) = delete;
    SheenpaintCanvas& operator=(const SheenpaintCanvas&) = delete;

    // canvas.Call(&SheenpaintCalls::MoveTo, x, y)
    template <class... Parameters, class... Arguments>
    void Call(void (*SheenpaintCalls::*function)(SheenpaintContext*, Parameters...),
              Arguments... arguments) const {
        if (context_) (calls_.*function)(context_, arguments...);
    }

private:
    const SheenpaintCalls& calls_;
    SheenpaintContext* context_;
};
