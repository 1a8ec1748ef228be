#include "score/bars/songs.h"

#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/edits/item_placer.h"
#include "score/edits/kept_lines.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/music_parts.h"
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

bool MayBeginSong(const Music& music, int bar) {
    if (bar < 2) return false;
    const BarSpacing& before = music.GetScoreBar(bar - 1);
    return before.IsSectionEnd(kFullScore) || RankBreak(before.GetOwnBreak(kFullScore)) > 0;
}

bool BeginsSong(const Music& music, int bar) {
    return HasTitles(music, bar) && MayBeginSong(music, bar);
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

static void CopyEnd(Music& music, int fromBar, int toBar, const EditContext& edit) {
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

void EndSongAlike(Music& music, int fromBar, int toBar, const EditContext& edit) {
    if (BeginsSong(music, fromBar + 1)) CopyEnd(music, fromBar, toBar, edit);
}

void MoveEndOfSong(Music& music, int fromBar, int toBar, const EditContext& edit) {
    BarSpacing& from = music.GetScoreBar(fromBar);
    const bool isBetween = HasTitles(music, toBar + 1) && !HasTitles(music, fromBar + 1);
    if (!isBetween || !MayBeginSong(music, fromBar + 1)) return;
    CopyEnd(music, fromBar, toBar, edit);
    const auto goOnIn = [&](int32_t part) {
        const EditContext own(PartSelection(part), edit);
        if (RankBreak(from.GetOwnBreak(part)) > 0) from.SetBreakType(BarBreak::None, own);
        if (from.IsSectionEnd(part)) from.SetSectionEnd(false, own);
    };
    goOnIn(kFullScore);
    for (const int32_t part : music.GetParts().GetPartIds())
        goOnIn(part);
}

void MoveStartOfSong(Music& music, int fromBar, int toBar, const EditContext& edit) {
    if (HasTitles(music, toBar) || !MayBeginSong(music, toBar)) return;
    SystemStave& system = music.GetSystemStave();
    for (const std::shared_ptr<Item>& item : system.GetBarAt(fromBar)->Items().Copy())
        if (IsTitle(*item)) ItemPlacer(music, edit).Move(*item, system, toBar, item->Position());
}
