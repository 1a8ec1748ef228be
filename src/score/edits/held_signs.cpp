/*
 * Saves signs from the bars first to behind - 1, which are about to go, by moving them to the
 * music after them. Tempo, rehearsal mark, segno, coda, volume and technique take a common path:
 * find the last one still in force, find its new place, and move it unless the music there has its
 * own or the same was in force before the range. Bar numbers, time signatures and page texts
 * follow rules of their own. It has to run while the bars are still in the score, since it reads
 * them and both sides of them.
 */
#include "score/edits/held_signs.h"

#include "score/bars/bar.h"
#include "score/bars/bar_number.h"
#include "score/bars/bar_spacing.h"
#include "score/edits/item_placer.h"
#include "score/edits/whole_bars.h"
#include "score/housestyle/text_style.h"
#include "score/lines/line.h"
#include "score/music.h"
#include "score/notes/beam_groups.h"
#include "score/notes/note_rest.h"
#include "score/playback/playback_data.h"
#include "score/playback/playback_dictionary.h"
#include "score/playback/repeat_instruction.h"
#include "score/playback/volume_slope.h"
#include "score/signatures/special_barline.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "score/text/page_texts.h"
#include "score/text/system_text_item.h"
#include "score/text/tempo_text.h"

#include <algorithm>

namespace {

using Category = MusicKeyword::Category;

// What an item says for the music behind it. Slopes leave a tempo or a volume that nobody can tell.
enum class Meaning {
    None,
    Tempo,
    TempoSlope,
    Volume,
    VolumeSlope,
    Technique,
    RehearsalMark,
    Segno,
    Coda,
    BarNumber,
};

// None means that no slope ends this meaning. Whoever compares with it has to leave out items that
// mean None themselves.
Meaning SlopeOf(Meaning meaning) {
    if (meaning == Meaning::Tempo) return Meaning::TempoSlope;
    return meaning == Meaning::Volume ? Meaning::VolumeSlope : Meaning::None;
}

// The cast is unchecked, so this is only for texts. Tempo, volume and technique are read from
// nothing else, which lets the comparisons below call it.
String GetWords(const Item& item) {
    return static_cast<const Text&>(item).GetStyledString().GetPlainText(PartSelection());
}

const SystemTextItem* AsPageText(const Item& item) {
    if (item.TypeId() != TypeCode::SystemTextItem) return nullptr;
    const auto& text = static_cast<const SystemTextItem&>(item);
    return text.IsOnPage() ? &text : nullptr;
}

class HeldSigns {
public:
    HeldSigns(Music& music, int first, int behind, const EditContext& edit)
        : music_(music), first_(first), behind_(behind), edit_(edit),
          staveWords_(music.GetPlaybackData().staveKeywords),
          systemWords_(music.GetPlaybackData().systemKeywords) {}

    void Keep(StaveBase& stave, Meaning meaning) {
        Item* const held = FindHeld(stave, meaning);
        if (!held) return;
        const BarPlace place = FindPlace(stave, *held);
        // The order matters: a place behind the last bar means that no note follows, and HasOwn
        // would walk through bars up to that place.
        if (place.bar > music_.GetNumBars() || HasOwn(stave, *held, place)) return;
        // What was already in force before the range goes on by itself and needs no second sign.
        if (!IsHeldBefore(stave, *held)) MoveTo(*held, place);
    }

    // The music behind an upbeat begins with the number after it.
    void KeepBarNumber() {
        SystemStave& system = music_.GetSystemStave();
        Item* const held = FindHeld(system, Meaning::BarNumber);
        if (!held || HasOwn(system, *held, {behind_, 0})) return;
        const int bar = held->GetBar()->GetIndex();
        // A bar shorter than its meter counts as an upbeat. If it has number 12, the music behind
        // starts with 13, so a new number is made instead of moving the old one.
        const bool isUpbeat = music_.GetBarLength(bar) < music_.GetMeter(bar).BarLength();
        if (!isUpbeat) return MoveTo(*held, {behind_, kBarStart});
        const int next = static_cast<const BarNumber*>(held)->GetNumber() + 1;
        // With the range at the start of the score, what follows becomes the beginning, and a 1
        // there needs no item.
        if (first_ == 1 && next == 1) return;
        const auto number = std::make_shared<BarNumber>(next);
        // The count is kept without a number showing that was not printed before.
        number->Hide(BarEditContext(EditContext(), 0));
        ItemPlacer(music_, edit_).Add(system, behind_, number);
    }

