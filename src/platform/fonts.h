#pragma once

// Fonts: asking for them, measuring, drawing text. Every advance is a whole number of pixels and
// the same for measuring and drawing; nothing is hinted, so layouts do not depend on the device.

#include "platform/types.h"

constexpr int LF_FACESIZE = 32;

struct LOGFONT {
    LONG lfHeight;     // -em height, or +(ascent + descent); 0: a default
    LONG lfWidth;      // average character width, 0: natural
    LONG lfEscapement; // tenths of a degree, counter-clockwise
    LONG lfOrientation;
    LONG lfWeight;
    BYTE lfItalic;
    BYTE lfUnderline;
    BYTE lfStrikeOut;
    BYTE lfCharSet;
    BYTE lfOutPrecision;
    BYTE lfClipPrecision;
    BYTE lfQuality;
    BYTE lfPitchAndFamily;
    WCHAR lfFaceName[LF_FACESIZE];
};

struct ENUMLOGFONTEX {
    LOGFONT elfLogFont;
    WCHAR elfFullName[64];
    WCHAR elfStyle[LF_FACESIZE];
    WCHAR elfScript[LF_FACESIZE];
};

struct TEXTMETRIC {
    LONG tmHeight;
    LONG tmAscent;
    LONG tmDescent;
    LONG tmInternalLeading;
    LONG tmExternalLeading;
    LONG tmAveCharWidth;
    LONG tmMaxCharWidth;
    LONG tmWeight;
    LONG tmOverhang;
    LONG tmDigitizedAspectX;
    LONG tmDigitizedAspectY;
    WCHAR tmFirstChar;
    WCHAR tmLastChar;
    WCHAR tmDefaultChar;
    WCHAR tmBreakChar;
    BYTE tmItalic;
    BYTE tmUnderlined;
    BYTE tmStruckOut;
    BYTE tmPitchAndFamily;
    BYTE tmCharSet;
};

struct OUTLINETEXTMETRIC {
    UINT otmSize;
    TEXTMETRIC otmTextMetrics;
    UINT otmEMSquare; // font units
    LONG otmAscent;
    LONG otmDescent; // below the baseline: negative
    UINT otmLineGap;
    LONG otmMacAscent;
    LONG otmMacDescent;
    UINT otmMacLineGap;
    RECT otmrcFontBox;
    INT otmsUnderscoreSize;
    INT otmsUnderscorePosition;
    UINT otmsStrikeoutSize;
    INT otmsStrikeoutPosition;
};

struct FIXED {
    WORD fract;
    int16_t value;
};

struct MAT2 {
    FIXED eM11;
    FIXED eM12;
    FIXED eM21;
    FIXED eM22;
};

// The box of a glyph's ink: its left top corner from the drawing point, y up.
struct GLYPHMETRICS {
    UINT gmBlackBoxX;
    UINT gmBlackBoxY;
    POINT gmptGlyphOrigin;
    int16_t gmCellIncX;
    int16_t gmCellIncY;
};

constexpr int FW_NORMAL = 400;
constexpr int FW_BOLD = 700;

constexpr BYTE ANSI_CHARSET = 0;
constexpr BYTE DEFAULT_CHARSET = 1;
constexpr BYTE SYMBOL_CHARSET = 2;

constexpr BYTE DEFAULT_QUALITY = 0;
constexpr BYTE NONANTIALIASED_QUALITY = 3;
constexpr BYTE ANTIALIASED_QUALITY = 4;
constexpr BYTE CLEARTYPE_QUALITY = 5; // drawn as 4

// Kinds of font that EnumFontFamiliesEx reports
constexpr DWORD RASTER_FONTTYPE = 1;
constexpr DWORD DEVICE_FONTTYPE = 2; // outlines other than TrueType
constexpr DWORD TRUETYPE_FONTTYPE = 4;

constexpr UINT GGO_METRICS = 0;
constexpr UINT ETO_OPAQUE = 2;
constexpr UINT ETO_CLIPPED = 4;
constexpr UINT ETO_RTLREADING = 0x80; // else the first letter decides where the line begins

using FONTENUMPROC = int (*)(const LOGFONT* font, const TEXTMETRIC* metrics, DWORD kind,
                             LPARAM data);

HFONT CreateFontIndirect(const LOGFONT* record);
// Each family once; `font` is the start of an ENUMLOGFONTEX, `metrics` holds only the character set
// and the pitch. Ends when the procedure answers 0.
int EnumFontFamiliesEx(HDC dc, const LOGFONT* filter, FONTENUMPROC procedure, LPARAM data,
                       DWORD flags);

BOOL GetTextMetrics(HDC dc, TEXTMETRIC* metrics);
// The size needed without a buffer.
UINT GetOutlineTextMetrics(HDC dc, UINT size, OUTLINETEXTMETRIC* metrics);
int GetTextFace(HDC dc, int size, WCHAR* name);
int GetTextCharset(HDC dc);
BOOL GetTextExtentPoint32(HDC dc, const WCHAR* text, int length, SIZE* size);
// Also how many characters fit into `width`, and where each of them ends.
BOOL GetTextExtentExPoint(HDC dc, const WCHAR* text, int length, int width, int* fitting, int* ends,
                          SIZE* size);
// Metrics only: 0 on success, GDI_ERROR without such a glyph.
DWORD GetGlyphOutline(HDC dc, UINT character, UINT format, GLYPHMETRICS* metrics, DWORD size,
                      void* buffer, const MAT2* matrix);
// `table` is the tag's bytes as they lie in memory, 0 the whole file; GDI_ERROR when missing.
DWORD GetFontData(HDC dc, DWORD table, DWORD offset, void* buffer, DWORD size);

BOOL TextOut(HDC dc, int x, int y, const WCHAR* text, int length);
// Bytes in code page 1252; for a symbol font they mean 0xF000 + byte.
BOOL TextOutA(HDC dc, int x, int y, const char* text, int length);
BOOL ExtTextOut(HDC dc, int x, int y, UINT options, const RECT* rectangle, const WCHAR* text,
                UINT length, const int* advances);
BOOL ExtTextOutA(HDC dc, int x, int y, UINT options, const RECT* rectangle, const char* text,
                 UINT length, const int* advances);
