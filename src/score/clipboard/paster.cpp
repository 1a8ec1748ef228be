/*
 * Puts copied music into a score at a target. Paster::Paste sends a passage of the whole system to
 * PasteBars, which inserts bars for it, and other music over what is there: it finds the start,
 * asks PasteRoom for obstacles, makes room in the song, and then clears and pastes. What the
 * change would disturb, such as signs in force, ties and bar numbers, is recorded first and
 * restored afterwards, so the order of these steps matters. The helpers above mend the seams
 * before and behind the new music.
 */
#include "score/clipboard/paster.h"

#include "core/progress_callback.h"
#include "core/resources/res_id.h"
#include "score/bars/bar.h"
#include "score/bars/bar_number.h"
#include "score/bars/songs.h"
#include "score/bars/uncounted_bars.h"
#include "score/clipboard/bar_rewriter.h"
#include "score/clipboard/passage_paster.h"
#include "score/clipboard/paste_room.h"
#include "score/clipboard/picked_paster.h"
#include "score/edits/item_placer.h"
#include "score/edits/respacer.h"
#include "score/edits/signs_in_force.h"
#include "score/edits/song_edits.h"
#include "score/edits/whole_bars.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/time_signature.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "texts/editing.h"

#include <algorithm>

namespace {

// It ends the bar that is clicked or selected, not the next one.
bool IsBarlineAtEnd(const CopiedMusic& copied) {
    // A passage or several items don't count, even with such a barline among them; Paste then
    // moves on to the next bar.
    if (copied.isPassage || copied.entries.size() != 1) return false;
    const Item& item = *copied.entries[0].item;
    return item.TypeId() == TypeCode::SpecialBarline && item.Position() == kBarEnd;
}

// Music that goes on neither counts its bars anew nor tells its time again, as another piece would.
// An upbeat isn't counted there either.
void RemoveStartOfPiece(Music& music, int bar, const EditContext& edit) {
    if (!GoesOnWith(music, bar)) return;
    Bar& place = *music.GetSystemStave().GetBarAt(bar);
    Item* const number = place.FindItem(TypeCode::BarNumber, kBarStart, kBarStart);
    // In 4/4 a bar of 256 units is shorter than the 1024 of its meter, as an upbeat is. With a
    // hidden number it stays uncounted; any other number is removed, so that counting goes on.
    const bool isShort = music.GetBarLength(bar) < music.GetMeter(bar).BarLength();
    if (number && number->IsHiddenInScore() && isShort)
        LeaveUncounted(music, bar, edit);
    else if (number)
        place.RemoveItem(*number, edit);
    Item* const time = place.FindItem(TypeCode::TimeSignature, kBarStart, kBarStart);
    if (!time) return;
    const auto& own = static_cast<const TimeSignature&>(*time);
    // The time is compared with the one in force a bar earlier, and goes just if the beam groups
    // agree too. A real change of time stays.
    const TimeSignature& before = music.GetTimeSignatureInForce(bar - 1);
    if (own.GetBeamGroups() == before.GetBeamGroups()) place.RemoveItem(*time, edit);
}

// Bars of one length are added at once.
void InsertBars(Music& music, const CopiedMusic& copied, int bar, bool beginsSong,
                const EditContext& edit) {
    const int first = copied.range.GetStartBar();
    const int count = copied.range.GetEndBar() - first + 1;
    // A bar without entries tells no length and gets that of the meter at the target.
    std::vector<int> lengths(count, music.GetMeter(bar).BarLength());
    for (const PasteSelection& entry : copied.entries)
        if (entry.bar >= first && entry.bar < first + count)
            lengths[entry.bar - first] = entry.barLength;
    // Lengths of 1024, 1024 and 768 make two calls: two bars at bar, then one at bar + 2.
    for (int i = 0, end = 0; i < count; i = end) {
        while (end < count && lengths[end] == lengths[i])
            ++end;
        // The head of a song moves when the bars have got their own signs.
        if (beginsSong)
            music.AddBars(bar + i, end - i, lengths[i], edit);
        else
            InsertWholeBars(music, bar + i, end - i, lengths[i], edit, JoinedSong::Before);
    }
}

// Copied bars don't tell where pages ended between the songs.
void EndSongsBeforeTitles(Music& music, int first, int last, const EditContext& edit) {
    // Begins at 2 at the earliest, because the song is ended in the bar before. The caller's last
    // is the bar behind the copies, which may not exist, hence the other limit.
    for (int bar = std::max(first, 2); bar <= std::min(last, music.GetNumBars()); ++bar)
        if (HasTitles(music, bar) && !MayBeginSong(music, bar)) EndSong(music, bar - 1, edit);
}

// The song behind another one counts its bars as before.
void KeepNumber(Music& music, int bar, int number, const EditContext& edit) {
    SystemStave& system = music.GetSystemStave();
    if (system.GetBarNumber(bar) != number) AddHiddenNumber(*system.GetBarAt(bar), number, edit);
}

// Bars that were not counted where they came from have the numbers of that place.
void CountCopies(const Music& music, int first, int end, const EditContext& edit) {
    for (int bar = first; bar < end; ++bar) {
        const Item* const number =
            music.GetSystemStave().GetBarAt(bar)->FindItem(TypeCode::BarNumber, kBarStart, kBarEnd);
        // The first bar of a song is left alone: there a hidden number begins the count and
        // doesn't continue one.
        if (number && number->IsHiddenInScore() && !IsFirstBar(music, bar))
            LeaveUncounted(music, bar, edit);
    }
}

// Whole bars that came behind others.
void JoinNeighbours(Music& music, int firstBar, int lastBar, const EditContext& edit) {
    // Signs for a bar stand at the end of the one before, so the two seams are at the ends of
    // firstBar - 1 and lastBar. The caller makes sure that there is a bar before firstBar.
    for (const int bar : {firstBar - 1, lastBar})
        RemoveRepeatedSigns(music, bar, edit);
    RemoveStartOfPiece(music, firstBar, edit);
    EndSectionAlike(music, firstBar - 1, lastBar, edit);
    // Other keys stand behind the barlines now, or none.
    for (const int bar : {firstBar - 1, lastBar}) {
        // Placed last, after the steps above have removed signs around the barline.
        Item* const barline = music.GetSystemStave().GetBarAt(bar)->FindItem(
            TypeCode::SpecialBarline, kBarEnd, kBarEnd);
        if (barline) Respacer(music, edit).PlaceItem(*barline);
    }
}

// What follows a passage looks as it did. Where nothing else follows, the new time goes on, up to
// the next song.
void KeepSignsBehind(Music& music, const SignsInForce& signs, const BarPlace& place,
                     const EditContext& edit) {
    if (place.bar > music.GetNumBars()) return;
    signs.KeepAt(music, place, edit);
    // Within a bar no time can change, and a time signature that stands there already speaks for
    // itself.
    if (place.position > 0 || signs.IsTimeAt(music, place.bar)) return;
    // Notes that follow were written in the old time, so it is stated again right behind the
    // passage.
    if (HasNotesInTime(music, place.bar)) return signs.KeepTimeAt(music, place.bar, edit);
    const int next = FindSong(music, place.bar).end;
    // If a time signature comes by the start of the next song, that one ends the new time.
    // Otherwise the old time is set there.
    if (next <= music.GetNumBars() &&
        music.GetSystemStave().GetNextTimeSignatureBar(place.bar) > next)
        signs.KeepTimeAt(music, next, edit);
    // The empty bars that now fall under the new time get its length.
    ItemPlacer(music, edit).ReapplyBarLengths(place.bar);
}

// The clef that was needed behind a passage, which now brings the same one itself.
void RemoveRepeatedClef(Music& music, const Stave& stave, const BarPlace& place,
                        const EditContext& edit) {
    // A place at the start of bar 5 means the clef at the end of bar 4, whereas one at 256 in bar
    // 5 is looked up there.
    const bool isAtBarline = place.position == 0;
    const Bar* const bar = stave.GetBarAt(place.bar - isAtBarline);
    const int16_t position = isAtBarline ? kBarEnd : place.position;
    Item* const clef = bar ? bar->FindItem(TypeCode::Clef, position, position) : nullptr;
    if (clef) RemoveIfRepeated(music, *clef, edit);
}

// How much of a song the music needs. Lines and bar rests take what is there.
int32_t GetLength(const CopiedMusic& copied) {
    const int32_t start = copied.GetStart();
    if (copied.isPassage) return copied.GetEndOfPassage() - start;
    int32_t end = start;
    for (const PasteSelection& entry : copied.entries)
        end = std::max(end, As<NoteRest>(entry.item) ? entry.GetEnd()
                                                     : entry.GetStart() + !entry.IsForNextBar());
    return end - start;
}

void TieAgain(const std::vector<TiesInto>& ties, const EditContext& edit) {
    for (const TiesInto& each : ties)
        each.TieAgain(edit);
}

} // namespace

