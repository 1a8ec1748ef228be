/*
 * Marks font errors raised with plain text, so that GetReason() can wrap their message in a
 * sentence for users.
 */
#include "graphics/postscript/font_exception.h"

#include "core/resources/res_id.h"
#include "texts/pictures.h"

FontException::FontException(const char* message, int code, SourcePosition where)
    : Exception(String(message), code, where), isAboutForm_(true) {}

String FontException::GetReason() const {
    return isAboutForm_ ? String(ResId(Texts::FontFormNotSupported), GetMessage()) : GetMessage();
}
