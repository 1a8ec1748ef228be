#pragma once

// Device contexts and what is drawn with and on them. Coordinates are whole device pixels, y down;
// rectangles hold their left and top edges and not their right and bottom ones, whichever way round
// the corners are given. A null context or object makes a call do nothing.

#include "platform/types.h"

// --- Records ---

struct RGBQUAD {
    BYTE rgbBlue;
    BYTE rgbGreen;
    BYTE rgbRed;
    BYTE rgbReserved;
};

// The two headers are written to and read from files as they stand.
#pragma pack(push, 2)
struct BITMAPFILEHEADER {
    WORD bfType; // "BM"
    DWORD bfSize;
    WORD bfReserved1;
    WORD bfReserved2;
    DWORD bfOffBits;
};
#pragma pack(pop)
static_assert(sizeof(BITMAPFILEHEADER) == 14);

struct BITMAPINFOHEADER {
    DWORD biSize;
    LONG biWidth;
    LONG biHeight; // negative: the top row comes first
    WORD biPlanes;
    WORD biBitCount;
    DWORD biCompression;
    DWORD biSizeImage;
    LONG biXPelsPerMeter;
    LONG biYPelsPerMeter;
    DWORD biClrUsed;
    DWORD biClrImportant;
};
static_assert(sizeof(BITMAPINFOHEADER) == 40);

struct BITMAPINFO {
    BITMAPINFOHEADER bmiHeader;
    RGBQUAD bmiColors[1]; // as many as the header says
};

struct BITMAP {
    LONG bmType;
    LONG bmWidth;
    LONG bmHeight;
    LONG bmWidthBytes;
    WORD bmPlanes;
    WORD bmBitsPixel;
    void* bmBits; // of a DIB section only
};

struct LOGPEN {
    UINT lopnStyle;
    POINT lopnWidth; // x is the width
    COLORREF lopnColor;
};

struct LOGBRUSH {
    UINT lbStyle;
    COLORREF lbColor;
    UINT_PTR lbHatch;
};

struct PALETTEENTRY {
    BYTE peRed;
    BYTE peGreen;
    BYTE peBlue;
    BYTE peFlags;
};

struct LOGPALETTE {
    WORD palVersion; // 0x300
    WORD palNumEntries;
    PALETTEENTRY palPalEntry[1];
};

struct RGNDATAHEADER {
    DWORD dwSize;
    DWORD iType;
    DWORD nCount;
    DWORD nRgnSize;
    RECT rcBound;
};

struct RGNDATA {
    RGNDATAHEADER rdh;
    char Buffer[1]; // nCount rectangles
};

// --- Values ---

constexpr DWORD BI_RGB = 0;
constexpr UINT DIB_RGB_COLORS = 0;
constexpr DWORD CBM_INIT = 4;
constexpr COLORREF CLR_INVALID = 0xFFFFFFFF;
constexpr int GDI_ERROR = -1;

// Stock objects
constexpr int WHITE_BRUSH = 0;
constexpr int LTGRAY_BRUSH = 1;
constexpr int GRAY_BRUSH = 2;
constexpr int DKGRAY_BRUSH = 3;
constexpr int BLACK_BRUSH = 4;
constexpr int NULL_BRUSH = 5;
constexpr int HOLLOW_BRUSH = NULL_BRUSH;
constexpr int WHITE_PEN = 6;
constexpr int BLACK_PEN = 7;
constexpr int NULL_PEN = 8;
constexpr int SYSTEM_FONT = 13;
constexpr int DEFAULT_PALETTE = 15;
constexpr int DEFAULT_GUI_FONT = 17;

// Kinds of object, for GetCurrentObject
constexpr UINT OBJ_PEN = 1;
constexpr UINT OBJ_BRUSH = 2;
constexpr UINT OBJ_PAL = 5;
constexpr UINT OBJ_FONT = 6;
constexpr UINT OBJ_BITMAP = 7;
constexpr UINT OBJ_REGION = 8;

