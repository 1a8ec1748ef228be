/*
 * Turns a styled text into a series of calls to virtual methods. Parse takes one code after
 * another from the tokenizer and Dispatch hands the known ones to their methods, whose base
 * versions keep look_ up to date. An override that does not call the base leaves look_ as it was.
 * Apart from the end of the text, only Text can stop the walk, and Finished is called either way.
 */
#include "score/text/styled_string_parser.h"

#include "core/font_face.h"
#include "score/text/caret_text.h"
#include "score/text/music_font_source.h"
#include "score/text/styled_string.h"

TextLook::TextLook(const TextStyle* style, const PartSelection& part) {
    if (!style) return;
    font = style->GetFontName();
    size = style->GetScaledSize(part);
    bold = style->HasFlag(TextStyle::Bold);
    italic = style->HasFlag(TextStyle::Italic);
    underline = style->HasFlag(TextStyle::Underline);
}

StyledStringParser::StyledStringParser(const PartSelection& part, const StyledString& source)
    : source_(source), part_(part), styleLook_(source.GetTextStyle(), part), look_(styleLook_),
      tokenizer_(source.GetText()) {}

void StyledStringParser::Parse() {
    for (;;) {
        const TextCode code = tokenizer_.Next();
        if (code == TextCode::End || Dispatch(code, tokenizer_.GetValue())) break;
    }
    Finished();
}

bool StyledStringParser::Dispatch(TextCode code, const String& value) {
    switch (code) {
    case TextCode::Font:
        FontChanged(value);
        break;
    case TextCode::Size:
        SizeChanged(value.ToInt());
        break;
    case TextCode::BoldOn:
    case TextCode::BoldOff:
        BoldChanged(code == TextCode::BoldOn);
        break;
    case TextCode::ItalicOn:
    case TextCode::ItalicOff:
        ItalicChanged(code == TextCode::ItalicOn);
        break;
    case TextCode::UnderlineOn:
    case TextCode::UnderlineOff:
        UnderlineChanged(code == TextCode::UnderlineOn);
        break;
    case TextCode::NewLine:
        NewLine();
        break;
    case TextCode::Text:
        return Text(value);
    case TextCode::Wildcard:
        Wildcard(value);
        break;
    default:
        break;
    }
    return false;
}

void StyledStringParser::FontChanged(const String& name) {
    // The style's font name is a full reset: size, bold, italic and underline return to those of
    // the style as well.
    if (name == kStyleFontName)
        look_ = styleLook_;
    else
        look_.font = name;
}

void StyledStringParser::Wildcard(const String& name) {
    const MusicFontSource* score = source_.GetOwner();
    String value;
    if (!ExpandsWildcards() || !score || !score->ResolveWildcard(name, part_, value)) {
        Text(WildcardChange(name).GetCode());
        return;
    }
    // Wildcards inside the value stay out, so that none can contain itself.
    StyledStringTokenizer inside(CaretTextToStyled(score->GetMusicTextFont().GetName(), value));
    for (;;) {
        const TextCode code = inside.Next();
        if (code == TextCode::End) return;
        // Codes in the value go through the same Dispatch, so they start from the look at the
        // wildcard, and a change also holds for the text after it unless the value undoes it.
        if (code != TextCode::Wildcard && Dispatch(code, inside.GetValue())) return;
    }
}
