/*
 * Reads a value as whichever type is asked for. The kind decides which member is valid, as integer
 * and real share their storage; an empty value or a record gives zero or an empty text.
 */
#include "score/items/property_value.h"

int64_t PropertyValue::AsInt64() const {
    switch (kind_) {
    case Kind::Integer:
        return integer_;
    case Kind::Real:
        // The cast drops the fraction: 2.9 gives 2 and -2.9 gives -2.
        return static_cast<int64_t>(real_);
    case Kind::Text:
        return text_.ToInt();
    default:
        return 0;
    }
}

double PropertyValue::AsReal() const {
    switch (kind_) {
    case Kind::Integer:
        return static_cast<double>(integer_);
    case Kind::Real:
        return real_;
    case Kind::Text:
        return text_.ToFloat();
    default:
        return 0;
    }
}

String PropertyValue::AsText() const {
    constexpr int allDecimals = -1;
    switch (kind_) {
    case Kind::Integer:
        return String::FromInt(integer_);
    case Kind::Real:
        return String::FromReal(real_, allDecimals, true);
    case Kind::Text:
        return text_;
    default:
        return String();
    }
}
