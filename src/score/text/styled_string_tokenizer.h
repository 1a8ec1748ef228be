#pragma once

#include "core/text/text.h"
#include "score/text/text_style_change.h"

// Splits a styled text into its codes and the runs of text between them. Broken codes never fail: a
// letter code without its closing backslash produces nothing, everything else is read as text.
class StyledStringTokenizer {
public:
    explicit StyledStringTokenizer(const String& source) : source_(source) {}

    // The value of a code or run is in GetValue until the next call.
    TextCode Next();
    const String& GetValue() const { return value_; }
    // The token as it stands in the source.
    String GetSource() const { return source_.Mid(start_, position_ - start_); }

private:
    bool ReadCode(TextCode& code);
    bool ReadCodeWithValue(TextCode kind, TextCode& code);
    TextCode ReadRun();

    String source_;
    String value_;
    int start_ = 0; // of the current token
    int position_ = 0;
};