    // A song shows its time, also when it is that of the song before.
    void KeepTimeOfSection() {
        const SystemStave& system = music_.GetSystemStave();
        int start = behind_ - 1;
        if (EndsSection(start)) return;
        // Goes back to the first bar of the section, but not past the range, since signs before it
        // stay anyway.
        while (start > first_ && !EndsSection(start - 1))
            --start;
        Item* const time = system.GetBarAt(start)->FindItem(TypeCode::TimeSignature, kBarStart, 0);
        // Bar 1 begins a section without a look at the bar before it.
        const bool beginsSection = start == 1 || EndsSection(start - 1);
        // A later time signature up to and including the bar behind makes this one needless there.
        if (time && beginsSection && system.GetNextTimeSignatureBar(start) > behind_)
            MoveTo(*time, {behind_, time->Position()});
    }

    // Titles, names of composers ..., headers and footers.
    void KeepPageTexts() {
        Bar& to = *music_.GetSystemStave().GetBarAt(behind_);
        // From the nearest bar backwards. A text that has moved counts at once as the target's
        // own, so of two with the same style only the one met first moves.
        for (int bar = behind_ - 1; bar >= first_ && !EndsSection(bar); --bar) {
            bool isHead = false;
            // A copy, because moving an item takes it out of the list that is being walked.
            for (const auto& item : music_.GetSystemStave().GetBarAt(bar)->Items().Copy()) {
                const SystemTextItem* const text = AsPageText(*item);
                if (!text || HasPageText(to, *text)) continue;
                isHead |= text->GetTextStyle()->GetRepeatType() == 0;
                MoveTo(*item, {behind_, std::min<int16_t>(item->Position(), 0)});
            }
            // The first bar that gives up a text with repeat type 0 also hands over its room and
            // ends the walk. Other page texts let it go on.
            if (isHead) return TakeRoom(music_, behind_, bar, edit_);
        }
    }

private:
    Meaning Read(const Item& item) const {
        switch (item.TypeId()) {
        case TypeCode::CrescendoLine:
        case TypeCode::DiminuendoLine:
            return Meaning::VolumeSlope;
        case TypeCode::RitardLine:
            return Meaning::TempoSlope;
        case TypeCode::Text:
            return ReadStaveText(static_cast<const Text&>(item));
        case TypeCode::SystemTextItem:
            return ReadSystemText(static_cast<const SystemTextItem&>(item));
        case TypeCode::RehearsalMark:
            return Meaning::RehearsalMark;
        case TypeCode::SystemSymbolItem:
            return ReadPlace(item);
        case TypeCode::BarNumber:
            return Meaning::BarNumber;
        default:
            return Meaning::None;
        }
    }

    // Others lead there.
    Meaning ReadPlace(const Item& item) const {
        String name;
        const RepeatBehaviour behaviour = ReadRepeatInstruction(item, music_, name);
        if (behaviour == RepeatBehaviour::Coda) return Meaning::Coda;
        return behaviour == RepeatBehaviour::Segno ? Meaning::Segno : Meaning::None;
    }

    Meaning ReadStaveText(const Text& text) const {
        const TextStyle* const style = text.GetTextStyle();
        if (!style || !style->HasFlag(TextStyle::Plays) || text.IsChordSymbol())
            return Meaning::None;
        const String words = GetWords(text);
        // Asked before the dictionary, so that a slope is found even when the words also name a
        // volume.
        if (FindVolumeSlope(words) != 0) return Meaning::VolumeSlope;
        Meaning meaning = Meaning::None;
        // A change of volume decides at once. Otherwise a volume outranks a technique in either
        // order, and a technique counts only while nothing else was found.
        for (const PlaybackDictionary::Match& match : staveWords_.FindMatches(words)) {
            const Category category = match.word->category;
            if (category == Category::VolumeChange) return Meaning::VolumeSlope; // "fp", "meno f"
            const bool isSound = category == Category::Patch || category == Category::NamedPatch;
            if (category == Category::Volume)
                meaning = Meaning::Volume;
            else if (isSound && meaning == Meaning::None)
                meaning = Meaning::Technique;
        }
        return meaning;
    }

