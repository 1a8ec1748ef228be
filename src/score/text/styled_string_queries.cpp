// What a styled text says, and what look holds for all of it.
#include "score/text/chord_letters.h"
#include "score/text/styled_string.h"
#include "score/text/styled_string_parser.h"

namespace {

// Joins the runs into text without codes. Wildcards are the exception: they are not expanded, and
// the base class passes their codes on as text.
class PlainTextCollector : public StyledStringParser {
public:
    PlainTextCollector(const PartSelection& part, const StyledString& source, bool chordLetters)
        : StyledStringParser(part, source), chordLetters_(chordLetters) {}
    String text;

private:
    bool Text(const String& run) override {
        // The character before this run can come from an earlier run in another font.
        const WChar before = text.At(text.Length() - 1);
        text += chordLetters_ && HasChordLetters(Look().font) ? ReadChordLetters(run, before) : run;
        return false;
    }
    void NewLine() override { text += u' '; }
    bool ExpandsWildcards() const override { return false; }

    bool chordLetters_;
};

// The look of the first run, and which parts of it later runs do not share. A text without runs has
// the look that its codes lead to.
class UniformLook : public StyledStringParser {
public:
    UniformLook(const PartSelection& part, const StyledString& source)
        : StyledStringParser(part, source) {
        // The virtual calls reach the overrides below because the object already is a UniformLook
        // here, with its members set to their defaults. Overrides in a class derived from this one
        // would not be called.
        Parse();
    }
    TextLook look;
    bool sizeMixed = false;
    bool fontMixed = false;
    bool boldMixed = false;
    bool italicMixed = false;
    bool underlineMixed = false;

private:
    bool Text(const String&) override {
        const TextLook& current = Look();
        // The first run sets the look and so equals itself. With sizes 10, 12 and 10, the second
        // run sets sizeMixed, and the third does not clear it.
        if (!hasRun_) look = current;
        hasRun_ = true;
        sizeMixed |= look.size != current.size;
        fontMixed |= !(look.font == current.font);
        boldMixed |= look.bold != current.bold;
        italicMixed |= look.italic != current.italic;
        underlineMixed |= look.underline != current.underline;
        return false;
    }
    void Finished() override {
        if (!hasRun_) look = Look();
    }
    bool ExpandsWildcards() const override { return false; }

    bool hasRun_ = false;
};

} // namespace

String StyledString::GetPlainText(const PartSelection& part, bool chordLetters) const {
    // Without a backslash there are no codes to take out. Chord letters depend on the font of each
    // run, so they need the walk.
    if (!chordLetters && text_.FindFirst(u'\\') < 0) return text_;
    PlainTextCollector collector(part, *this, chordLetters);
    collector.Parse();
    return collector.text;
}

int StyledString::GetUniformSize(const PartSelection& part) const {
    const UniformLook uniform(part, *this);
    return uniform.sizeMixed ? kMixedSize : uniform.look.size;
}

bool StyledString::GetUniformBold(const PartSelection& part) const {
    const UniformLook uniform(part, *this);
    // The first run must be bold and no later one may differ, so a partly bold text gives false.
    return uniform.look.bold && !uniform.boldMixed;
}

bool StyledString::GetUniformItalic(const PartSelection& part) const {
    const UniformLook uniform(part, *this);
    return uniform.look.italic && !uniform.italicMixed;
}

bool StyledString::GetUniformUnderline(const PartSelection& part) const {
    const UniformLook uniform(part, *this);
    return uniform.look.underline && !uniform.underlineMixed;
}

String StyledString::GetUniformFont(const PartSelection& part) const {
    const UniformLook uniform(part, *this);
    // An empty name stands for mixed fonts.
    return uniform.fontMixed ? String() : uniform.look.font;
}
