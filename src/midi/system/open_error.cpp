/*
 * Joins a text from the resources, the error number and the system's own words, which getText
 * fetches for either direction.
 */
#include "midi/system/open_error.h"

#include "core/resources/res_id.h"
#include "texts/midi.h"

#include <iterator>

String GetOpenError(UINT error, ErrorTextCall getText) {
    WCHAR text[512] = {};
    getText(error, text, std::size(text));
    return ResId(Texts::CannotOpenMIDIDevice).GetString() +
           String::FromInt(static_cast<int>(error)) + u" " + text;
}
