#include "graphics/postscript/font_exception.h"

#include "core/res_id.h"
#include "core/resource_number.h"

FontException::FontException(const char* message, int code, SourcePosition where)
    : Exception(String(ResId(25037_text), String(message)), code, where) {}
