/*
 * Turns text typed with carets into styled text, and into plain words by way of the same
 * conversion. One pass tells codes, line breaks, carets and other characters apart, while a
 * builder collects the result and changes the font only where signs begin or end. A caret counts
 * for the one thing that follows it; then the text is ordinary again.
 */
#include "score/text/caret_text.h"

#include "score/text/styled_string.h"
#include "score/text/styled_string_tokenizer.h"
#include "score/text/text_style_change.h"

namespace {

constexpr WChar kCaret = u'^';
constexpr WChar kLineBreak = u'\v';

// Runs of signs change the font once.
class CaretTextBuilder {
public:
    explicit CaretTextBuilder(const String& signFont) : signFont_(signFont) {}

    void Add(WChar character, bool isSign) {
        if (isSign != inSignFont_)
            text_ += (isSign ? FontChange(signFont_) : DefaultFontChange()).GetCode();
        inSignFont_ = isSign;
        if (character == u'\\')
            text_ += kLiteralBackslash;
        else
            text_ += character;
    }
    void AddLineBreak() { AddCode(NewLineChange().GetCode()); }
    void AddCode(const String& code) {
        // Leaves the sign font first, so that a code or a break does not land inside a run of
        // signs.
        Finish();
        text_ += code;
    }
    const String& Finish() {
        if (inSignFont_) text_ += DefaultFontChange().GetCode();
        inSignFont_ = false;
        return text_;
    }

private:
    String signFont_;
    String text_;
    bool inSignFont_ = false;
};

// The code that begins there; empty when the backslash is one of the text.
String ReadCodeAt(const String& text, int position) {
    StyledStringTokenizer tokenizer(text.Mid(position));
    const TextCode code = tokenizer.Next();
    const String source = tokenizer.GetSource();
    // An escaped backslash is text to the tokenizer, but has to be copied whole like a code:
    // character by character, Add would escape it again.
    const bool isText = code == TextCode::Text && source != kLiteralBackslash;
    return isText || code == TextCode::End ? String() : source;
}

} // namespace

String CaretTextToStyled(const String& signFont, const String& text) {
    CaretTextBuilder result(signFont);
    bool isSign = false;
    for (int i = 0; i < text.Length(); ++i) {
        const WChar character = text.At(i);
        const String code = character == u'\\' ? ReadCodeAt(text, i) : String();
        if (code.IsNotEmpty()) {
            result.AddCode(code);
            // One less than the length, because the loop steps on as well.
            i += code.Length() - 1;
        } else if (character == kLineBreak || character == u'\r') {
            result.AddLineBreak();
        } else if (character != kCaret) {
            result.Add(character, isSign);
        } else if (text.At(i + 1) != kCaret) {
            isSign = true;
            // Skips the reset below, so that the mark lasts until the next character takes it.
            continue;
        } else {
            const bool isCaretSign = text.At(i + 2) == kCaret;
            // "^^" moves i by 1 and adds an ordinary caret, "^^^" moves it by 2 and adds one in
            // the sign font.
            i += isCaretSign ? 2 : 1;
            result.Add(kCaret, isCaretSign);
        }
        isSign = false;
    }
    return result.Finish();
}

String CaretTextToPlain(const String& text) {
    return StyledString(CaretTextToStyled(String(), text)).GetPlainText(PartSelection());
}
