#pragma once

#include "interpreter/sk_rvalue.h"

#include <memory>

class skRValueArray;

// Walks the elements of an object in a for-each loop. The loop keeps the object alive.
class skExecutableIterator {
public:
    virtual ~skExecutableIterator() = default;
    virtual bool Next(skRValue& value) = 0; // false after the last
};

// What scripts can read, change, call and walk. An operation that answers false (or null) was not
// handled, which the interpreter reports as an error. The qualifier is what a script writes behind
// a colon: `bar:width`.
class skExecutable {
public:
    skExecutable() = default;
    skExecutable(const skExecutable&) {} // values show one of the two
    skExecutable& operator=(const skExecutable&) { return *this; }
    virtual ~skExecutable() {
        if (handle_) handle_->object = nullptr;
    }

    virtual int GetObjectKind() const { return 0; }

    virtual int32_t ToInteger() const { return 0; }
    virtual bool ToBool() const { return false; }
    virtual WChar ToChar() const { return u' '; }
    virtual String ToString() const { return {}; }
    virtual float ToFloat() const { return 0; }

    virtual bool SetAttribute(const String& name, const String& qualifier, const skRValue& value);
    virtual bool SetArrayMember(const skRValue& index, const String& qualifier,
                                const skRValue& value);
    virtual bool GetAttribute(const String& name, const String& qualifier, skRValue& value);
    virtual bool GetArrayMember(const skRValue& index, const String& qualifier, skRValue& value);
    virtual bool CallMethod(const String& name, const skRValueArray& arguments, skRValue& result);

    virtual bool Equals(const skExecutable& other) const { return this == &other; }

    virtual std::unique_ptr<skExecutableIterator> CreateIterator() { return nullptr; }
    virtual std::unique_ptr<skExecutableIterator> CreateTypedIterator(const String& type);

private:
    friend class skRValue;

    skObjectHandle* handle_ = nullptr; // while values show this object
};

// What scripts call "null": it answers nothing.
skRValue NullObject();
