#pragma once

// The calls of the drawing library for smoothed lines, curves and text. Programs load the library
// by name and look the calls up; a missing library only means drawing without smoothing.

#include "platform/fonts.h"
#include "platform/gdiplus.h"

struct SheenpaintContext; // draws on one device context

extern "C" {

uintptr_t StartupGDIPlus(); // a token, 0 on failure
void ShutdownGDIPlus(uintptr_t token);
SheenpaintContext* CreateSheenpaint(HDC dc);
void DestroySheenpaint(SheenpaintContext* context); // null: nothing
void Sheenpaint_SetHandle(SheenpaintContext* context, HDC dc);

void Sheenpaint_SetPen(SheenpaintContext* context, COLORREF colour, int width);
void Sheenpaint_SetBrush(SheenpaintContext* context, COLORREF colour);
void Sheenpaint_SetTextColour(SheenpaintContext* context, COLORREF colour);
void Sheenpaint_SetTextBackColour(SheenpaintContext* context, COLORREF colour); // nothing
void Sheenpaint_SetFont(SheenpaintContext* context, LOGFONT font, float emSize);
void Sheenpaint_SetLineSmoothingOptions(SheenpaintContext* context, int smoothsHorizontal,
                                        int smoothsVertical, int textHint);
// Null removes the clip; the region stays the caller's.
void Sheenpaint_SetClippingRegionInPixels(SheenpaintContext* context, HRGN region);

// Painting a path leaves it as it is; BeginPath starts a new one.
void Sheenpaint_BeginPath(SheenpaintContext* context);
void Sheenpaint_EndPath(SheenpaintContext* context);
void Sheenpaint_CloseFigure(SheenpaintContext* context);
void Sheenpaint_MoveTo(SheenpaintContext* context, int x, int y);
void Sheenpaint_MoveTo_Real(SheenpaintContext* context, float x, float y);
// Outside BeginPath and EndPath the line is also drawn at once.
void Sheenpaint_LineTo(SheenpaintContext* context, int x, int y);
void Sheenpaint_LineTo_Real(SheenpaintContext* context, float x, float y);
void Sheenpaint_PolyBezierTo(SheenpaintContext* context, const GpPoint* points, int count);
void Sheenpaint_PolyBezierTo_Real(SheenpaintContext* context, const GpPointF* points, int count);
void Sheenpaint_StrokePath(SheenpaintContext* context);
void Sheenpaint_FillPath(SheenpaintContext* context);
void Sheenpaint_StrokeAndFillPath(SheenpaintContext* context);

void Sheenpaint_Bezier(SheenpaintContext* context, const GpPoint* points, int count);
void Sheenpaint_Bezier_Real(SheenpaintContext* context, const GpPointF* points, int count);
void Sheenpaint_BezierFilled(SheenpaintContext* context, const GpPoint* points, int count);
void Sheenpaint_FillPolygon(SheenpaintContext* context, const GpPoint* points, int count);
// The box of the circle: left, top, width and height.
void Sheenpaint_CircleFill(SheenpaintContext* context, int x, int y, int width, int height);
void Sheenpaint_CircleFillReal(SheenpaintContext* context, float x, float y, float width,
                               float height);
void Sheenpaint_CircleOutline(SheenpaintContext* context, int x, int y, int width, int height);

void Sheenpaint_DrawString(SheenpaintContext* context, int x, int y, const WCHAR* text,
                           int length); // the baseline starts at the point
void Sheenpaint_MeasureString(SheenpaintContext* context, const LOGFONT* font, float emSize,
                              const WCHAR* text, int length, double* width, double* height);
}
