#pragma once

#include "platform/fonts.h"

// SPI_GETNONCLIENTMETRICS: sizes and fonts of the parts around client areas.
struct NONCLIENTMETRICS {
    UINT cbSize;
    int iBorderWidth;
    int iScrollWidth;
    int iScrollHeight;
    int iCaptionHeight;
    LOGFONT lfCaptionFont;
    int iMenuHeight;
    LOGFONT lfMenuFont;
    LOGFONT lfStatusFont;
    LOGFONT lfMessageFont;
};
