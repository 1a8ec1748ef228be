/*
 * Each factory fills in the number, the kind and the one field that goes with that kind, and
 * leaves the other fields at their defaults, so that Equals can compare all of them without asking
 * for the kind.
 */
#include "score/items/item_create_spec.h"

ItemCreateSpec ItemCreateSpec::FromText(int id, const String& text) {
    ItemCreateSpec spec(id, Kind::Text);
    spec.text_ = text;
    return spec;
}

ItemCreateSpec ItemCreateSpec::FromInteger(int id, int32_t value) {
    ItemCreateSpec spec(id, Kind::Integer);
    spec.integer_ = value;
    return spec;
}

ItemCreateSpec ItemCreateSpec::FromSwitches(int id, int32_t value) {
    ItemCreateSpec spec(id, Kind::Switches);
    spec.integer_ = value;
    return spec;
}

ItemCreateSpec ItemCreateSpec::FromReal(int id, float value) {
    ItemCreateSpec spec(id, Kind::Real);
    spec.real_ = value;
    return spec;
}
