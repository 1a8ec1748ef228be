/*
 * Inserts and removes whole bars on all staves, and keeps what hangs on the barlines beside them
 * in the right place. Signs at the end of a bar announce the next one, so they move when another
 * bar comes to stand before it; the head of a song moves to the song's new first bar, and ties
 * into the changed place are ended. An insertion moves these things after the bars are there. A
 * removal moves or copies them before the bars go, and afterwards restores what was in force and
 * drops signs that repeat it.
 */
#include "score/edits/whole_bars.h"

#include "score/bars/bar.h"
#include "score/bars/bar_number.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/changed_bars.h"
#include "score/bars/songs.h"
#include "score/bars/uncounted_bars.h"
#include "score/edits/append_bars.h"
#include "score/edits/item_placer.h"
#include "score/edits/respacer.h"
#include "score/edits/sign_columns.h"
#include "score/edits/signs_in_force.h"
#include "score/edits/song_edits.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/notes/held_chord.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/part_enableable.h"
#include "score/signatures/special_barline.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "score/text/system_text_item.h"
#include "score/text/tempo_text.h"

#include <algorithm>

namespace {

// Nothing is shown where they stand if the one before them says the same.
bool IsNeeded(const PartEnableable& sign, const Music& music) {
    const Bar& bar = *sign.GetBar();
    return sign.DiffersInParts(PartSelection(), music, bar.GetIndex()) || !IsInForce(sign, bar);
}

// The barline goes back to where the sign stood. Keys on other staves stay.
void RemoveSign(Music& music, Item& sign, const EditContext& edit) {
    Respacer(music, edit).ReleaseItem(sign);
    sign.GetBar()->RemoveItem(sign, edit);
}

void TakeGap(Bar& bar, const Bar& from, const EditContext& edit) {
    const PartMap<StaveGap> gaps = from.GapBelowStave();
    bar.SetGapBelowStave(gaps.Default(), EditContext(PartSelection(), edit));
    for (const int32_t id : bar.GetStave().GetMusic().GetParts().GetPartIds()) {
        if (id == kFullScore) continue;
        PartSelection part(id);
        // A part without an own gap in the source has its own one cleared here, so that it follows
        // the default set above.
        part.clear = !gaps.HasOverride(id);
        bar.SetGapBelowStave(gaps.Get(id), EditContext(part, edit));
    }
}

bool IsFirstTempo(const SystemTextItem& text) {
    return SaysTempo(text.GetTextStyle()) && text.Position() <= 0;
}

bool EndsSection(const SpecialBarline& barline) {
    const BarlineType type = barline.GetBarlineType();
    return type == BarlineType::Double || type == BarlineType::Final;
}

bool RepeatsOnPages(const SystemTextItem& text) {
    return text.IsOnPage() && text.GetTextStyle()->GetRepeatType() != 0;
}

// A copyright line of the first movement is that of all, unless others have their own.
bool IsOfAllMovements(const SystemTextItem& text, const Music& music, int nextMovement) {
    if (!text.IsOnPage() || IsTitle(text)) return false;
    const auto isLikeIt = [&](const Item* item) {
        const auto* const other = As<SystemTextItem>(item);
        return other && other->GetTextStyle() == text.GetTextStyle();
    };
    for (int bar = nextMovement; bar <= music.GetNumBars(); ++bar)
        if (std::ranges::any_of(music.GetSystemStave().GetBarAt(bar)->Items(), isLikeIt))
            return false;
    return true;
}

// Of an item that heads the piece: whether the bar has its own one.
bool HasOwn(const Bar& bar, const Item& item) {
    return std::ranges::any_of(bar.Items(), [&](const Item* other) {
        if (other->TypeId() != item.TypeId()) return false;
        const auto* text = As<SystemTextItem>(item);
        if (!text) return other->Position() <= 0;
        const auto& otherText = static_cast<const SystemTextItem&>(*other);
        return text->IsOnPage() ? text->GetTextStyle() == otherText.GetTextStyle()
                                : IsFirstTempo(otherText);
    });
}

} // namespace

// At the end of a bar that has lost some: the others keep no room for them.
static void CloseUpSigns(Music& music, int barIndex, const EditContext& edit) {
    // Places are worked out for each part by itself, since parts can show different signs.
    for (const int32_t id : music.GetParts().GetPartIds()) {
        const PartSelection part(id);
        for (const SignColumns::Place& place :
             SignColumns(music, part, barIndex, kBarEnd).GetDefaultPlaces())
            place.item->SetDx(static_cast<int16_t>(place.dx),
                              place.item->GetBar()->Context(EditContext(part, edit)));
    }
    edit.Changes().AddRespacedBar(barIndex);
}