constexpr UINT BS_SOLID = 0;
constexpr UINT BS_NULL = 1;

constexpr DWORD PS_SOLID = 0;
constexpr DWORD PS_DOT = 2;
constexpr DWORD PS_NULL = 5;
constexpr DWORD PS_STYLE_MASK = 0xF;
constexpr DWORD PS_COSMETIC = 0;
constexpr DWORD PS_GEOMETRIC = 0x10000;
constexpr DWORD PS_ENDCAP_ROUND = 0;
constexpr DWORD PS_ENDCAP_FLAT = 0x200;
constexpr DWORD PS_JOIN_ROUND = 0;
constexpr DWORD PS_JOIN_MITER = 0x2000;

constexpr int TRANSPARENT = 1;
constexpr int OPAQUE = 2;

constexpr UINT TA_LEFT = 0;
constexpr UINT TA_UPDATECP = 1;
constexpr UINT TA_RIGHT = 2;
constexpr UINT TA_CENTER = 6;
constexpr UINT TA_TOP = 0;
constexpr UINT TA_BOTTOM = 8;
constexpr UINT TA_BASELINE = 24;

constexpr int MM_TEXT = 1;

// How a pen, brush or exclusive-or drawing meets what is there.
constexpr int R2_BLACK = 1;
constexpr int R2_NOT = 6;
constexpr int R2_XORPEN = 7;
constexpr int R2_MASKPEN = 9;
constexpr int R2_NOTXORPEN = 10;
constexpr int R2_NOP = 11;
constexpr int R2_COPYPEN = 13;
constexpr int R2_MERGEPEN = 15;
constexpr int R2_WHITE = 16;

constexpr DWORD SRCCOPY = 0x00CC0020;
constexpr DWORD SRCPAINT = 0x00EE0086;   // target | source
constexpr DWORD SRCAND = 0x008800C6;     // target & source
constexpr DWORD SRCINVERT = 0x00660046;  // target ^ source
constexpr DWORD NOTSRCCOPY = 0x00330008; // ~source
constexpr DWORD PATCOPY = 0x00F00021;    // brush
constexpr DWORD PATINVERT = 0x005A0049;  // target ^ brush
constexpr DWORD DSTINVERT = 0x00550009;  // ~target
constexpr DWORD BLACKNESS = 0x00000042;
constexpr DWORD WHITENESS = 0x00FF0062;

constexpr int BLACKONWHITE = 1;
constexpr int COLORONCOLOR = 3; // leaves rows and columns out
constexpr int HALFTONE = 4;     // averages them

// Results of region calls
constexpr int REGION_ERROR = 0;
constexpr int NULLREGION = 1;
constexpr int SIMPLEREGION = 2;
constexpr int COMPLEXREGION = 3;

constexpr int RGN_AND = 1;
constexpr int RGN_OR = 2;
constexpr int RGN_XOR = 3;
constexpr int RGN_DIFF = 4;
constexpr int RGN_COPY = 5;
constexpr DWORD RDH_RECTANGLES = 1;

// GetDeviceCaps
constexpr int TECHNOLOGY = 2;
constexpr int HORZSIZE = 4; // millimetres
constexpr int VERTSIZE = 6;
constexpr int HORZRES = 8; // pixels
constexpr int VERTRES = 10;
constexpr int BITSPIXEL = 12;
constexpr int PLANES = 14;
constexpr int NUMCOLORS = 24;
constexpr int RASTERCAPS = 38;
constexpr int LOGPIXELSX = 88;
constexpr int LOGPIXELSY = 90;
constexpr int PHYSICALWIDTH = 110;
constexpr int PHYSICALHEIGHT = 111;
constexpr int PHYSICALOFFSETX = 112;
constexpr int PHYSICALOFFSETY = 113;
constexpr int DT_RASDISPLAY = 1;
constexpr int DT_RASPRINTER = 2;

// --- Device contexts ---

