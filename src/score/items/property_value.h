#pragma once

#include "core/text/text.h"

#include <cstdint>
#include <memory>

// One value of a property, of any kind: what an undo record keeps of the old state, and what
// scripts and dialogs pass. Every kind can be read as a number, a switch or a text.
class PropertyValue {
public:
    PropertyValue() = default;
    PropertyValue(bool value) : kind_(Kind::Integer), integer_(value) {}
    PropertyValue(int32_t value) : kind_(Kind::Integer), integer_(value) {}
    PropertyValue(uint32_t value) : kind_(Kind::Integer), integer_(value) {}
    PropertyValue(int64_t value) : kind_(Kind::Integer), integer_(value) {}
    PropertyValue(double value) : kind_(Kind::Real), real_(value) {}
    PropertyValue(const String& value) : kind_(Kind::Text), text_(value) {}

    // A copy of a whole record; only the property that stored it knows its type.
    template <typename T>
    static PropertyValue Record(T record) {
        PropertyValue value;
        value.kind_ = Kind::Record;
        value.record_ = std::make_shared<const T>(std::move(record));
        return value;
    }
    template <typename T>
    const T& AsRecord() const {
        return *static_cast<const T*>(record_.get());
    }

    bool IsEmpty() const { return kind_ == Kind::Empty; }
    bool IsText() const { return kind_ == Kind::Text; }
    int64_t AsInt64() const;
    int32_t AsInt() const { return static_cast<int32_t>(AsInt64()); }
    bool AsBool() const { return AsInt64() != 0; }
    double AsReal() const;
    String AsText() const;

private:
    enum class Kind : uint8_t { Empty, Integer, Real, Text, Record };

    Kind kind_ = Kind::Empty;
    union {
        int64_t integer_ = 0;
        double real_;
    };
    String text_;
    std::shared_ptr<const void> record_;
};