// Goes back from the bar itself to bar 0, and the first sign of the same type decides. In its own
// bar the search begins before the sign, or it would find itself.
bool IsInForce(const Item& sign, const Bar& bar) {
    for (int i = bar.GetIndex(); i >= 0; --i) {
        const Item* const before = bar.GetStave().GetBarAt(i)->FindPrevItem(
            kPastBarEnd, sign.TypeId(), Bar::Filter::All, kAllVoices,
            sign.GetBar() == &bar && i == bar.GetIndex() ? &sign : nullptr);
        if (before) return MeansTheSame(sign, *before);
    }
    // Without any earlier sign, a key that means the same as a default KeySignature changes
    // nothing. Signs of other types count as new then.
    return sign.TypeId() == TypeCode::KeySignature && MeansTheSame(sign, KeySignature());
}

// The sign must be a PartEnableable, as the cast doesn't check it. True means that it is gone from
// its bar.
bool RemoveIfRepeated(Music& music, Item& sign, const EditContext& edit) {
    if (IsNeeded(static_cast<const PartEnableable&>(sign), music)) return false;
    RemoveSign(music, sign, edit);
    return true;
}

void RemoveRepeatedSigns(Music& music, int barIndex, const EditContext& edit) {
    bool areFewer = false;
    for (int i = Music::kSystemStaveNumber; i < music.GetNumStaves(); ++i) {
        Bar& bar = *music.GetStave(i).GetBarAt(barIndex);
        // A copy, because removing a sign changes the list of the bar; it also keeps the removed
        // sign alive until the loop is done with it.
        for (const std::shared_ptr<Item>& item : bar.Items().Copy()) {
            if (IsForNextBar(*item) && RemoveIfRepeated(music, *item, edit)) areFewer = true;
        }
    }
    if (areFewer) CloseUpSigns(music, barIndex, edit);
}

// For a bar that becomes the last one: there is no next bar to announce.
static void RemoveSignsForNextBar(Music& music, int barIndex, const EditContext& edit) {
    for (int i = Music::kSystemStaveNumber; i < music.GetNumStaves(); ++i) {
        Bar& bar = *music.GetStave(i).GetBarAt(barIndex);
        for (const std::shared_ptr<Item>& item : bar.Items().Copy())
            if (IsForNextBar(*item)) RemoveSign(music, *item, edit);
    }
    CloseUpSigns(music, barIndex, edit);
}

void MoveSignsForNextBar(Music& music, int fromBar, int toBar, const EditContext& edit) {
    ItemPlacer placer(music, edit);
    for (int i = Music::kSystemStaveNumber; i < music.GetNumStaves(); ++i) {
        StaveBase& stave = music.GetStave(i);
        for (const std::shared_ptr<Item>& item : stave.GetBarAt(fromBar)->Items().Copy())
            if (IsForNextBar(*item)) placer.Move(*item, stave, toBar, kBarEnd);
    }
}

// Gaps below the staves and left indents belong to the bar where a system begins, so they are
// copied when another bar takes its place.
void TakeRoom(Music& music, int bar, int fromBar, const EditContext& edit) {
    for (int i = Music::kSystemStaveNumber; i < music.GetNumStaves(); ++i)
        TakeGap(*music.GetStave(i).GetBarAt(bar), *music.GetStave(i).GetBarAt(fromBar), edit);
    BarSpacing& spacing = music.GetScoreBar(bar);
    const BarSpacing& from = music.GetScoreBar(fromBar);
    for (const int32_t id : music.GetParts().GetPartIds())
        spacing.SetLhsIndent(from.GetLhsIndent(id), EditContext(PartSelection(id), edit));
}

