#pragma once

#include "core/text/utf16_string.h"

class StringList;

// A command line as one text: blanks separate, and quotes hold together what has blanks in it.

// Files are given their full paths, so that another copy of the program finds them too.
String JoinCommandLine(int argumentCount, char** arguments);
void SplitCommandLine(const String& commandLine, StringList& pieces);
