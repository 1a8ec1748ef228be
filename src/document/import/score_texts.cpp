/*
 * Turns words out of foreign files into text items and summary fields. Characters that score texts
 * would take as commands are first replaced or escaped, by functions that importers call
 * themselves, since those that add texts take their words as they are. Each text is built with a
 * style looked up in the score's house style, and then handed to a bar of a stave or of the system
 * stave.
 */
#include "document/import/score_texts.h"

#include "score/bars/bar.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/text_style.h"
#include "score/options/music_options.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "score/text/score_text_source.h"
#include "score/text/system_text_item.h"
#include "score/text/text_style_change.h"

#include <cmath>

namespace {

constexpr WChar kHidden = u'~'; // what follows it is played, not shown
constexpr WChar kLikeHidden = u'\u02DC';
constexpr WChar kSign = u'^'; // in fields: what follows it is a sign
constexpr WChar kLikeSign = u'\u02C6';

StyledString MakeWords(Music& music, const StyleId& style, const String& words) {
    return StyledString(words, music.GetHouseStyle().TextStyles().Find(style),
                        &music.GetTextSource());
}

} // namespace

String EscapeCodes(const String& text) {
    String escaped;
    for (int i = 0; i < text.Length(); ++i) {
        const WChar unit = text.At(i);
        // A backslash would otherwise begin a code.
        if (unit == u'\\')
            escaped += kLiteralBackslash;
        else if (unit == u'\n')
            escaped += NewLineChange().GetCode();
        else if (unit != u'\r')
            escaped += unit;
    }
    return escaped;
}

String MakeReadable(const String& text) {
    return text.Replace(kHidden, kLikeHidden);
}

String MakeFieldReadable(const String& text) {
    return MakeReadable(text).Replace(kSign, kLikeSign);
}

String EscapeFileText(const String& text) {
    // The replacing comes first, so that it can't touch the codes that the escaping adds.
    return EscapeCodes(MakeReadable(text));
}

Text& AddStaveText(Stave& stave, const BarPlace& place, const StyleId& style, const String& words) {
    const StyledString text = MakeWords(stave.GetMusic(), style, words);
    const StaveType* const type = stave.GetInitialStaveType();
    const TextStyle& look = *text.GetTextStyle();
    const int16_t dx = look.GetDefaultPosition().DefaultDx;
    // A stave without a type counts as having no height.
    const int16_t dy = look.GetDefaultY(PartSelection(), type ? type->Height() : 0);
    // The cast holds because the item added is the Text made here.
    return static_cast<Text&>(*stave.GetBarAt(place.bar)->AddItem(
        std::make_shared<Text>(place.position, text, kAllVoices, dx, dy)));
}

void AddSystemText(Music& music, const BarPlace& place, const StyleId& style, const String& words) {
    music.GetSystemStave().GetBarAt(place.bar)->AddItem(
        std::make_shared<SystemTextItem>(place.position, MakeWords(music, style, words)));
}

void KeepSummary(Music& music, MusicSummary::Field field, const String& words) {
    // EscapeCodes drops this character, so words must be escaped before they come here, not after.
    constexpr WChar kLineBreak = u'\r'; // where texts show the field
    music.GetMusicSummary().Set(field, words.Replace(u'\n', kLineBreak), EditContext());
}

void AddSummaryText(Music& music, MusicSummary::Field field, const StyleId& style,
                    const String& words) {
    // An empty text leaves the field as it was, and adds nothing to the page.
    if (words.IsEmpty()) return;
    KeepSummary(music, field, words);
    // The item holds a wildcard and not the words, so it shows what the field contains.
    AddSystemText(music, {1, 0}, style, MusicSummary::GetFieldWildcard(field));
}

void AddMetronomeMark(Music& music, const BarPlace& place, const String& note, const String& tempo,
                      bool isShown) {
    StyledString mark = MakeWords(music, StyleIds::TextSystemMetronome, String());
    // Has to stand before the rest, as it hides only what follows it.
    if (!isShown) mark.AppendText(String(kHidden));
    mark.AppendFontCodes(music.GetTextSource().GetMusicTextFont());
    mark.AppendText(note);
    // Only the note is in the music font; the equals sign and the number go back to the default
    // one.
    mark.AppendStyleChange(DefaultFontChange());
    mark.AppendText(u" = " + tempo);
    music.GetSystemStave().GetBarAt(place.bar)->AddItem(
        std::make_shared<SystemTextItem>(place.position, mark));
}

void AddTempoText(Music& music, const BarPlace& place, const String& word, const String& note,
                  const String& beats) {
    StyledString text = MakeWords(music, StyleIds::TextSystemTempo, word);
    const PartSelection score;
    // The beats are made smaller and lose their bold only beside a word; alone they keep the look
    // of the style.
    if (word.IsNotEmpty() && beats.IsNotEmpty()) {
        constexpr float kSmaller = 2;               // points
        constexpr float kUnitsToPoint = 45.155556F; // for a stave of 1 mm
        const float staveHeight = music.GetEngravingRules().GetStaveHeightmm(kFullScore);
        const int size = text.GetTextStyle()->GetScaledSize(score);
        text.AppendStyleChange(StyleToggleChange(TextToggle::Bold, false));
        text.AppendText(u" ");
        text.AppendStyleChange(
            SizeChange(std::round(size - kSmaller * kUnitsToPoint / staveHeight)));
    }
    if (beats.IsNotEmpty()) {
        text.AppendFontCodes(music.GetTextSource().GetMusicTextFont());
        text.AppendText(note);
        // Ends the music font for the equals sign and the number.
        text.AppendStyleChange(FontChange(kStyleFontName));
        text.AppendText(u" = " + beats);
    }
    music.GetSystemStave().GetBarAt(place.bar)->AddItem(
        std::make_shared<SystemTextItem>(place.position, text));
}
