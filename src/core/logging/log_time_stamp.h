#pragma once

#include <cstdint>

#include "core/text/ansi_string.h"

// Local time as "03/02/06 12:00:05.042", without milliseconds when there are none. By default now.
AnsiString LogTimeStamp();
AnsiString LogTimeStamp(int64_t millisecondsSince1970);
