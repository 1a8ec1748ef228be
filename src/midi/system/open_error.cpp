#include "midi/system/open_error.h"

#include "core/res_id.h"
#include "core/resource_number.h"

#include <iterator>

String GetOpenError(UINT error, ErrorTextCall getText) {
    WCHAR text[512] = {};
    getText(error, text, std::size(text));
    return ResId(1770_text).GetString() + String::FromInt(static_cast<int>(error)) + u" " + text;
}
