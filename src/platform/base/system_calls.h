#pragma once

#include "platform/base.h"

// The calls that callers look up by name in the system's own modules; null for others.
FARPROC FindSystemCall(const char* name);
