/*
 * Decides which items, and which notes of a chord, meet a set of criteria, and makes a selection
 * of them. FilterSettings::Choose answers with a mask of the matching parts, empty for no match.
 * FilterMusic gathers the masks of many items and then replaces the selection at once; FindNext
 * goes round a passage from the last selected place and stops at the first match. Both ask through
 * Matcher, which supplies the transposition of the stave.
 */
#include "score/selection/filter_settings.h"

#include "score/bars/bar.h"
#include "score/bars/bar_rest.h"
#include "score/bit_mask192.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/text_style.h"
#include "score/lines/line.h"
#include "score/lyrics/lyric_item.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/selection/selection_filter.h"
#include "score/selection/selection_range.h"
#include "score/selection/whole_item.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"
#include "score/text/text_item.h"

#include <algorithm>
#include <climits>
#include <tuple>

namespace {

constexpr int kLowestOctave = -1; // begins at pitch 0

const StyleId* const kOwnTextStyles[] = {
    &StyleIds::TextStaffSymbolCommon,
    &StyleIds::TextStaffSymbolSpecial,
    &StyleIds::TextSystemPageAlignedPagenumber,
    &StyleIds::TextSystemBarnumber,
    &StyleIds::TextStaff1stN2ndEndings,
    &StyleIds::TextInstrumentname,
    &StyleIds::TextSystemRehearsalmarks,
    &StyleIds::TextStaffTabNumbers,
    &StyleIds::TextStaffTabLetters,
    &StyleIds::TextSystemMultirestnumbers,
    &StyleIds::TextSystemPageAlignedInstrnametopleft,
    &StyleIds::TextStaffTuplets,
    &StyleIds::TextStaffSymbolNoteheadsSpecial,
};

// Without its dots.
int GetPlainLength(const NoteRest& noteRest) {
    // The code is a power of two: 8 gives 256, whether the note has dots or not.
    return 1 << noteRest.DurationCode();
}

// The staves of a part, from the system's own.
std::vector<StaveBase*> GetStaves(Music& music, const PartSelection& part) {
    // The system stave is put in for a part too, without asking IsStaveInPart.
    std::vector<StaveBase*> staves{&music.GetSystemStave()};
    for (const auto& stave : music.Staves())
        if (music.GetParts().IsStaveInPart(part.part, *stave)) staves.push_back(stave.get());
    return staves;
}

// The transposition is asked once a bar and stave.
class Matcher {
public:
    Matcher(const FilterSettings& settings, const PartSelection& part)
        : settings_(settings), part_(part) {}

    BitMask192 Choose(const Selection& place) {
        const auto* const stave = dynamic_cast<const Stave*>(place.GetStave());
        // The bar alone tells when to ask again: a bar belongs to one stave, so another stave
        // means another bar. Items on the system stave get 0 and leave the kept value alone.
        if (stave && place.GetBar() != bar_) {
            bar_ = place.GetBar();
            transposition_ =
                stave->GetPartStateAtBar(part_, bar_->GetIndex()).GetChromaticTransposition();
        }
        return settings_.Choose(*place.GetItem(), part_, stave ? transposition_ : 0);
    }

private:
    const FilterSettings& settings_;
    const PartSelection part_;
    const Bar* bar_ = nullptr;
    int transposition_ = 0;
};

// NextBit gives a negative number when no bit is left, which ends the loop. Bits 0, 1 and 2
// without bit 1 leave 0 and 2.
BitMask192 Without(BitMask192 mask, const BitMask192& taken) {
    for (int bit = taken.NextBit(0); bit >= 0; bit = taken.NextBit(bit + 1))
        mask.Clear(bit);
    return mask;
}

// Bar, stave and place in the bar's list of an object: the order in which a search goes on.
using Place = std::tuple<int, int, int>;

Place GetPlace(const Selection& entry, const Music& music) {
    int place = 0;
    for (const Item* const item : entry.GetBar()->Items()) {
        if (item == entry.GetItem()) break;
        ++place;
    }
    return {entry.GetBar()->GetIndex(), music.GetStaveNumber(*entry.GetStave()), place};
}

// The furthest place counts, not the entry added last. A range gives no place, so the search then
// begins at the start of the passage.
std::optional<Place> FindLastSelected(const Music& music, const PartSelection& part) {
    std::optional<Place> last;
    if (music.GetSelectionList().IsRange()) return last;
    MusicSelectionListIterator walk(part, music.GetSelectionList());
    while (const Selection* const entry = walk.Next())
        if (entry->IsBarItem() && entry->GetBar())
            last = std::max(last.value_or(Place()), GetPlace(*entry, music));
    return last;
}

} // namespace

