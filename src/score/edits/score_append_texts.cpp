/*
 * Goes through each bar of the system stave and of the numbered staves and rewrites the texts that
 * hold wildcards. Such a text is split into tokens, wildcards for score information are replaced
 * by their values, and the tokens are joined again. Name texts and texts that ended up empty that
 * way leave their bars.
 */
#include "score/edits/score_append_texts.h"

#include "score/bars/bar.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/music_summary.h"
#include "score/staves/stave_base.h"
#include "score/text/score_text_source.h"
#include "score/text/styled_string_tokenizer.h"
#include "score/text/text_item.h"

#include <memory>

namespace {

// Parts keep the names that they have in the score that the music comes to.
bool NamesInformation(const String& wildcard, const MusicSummary& summary) {
    // The value is thrown away: only whether the field exists counts here.
    String value;
    return summary.GetFieldByName(wildcard, PartSelection(), value) &&
           WildcardChange(wildcard).GetCode() !=
               MusicSummary::GetFieldWildcard(MusicSummary::PartName);
}

String WriteOut(const String& text, const Music& music) {
    String written;
    StyledStringTokenizer tokens(text);
    for (TextCode code = tokens.Next(); code != TextCode::End; code = tokens.Next()) {
        // Tokens start out as their own source, so style codes and other wildcards pass through
        // unchanged.
        String value = tokens.GetSource();
        if (code == TextCode::Wildcard &&
            NamesInformation(tokens.GetValue(), music.GetMusicSummary()))
            music.GetTextSource().ResolveWildcard(tokens.GetValue(), PartSelection(), value);
        written += value;
    }
    return written;
}

void SettleTexts(Bar& bar, const Music& music) {
    // Removal changes the list, so a copy is walked.
    for (const std::shared_ptr<Item>& item : bar.Items().Copy()) {
        auto* words = As<Text>(item);
        if (!words) continue;
        StyledString& text = words->GetStyledString();
        // A text that was blank from the start stays.
        const bool wasEmpty = text.IsEmpty();
        if (text.HasWildcards(PartSelection(), false))
            text.SetText(WriteOut(text.GetText(), music));
        if (MusicParts::IsNameText(*item) || (text.IsEmpty() && !wasEmpty))
            bar.RemoveItem(*item, EditContext());
    }
}

} // namespace

void SettleTexts(Music& music) {
    for (int stave = Music::kSystemStaveNumber; stave < music.GetNumStaves(); ++stave)
        for (int bar = 1; bar <= music.GetNumBars(); ++bar)
            SettleTexts(*music.GetStave(stave).GetBarAt(bar), music);
}
