/*
 * Converts values between kinds and counts the values that share an object. All values of one
 * object point to one handle, which the object knows too: Borrow finds or makes it, and Release
 * frees it with the last value. Conversions go by the value's own kind and leave an object to
 * convert itself; comparison is built on them.
 */
#include "interpreter/sk_rvalue.h"

#include "interpreter/sk_executable.h"

#include <cmath>
#include <limits>

namespace {

constexpr String kTrue = u"true"_s;
constexpr String kFalse = u"false"_s;
constexpr int kRealDecimals = 4;

} // namespace

int32_t TruncateReal(double value) {
    using Limits = std::numeric_limits<int32_t>;
    // NaN fails both comparisons below and would reach the cast, which is undefined for it as for
    // values out of range. 3e9 gives 2147483647, and -2.9 gives -2.
    if (std::isnan(value)) return 0;
    if (value <= Limits::min()) return Limits::min();
    if (value >= Limits::max()) return Limits::max();
    return static_cast<int32_t>(value);
}

// The pointer is released last, so that it still frees the object if making the handle throws.
skRValue::skRValue(std::unique_ptr<skExecutable> object) : skRValue(Borrow(object.get())) {
    payload_.handle->owns = true;
    object.release();
}

skRValue skRValue::Borrow(skExecutable* object) {
    // Borrowing an object that a value already owns joins the same count, so the object stays
    // until the borrowed value goes too. Null gets a handle without an object.
    skObjectHandle* handle = object ? object->handle_ : nullptr;
    if (!handle) handle = new skObjectHandle{object, false, 0};
    if (object) object->handle_ = handle;
    ++handle->count;
    skRValue value;
    value.kind_ = kObject;
    value.payload_.handle = handle;
    return value;
}

void skRValue::Release() {
    skObjectHandle* const handle = payload_.handle;
    if (--handle->count) return;
    if (skExecutable* const object = handle->object) {
        // A borrowed object lives on after its handle: if it kept the pointer, the next Borrow
        // would count in freed memory.
        object->handle_ = nullptr;
        if (handle->owns) delete object;
    }
    delete handle;
}

int32_t skRValue::ToInteger() const {
    switch (kind_) {
    case kObject:
        return GetObject() ? GetObject()->ToInteger() : 0;
    case kString:
        return text_.ToInt();
    case kInteger:
        return payload_.integer;
    case kReal:
        return TruncateReal(payload_.real);
    case kCharacter:
        return payload_.character;
    case kBoolean:
        return payload_.boolean;
    }
    return 0;
}

float skRValue::ToFloat() const {
    switch (kind_) {
    case kObject:
        return GetObject() ? GetObject()->ToFloat() : 0;
    case kString:
        return text_.ToFloat();
    case kReal:
        return payload_.real;
    default:
        return static_cast<float>(ToInteger());
    }
}

bool skRValue::ToBool() const {
    switch (kind_) {
    case kObject:
        return GetObject() && GetObject()->ToBool();
    case kString:
        // No other text is true, not even "2". Of the characters only t is, which is what ToChar
        // gives for true.
        return text_ == u"1" || text_ == kTrue;
    case kInteger:
        return payload_.integer != 0;
    case kReal:
        return payload_.real != 0;
    case kCharacter:
        return payload_.character == u't';
    case kBoolean:
        return payload_.boolean;
    }
    return false;
}

WChar skRValue::ToChar() const {
    switch (kind_) {
    case kObject:
        return GetObject() ? GetObject()->ToChar() : u' ';
    case kString:
        return text_.At(0);
    case kBoolean:
        return payload_.boolean ? u't' : u'f';
    default:
        return static_cast<WChar>(ToInteger());
    }
}

String skRValue::ToString() const {
    switch (kind_) {
    case kObject:
        return GetObject() ? GetObject()->ToString() : String();
    case kString:
        return text_;
    case kInteger:
        return String::FromInt(payload_.integer);
    case kReal:
        return String::FromReal(payload_.real, kRealDecimals, true);
    case kCharacter:
        return String(payload_.character);
    case kBoolean:
        return payload_.boolean ? kTrue : kFalse;
    }
    return {};
}

bool skRValue::operator==(const skRValue& right) const {
    // The left kind decides, so the integer 1 equals the real 1.5, which is cut to 1, but the real
    // 1.5 doesn't equal the integer 1. An object facing another kind is read as that kind, on
    // either side.
    Kind readAs = kind_;
    if (kind_ == kObject) {
        // Two nulls are equal, a null and an object never are; Equals is asked only when both
        // objects exist.
        if (right.kind_ == kObject)
            return GetObject() ? right.GetObject() && GetObject()->Equals(*right.GetObject())
                               : !right.GetObject();
        readAs = right.kind_;
    }
    switch (readAs) {
    case kString:
        return ToString() == right.ToString();
    case kInteger:
        return ToInteger() == right.ToInteger();
    case kReal:
        return ToFloat() == right.ToFloat();
    case kCharacter:
        return ToChar() == right.ToChar();
    default:
        return ToBool() == right.ToBool();
    }
}