    Meaning ReadSystemText(const SystemTextItem& text) const {
        // Words of the system that say no tempo can still mark a segno or a coda.
        if (!SaysTempo(text.GetTextStyle())) return ReadPlace(text);
        const bool isSlope =
            std::ranges::any_of(systemWords_.FindMatches(GetWords(text)), [](const auto& match) {
                return match.word->category == Category::Ritard;
            });
        return isSlope ? Meaning::TempoSlope : Meaning::Tempo;
    }

    // "meno mosso" and the like, or "a tempo", which ends them.
    enum class TempoChange { None, Away, Back };
    // The first tempo change among the words decides.
    TempoChange GetTempoChange(const Item& text) const {
        for (const PlaybackDictionary::Match& match : systemWords_.FindMatches(GetWords(text)))
            if (match.word->category == Category::TempoChange)
                return match.word->tempoChange == MusicKeyword::kBackToLastMark ? TempoChange::Back
                                                                                : TempoChange::Away;
        return TempoChange::None;
    }

    // "Mute" for "con sord."; empty for "arco" and others that end a technique.
    String GetSound(const Item& technique) const {
        for (const PlaybackDictionary::Match& match : staveWords_.FindMatches(GetWords(technique)))
            if (match.word->category == Category::NamedPatch) return match.word->instrument;
        return String();
    }

    // A bar ends a section by its own flag, by titles over the next bar, or by a final barline at
    // its end.
    bool EndsSection(int bar) const {
        if (music_.GetScoreBar(bar).IsSectionEnd(kFullScore) || HasTitles(music_, bar + 1))
            return true;
        const Item* const barline = music_.GetSystemStave().GetBarAt(bar)->FindItem(
            TypeCode::SpecialBarline, kBarEnd, kBarEnd);
        return barline &&
               static_cast<const SpecialBarline*>(barline)->GetBarlineType() == BarlineType::Final;
    }

    // The last one in the bars that go, unless a slope or the end of a section comes behind it.
    Item* FindHeld(const StaveBase& stave, Meaning meaning) const {
        Item* held = nullptr;
        for (int bar = first_; bar < behind_; ++bar) {
            for (Item* const item : stave.GetBarAt(bar)->Items()) {
                const Meaning own = Read(*item);
                if (own == Meaning::None) continue;
                if (own == meaning) held = item;
                // A slope that is over before the bar behind leaves a value unknown, so the sign
                // before it is dropped. One that still runs there leaves the sign held.
                if (own == SlopeOf(meaning) && EndsBefore(*item)) held = nullptr;
            }
            // After the items of the bar, so that signs in the last bar of a section are dropped
            // too.
            if (EndsSection(bar)) held = nullptr;
        }
        return held;
    }

    bool EndsBefore(const Item& slope) const {
        // Slopes in words have no length and count as over where they stand.
        if (!slope.IsLine()) return true;
        const Bar& bar = *slope.GetBar();
        const int32_t start =
            ResolveBarPosition(slope.Position(), bar.GetStartPosition(), bar.GetLength());
        // Both sides count from the start of the score. A line that starts at 300 and lasts 200 is
        // over if the bar behind starts at 500, since an equal end counts as before.
        return start + static_cast<const Line&>(slope).GetDuration() <=
               music_.GetBarStartPosition(behind_);
    }

    // Words for players stand at their next note.
    BarPlace FindPlace(const StaveBase& stave, const Item& held) const {
        // A place within the bar becomes its start, while one before the start is kept: 256 turns
        // into 0, and -8 stays -8.
        if (stave.IsSystemStave()) return {behind_, std::min<int16_t>(held.Position(), 0)};
        int bar = behind_;
        const NoteRest* note = stave.FindNoteRestFrom(0, held.Voices(), bar);
        while (note && note->IsRest())
            note = stave.FindNextNoteRest(note, held.Voices(), true, bar);
        // Without a note to come, a bar past the last one tells Keep to leave the sign alone.
        return note ? BarPlace{bar, note->Position()} : BarPlace{music_.GetNumBars() + 1, 0};
    }

