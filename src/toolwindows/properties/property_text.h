#pragma once

#include "score/items/item_create_spec.h"
#include "toolwindows/properties/property_table.h"

class MusicOptions;
struct PartSelection;

// Values as the fields of the properties window show them, and back. A text that is no number gives
// no value.
String FormatProperty(PropertyKind kind, const ItemCreateSpec& value, const MusicOptions& rules,
                      const PartSelection& part);
ItemCreateSpec ParseProperty(const PropertyControl& control, const String& text,
                             const MusicOptions& rules, const PartSelection& part);