// Works both ways: back to bars inserted before the head, and forward to the first bar that stays
// when the head is about to be deleted. Both bars must exist, so it runs after an insertion but
// before a deletion.
static void MoveHeadOfPiece(Music& music, int fromBar, int toBar, const EditContext& edit) {
    Bar& from = *music.GetSystemStave().GetBarAt(fromBar);
    Bar& to = *music.GetSystemStave().GetBarAt(toBar);
    const bool hasTitles = HasTitles(music, toBar);
    // A song that goes leaves nothing of its own to the next one.
    const bool isOtherSong = fromBar < toBar && BeginsSong(music, toBar);
    // There the music has its own number, unless it begins with an upbeat.
    const bool hasNumber = std::min(fromBar, toBar) > 1 && !isOtherSong;
    // Both are read here, before the number moves, and the count is carried on at the end.
    const bool isUpbeat = IsUncounted(music, fromBar);
    const UncountedBars uncounted(music, fromBar);
    // Bars that are about to go may have changed the time.
    const bool isTimeOver = music.GetSystemStave().GetNextTimeSignatureBar(fromBar) < toBar;
    std::vector<std::shared_ptr<Item>> moved;
    // Chosen first and moved afterwards. If they moved one by one, the first of two texts in the
    // same style would count as the bar's own, and the second would be left behind.
    for (const std::shared_ptr<Item>& item : from.Items().Copy()) {
        if (item->TypeId() == TypeCode::TimeSignature && isTimeOver) continue;
        const auto* const text = As<SystemTextItem>(item);
        const bool isHead =
            text ? (IsFirstTempo(*text) && !isOtherSong) || RepeatsOnPages(*text) ||
                       (text->IsOnPage() && !hasTitles) ||
                       (fromBar < toBar && IsOfAllMovements(*text, music, toBar))
                 : (item->TypeId() == TypeCode::TimeSignature && !isOtherSong) ||
                       (item->TypeId() == TypeCode::BarNumber && hasNumber && !isUpbeat);
        if (isHead && !HasOwn(to, *item)) moved.push_back(item);
    }
    for (const std::shared_ptr<Item>& item : moved) {
        // A place inside the old bar means nothing in the new one and becomes 0. Places before the
        // first note and kBarEnd are kept.
        const bool isInBar = item->Position() > 0 && item->Position() != kBarEnd;
        ItemPlacer(music, edit)
            .Move(*item, to.GetStave(), toBar, isInBar ? int16_t{0} : item->Position());
    }
    // The upbeat's own number was left out above, so the target bar gets a hidden 1 unless it has
    // a number.
    if (hasNumber && isUpbeat && !HasOwn(to, BarNumber())) AddHiddenNumber(to, 1, edit);
    uncounted.CountOn(edit);
    TakeRoom(music, toBar, fromBar, edit);
}

// For bars that were put before the head: start is the first of them, and fromBar is where the old
// first bar stands now.
void MoveHeadToStart(Music& music, int start, int fromBar, const EditContext& edit) {
    // Behind a title page, which has none, the staves get their lines.
    for (const auto& stave : music.Staves())
        if (Item* const type =
                stave->GetBarAt(fromBar)->FindItem(TypeCode::StaveTypeChange, kBarStart, kBarStart))
            ItemPlacer(music, edit).Move(*type, *stave, start, kBarStart);
    MoveHeadOfPiece(music, fromBar, start, edit);
    // It needs no room for a title any more.
    if (fromBar < music.GetNumBars()) TakeRoom(music, fromBar, fromBar + 1, edit);
}

// One for each stave and voice, the voices being the bits 1, 2, 4 and 8. They have to be found
// while the old neighbours still stand side by side, and are ended once the bars have changed.
static std::vector<TiesInto> FindTiesInto(const Music& music, int bar) {
    std::vector<TiesInto> ties;
    for (const auto& stave : music.Staves())
        for (const uint8_t voice : {1, 2, 4, 8})
            ties.emplace_back(*stave->GetBarAt(bar), 0, voice);
    return ties;
}

bool InsertWholeBars(Music& music, int index, int count, int length, const EditContext& edit,
                     JoinedSong song) {
    if (index > music.GetNumBars()) return AppendBars(music, count, length, edit);
    // At the border of two songs the caller decides. With two bars inserted at 5, where a song
    // begins, JoinedSong::Before leaves its head in what is now bar 7 and moves the announcing
    // signs from bar 4 to 6. Otherwise the new bars open the song, and its head goes from 7 back
    // to 5.
    const bool endsSong = song == JoinedSong::Before && BeginsSong(music, index);
    const bool beginsSong = !endsSong && IsFirstBar(music, index);
    const std::vector<TiesInto> ties = FindTiesInto(music, index);
    // When there is no room, it returns before anything has been moved.
    if (!music.AddBars(index, count, length, edit)) return false;
    for (const TiesInto& each : ties)
        each.EndLoose(edit);
    if (beginsSong)
        MoveHeadToStart(music, index, index + count, edit);
    else
        MoveSignsForNextBar(music, index - 1, index + count - 1, edit);
    return true;
}

// The signs behind the section stand at the end of the bar by now.
static bool IsBeforeNewKeyOrTime(const Music& music, int bar) {
    if (bar >= music.GetNumBars()) return false;
    // A time signature is looked for at the start of the next bar, a key at the end of this one.
    if (music.GetSystemStave().GetBarAt(bar + 1)->FindItem(TypeCode::TimeSignature, kBarStart, 0))
        return true;
    return std::ranges::any_of(music.Staves(), [&](const auto& stave) {
        const auto* const key = static_cast<const KeySignature*>(
            stave->GetBarAt(bar)->FindItem(TypeCode::KeySignature, kBarEnd, kBarEnd));
        return key && key->Enabled().Default();
    });
}