bool CanChooseTextStyle(const StyleId& style) {
    return std::ranges::none_of(kOwnTextStyles, [&](const StyleId* own) { return *own == style; });
}

bool FilterSettings::Lengths::Accept(const NoteRest& noteRest) const {
    const int length = noteRest.GetDuration();
    // Without a length, exact mode lets every note through.
    if (isExact) return !shortest || length == *shortest;
    const auto isBetween = [this](int value) {
        return value >= shortest.value_or(0) && value <= longest.value_or(INT_MAX);
    };
    // A dotted note whose length is itself one of the limits is treated like a plain one. An unset
    // limit equals no length.
    if (noteRest.Dots() == 0 || length == shortest || length == longest) return isBetween(length);
    // Between 128 and 256, a dotted 192 passes if dots are taken. So does a dotted 384, which is
    // too long itself but has a plain length of 256.
    return takesDotted && (isBetween(length) || isBetween(GetPlainLength(noteRest)));
}

// Length, number of notes and articulations are asked of the chord and rule it out as a whole. The
// remaining criteria are asked note by note, and a note has to meet all that are set.
BitMask192 FilterSettings::ChooseNotes(const NoteRest& chord, int transposition) const {
    BitMask192 chosen;
    if (!notes.lengths.Accept(chord)) return chosen;
    if (notes.count && chord.NoteCount() != *notes.count) return chosen;
    // The chord may have more articulations than wanted but must not lack one: with 6 wanted, 2
    // fails and 7 passes. Wanting 0 lets any chord through.
    if ((chord.Artic() & notes.articulations) != notes.articulations) return chosen;
    for (int i = 0; i < chord.NoteCount(); ++i) {
        // Pitches are in quarter tones. With a transposition of -4, a sounding 116 is written as
        // 120: octave 120 / 24 - 1 = 4, pitch class 0. As a sounding pitch, 116 gives octave 3 and
        // class 10. The division by 2 puts a quarter tone with the semitone below it, so 123 has
        // class 1.
        const int pitch = chord.Notes()[i].Chrom2() - (notes.isSounding ? 0 : transposition);
        const int octave = pitch / kQuarterTonesInOctave + kLowestOctave;
        const int pitchClass = pitch % kQuarterTonesInOctave / 2;
        if (notes.pitchClass && pitchClass != *notes.pitchClass) continue;
        if (notes.octave && octave != *notes.octave) continue;
        // The note singled out in the chord must also pass the pitch tests above; if it fails
        // them, no other note takes its place.
        if (notes.which != SelectionFilter::Notes::None && i != IndexOfNote(chord, notes.which))
            continue;
        chosen.Set(NoteRestPart::Notes + i);
    }
    // One matching note is enough to take the whole chord, but a chord without any still gives an
    // empty mask.
    return chosen.IsEmpty() || !notes.takesWholeChord ? chosen : GetWholeItem(chord);
}

bool FilterSettings::AcceptsText(const Item& item, const PartSelection& part) const {
    const StyledString* words = nullptr;
    if (const auto* const written = As<Text>(item))
        words = &written->GetStyledString();
    else if (const auto* const lyric = As<LyricItem>(item))
        words = &lyric->GetStyledString();
    const TextStyle* const style = words ? words->GetTextStyle() : nullptr;
    if (!style) return false;
    // With no styles listed, the ones that the editor itself writes in are kept out. A list is
    // followed as it stands.
    const bool isInStyle =
        textStyles.empty() ? CanChooseTextStyle(style->GetId()) : HasStyle(textStyles, style);
    return isInStyle && words->GetPlainText(part).ToLower().Find(text.ToLower()) >= 0;
}

bool FilterSettings::AcceptsLine(const Item& item) const {
    const auto* const line = As<Line>(item);
    // These are lines only in how they are kept.
    const bool isOther = item.TypeId() == TypeCode::LyricItem || item.TypeId() == TypeCode::Tuplet;
    // The two kinds are left out when any line will do. When styles are asked for, the style alone
    // decides.
    return line && (isAnyLine ? !isOther : HasStyle(lineStyles, line->GetLineStyle()));
}

