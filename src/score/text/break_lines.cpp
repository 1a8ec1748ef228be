/*
 * Wraps a styled text by turning spaces into line break codes. The tokens of the source go to a
 * breaker, which measures all it has so far when a word ends; once that is too wide, the last
 * space becomes the break. Codes are copied as they stand. Finish has to come last, since it
 * checks the final word.
 */
#include "score/text/break_lines.h"

#include "score/text/styled_string.h"
#include "score/text/styled_string_tokenizer.h"

namespace {

class LineBreaker {
public:
    LineBreaker(const StyledString& text, int width, const PartSelection& part)
        : measured_(text), width_(width), part_(part) {}

    void Add(const String& piece) { text_ += piece; }
    void AddSpace() {
        EndWord();
        space_ = text_.Length();
        text_ += u' ';
    }
    void AddBreak(const String& code) {
        EndWord();
        // A space above a typed break could no longer shorten the line below it.
        space_ = kNone;
        text_ += code;
    }
    const String& Finish() {
        EndWord();
        return text_;
    }

private:
    static constexpr int kNone = -1;

    // All lines above fit already.
    void EndWord() {
        // With no space since the last break, the word stays whole, however wide it is.
        if (space_ == kNone) return;
        measured_.SetText(text_);
        if (measured_.Measure(part_).width <= width_) return;
        // With room for five characters, "aa bb cc" is too wide at its end, so the space at 5
        // gives way: "aa bb", break, "cc".
        text_ = text_.First(space_) + NewLineChange().GetCode() + text_.Mid(space_ + 1);
        space_ = kNone;
    }

    StyledString measured_;
    String text_;
    int space_ = kNone; // the last one of the line
    int width_;
    const PartSelection& part_;
};

} // namespace

String BreakLines(const StyledString& text, int width, const PartSelection& part) {
    if (text.Measure(part).width <= width) return text.GetText();
    LineBreaker breaker(text, width, part);
    StyledStringTokenizer tokens(text.GetText());
    for (TextCode code = tokens.Next(); code != TextCode::End; code = tokens.Next()) {
        if (code == TextCode::NewLine) {
            breaker.AddBreak(tokens.GetSource());
        } else if (code != TextCode::Text) {
            breaker.Add(tokens.GetSource());
        } else {
            for (const WChar character : tokens.GetSource())
                character == u' ' ? breaker.AddSpace() : breaker.Add(String(character));
        }
    }
    return breaker.Finish();
}
