/*
 * Keeps the breaks that close a song on its last bar while bars are added, and finds bars for
 * music that runs past that end. CopyEnd, the common step, writes one bar's own breaks and section
 * ends onto another, for the score and for each part. LengthenSong inserts the bars first and then
 * moves both ends onto the last new one; ReachNextBar and MakeRoomInSong get their bars through
 * it.
 */
#include "score/edits/song_edits.h"

#include "score/bars/bar_spacing.h"
#include "score/bars/songs.h"
#include "score/edits/append_bars.h"
#include "score/edits/whole_bars.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/signatures/time_signature.h"

void EndSectionBeforeSong(Music& music, int bar, const EditContext& edit) {
    if (BeginsSong(music, bar))
        music.GetScoreBar(bar - 1).SetSectionEnd(true, EditContext(PartSelection(), edit));
}

void EndSong(Music& music, int bar, const EditContext& edit) {
    const EditContext inScore(PartSelection(), edit);
    BarSpacing& spacing = music.GetScoreBar(bar);
    spacing.SetBreakType(BarBreak::EndOfPage, inScore);
    spacing.SetSectionEnd(true, inScore);
    for (const int32_t part : music.GetParts().GetPartIds())
        spacing.KeepPageBreakOfSection(music.GetEngravingRules(),
                                       EditContext(PartSelection(part), edit));
}

static void CopyEnd(Music& music, int fromBar, int toBar, const EditContext& edit) {
    const BarSpacing& from = music.GetScoreBar(fromBar);
    const auto endIn = [&](int32_t part) {
        const EditContext own(PartSelection(part), edit);
        const BarBreak type = from.GetOwnBreak(part);
        BarSpacing& to = music.GetScoreBar(toBar);
        // Without a break or a section end in the source there is nothing to write: what the
        // target bar has of its own stays.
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
    // The break moves when the next song's head stands behind toBar and none behind fromBar. With
    // a song that ended in bar 8 and two bars put behind it, bar 11 has the head and bar 9 has
    // none: the break goes from 8 to 10.
    const bool isBetween = HasHeadOfSong(music, toBar + 1) && !HasHeadOfSong(music, fromBar + 1);
    if (!isBetween || !MayBeginSong(music, fromBar + 1)) return;
    // Copied first, since the lines below clear the very breaks that CopyEnd reads.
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

bool LengthenSong(Music& music, int lastBar, int count, const EditContext& edit) {
    if (lastBar >= music.GetNumBars())
        return AppendBars(music, count, music.GetLengthOfNewBars(), edit);
    // The time of the song's last bar counts, as the bar behind it can begin with another one.
    const int length = music.GetTimeSignatureInForce(lastBar).GetBarLength();
    if (!InsertWholeBars(music, lastBar + 1, count, length, edit, JoinedSong::Before)) return false;
    // Both moves count on the new bars being there: the last of them is lastBar + count.
    MoveEndOfSection(music, lastBar, lastBar + count, edit);
    MoveEndOfSong(music, lastBar, lastBar + count, edit);
    return true;
}

int ReachNextBar(Music& music, int bar, const EditContext& edit) {
    const int next = bar + 1;
    const bool endsSong = next > music.GetNumBars() || BeginsSong(music, next);
    // Inside a song no bars are added.
    return endsSong && !LengthenSong(music, bar, 1, edit) ? 0 : next;
}

void MakeRoomInSong(Music& music, int bar, int32_t end, const EditContext& edit) {
    const int next = FindSong(music, bar).end;
    const int missing = end - music.GetBarStartPosition(next);
    if (next > music.GetNumBars() || missing <= 0) return;
    const int length = music.GetTimeSignatureInForce(next - 1).GetBarLength();
    // Rounded up to whole bars: with 100 missing and bars of 96, (100 + 95) / 96 gives 2.
    LengthenSong(music, next - 1, (missing + length - 1) / length, edit);
}