struct DEVMODE;

// Driver "DISPLAY", or "WINSPOOL" with a printer's name.
HDC CreateDC(const WCHAR* driver, const WCHAR* device, const WCHAR* output, const DEVMODE* mode);
HDC CreateIC(const WCHAR* driver, const WCHAR* device, const WCHAR* output, const DEVMODE* mode);
// Starts with a 1 x 1 monochrome bitmap.
HDC CreateCompatibleDC(HDC reference);
BOOL DeleteDC(HDC dc);
int SaveDC(HDC dc);                // 0 on failure
BOOL RestoreDC(HDC dc, int saved); // -1: the last one
int GetDeviceCaps(HDC dc, int index);

int GetMapMode(HDC dc);
int SetMapMode(HDC dc, int mode); // MM_TEXT only
BOOL SetWindowOrgEx(HDC dc, int x, int y, POINT* previous);
BOOL SetViewportOrgEx(HDC dc, int x, int y, POINT* previous);
BOOL LPtoDP(HDC dc, POINT* points, int count);
BOOL DPtoLP(HDC dc, POINT* points, int count);

// --- Objects ---

HGDIOBJ SelectObject(HDC dc,
                     HGDIOBJ object); // the previous one; a region: a result as of SelectClipRgn
HGDIOBJ GetCurrentObject(HDC dc, UINT kind);
HGDIOBJ GetStockObject(int index);
// Fills a LOGPEN, LOGBRUSH, LOGFONT, BITMAP or, for a palette, a WORD count. The size needed
// without a buffer, 0 on failure.
int GetObject(HGDIOBJ object, int size, void* record);
// An object still selected somewhere goes when it is no longer. Stock objects stay.
BOOL DeleteObject(HGDIOBJ object);

HPEN CreatePen(int style, int width, COLORREF colour);
HPEN ExtCreatePen(DWORD style, DWORD width, const LOGBRUSH* brush, DWORD count,
                  const DWORD* dashes);
HBRUSH CreateSolidBrush(COLORREF colour);
HBRUSH CreateBrushIndirect(const LOGBRUSH* record);

HPALETTE CreatePalette(const LOGPALETTE* record);
UINT GetPaletteEntries(HPALETTE palette, UINT first, UINT count, PALETTEENTRY* entries);
// Every device has true colours: palettes are kept and change nothing.
HPALETTE SelectPalette(HDC dc, HPALETTE palette, BOOL background);
UINT RealizePalette(HDC dc);
UINT GetSystemPaletteEntries(HDC dc, UINT first, UINT count, PALETTEENTRY* entries);
COLORREF GetNearestColor(HDC dc, COLORREF colour);

// --- Drawing attributes: each setter answers the previous value ---

int SetROP2(HDC dc, int mode);
int GetROP2(HDC dc);
int SetBkMode(HDC dc, int mode);
int GetBkMode(HDC dc);
COLORREF SetBkColor(HDC dc, COLORREF colour);
COLORREF GetBkColor(HDC dc);
COLORREF SetTextColor(HDC dc, COLORREF colour);
COLORREF GetTextColor(HDC dc);
UINT SetTextAlign(HDC dc, UINT mode);
UINT GetTextAlign(HDC dc);
int SetStretchBltMode(HDC dc, int mode);

// --- Shapes ---

int FillRect(HDC dc, const RECT* rectangle, HBRUSH brush);
int FrameRect(HDC dc, const RECT* rectangle, HBRUSH brush); // one pixel wide, inside
BOOL InvertRect(HDC dc, const RECT* rectangle);
BOOL DrawFocusRect(HDC dc, const RECT* rectangle); // drawing it again removes it
BOOL PatBlt(HDC dc, int x, int y, int width, int height, DWORD operation);
BOOL Rectangle(HDC dc, int left, int top, int right, int bottom);
BOOL Ellipse(HDC dc, int left, int top, int right, int bottom);
BOOL Polygon(HDC dc, const POINT* points, int count);
BOOL Polyline(HDC dc, const POINT* points, int count);
BOOL PolyBezier(HDC dc, const POINT* points, DWORD count);
BOOL PolyBezierTo(HDC dc, const POINT* points, DWORD count);
BOOL MoveToEx(HDC dc, int x, int y, POINT* previous);
BOOL LineTo(HDC dc, int x, int y);       // a one-pixel line leaves out its end
COLORREF GetPixel(HDC dc, int x, int y); // CLR_INVALID outside
COLORREF SetPixel(HDC dc, int x, int y, COLORREF colour);

