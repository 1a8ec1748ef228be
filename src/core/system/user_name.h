#pragma once

#include "core/text/utf16_string.h"

// The name under which the user is logged on; empty when it cannot be found out.
String GetUserLoginName();
