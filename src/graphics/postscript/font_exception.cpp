#include "graphics/postscript/font_exception.h"

FontException::FontException(const char* message, int code, SourcePosition where)
    : Exception(String(message), code, where) {}
