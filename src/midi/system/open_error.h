#pragma once

#include "core/text/utf16_string.h"
#include "platform/midi.h"

// Why a port cannot be opened, in words.
using ErrorTextCall = UINT (*)(UINT error, WCHAR* text, UINT capacity);
String GetOpenError(UINT error, ErrorTextCall getText);
