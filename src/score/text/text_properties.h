#pragma once

#include "score/item_create_spec.h"

class BarEditContext;
class StyledString;
struct PartSelection;

// What the properties window shows of an item that consists of a text: its style, size, font, bold,
// italic and underline.
enum TextProperty : int {
    TextStyleProperty = 56,
    TextSizeProperty,
    TextFontProperty,
    TextBoldProperty,
    TextItalicProperty,
    TextUnderlineProperty,
};
constexpr ItemTypeSet kTextProperties{TextStyleProperty, TextSizeProperty,   TextFontProperty,
                                      TextBoldProperty,  TextItalicProperty, TextUnderlineProperty};
ItemCreateSpec GetTextProperty(const StyledString& text, int id, const PartSelection& part);
void SetTextProperty(StyledString& text, const ItemCreateSpec& value,
                     const BarEditContext& context);
