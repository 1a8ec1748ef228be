#pragma once

#include "core/text/utf16_string.h"

#include <cstdint>

enum class skToken : uint8_t {
    End,
    Character,
    Integer,
    Real,
    Identifier,
    Text,
    Sign, // one character; see GetSign
    Return,
    Or,
    And,
    Not,
    If,
    Else,
    While,
    Greater,
    Less,
    Switch,
    Default,
    Case,
    For,
    Each,
    In,
    To,
    Step,
    LessOrEqual,
    GreaterOrEqual,
};

// Cuts the text of a method into words, numbers, texts and signs.
class skScanner {
public:
    explicit skScanner(const String& source) : source_(source) {}

    void Advance();

    skToken GetToken() const { return token_; }
    bool IsSign(WChar sign) const { return token_ == skToken::Sign && sign_ == sign; }
    WChar GetSign() const { return sign_; }
    // The word, the digits, or the contents of a text; empty for others.
    const String& GetText() const { return text_; }
    // Of a character or number.
    WChar GetCharacter() const { return sign_; }
    // The text that ends there has no second quotation mark.
    bool IsTextOpen() const { return isTextOpen_; }
    // Where the token before this one ended, from 0.
    int GetLine() const { return line_; }
    int GetLineOfEnd() const { return lineOfEnd_; }

private:
    WChar Peek(int ahead = 0) const { return source_.At(static_cast<unsigned>(position_ + ahead)); }
    bool IsAtEnd() const { return position_ >= source_.Length(); }
    WChar Read();
    WChar ReadEscaped();
    void SkipBlanksAndComments();
    void ReadWord();
    void ReadNumber();
    void ReadText(WChar quote);
    void ReadCharacterOrText();

    const String source_;
    String text_;
    int position_ = 0;
    int line_ = 0;
    int lineOfEnd_ = 0;
    WChar sign_ = 0;
    skToken token_ = skToken::End;
    bool isTextOpen_ = false;
};
