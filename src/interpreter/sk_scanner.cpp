/*
 * Splits the source into tokens, one for each Advance, chosen by the first character after blanks
 * and comments. The reading methods set the token with its text or sign, which the next Advance
 * clears. At the end of the source, Advance keeps giving End. Line breaks are counted in Read
 * alone, so code that may pass one has to use it.
 */
#include "interpreter/sk_scanner.h"

#include <unordered_map>

namespace {

const std::unordered_map<String, skToken>& Keywords() {
    static const std::unordered_map<String, skToken> keywords = {
        {u"each", skToken::Each},
        {u"in", skToken::In},
        {u"for", skToken::For},
        {u"while", skToken::While},
        {u"if", skToken::If},
        {u"else", skToken::Else},
        {u"or", skToken::Or},
        {u"and", skToken::And},
        {u"not", skToken::Not},
        {u"return", skToken::Return},
        {u"lt", skToken::Less},
        {u"gt", skToken::Greater},
        {u"switch", skToken::Switch},
        {u"case", skToken::Case},
        {u"default", skToken::Default},
        {u"le", skToken::LessOrEqual},
        {u"ge", skToken::GreaterOrEqual},
        {u"to", skToken::To},
        {u"step", skToken::Step},
    };
    return keywords;
}

bool IsBlank(WChar unit) {
    return unit == u' ' || (unit >= u'\t' && unit <= u'\r');
}

bool IsDigit(WChar unit) {
    return unit >= u'0' && unit <= u'9';
}

bool IsLetter(WChar unit) {
    return (unit >= u'A' && unit <= u'Z') || (unit >= u'a' && unit <= u'z');
}

// An @ can start a word but not continue it: @a is one word, a@b is the two words a and @b.
bool StartsWord(WChar unit) {
    return IsLetter(unit) || unit == u'_' || unit == u'@';
}

bool ContinuesWord(WChar unit) {
    return IsLetter(unit) || IsDigit(unit) || unit == u'_';
}

} // namespace

void skScanner::Advance() {
    text_ = String();
    sign_ = 0;
    SkipBlanksAndComments();
    // Set after the blanks, so it is the line on which the token starts; lineOfEnd_ moves on
    // through a text of several lines.
    line_ = lineOfEnd_;
    const WChar next = Peek();
    if (IsAtEnd()) {
        token_ = skToken::End;
    } else if (StartsWord(next)) {
        ReadWord();
    } else if (IsDigit(next)) {
        ReadNumber();
    } else if (next == u'"') {
        Read();
        ReadText(next);
    } else if (next == u'\'') {
        ReadCharacterOrText();
    } else {
        // A minus is a sign even before digits: -5 gives a sign and an integer.
        token_ = skToken::Sign;
        sign_ = Read();
    }
}

WChar skScanner::Read() {
    const WChar unit = Peek();
    if (!IsAtEnd()) ++position_;
    if (unit == u'\n') ++lineOfEnd_;
    return unit;
}

WChar skScanner::ReadEscaped() {
    const WChar unit = Read();
    if (unit != u'\\') return unit;
    const WChar escaped = Read();
    return escaped == u'n' ? u'\n' : escaped == u't' ? u'\t' : escaped;
}

void skScanner::SkipBlanksAndComments() {
    for (;;) {
        if (IsBlank(Peek())) {
            Read();
        } else if (Peek() == u'/' && Peek(1) == u'/') {
            while (!IsAtEnd() && Read() != u'\n') {
            }
        } else if (Peek() == u'/' && Peek(1) == u'*') {
            position_ += 2;
            while (!IsAtEnd() && !(Peek() == u'*' && Peek(1) == u'/'))
                Read();
            if (!IsAtEnd()) position_ += 2;
        } else {
            return;
        }
    }
}

void skScanner::ReadWord() {
    // Goes on without Read, since a word holds no line break.
    const int start = position_++;
    while (ContinuesWord(Peek()))
        ++position_;
    text_ = String(source_.Chars() + start, position_ - start);
    const auto keyword = Keywords().find(text_);
    token_ = keyword == Keywords().end() ? skToken::Identifier : keyword->second;
}

void skScanner::ReadNumber() {
    const int start = position_;
    const auto skipDigits = [this] {
        while (IsDigit(Peek()))
            ++position_;
    };
    token_ = skToken::Integer;
    skipDigits();
    if (Peek() == u'.') {
        token_ = skToken::Real;
        ++position_;
        skipDigits();
    }
    // An e belongs to the number only before a digit or a sign: 1e5 is a real, but 2em is the
    // integer 2 and the word em.
    if ((Peek() == u'e' || Peek() == u'E') &&
        (IsDigit(Peek(1)) || Peek(1) == u'+' || Peek(1) == u'-')) {
        token_ = skToken::Real;
        position_ += 2;
        skipDigits();
    }
    text_ = String(source_.Chars() + start, position_ - start);
}

void skScanner::ReadText(WChar quote) {
    token_ = skToken::Text;
    // The opening mark is read already, and text_ may hold a first character from
    // ReadCharacterOrText, so this appends.
    while (!IsAtEnd() && Peek() != quote)
        text_ += ReadEscaped();
    // Asked before the closing mark is read: otherwise a text that closes at the very end of the
    // source would count as open.
    isTextOpen_ = IsAtEnd();
    Read();
}

// One character between the marks makes a character, none or several make a text: 'a' and '\n' are
// characters, '' and 'ab' are texts.
void skScanner::ReadCharacterOrText() {
    const WChar quote = Read();
    if (IsAtEnd() || Peek() == quote) {
        ReadText(quote);
        return;
    }
    const WChar first = ReadEscaped();
    if (Peek() == quote) {
        Read();
        token_ = skToken::Character;
        sign_ = first;
        return;
    }
    text_ += first;
    ReadText(quote);
}