// Shapes drawn between BeginPath and EndPath are collected; painting the path uses it up.
BOOL BeginPath(HDC dc);
BOOL CloseFigure(HDC dc);
BOOL EndPath(HDC dc);
BOOL StrokePath(HDC dc);
BOOL FillPath(HDC dc);
BOOL StrokeAndFillPath(HDC dc);

// --- Pictures ---

HBITMAP CreateCompatibleBitmap(HDC dc, int width, int height);
// The pixels, 24 or 32 bits each, stay in `*bits` for the caller to read and write.
HBITMAP CreateDIBSection(HDC dc, const BITMAPINFO* info, UINT usage, void** bits, HANDLE section,
                         DWORD offset);
// `bits` has to hold all rows that the header names.
HBITMAP CreateDIBitmap(HDC dc, const BITMAPINFOHEADER* header, DWORD flags, const void* bits,
                       const BITMAPINFO* info, UINT usage);
// Rows, counted from the bottom unless the height is negative. Without a buffer only the header is
// filled in; with a bit count of 0 that too comes from the bitmap.
int GetDIBits(HDC dc, HBITMAP bitmap, UINT firstRow, UINT rows, void* bits, BITMAPINFO* info,
              UINT usage);
int StretchDIBits(HDC dc, int x, int y, int width, int height, int sourceX, int sourceY,
                  int sourceWidth, int sourceHeight, const void* bits, const BITMAPINFO* info,
                  UINT usage, DWORD operation);
BOOL BitBlt(HDC dc, int x, int y, int width, int height, HDC source, int sourceX, int sourceY,
            DWORD operation);
// Extents of different sign mirror the picture.
BOOL StretchBlt(HDC dc, int x, int y, int width, int height, HDC source, int sourceX, int sourceY,
                int sourceWidth, int sourceHeight, DWORD operation);
BOOL TransparentBlt(HDC dc, int x, int y, int width, int height, HDC source, int sourceX,
                    int sourceY, int sourceWidth, int sourceHeight, COLORREF transparent);

// --- Regions ---

HRGN CreateRectRgn(int left, int top, int right, int bottom);
HRGN CreateRectRgnIndirect(const RECT* rectangle);
BOOL SetRectRgn(HRGN region, int left, int top, int right, int bottom);
int CombineRgn(HRGN target, HRGN first, HRGN second, int mode);
int OffsetRgn(HRGN region, int dx, int dy);
int GetRgnBox(HRGN region, RECT* box);
// The size in bytes; the size needed without a buffer, 0 on failure.
DWORD GetRegionData(HRGN region, DWORD size, RGNDATA* data);
HRGN ExtCreateRegion(const void* transform, DWORD size, const RGNDATA* data); // no transform
BOOL RectInRegion(HRGN region, const RECT* rectangle);
BOOL PtInRegion(HRGN region, int x, int y);

// The clip that callers set, in device pixels. GetClipRgn answers 1, or 0 and leaves `region` alone
// when there is none; select null to have none again.
int GetClipRgn(HDC dc, HRGN region);
int SelectClipRgn(HDC dc, HRGN region);
int IntersectClipRect(HDC dc, int left, int top, int right, int bottom);
int ExcludeClipRect(HDC dc, int left, int top, int right, int bottom);
int GetClipBox(HDC dc, RECT* box);
