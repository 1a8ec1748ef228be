#pragma once

#include "platform/types.h"

class GuiPalette;
class String;

// Reads a BMP file; null, and the reason in the error log, when it is damaged. `palette` receives
// the picture's colours.
HBITMAP ReadBitmapFile(const String& path, GuiPalette& palette);
