#pragma once

#include "core/text/text.h"

// Numbers of programs as the user counts them, from 0 or from 1, and back.
int ToShownProgram(int program, bool countsFrom0);
int FromShownProgram(int number, bool countsFrom0);

// Half the number of a bank; none shows as a dash.
String BankNumberText(int bank);
