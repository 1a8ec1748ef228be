/*
 * Expands a format in one pass: plain units are copied, and what follows a "%" is parsed into a
 * Directive. WriteArgument turns the next argument into text, and AppendField adds the sign flags
 * and the padding. The parsing functions move the caller's position along, and they rely on the
 * zero at the end of the format to stop.
 */
#include "core/text/format.h"

#include <algorithm>
#include <charconv>

#include "core/text/ansi_string.h"

namespace {

// Limits width and precision, and keeps the sum in ReadNumber from overflowing however many digits
// follow.
constexpr int kWidestField = 1000;

struct Directive {
    bool left = false, zeros = false, plus = false, blank = false;
    int width = 0;
    // Negative when none is given, which differs from 0.
    int precision = -1;
    WChar type = 0;
};

// Without digits the result is 0, so "%.f" asks for precision 0.
int ReadNumber(const WChar*& at) {
    int number = 0;
    for (; IsDigitChar(*at); ++at)
        number = std::min(number * 10 + (*at - u'0'), kWidestField);
    return number;
}

// Reads what stands after a "%", and leaves `at` behind it.
Directive ReadDirective(const WChar*& at) {
    Directive directive;
    // Flags may come in any order. A zero read here is a flag, so "%05d" means zeros and width 5.
    for (;; ++at) {
        if (*at == u'-')
            directive.left = true;
        else if (*at == u'0')
            directive.zeros = true;
        else if (*at == u'+')
            directive.plus = true;
        else if (*at == u' ')
            directive.blank = true;
        else
            break;
    }
    directive.width = ReadNumber(at);
    if (*at == u'.') directive.precision = ReadNumber(++at);
    // Size letters are passed over, since the argument knows its own type.
    while (*at == u'l' || *at == u'h')
        ++at;
    directive.type = *at;
    // At the end of the format the position stays on the zero, so the caller's loop ends too.
    if (*at) ++at;
    return directive;
}

String WriteInteger(const FormatArgument& argument, const Directive& directive) {
    const bool negative = argument.kind == FormatArgument::Kind::Signed && argument.integer < 0;
    const bool hexadecimal = directive.type == u'x' || directive.type == u'X';
    // The same 64 bits as `integer`. Subtracting them from 0 gives the magnitude without signed
    // overflow, even for the smallest value: -1 is all ones and becomes 1.
    uint64_t magnitude = argument.natural;
    // A negative int in hexadecimal shows its 32 bits.
    if (negative && hexadecimal)
        magnitude = argument.integer >= INT32_MIN ? magnitude & 0xFFFFFFFF : magnitude;
    else if (negative)
        magnitude = 0 - magnitude;
    char digits[24];
    const char* end =
        std::to_chars(digits, digits + sizeof digits, magnitude, hexadecimal ? 16 : 10).ptr;
    String text(AnsiString(digits, static_cast<int>(end - digits)));
    if (directive.type == u'X') text = text.ToUpper();
    // Precision is the least number of digits, and the sign is not counted: -7 with "%.3d" gives
    // "-007".
    while (text.Length() < directive.precision)
        text = u"0" + text;
    if (negative && !hexadecimal) return u"-" + text;
    return text;
}

String WriteReal(double value, const Directive& directive) {
    // Six places are printf's default. The upper limit keeps the "e" and "g" forms within the 128
    // characters below.
    const int precision = directive.precision < 0 ? 6 : std::min(directive.precision, 60);
    if (directive.type != u'e' && directive.type != u'g') return String(value, precision, false);
    char text[128];
    const auto form =
        directive.type == u'e' ? std::chars_format::scientific : std::chars_format::general;
    const char* end = std::to_chars(text, text + sizeof text, value, form, precision).ptr;
    return String(AnsiString(text, static_cast<int>(end - text)));
}

String WriteArgument(const FormatArgument& argument, const Directive& directive) {
    switch (argument.kind) {
    case FormatArgument::Kind::Text: {
        // For text, precision is the greatest number of units written.
        const bool cut = directive.precision >= 0 && directive.precision < argument.length;
        return String(TextRef(argument.units, cut ? directive.precision : argument.length));
    }
    case FormatArgument::Kind::Unit:
        return String(static_cast<WChar>(argument.natural));
    case FormatArgument::Kind::Real:
        return WriteReal(argument.real, directive);
    default:
        // With "%c" an integer is taken as a unit, so 65 gives "A".
        if (directive.type == u'c') return String(static_cast<WChar>(argument.natural));
        return WriteInteger(argument, directive);
    }
}

void AppendField(String& out, String text, const Directive& directive) {
    // The directive decides this, not the kind of argument, so a text under "%d" can get a plus
    // sign.
    const bool isNumber = directive.type != u's' && directive.type != u'c';
    if (isNumber && !text.StartsWith(u"-") && directive.plus)
        text = u"+" + text;
    else if (isNumber && !text.StartsWith(u"-") && directive.blank)
        text = u" " + text;
    // Width is a minimum, and longer text is not cut.
    const int missing = directive.width - text.Length();
    if (missing <= 0) {
        out += text;
    } else if (directive.left) {
        out += text;
        out += String(u' ', missing);
    } else if (directive.zeros && isNumber) {
        // Zeros go between the sign and the digits: -42 with "%05d" gives "-0042".
        const int sign = text.At(0) == u'-' || text.At(0) == u'+';
        out += text.First(sign);
        out += String(u'0', missing);
        out += text.Mid(static_cast<unsigned>(sign));
    } else {
        out += String(u' ', missing);
        out += text;
    }
}

} // namespace

String FormatArguments(const WChar* format, const FormatArgument* arguments, int count) {
    String out;
    int next = 0;
    for (const WChar* at = format; *at;) {
        if (*at != u'%') {
            out += *at++;
            continue;
        }
        const WChar* start = at++;
        // "%%" uses up no argument. A directive with no argument left, or cut off by the end of
        // the format, is copied from `start`: "%d %d" with only 5 gives "5 %d".
        const Directive directive = ReadDirective(at);
        if (directive.type == u'%')
            out += u'%';
        else if (next < count && directive.type)
            AppendField(out, WriteArgument(arguments[next++], directive), directive);
        else
            out += TextRef(start, static_cast<int>(at - start));
    }
    return out;
}