    bool HasOwn(const StaveBase& stave, const Item& held, const BarPlace& place) const {
        const Meaning meaning = Read(held);
        const auto isOwn = [&](const Item& item) {
            if (Read(item) != meaning) return false;
            if (meaning != Meaning::Technique) return true;
            const String sound = GetSound(item); // muted strings can be plucked
            // A technique that names no sound, such as "arco", counts as the music's own. One with
            // another sound does not replace the held one.
            return sound.IsEmpty() || sound == GetSound(held);
        };
        // With behind_ at 10 and the place at 256 in bar 12, bars 10 and 11 count whole and bar 12
        // up to 256. Places before a bar's start are raised to 0, so that signs at the start still
        // count.
        for (int bar = behind_; bar <= place.bar; ++bar)
            for (const Item* const item : stave.GetBarAt(bar)->Items())
                if ((bar < place.bar || item->Position() <= std::max<int>(place.position, 0)) &&
                    isOwn(*item))
                    return true;
        return false;
    }

    static bool HasPageText(const Bar& bar, const SystemTextItem& like) {
        return std::ranges::any_of(bar.Items(), [&](const Item* item) {
            const SystemTextItem* const text = AsPageText(*item);
            return text && text->GetTextStyle() == like.GetTextStyle();
        });
    }

    // What was in force before the bars that go; null when a slope was, or nothing.
    const Item* FindBefore(const StaveBase& stave, Meaning meaning) const {
        // Bars and items are both walked backwards, so the first hit is the last sign before the
        // range. The end of a section stops the search, as nothing is held across it.
        for (int bar = first_ - 1; bar > 0 && !EndsSection(bar); --bar) {
            const std::vector<std::shared_ptr<Item>> items = stave.GetBarAt(bar)->Items().Copy();
            for (auto item = items.rbegin(); item != items.rend(); ++item) {
                const Meaning own = Read(**item);
                // The pointer outlives the copied list, because the bar still holds the item.
                if (own == meaning) return item->get();
                // Technique has no slope, so SlopeOf gives None for it. Without the first test the
                // search would stop at the first item that means nothing.
                if (own != Meaning::None && own == SlopeOf(meaning)) return nullptr;
            }
        }
        return nullptr;
    }

    bool IsHeldBefore(const StaveBase& stave, const Item& held) const {
        const Meaning meaning = Read(held);
        // Marks of a place are never held over from before, so they always go on to their move.
        if (meaning != Meaning::Tempo && meaning != Meaning::Volume &&
            meaning != Meaning::Technique)
            return false;
        const Item* const before = FindBefore(stave, meaning);
        // Ending a technique says nothing new where none was in force or the last sign had ended
        // it too.
        if (meaning == Meaning::Technique && GetSound(held).IsEmpty())
            return !before || GetSound(*before).IsEmpty();
        if (!before) return false;
        // "a tempo" is needless after a plain tempo mark, but after "meno mosso" it changes the
        // speed and has to move.
        const bool isBack = meaning == Meaning::Tempo &&
                            GetTempoChange(held) == TempoChange::Back &&
                            GetTempoChange(*before) != TempoChange::Away;
        return isBack || GetWords(held) == GetWords(*before);
    }

    void MoveTo(Item& item, const BarPlace& place) {
        ItemPlacer(music_, edit_).Move(item, item.GetBar()->GetStave(), place.bar, place.position);
    }

    Music& music_;
    int first_;
    int behind_;
    const EditContext& edit_;
    PlaybackDictionary staveWords_;
    PlaybackDictionary systemWords_;
};

} // namespace

void KeepHeldSigns(Music& music, int first, int behind, const EditContext& edit) {
    // With no bar behind the range there is nowhere to move a sign to.
    if (behind > music.GetNumBars()) return;
    HeldSigns signs(music, first, behind, edit);
    for (const Meaning meaning :
         {Meaning::Tempo, Meaning::RehearsalMark, Meaning::Segno, Meaning::Coda})
        signs.Keep(music.GetSystemStave(), meaning);
    signs.KeepBarNumber();
    signs.KeepTimeOfSection();
    signs.KeepPageTexts();
    // Volume and technique belong to single staves, so each stave is searched for its own.
    for (const auto& stave : music.Staves())
        for (const Meaning meaning : {Meaning::Volume, Meaning::Technique})
            signs.Keep(*stave, meaning);
}
