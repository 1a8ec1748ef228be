#include "graphics/postscript/font_exception.h"

#include "core/res_id.h"
#include "core/resource_number.h"

FontException::FontException(const char* message, int code, SourcePosition where)
    : Exception(String(message), code, where), isAboutForm_(true) {}

String FontException::GetReason() const {
    return isAboutForm_ ? String(ResId(25037_text), GetMessage()) : GetMessage();
}
