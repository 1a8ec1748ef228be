/*
 * Tells where songs begin and which bars belong to one. Titles and a bar count that starts anew
 * are looked up among the items of the system stave, while line and section ends are read from the
 * bar before. Such a head begins a song only where MayBeginSong agrees. FindSong repeats that test
 * outward from a bar until it meets a beginning or an end of the score.
 */
#include "score/bars/songs.h"

#include "score/bars/bar.h"
#include "score/bars/bar_number.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/title_page_bar.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/staves/system_stave.h"
#include "score/text/system_text_item.h"

#include <algorithm>

bool IsTitle(const TextStyle& style) {
    return style.GetSnapType() == TextStyle::Snap::PageTop && style.GetRepeatType() == 0 &&
           style.GetId() != StyleIds::TextSystemPageAlignedInstrnametopleft;
}

bool IsTitle(const Item& item) {
    const auto* const text = As<SystemTextItem>(item);
    return text && text->GetTextStyle() && IsTitle(*text->GetTextStyle());
}

bool HasTitles(const Music& music, int bar) {
    const Bar* const asked = music.GetSystemStave().GetBarAt(bar);
    return asked &&
           std::ranges::any_of(asked->Items(), [](const Item* item) { return IsTitle(*item); });
}

static bool CountsAnew(const Music& music, int bar) {
    const Bar* const asked = music.GetSystemStave().GetBarAt(bar);
    const Item* const number =
        asked ? asked->FindItem(TypeCode::BarNumber, kBarStart, kBarEnd) : nullptr;
    return number && static_cast<const BarNumber*>(number)->GetNumber() <= 1;
}

bool HasHeadOfSong(const Music& music, int bar) {
    return HasTitles(music, bar) || CountsAnew(music, bar);
}

bool MayBeginSong(const Music& music, int bar) {
    // Bar 1 has no bar before it to ask, so IsFirstBar and FindSong provide for it themselves.
    if (bar < 2) return false;
    const BarSpacing& before = music.GetScoreBar(bar - 1);
    return before.IsSectionEnd(kFullScore) || RankBreak(before.GetOwnBreak(kFullScore)) > 0;
}

bool BeginsSong(const Music& music, int bar) {
    if (!MayBeginSong(music, bar)) return false;
    if (HasTitles(music, bar)) return true;
    // Behind a mere line break a new count is not enough: without titles it takes a section end
    // too.
    return music.GetScoreBar(bar - 1).IsSectionEnd(kFullScore) && CountsAnew(music, bar);
}

bool IsFirstBar(const Music& music, int bar) {
    return bar == 1 || IsTitlePage(music, bar - 1) || BeginsSong(music, bar);
}

bool GoesOnWith(const Music& music, int bar) {
    return !music.GetScoreBar(bar - 1).IsSectionEnd(kFullScore) && !HasTitles(music, bar);
}

// With songs from bars 1 and 9 in a score of 20 bars, bar 5 gives 1 to 9 and bar 12 gives 9 to 21.
BarSpan FindSong(const Music& music, int bar) {
    BarSpan song{bar, bar + 1};
    while (song.first > 1 && !BeginsSong(music, song.first))
        --song.first;
    while (song.end <= music.GetNumBars() && !BeginsSong(music, song.end))
        ++song.end;
    return song;
}