BitMask192 FilterSettings::Choose(const Item& item, const PartSelection& part,
                                  int transposition) const {
    const BitMask192 none;
    // With no voice chosen nothing matches, not even items without a voice. With at least one,
    // items without a voice pass.
    if (!voices || (item.IsVoiced() && (GetVoicesOf(item) & voices) == 0)) return none;
    if (const auto* const noteRest = As<NoteRest>(item)) {
        // Notes and rests are decided in this block, so they do not come to the tests for text and
        // lines below.
        if (noteRest->HasNotes()) return hasNotes ? ChooseNotes(*noteRest, transposition) : none;
        return hasRests && rests.areOrdinary && rests.lengths.Accept(*noteRest) ? GetWholeItem(item)
                                                                                : none;
    }
    const bool isBarRest = item.TypeId() == TypeCode::BarRest;
    // A bar rest has a switch of its own, and the lengths set for rests are not asked of it.
    const bool isWanted = (isBarRest && hasRests && rests.areBarRests) ||
                          (hasText && AcceptsText(item, part)) || (hasLines && AcceptsLine(item));
    return isWanted ? GetWholeItem(item) : none;
}

bool FilterMusic(Music& music, const FilterSettings& settings, bool isReversed,
                 const EditContext& edit) {
    // Matches are gathered before anything is selected, because the walk below may be reading the
    // very selection that is to be replaced.
    std::vector<Selection> chosen;
    bool hasMatch = false;
    Matcher matcher(settings, edit);
    const auto take = [&](const Selection& place) {
        BitMask192 mask = matcher.Choose(place);
        // This is noted before the mask is reversed: it tells whether the criteria met anything,
        // whatever is then chosen.
        hasMatch = hasMatch || !mask.IsEmpty();
        // Reversing works on parts of an item: if the middle note of a three-note chord matches,
        // the outer two are chosen. An item without a match is taken whole.
        if (isReversed) mask = Without(GetWholeItem(*place.GetItem()), mask);
        if (!mask.IsEmpty())
            chosen.emplace_back(place.GetStave(), place.GetBar(), place.GetObject(), mask);
    };
    MusicSelectionList& selection = music.GetSelectionList();
    if (settings.isForWholeScore || selection.IsEmpty()) {
        const std::vector<StaveBase*> staves = GetStaves(music, edit);
        for (int bar = 1; bar <= music.GetNumBars(); ++bar)
            for (StaveBase* const stave : staves)
                for (Item* const item : stave->GetBarAt(bar)->Items())
                    take(Selection(stave, stave->GetBarAt(bar), item, BitMask192()));
    } else {
        MusicSelectionListIterator walk(edit, selection);
        while (const Selection* const entry = walk.Next())
            if (entry->IsBarItem() && entry->GetBar()) take(*entry);
    }
    // Everything matched in full, so nothing is left over when reversed. That is a result too: the
    // selection becomes empty and the answer is true.
    if (isReversed && hasMatch && chosen.empty()) selection.Clear(edit);
    return SelectInstead(music, chosen, edit) || (isReversed && hasMatch);
}

bool FindNext(Music& music, const FilterSettings& settings, const SelectionRange& searched,
              const EditContext& edit) {
    const int first = searched.GetStartBar();
    // Bars may have been deleted since the passage was chosen.
    const int count = std::min(searched.GetEndBar(), music.GetNumBars()) - first + 1;
    if (count <= 0) return false;
    // INT_MIN comes before any stave number, so every item of the first bar lies behind this
    // place.
    const Place start(first, INT_MIN, 0);
    Place last = FindLastSelected(music, edit).value_or(start);
    // A selection outside the passage does not count, and the search begins at the passage's
    // start.
    if (std::get<0>(last) < first || std::get<0>(last) >= first + count) last = start;
    const std::vector<StaveBase*> staves = GetStaves(music, edit);
    Matcher matcher(settings, edit);
    // The bar in which it begins comes twice: at the end, up to where it began.
    for (int i = 0; i <= count; ++i) {
        // With first 5, count 4 and the last place in bar 7, the bars come as 7, 8, 5, 6, 7.
        const int index = first + (std::get<0>(last) - first + i) % count;
        for (StaveBase* const stave : staves) {
            const int number = music.GetStaveNumber(*stave);
            if (!searched.Staves().Contains(number)) continue;
            Bar& bar = *stave->GetBarAt(index);
            int place = -1;
            for (Item* const item : bar.Items()) {
                // The place goes up for each item, also for those skipped below, so that it agrees
                // with GetPlace. The comparison is strict: the selected item is not behind itself.
                // It is passed over at first and comes up in the final round, so a sole match is
                // found again.
                const bool isBehind = last < Place(index, number, ++place);
                if ((i == 0 && !isBehind) || (i == count && isBehind)) continue;
                if (!searched.ContainsPosition(index, item->Position())) continue;
                const BitMask192 mask = matcher.Choose({stave, &bar, item, BitMask192()});
                if (mask.IsEmpty()) continue;
                music.GetSelectionList().SelectItemWithMask(*stave, bar, *item, mask, edit);
                return true;
            }
        }
    }
    return false;
}