// Only a double or final barline ends a section; other special barlines give null.
static SpecialBarline* FindEndOfSection(const Music& music, int bar) {
    auto* barline = As<SpecialBarline>(
        music.GetSystemStave().GetBarAt(bar)->FindItem(TypeCode::SpecialBarline, kBarEnd, kBarEnd));
    return barline && EndsSection(*barline) ? barline : nullptr;
}

// The signs for the next bar must have moved to toBar already, as InsertWholeBars does it: a key
// is looked for there. Without a new key or time behind toBar, the barline stays where it is.
void MoveEndOfSection(Music& music, int fromBar, int toBar, const EditContext& edit) {
    SpecialBarline* const barline = FindEndOfSection(music, fromBar);
    if (barline && IsBeforeNewKeyOrTime(music, toBar))
        ItemPlacer(music, edit).Move(*barline, music.GetSystemStave(), toBar, kBarEnd);
}

// A clone, as the bar it stands in can be deleted before the barline is used.
static std::shared_ptr<Item> CopyEndOfSection(const Music& music, int bar) {
    const SpecialBarline* const barline = FindEndOfSection(music, bar);
    return barline ? barline->Clone() : nullptr;
}

static void EndSectionWith(std::shared_ptr<Item> barline, Music& music, int bar,
                           const EditContext& edit) {
    SystemStave& system = music.GetSystemStave();
    // A special barline of any type that stands there already is kept.
    const bool hasOwn =
        system.GetBarAt(bar)->FindItem(TypeCode::SpecialBarline, kBarEnd, kBarEnd) != nullptr;
    if (barline && !hasOwn && IsBeforeNewKeyOrTime(music, bar))
        ItemPlacer(music, edit).Add(system, bar, std::move(barline));
}

void EndSectionAlike(Music& music, int fromBar, int toBar, const EditContext& edit) {
    EndSectionWith(CopyEndOfSection(music, fromBar), music, toBar, edit);
}

// For a piece that goes on behind its old end. A double barline takes the place of the final one
// where a new key or time follows; elsewhere the bar gets no other barline.
void RemoveFinalBarline(Music& music, int bar, const EditContext& edit) {
    SpecialBarline* const barline = FindEndOfSection(music, bar);
    if (!barline || barline->GetBarlineType() != BarlineType::Final || bar >= music.GetNumBars() ||
        !GoesOnWith(music, bar + 1))
        return;
    ItemPlacer placer(music, edit);
    placer.Remove(*barline);
    if (IsBeforeNewKeyOrTime(music, bar))
        placer.Add(music.GetSystemStave(), bar,
                   std::make_shared<SpecialBarline>(BarlineType::Double, kBarEnd));
}

static void DeleteBars(Music& music, int first, int count, const EditContext& edit) {
    const std::vector<TiesInto> ties = FindTiesInto(music, first);
    music.DeleteBars(first, count, edit);
    for (const TiesInto& each : ties)
        each.EndLoose(edit);
}

void RemoveWholeBars(Music& music, int first, int count, const EditContext& edit) {
    // Held to the bar behind the last one: with 10 bars, 5 from bar 9 on give 11. A count of 0, or
    // a first bar behind the end, leaves nothing to do.
    const int behind = std::min(first + count, music.GetNumBars() + 1);
    if (first >= behind) return;
    if (behind > music.GetNumBars()) {
        // No bar follows any more, so the signs for the next one go instead of being moved.
        if (first > 1) RemoveSignsForNextBar(music, first - 1, edit);
        return DeleteBars(music, first, count, edit);
    }
    // The song's break stands in the last bar that goes. The bar before the gap takes it over
    // while both can still be read.
    if (first > 1) EndSongAlike(music, behind - 1, first - 1, edit);
    // What holds where the music goes on is noted now, since signs inside the deleted bars go with
    // them.
    const SignsInForce signs(music, {behind, 0});
    const std::shared_ptr<Item> endOfSection = CopyEndOfSection(music, behind - 1);
    MoveSignsForNextBar(music, behind - 1, first - 1, edit);
    // When the first bar of a song goes, its head passes to the bar behind the deleted ones. This
    // comes before the deletion, which would take the head with it.
    if (IsFirstBar(music, first)) MoveHeadOfPiece(music, first, behind, edit);
    DeleteBars(music, first, count, edit);
    // The bar that was "behind" has the index "first" now: without bars 3 and 4, the old bar 5 is
    // bar 3. What was in force there is kept at its start.
    signs.KeepAt(music, {first, 0}, edit);
    signs.KeepTimeAt(music, first, edit);
    if (first == 1) return;
    // With the bars between them gone, a sign at the end of the bar before can say what already
    // holds there.
    RemoveRepeatedSigns(music, first - 1, edit);
    // After the repeated signs are gone, because the barline is put back only where a new key or
    // time still follows.
    EndSectionWith(endOfSection, music, first - 1, edit);
}
