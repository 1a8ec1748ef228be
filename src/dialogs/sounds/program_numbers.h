#pragma once

#include "core/text/text.h"

// Numbers of programs as the user counts them, from 0 or from 1.
String ProgramNumberText(int program);
int ParseProgramNumber(const String& text); // from 0 to 127

// Half the number of a bank; none shows as a dash.
String BankNumberText(int bank);