// A refusal other than 0 means that nothing was cleared or pasted. An empty copy returns a result
// in its initial state.
Paster::Result Paster::Paste(const CopiedMusic& copied, const Target& target,
                             ProgressCallback* progress) {
    Result result;
    if (copied.entries.empty()) return result;
    const PasteRoom room(music_, copied, target.stave, edit_);
    result.staves = room.GetStaves();
    if (copied.IsSystemPassage()) {
        PasteBars(copied, room, target, progress, result);
        return result;
    }
    Target to = target;
    if (to.position == kBarEnd && IsBarlineAtEnd(copied)) {
        // The barline has to stay in the bar that was clicked, so it goes to the last position:
        // 1023 in a bar of 1024.
        to.position = static_cast<int16_t>(music_.GetBarLength(to.bar) - 1);
    } else if (to.position == kBarEnd) {
        ++to.bar;
        to.position = 0;
    }
    result.start = music_.GetBarStartPosition(to.bar) + std::max<int>(to.position, 0);
    // Snapping comes before the search for obstacles, which must look at the place that is really
    // used.
    if (to.snapsToNotes) result.start = room.Snap(result.start);
    result.refusal = room.FindObstacle(result.start);
    if (result.refusal != 0) return result;
    // It can take the place of what is selected in the next song.
    const MusicSelectionList& selection = music_.GetSelectionList();
    // A selected range that reaches the next song is meant to be replaced, so no room is made
    // ahead of it.
    if (!selection.IsRange() || selection.GetRange().GetEndBar() < FindSong(music_, to.bar).end)
        MakeRoomInSong(music_, to.bar, result.start + GetLength(copied), edit_);
    if (copied.isPassage) {
        PastePassage(copied, room, to, progress, result);
    } else {
        // Clearing takes away the notes that ties led into. The ties are kept here and tied again
        // once the new notes are there.
        const std::vector<TiesInto> ties = room.Clear(result.start);
        PickedPaster(music_, edit_, to, result).Paste(copied, room, progress);
        TieAgain(ties, edit_);
    }
    return result;
}

