#pragma once

#include "score/items/item_create_spec.h"
#include "score/items/user_property.h"

class BarEditContext;
class StyledString;
struct PartSelection;

// What the properties window shows of an item that consists of a text: its style, size, font, bold,
// italic and underline.
constexpr ItemTypeSet kTextProperties{UserProperty::TextStyleName, UserProperty::TextSize,
                                      UserProperty::TextFont,      UserProperty::TextBold,
                                      UserProperty::TextItalic,    UserProperty::TextUnderline};
ItemCreateSpec GetTextProperty(const StyledString& text, int id, const PartSelection& part);
void SetTextProperty(StyledString& text, const ItemCreateSpec& value,
                     const BarEditContext& context);
