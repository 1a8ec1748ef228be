#pragma once

#include "core/text/text.h"

// The codes that stand in a styled text between backslashes. The order is that of the tokens.
enum class TextCode : int {
    Font,
    Size,
    BoldOn,
    BoldOff,
    ItalicOn,
    ItalicOff,
    UnderlineOn,
    UnderlineOff,
    NewLine,
    Text,
    End,
    Wildcard,
    Count
};
// How the code starts; those without a value are complete.
const WChar* TextCodePrefix(TextCode code);

enum class TextToggle : int { Bold, Italic, Underline };

// One change of style inside a styled text, in the form in which it stands there.
class AtomicTextStyleChange {
public:
    const String& GetCode() const { return code_; }
    TextCode GetKind() const { return kind_; }
    bool Equals(const AtomicTextStyleChange& other) const { return code_ == other.code_; }

private:
    AtomicTextStyleChange(TextCode kind, const String& code) : kind_(kind), code_(code) {}

    friend AtomicTextStyleChange StyleToggleChange(TextToggle toggle, bool on);
    friend AtomicTextStyleChange NewLineChange();
    friend AtomicTextStyleChange DefaultFontChange();
    friend AtomicTextStyleChange FontChange(const String& name);
    friend AtomicTextStyleChange SizeChange(float size);
    friend AtomicTextStyleChange WildcardChange(const String& name);

    TextCode kind_;
    String code_;
};

AtomicTextStyleChange StyleToggleChange(TextToggle toggle, bool on);
AtomicTextStyleChange NewLineChange();
// Back to the text style's own font, size and attributes.
AtomicTextStyleChange DefaultFontChange();
AtomicTextStyleChange FontChange(const String& name);
AtomicTextStyleChange SizeChange(float size);
AtomicTextStyleChange WildcardChange(const String& name);

// A backslash that is text.
inline constexpr const WChar* kLiteralBackslash = u"\\\\\\";
// The font name that stands for the text style's own.
inline constexpr const WChar* kStyleFontName = u"_";
