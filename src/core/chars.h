#pragma once

// One unit of the program's text: UTF-16, so a character outside the basic plane takes two.
using WChar = char16_t;
