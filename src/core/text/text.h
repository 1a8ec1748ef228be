#pragma once

// Texts and lists of texts. The class String is in utf16_string.h, so that no file of ours is taken
// for the C library's string.h.
#include "core/text/ansi_string.h"
#include "core/text/string_list.h"
#include "core/text/utf16_string.h"
