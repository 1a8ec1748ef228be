#pragma once

#include <cstdint>

#include "core/source_position.h"
#include "core/text/utf16_string.h"

// The format of a text, like printf's: %d %u %x %c %s %f %e %g %%, with flags, width and precision.
// Only a literal will do, so that no text from outside is ever read as a format.
struct FormatLiteral {
    const WChar* text;
    SourcePosition where;

    template <int N>
    consteval FormatLiteral(const WChar (&literal)[N],
                            SourcePosition at = SourcePosition::Current())
        : text(literal), where(at) {}
};

// One argument. Its own type decides how it is written, whatever the format says.
struct FormatArgument {
    enum class Kind { Signed, Unsigned, Real, Text, Unit } kind;
    union {
        int64_t integer;
        uint64_t natural;
        double real;
        const WChar* units;
    };
    int length = 0;

    FormatArgument(int value) : kind(Kind::Signed), integer(value) {}
    FormatArgument(long value) : kind(Kind::Signed), integer(value) {}
    FormatArgument(long long value) : kind(Kind::Signed), integer(value) {}
    FormatArgument(unsigned value) : kind(Kind::Unsigned), natural(value) {}
    FormatArgument(unsigned long value) : kind(Kind::Unsigned), natural(value) {}
    FormatArgument(double value) : kind(Kind::Real), real(value) {}
    FormatArgument(WChar value) : kind(Kind::Unit), natural(value) {}
    FormatArgument(TextRef text) : kind(Kind::Text), units(text.units), length(text.length) {}
    FormatArgument(const String& text) : FormatArgument(TextRef(text)) {}
    FormatArgument(const WChar* text) : FormatArgument(TextRef(text)) {}
};

// A directive without an argument stays as it stands.
String FormatArguments(const WChar* format, const FormatArgument* arguments, int count);

template <typename... Arguments>
String FormatText(FormatLiteral format, const Arguments&... arguments) {
    const FormatArgument list[] = {FormatArgument(arguments)..., FormatArgument(0)};
    return FormatArguments(format.text, list, sizeof...(arguments));
}
