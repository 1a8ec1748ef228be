#pragma once

#include "core/text/text.h"

#include <algorithm>
#include <cstdint>
#include <initializer_list>
#include <limits>

// Some properties of score objects are known by number, whatever the object's class: the properties
// window, the keypad and the tools read, compare and set them through Editable. This is the value
// of one of them.
class ItemCreateSpec {
public:
    static constexpr int kNoProperty = 127; // the greatest number in an ItemTypeSet

    enum class Kind : int32_t { Empty, Text, Integer, Switches, Real };

    // The object lacks the property.
    ItemCreateSpec() = default;
    static ItemCreateSpec FromText(int id, const String& text);
    static ItemCreateSpec FromInteger(int id, int32_t value);
    // An integer whose bits are settings; a single switch is 0 or 1.
    static ItemCreateSpec FromSwitches(int id, int32_t value);
    static ItemCreateSpec FromReal(int id, float value);

    int Id() const { return id_; }
    Kind GetKind() const { return kind_; }
    bool IsEmpty() const { return kind_ == Kind::Empty; }
    bool IsNumber() const { return kind_ == Kind::Integer || kind_ == Kind::Switches; }
    int32_t AsInt() const { return integer_; }
    // The nearest number that the type holds.
    template <typename T>
    T AsNearest() const {
        using Limits = std::numeric_limits<T>;
        return static_cast<T>(std::clamp<int32_t>(integer_, Limits::min(), Limits::max()));
    }
    bool AsBool() const { return integer_ != 0; }
    float AsReal() const { return real_; }
    const String& AsText() const { return text_; }

    // The same value, whatever property it is of.
    bool Equals(const ItemCreateSpec& other) const {
        return kind_ == other.kind_ && integer_ == other.integer_ && real_ == other.real_ &&
               text_ == other.text_;
    }

private:
    ItemCreateSpec(int id, Kind kind) : id_(id), kind_(kind) {}

    int32_t id_ = kNoProperty;
    Kind kind_ = Kind::Empty;
    int32_t integer_ = 0;
    float real_ = 0;
    String text_;
};

// A set of property numbers.
class ItemTypeSet {
public:
    constexpr ItemTypeSet() = default;
    constexpr ItemTypeSet(std::initializer_list<int> ids) {
        for (int id : ids)
            Set(id, true);
    }

    constexpr bool Contains(int id) const { return words_[id / 64] >> id % 64 & 1; }
    constexpr void Set(int id, bool on) {
        const uint64_t bit = uint64_t(1) << id % 64;
        words_[id / 64] = on ? words_[id / 64] | bit : words_[id / 64] & ~bit;
    }
    constexpr ItemTypeSet Union(const ItemTypeSet& other) const {
        ItemTypeSet result;
        for (int i = 0; i < 2; ++i)
            result.words_[i] = words_[i] | other.words_[i];
        return result;
    }
    constexpr ItemTypeSet Intersection(const ItemTypeSet& other) const {
        ItemTypeSet result;
        for (int i = 0; i < 2; ++i)
            result.words_[i] = words_[i] & other.words_[i];
        return result;
    }

private:
    uint64_t words_[2] = {};
};
