/*
 * Draws one centred line of file information near the bottom of a printed page. The text comes
 * from the footer settings, loses the wildcards that have no value for this score, and goes to
 * StyledString with the same text source. Nothing is drawn if the settings don't ask for it, no
 * text is left or the style is missing.
 */
#include "app/printing/print_footer.h"

#include "document/print_settings.h"
#include "document/score.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/text/print_footer_settings.h"
#include "score/text/score_text_source.h"
#include "score/text/styled_string.h"

#include <algorithm>

void PrintFooter::Draw(const Score& score, const PrintSettings& settings, int bottomMargin,
                       MusicPainter& painter) {
    constexpr int leastMargin = 32;
    constexpr int halfSpace = 16;
    if (!settings.fileInformation) return;
    const PrintFooterSettings& footer = GetPrintFooterSettings();
    const Music& music = score.GetMusic();
    TextStyle* const style =
        music.GetHouseStyle().TextStyles().Find(StyleIds::TextSystemPageAlignedFooterInside);
    String text = footer.GetText();
    for (const WChar* const ofFile : {u"FileDate", u"FileName", u"FilePath"}) {
        String value; // a score that was never saved has none
        // The value itself is not used here; only a failure matters, which takes the whole
        // wildcard out of the text.
        if (!music.GetTextSource().ResolveWildcard(ofFile, painter.GetPart(), value))
            text = text.Replace(u"\\$" + String(ofFile) + u"\\ ", u"");
    }
    if (text.IsEmpty() || !style) return;

    painter.ClearXOrigin();
    painter.ClearYOrigin();
    // A bottom margin of 10 puts the line at 32 + 16 = 48, one of 50 at 66, so it stays above what
    // the printer can't reach.
    StyledString(text, style, &music.GetTextSource())
        .Draw({.flags = 0}, painter,
              {music.GetEngravingRules().GetPageW(painter.GetPart()) / 2,
               std::max(bottomMargin, leastMargin) + halfSpace},
              {.alignment = TextStyle::Align::Centre});
}
