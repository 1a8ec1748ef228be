#pragma once

#include "core/text/utf16_string.h"

#include <cstdint>
#include <memory>

class skExecutable;

// What the values that show one object share. An object that goes leaves a null behind.
struct skObjectHandle {
    skExecutable* object;
    bool owns; // the last value deletes the object
    uint32_t count;
};

// A value of the plug-in language: what scripts compute, keep and hand to objects. Copies of an
// object value share the object; the last one deletes it, unless it was only borrowed.
class skRValue {
public:
    enum Kind : uint8_t { kObject, kString, kInteger, kReal, kCharacter, kBoolean };

    skRValue() = default; // the empty text
    skRValue(const String& text) : text_(text) {}
    skRValue(String&& text) : text_(std::move(text)) {}
    skRValue(int32_t value) : kind_(kInteger) { payload_.integer = value; }
    skRValue(float value) : kind_(kReal) { payload_.real = value; }
    skRValue(WChar value) : kind_(kCharacter) { payload_.character = value; }
    skRValue(bool value) : kind_(kBoolean) { payload_.boolean = value; }
    skRValue(const void*) = delete; // would be a Boolean
    explicit skRValue(std::unique_ptr<skExecutable> object);
    // The object belongs to somebody else, or to the values that show it already.
    static skRValue Borrow(skExecutable* object);

    skRValue(const skRValue& other)
        : text_(other.text_), payload_(other.payload_), kind_(other.kind_) {
        if (kind_ == kObject) ++payload_.handle->count;
    }
    skRValue(skRValue&& other) noexcept
        : text_(std::move(other.text_)), payload_(other.payload_), kind_(other.kind_) {
        other.kind_ = kString;
    }
    skRValue& operator=(const skRValue& other) {
        skRValue copy(other);
        Swap(copy);
        return *this;
    }
    skRValue& operator=(skRValue&& other) noexcept {
        skRValue taken(std::move(other));
        Swap(taken);
        return *this;
    }
    ~skRValue() {
        if (kind_ == kObject) Release();
    }

    Kind GetKind() const { return kind_; }
    bool IsObject() const { return kind_ == kObject; }
    // Null for other kinds, and when the object is gone.
    skExecutable* GetObject() const { return kind_ == kObject ? payload_.handle->object : nullptr; }

    int32_t ToInteger() const;
    float ToFloat() const;
    bool ToBool() const;
    WChar ToChar() const;
    String ToString() const;

    // The left value's kind decides how the right one is read: the text "01" is not 1, but 1 is the
    // text "01".
    bool operator==(const skRValue& right) const;

    // The text of a value that is no longer needed: appending to it copies nothing.
    String TakeString() && { return kind_ == kString ? std::move(text_) : ToString(); }

private:
    union Payload {
        skObjectHandle* handle;
        int32_t integer;
        float real;
        WChar character;
        bool boolean;
    };

    void Release();
    void Swap(skRValue& other) noexcept {
        text_.Swap(other.text_);
        std::swap(payload_, other.payload_);
        std::swap(kind_, other.kind_);
    }

    String text_;
    Payload payload_{};
    Kind kind_ = kString;
};

// Toward zero; what an integer cannot hold gives the nearest limit.
int32_t TruncateReal(double value);
