#include "plugins/editor/method_text.h"

#include <algorithm>

namespace {

enum class Piece { Code, Text, OpenText, LineComment, BlockComment };

// What begins at a place of a program, up to `end`: a single unit of code, or all of a text or
// comment. A comment ends before its line feed.
Piece ReadPiece(const String& source, int start, int& end) {
    const auto at = [&](int place) { return source.At(static_cast<unsigned>(place)); };
    const int length = source.Length();
    const WChar first = at(start);
    end = start + 1;
    if (first == u'"' || first == u'\'') {
        while (end < length && at(end) != first)
            end += at(end) == u'\\' ? 2 : 1;
        const bool isClosed = end < length;
        end = isClosed ? end + 1 : length;
        return isClosed ? Piece::Text : Piece::OpenText;
    }
    if (first != u'/' || (at(end) != u'/' && at(end) != u'*')) return Piece::Code;
    const bool isLine = at(end) == u'/';
    const int found = isLine ? source.FindFirst(u'\n', end) : source.Find(u"*/", end + 1);
    end = found < 0 ? length : isLine ? found : found + 2;
    return isLine ? Piece::LineComment : Piece::BlockComment;
}

// A text between other marks: those that belong to it need a backslash where they are the same.
String Quote(const String& text, WChar mark) {
    String quoted(mark);
    for (const WChar* unit = text.begin() + 1; unit != text.end() - 1; ++unit) {
        const bool isEscaped = *unit == u'\\';
        if (isEscaped) ++unit;
        const bool isMark = *unit == u'"' || *unit == u'\'';
        if (isMark ? *unit == mark : isEscaped) quoted += u'\\';
        quoted += *unit;
    }
    return quoted + mark;
}

String ChangePieces(const String& source, String (*change)(Piece, const String&)) {
    String result;
    for (int start = 0, end = 0; start < source.Length(); start = end) {
        const Piece piece = ReadPiece(source, start, end);
        result += change(
            piece, source.Mid(static_cast<unsigned>(start), static_cast<unsigned>(end - start)));
    }
    return result;
}

String Show(Piece piece, const String& stored) {
    return piece == Piece::Text ? Quote(stored, u'"') : stored;
}

String Store(Piece piece, const String& shown) {
    const String stored = shown.Replace(u'"', u'\'');
    return piece == Piece::Text ? Quote(stored, u'\'') : stored;
}

bool EndsInLineComment(const String& source) {
    Piece last = Piece::Code;
    for (int start = 0, end = 0; start < source.Length(); start = end)
        last = ReadPiece(source, start, end);
    return last == Piece::LineComment;
}

// The blank or line feed behind the opening bracket belongs to it.
String WithoutFirstBreak(const String& text) {
    if (text.StartsWith(u"\r\n")) return text.Mid(2);
    return text.At(0) == u'\n' || text.At(0) == u' ' ? text.Mid(1) : text;
}

int CountLines(const String& text) {
    int count = 0;
    for (const WChar unit : text)
        count += unit == u'\n';
    return count;
}

} // namespace

MethodText MethodText::FromStored(const String& text) {
    MethodText method;
    String rest = text;
    const int close = rest.FindFirst(u')');
    if (close > 1) method.parameters = rest.Mid(1, static_cast<unsigned>(close - 1));
    if (close >= 0) rest = rest.Mid(static_cast<unsigned>(close + 1));
    const int open = rest.FindFirst(u'{');
    if (open >= 0) rest = WithoutFirstBreak(rest.Mid(static_cast<unsigned>(open + 1)));
    method.firstLine = CountLines(text) - CountLines(rest);
    const int end = rest.FindLast(u'}');
    if (end >= 0) rest = rest.First(end);
    // The line feed that keeps a comment from the closing bracket.
    if (rest.EndsWith(u"\n") && EndsInLineComment(rest.First(rest.Length() - 1)))
        rest = rest.First(rest.Length() - 1);
    method.body = ChangePieces(rest, Show);
    return method;
}

int MethodText::FindLine(int storedLine) const {
    return std::clamp(storedLine - firstLine, 0, CountLines(body));
}

String MethodText::ToStored() const {
    const WChar* const end = EndsInLineComment(body) ? u"\n}" : u"}";
    return u"(" + parameters + u") {\n" + ChangePieces(body, Store) + end;
}
