#pragma once

#include "core/text/utf16_string.h"

// Names a resource (a text, picture, template ...) of the resource library by number or by name.
class ResId {
public:
    constexpr ResId() = default;
    // Module null stands for the resource library in the user's language.
    explicit constexpr ResId(int number, void* module = nullptr)
        : number_(number), module_(module) {}
    explicit ResId(const String& name, void* module = nullptr) : name_(name), module_(module) {}

    bool IsSet() const { return number_ != 0 || name_.IsNotEmpty(); }
    int Number() const { return number_; }
    const String& Name() const { return name_; }
    void* Module() const { return module_; }

    // The text with the application's name filled in; empty when there is none.
    String GetString() const;
    String ToString() const { return GetString(); }

    friend bool operator==(const ResId& a, const ResId& b) {
        return a.number_ == b.number_ && a.module_ == b.module_ && a.name_ == b.name_;
    }

private:
    String name_;
    int number_ = 0;
    void* module_ = nullptr;
};

// Who finds resource texts. Set once at start, by whoever opens the resource library; before that
// every text is empty.
using ResourceTextFinder = String (*)(const ResId& id);
void SetResourceTextFinder(ResourceTextFinder finder);
