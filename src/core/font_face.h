#pragma once

#include "core/text/utf16_string.h"

// The name of a typeface, and whether its bold or italic form is meant.
class FontFace {
public:
    FontFace() = default;
    explicit FontFace(const String& name, bool bold = false, bool italic = false)
        : name_(name), bold_(bold), italic_(italic) {}

    const String& GetName() const { return name_; }
    bool IsBold() const { return bold_; }
    bool IsItalic() const { return italic_; }
    friend bool operator==(const FontFace& a, const FontFace& b) {
        return a.bold_ == b.bold_ && a.italic_ == b.italic_ && a.name_ == b.name_;
    }

private:
    String name_;
    bool bold_ = false;
    bool italic_ = false;
};
