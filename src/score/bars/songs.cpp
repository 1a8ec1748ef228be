#include "score/bars/songs.h"

#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/edits/kept_lines.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/staves/system_stave.h"
#include "score/text/system_text_item.h"

#include <algorithm>

bool IsTitle(const Item& item) {
    const auto* const text = As<SystemTextItem>(item);
    const TextStyle* const style = text ? text->GetTextStyle() : nullptr;
    return style && style->GetSnapType() == TextStyle::Snap::PageTop &&
           style->GetRepeatType() == 0 &&
           style->GetId() != StyleIds::TextSystemPageAlignedInstrnametopleft;
}

bool HasTitles(const Music& music, int bar) {
    const Bar* const asked = music.GetSystemStave().GetBarAt(bar);
    return asked &&
           std::ranges::any_of(asked->Items(), [](const Item* item) { return IsTitle(*item); });
}

bool BeginsSong(const Music& music, int bar) {
    if (bar < 2 || !HasTitles(music, bar)) return false;
    const BarSpacing& before = music.GetScoreBar(bar - 1);
    return before.IsSectionEnd(kFullScore) || RankBreak(before.GetOwnBreak(kFullScore)) > 0;
}

bool GoesOnWith(const Music& music, int bar) {
    return !music.GetScoreBar(bar - 1).IsSectionEnd(kFullScore) && !HasTitles(music, bar);
}

BarSpan FindSong(const Music& music, int bar) {
    BarSpan song{bar, bar + 1};
    while (song.first > 1 && !BeginsSong(music, song.first))
        --song.first;
    while (song.end <= music.GetNumBars() && !BeginsSong(music, song.end))
        ++song.end;
    return song;
}

void EndSectionBeforeSong(Music& music, int bar, const EditContext& edit) {
    if (BeginsSong(music, bar))
        music.GetScoreBar(bar - 1).SetSectionEnd(true, EditContext(PartSelection(), edit));
}

void EndSongAlike(Music& music, int fromBar, int toBar, const EditContext& edit) {
    if (!BeginsSong(music, fromBar + 1)) return;
    const BarSpacing& from = music.GetScoreBar(fromBar);
    const auto endIn = [&](int32_t part) {
        const EditContext own(PartSelection(part), edit);
        const BarBreak type = from.GetOwnBreak(part);
        BarSpacing& to = music.GetScoreBar(toBar);
        if (RankBreak(type) > 0) to.SetBreakType(type, own);
        if (from.IsSectionEnd(part)) to.SetSectionEnd(true, own);
    };
    endIn(kFullScore); // parts can have taken its breaks over
    for (const int32_t part : music.GetParts().GetPartIds())
        endIn(part);
}
