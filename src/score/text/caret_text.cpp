#include "score/text/caret_text.h"

#include "score/text/styled_string.h"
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
    void AddLineBreak() {
        Finish();
        text_ += NewLineChange().GetCode();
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

} // namespace

String CaretTextToStyled(const String& signFont, const String& text) {
    CaretTextBuilder result(signFont);
    bool isSign = false;
    for (int i = 0; i < text.Length(); ++i) {
        const WChar character = text.At(i);
        if (character == kLineBreak || character == u'\r') {
            result.AddLineBreak();
        } else if (character != kCaret) {
            result.Add(character, isSign);
        } else if (text.At(i + 1) != kCaret) {
            isSign = true;
            continue;
        } else {
            const bool isCaretSign = text.At(i + 2) == kCaret;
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
