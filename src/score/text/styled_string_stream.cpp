// The stored form of styled texts.
#include "score/music.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"
#include "score/text/score_text_source.h"
#include "score/text/styled_string.h"
#include "score/text/styled_string_copier.h"

void StyledString::Serialize(ScoreOutStream& stream) const {
    // Until then, characters of symbol fonts were kept as the font's own codes.
    stream.Text(u"Text", stream.IsFrom(27, 20) ? text_ : MapToFontCodes(*this));
    stream.WriteStyleRef(u"TextStyle", style_);
    stream.SizedSection([] {});
}

void StyledString::Read(ScoreInStream& stream) {
    String text;
    stream.Text(u"Text", text);
    SetTextStyle(stream.ReadTextStyleReference(u"TextStyle"));
    stream.SizedSection([] {});

    if (stream.GetMusic()) owner_ = &stream.GetMusic()->GetTextSource();
    SetText(text);
    SetText(RemoveRedundantCodes(*this));
    if (!stream.IsFrom(27, 20)) SetText(MapSymbolFonts(*this));
}