void Paster::PastePassage(const CopiedMusic& copied, const PasteRoom& room, const Target& to,
                          ProgressCallback* progress, Result& result) {
    // Uses GetEnd and not the end of the passage, so that long notes are included: music from 1024
    // to 2048 that is pasted at 4096 has its follower at 5120.
    const BarPlace behind =
        music_.PositionToBar(result.start + copied.GetEnd() - copied.GetStart());
    // Must be read before clearing, which can remove the very signs that are in force behind.
    const SignsInForce signs(music_, behind);
    const std::vector<TiesInto> ties = room.Clear(result.start);
    result.isPasted =
        PassagePaster(music_, copied, edit_, to.keepsFingering)
            .Paste(
                room,
                {.start = result.start, .isForFurtherStaves = to.isForFurtherStaves, .headBar = 1},
                progress);
    TieAgain(ties, edit_);
    KeepSignsBehind(music_, signs, behind, edit_);
    const auto isClef = [](const auto& entry) { return entry.item->TypeId() == TypeCode::Clef; };
    // Runs after KeepSignsBehind, which may have put back a clef that the passage brings as well.
    if (std::ranges::any_of(copied.entries, isClef))
        for (const int stave : result.staves)
            RemoveRepeatedClef(music_, music_.GetStaveAt(stave), behind, edit_);
}

