#pragma once

// RichEdit20W: text whose characters have fonts, sizes and colours of their own. It also takes the
// messages of EDIT; a paragraph end counts as one character.

#include "platform/messages.h"
#include "platform/types.h"

constexpr UINT EM_EXGETSEL = 0x0434;
constexpr UINT EM_EXSETSEL = 0x0437;
constexpr UINT EM_REDO = 0x0454;
constexpr UINT EM_GETCHARFORMAT = 0x043A; // wParam: of the selection, or the default
constexpr UINT EM_HIDESELECTION = 0x043F;
constexpr UINT EM_REQUESTRESIZE = 0x0441;
constexpr UINT EM_SETBKGNDCOLOR = 0x0443;
constexpr UINT EM_SETCHARFORMAT = 0x0444;
constexpr UINT EM_SETEVENTMASK = 0x0445;
constexpr UINT EM_STREAMIN = 0x0449;
constexpr UINT EM_STREAMOUT = 0x044A;
constexpr UINT EM_FINDWORDBREAK = 0x044C;
constexpr UINT EM_GETTEXTEX = 0x045E;
constexpr UINT EM_GETTEXTLENGTHEX = 0x045F;
constexpr UINT EM_SETLANGOPTIONS = 0x0478;
constexpr UINT EM_GETLANGOPTIONS = 0x0479;

constexpr DWORD ENM_CHANGE = 0x00000001;
constexpr DWORD ENM_REQUESTRESIZE = 0x00040000;
constexpr DWORD ENM_SELCHANGE = 0x00080000;
constexpr int EN_REQUESTRESIZE = 0x0701;
constexpr int EN_SELCHANGE = 0x0702;
constexpr DWORD IMF_AUTOFONT = 0x02;
constexpr WPARAM SCF_DEFAULT = 0;
constexpr WPARAM SCF_SELECTION = 1;
constexpr WPARAM SCF_ALL = 4;
constexpr WPARAM SF_TEXT = 0x01;
constexpr WPARAM SF_UNICODE = 0x10;
constexpr WPARAM WB_MOVEWORDLEFT = 4;
constexpr WPARAM WB_MOVEWORDRIGHT = 5;

struct CHARRANGE {
    LONG cpMin;
    LONG cpMax;
};

constexpr DWORD CFM_BOLD = 0x00000001;
constexpr DWORD CFM_ITALIC = 0x00000002;
constexpr DWORD CFM_UNDERLINE = 0x00000004;
constexpr DWORD CFM_CHARSET = 0x08000000;
constexpr DWORD CFM_FACE = 0x20000000;
constexpr DWORD CFM_COLOR = 0x40000000;
constexpr DWORD CFM_SIZE = 0x80000000;
constexpr DWORD CFE_BOLD = 0x0001;
constexpr DWORD CFE_ITALIC = 0x0002;
constexpr DWORD CFE_UNDERLINE = 0x0004;
constexpr DWORD CFE_AUTOCOLOR = 0x40000000; // the system's text colour

// Reading sets the mask bits of what is the same in the whole selection.
struct CHARFORMAT2 {
    UINT cbSize;
    DWORD dwMask;
    DWORD dwEffects;
    LONG yHeight; // twips, 20 to the point
    LONG yOffset;
    COLORREF crTextColor;
    BYTE bCharSet;
    BYTE bPitchAndFamily;
    WCHAR szFaceName[32];
};

// Moves bytes between the control and the program: answers 0, or an error that ends the work.
using EDITSTREAMCALLBACK = DWORD (*)(DWORD_PTR cookie, BYTE* buffer, LONG size, LONG* moved);
struct EDITSTREAM {
    DWORD_PTR dwCookie;
    DWORD dwError;
    EDITSTREAMCALLBACK pfnCallback;
};

struct GETTEXTEX {
    DWORD cb; // bytes of room
    DWORD flags;
    UINT codepage; // 1200: UTF-16
    const char* lpDefaultChar;
    BOOL* lpUsedDefChar;
};

struct GETTEXTLENGTHEX {
    DWORD flags;
    UINT codepage;
};

struct SELCHANGE {
    NMHDR nmhdr;
    CHARRANGE chrg;
    WORD seltyp;
};

struct REQRESIZE {
    NMHDR nmhdr;
    RECT rc; // the size that shows all text
};
