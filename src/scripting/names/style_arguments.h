#pragma once

#include "core/text/utf16_string.h"

class ClefStyle;
class HouseStyle;
class LineStyle;
class Symbol;
class TextStyle;
class skRValue;

// Styles as scripts name them: by identifier ("text.staff.plain"), by name, or by the number that
// they had in old scores. Null when there is none.
TextStyle* FindTextStyle(const HouseStyle& house, const skRValue& style);
ClefStyle* FindClefStyle(const HouseStyle& house, const skRValue& style);
LineStyle* FindLineStyle(const HouseStyle& house, const skRValue& style); // no names
// By name or position.
Symbol* FindSymbol(const HouseStyle& house, const skRValue& symbol);
