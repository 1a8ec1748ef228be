#pragma once

#include <memory>

#include "core/text/utf16_string.h"

// A pattern in the extended (egrep) syntax; a line break in it separates alternatives. It is
// compiled when first used. A pattern with an error matches nothing.
class RegularExpression {
public:
    enum class Case { Ignored, Exact };

    explicit RegularExpression(const String& pattern, Case letterCase = Case::Ignored);
    RegularExpression(const RegularExpression&) = delete;
    RegularExpression& operator=(const RegularExpression&) = delete;
    ~RegularExpression();

    // True when the pattern is found anywhere in the text.
    bool Matches(const String& text) const;
    // Also answers where the match lies, or its n-th part in parentheses: both ends are 0 when that
    // part took no part in the match.
    bool RegexSearch(const String& text, int& start, int& end, int part = 0) const;

private:
    struct Compiled;
    const Compiled& Compile() const;

    String pattern_;
    Case letterCase_;
    mutable std::unique_ptr<Compiled> compiled_;
};
using Regex = RegularExpression;