void Paster::PasteBars(const CopiedMusic& copied, const PasteRoom& room, const Target& to,
                       ProgressCallback* progress, Result& result) {
    const bool isBehindBar = to.position == kBarEnd;
    // Behind bar 4, a copy of bars 2 to 4 gets first = 5 and end = 8: the new bars are 5 to 7, and
    // the old bar 5 becomes bar 8.
    const int first = to.bar + isBehindBar;
    const int end = first + copied.range.GetEndBar() - copied.range.GetStartBar() + 1;
    // Signs and number are taken while the old bar is still at first. After the insertion it is
    // found at end, where both are used.
    const SignsInForce signs(music_, {first, 0});
    const int number = music_.GetSystemStave().GetBarNumber(first);
    const bool isBehindAll = first > music_.GetNumBars(); // the bars there stay as they were
    // Where a song begins at first, the click decides: behind the bar before, the copies join the
    // earlier song; otherwise they go ahead of the later one.
    const bool isBehindSong = isBehindAll || (isBehindBar && BeginsSong(music_, first));
    const bool beginsSong = !isBehindSong && IsFirstBar(music_, first);
    const bool isWithinSong = !isBehindAll && !beginsSong && !MayBeginSong(music_, first);
    // Behind a bar, the song is that of the bar clicked, not of the one that follows.
    const int song = FindSong(music_, std::max(first - (isBehindBar || isBehindAll), 1)).first;
    if (progress) progress->SetMessage(ResId(Texts::AddingBars).GetString());
    InsertBars(music_, copied, first, beginsSong, edit_);
    // Made after the insertion, when the bars behind have their new numbers, but before the pasted
    // signs can change the count.
    const UncountedBars uncounted(music_, end);
    result.start = music_.GetBarStartPosition(first);
    // With beginsSong the head of the song has moved along with its old first bar, so headBar is
    // end. A song that began at bar 5 begins at bar 8 after three new bars.
    const PassagePaster::Target target{.start = result.start,
                                       .isForFurtherStaves = to.isForFurtherStaves,
                                       .headBar = beginsSong ? end : 1,
                                       .songBar = song == first && !isBehindAll ? end : song,
                                       .isWithinSong = isWithinSong};
    result.isPasted =
        PassagePaster(music_, copied, edit_, to.keepsFingering).Paste(room, target, progress);
    // Copies with titles form a song of their own, so the old one keeps its head and its number.
    // Without titles they become the start of the old song and take over its head.
    if (beginsSong && HasTitles(music_, first)) {
        KeepNumber(music_, end, number, edit_);
    } else if (beginsSong) {
        MoveHeadToStart(music_, first, end, edit_);
        // Must follow the move of the head: the old first bar is now in the middle of the song and
        // mustn't begin a piece again.
        RemoveStartOfPiece(music_, end, edit_);
    } else if (!isBehindAll) {
        EndSongAlike(music_, first - 1, end - 1, edit_);
        if (isBehindBar) MoveEndOfSong(music_, first - 1, end - 1, edit_);
    }
    EndSongsBeforeTitles(music_, first, end, edit_);
    KeepSignsBehind(music_, signs, {end, 0}, edit_);
    // With bars behind them, the copies no longer end the music. At the very end the barline
    // stays.
    if (!isBehindAll) RemoveFinalBarline(music_, end - 1, edit_);
    if (first > 1) JoinNeighbours(music_, first, end - 1, edit_);
    // Starts one later, since JoinNeighbours has dealt with the number of the first copied bar.
    CountCopies(music_, first + 1, end, edit_);
    // Comes last, when the steps above have settled which bars have numbers and which are counted.
    uncounted.CountOn(edit_);
}
