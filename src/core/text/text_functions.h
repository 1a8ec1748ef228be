#pragma once

#include "core/text/string_list.h"

// Cuts the text at every unit that occurs in `separators`. A separator at the end gives an empty
// last part; `dropEmpty` leaves empty parts out. An empty text has no parts.
void SplitText(const String& text, TextRef separators, StringList& parts, bool dropEmpty = false);

// Cuts off what is appended to the names of the user's own components where they are listed.
void StripAfterMarker(String& name);

// Puts blanks for the characters that file names of one of our systems cannot hold.
void MakeLegalFileName(String& name);
