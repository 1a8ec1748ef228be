/*
 * Narrows a selection down to the objects and notes that a filter wants. FilterSelection walks
 * what is selected, asks Choose for a mask of the parts that stay, and collects the objects whose
 * mask is not empty. Only when the walk is over does SelectInstead put them in place of the old
 * selection, as single objects. A filter for one player goes through ChooseForPlayer and ignores
 * the other wishes.
 */
#include "score/selection/selection_filter.h"

#include "score/bars/bar.h"
#include "score/bit_mask192.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/text_style.h"
#include "score/lines/line.h"
#include "score/lyrics/lyric_item.h"
#include "score/lyrics/lyric_voices.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/selection/passage_edge.h"
#include "score/selection/whole_item.h"
#include "score/text/text_item.h"

#include <algorithm>

// In a chord of two notes Top is 1, Second is 0 and Third is -1. Bottom answers 0 without looking
// at the number of notes, so rests must be ruled out before.
int IndexOfNote(const NoteRest& chord, SelectionFilter::Notes which) {
    const int top = chord.NoteCount() - 1;
    switch (which) {
    case SelectionFilter::Notes::Top:
        return top;
    case SelectionFilter::Notes::Second:
        return top - 1;
    case SelectionFilter::Notes::Third:
        return top - 2;
    default:
        return 0;
    }
}

namespace {

// Both ends count; a last below first gives an empty mask.
BitMask192 NotesOf(int first, int last) {
    BitMask192 notes;
    for (int i = first; i <= last; ++i)
        notes.Set(NoteRestPart::Notes + i);
    return notes;
}

constexpr uint8_t kLowerVoices = 2 | 8;

// The page tells both players of the bar what they have to do: one of them may rest.
bool IsDivided(const Bar& bar) {
    // Notes make a voice busy even when they are hidden, rests only when they show.
    const auto isBusy = [&](uint8_t voices) {
        return std::ranges::any_of(bar.Items(), [&](const Item* item) {
            const auto* const rhythm = As<RhythmItem>(item);
            return rhythm && item->SharesVoice(voices) &&
                   (rhythm->NoteCount() > 0 || !item->IsHiddenIn(PartSelection()));
        });
    };
    return isBusy(kUpperVoices) && isBusy(kLowerVoices);
}

// Clefs, keys, tempos and the like are everybody's: nobody takes them along.
bool BelongsToPlayers(const Item& item) {
    return item.IsVoiced() || item.TypeId() == TypeCode::GuitarFrame ||
           item.TypeId() == TypeCode::Graphic;
}

} // namespace

uint8_t GetVoicesOf(const Item& item, bool withAllSingers) {
    const auto* const words = As<LyricItem>(item);
    const int singers = words && item.GetBar() ? FindSingers(*words) : 0;
    if (singers == 0) return item.Voices();
    // Keeps the lowest bit that is set: singers 6 (binary 110) gives 2.
    return static_cast<uint8_t>(withAllSingers ? singers : singers & -singers);
}

BitMask192 SelectionFilter::ChooseForPlayer(const Item& item) const {
    const bool isOfTwo = player == Player::FirstOfTwo || player == Player::SecondOfTwo;
    // Only the two halves of a pair look at the voices. Top and Second go by the notes of the
    // chord in every bar.
    const bool isDivided = isOfTwo && item.GetBar() && IsDivided(*item.GetBar());
    const uint8_t own = player == Player::FirstOfTwo ? kUpperVoices : kLowerVoices;
    if (!BelongsToPlayers(item)) return BitMask192();
    // Asks for all singers, so words that both players sing stay with both.
    if (isDivided && item.IsVoiced() && !(GetVoicesOf(item, true) & own)) return BitMask192();

    const auto* const chord = As<NoteRest>(item);
    if (!chord || chord->IsRest()) return GetWholeItem(item);
    const int top = chord->NoteCount() - 1;
    // In a divided bar the voice has decided already, and the chord stays whole.
    if (isDivided || top == 0) return NotesOf(0, top);
    // With an odd number the upper player gets one more: of three notes, half is 1, so the first
    // has notes 1 and 2 and the second has note 0.
    const int half = (top + 1) / 2; // the first of the upper notes
    switch (player) {
    case Player::FirstOfTwo:
        return NotesOf(half, top);
    case Player::SecondOfTwo:
        return NotesOf(0, half - 1);
    case Player::Second:
        return NotesOf(top - 1, top - 1);
    default:
        return NotesOf(top, top);
    }
}

BitMask192 SelectionFilter::Choose(const Item& item) const {
    if (player != Player::All) return ChooseForPlayer(item);
    const BitMask192 none;
    const BitMask192 whole = GetWholeItem(item);
    const uint8_t own = GetVoicesOf(item, isOfVoicesAlone);
    // An item of voices 3 (binary 11) with voices 1 chosen shares one of them and stays. With
    // isOfVoicesAlone it goes, because 3 & ~1 leaves 2.
    const bool isOfVoices =
        isOfVoicesAlone ? (own & ~voices & kAllVoices) == 0 : (own & voices) != 0;
    // Objects without a voice pass only while all voices are chosen; a narrower choice drops them.
    if (voices != kAllVoices && !(item.IsVoiced() && isOfVoices)) return none;

    const bool takesEverything = notes == Notes::None && textStyles.empty() && lineStyles.empty() &&
                                 !hasLyrics && !hasStaveTexts && !hasRests;
    if (const auto* const chord = As<NoteRest>(item)) {
        if (chord->IsRest()) return takesEverything || hasRests ? whole : none;
        BitMask192 chosen = takesEverything ? NotesOf(0, chord->NoteCount() - 1) : none;
        // -1 stands both for no wish and for a chord that is too small; neither sets a bit.
        const int index = notes == Notes::None ? -1 : IndexOfNote(*chord, notes);
        if (index >= 0) chosen.Set(NoteRestPart::Notes + index);
        return chosen;
    }
    if (takesEverything) return whole;
    // Words and bar rests are settled by their own switches and never reach the style tests below.
    if (item.TypeId() == TypeCode::LyricItem) return hasLyrics ? whole : none;
    if (item.TypeId() == TypeCode::BarRest) return hasRests ? whole : none;
    if (item.TypeId() == TypeCode::Text && hasStaveTexts) return whole;
    if (const auto* const text = As<Text>(item))
        return HasStyle(textStyles, text->GetTextStyle()) ? whole : none;
    const auto* const line = As<Line>(item);
    return line && HasStyle(lineStyles, line->GetLineStyle()) ? whole : none;
}

bool SelectInstead(Music& music, const std::vector<Selection>& chosen, const EditContext& edit) {
    if (chosen.empty()) return false;
    MusicSelectionList& selection = music.GetSelectionList();
    // Clearing and adding would otherwise each tell the observers, who would see half a selection.
    selection.EnableNotification(false);
    selection.Clear(edit);
    for (const Selection& each : chosen)
        selection.AddItemWithMask(*each.GetStave(), *each.GetBar(), *each.GetObject(),
                                  each.GetMask(), edit);
    selection.EnableNotification(true);
    return true;
}

bool FilterSelection(Music& music, const SelectionFilter& filter, const EditContext& edit) {
    MusicSelectionList& selection = music.GetSelectionList();
    std::vector<Selection> chosen;
    MusicSelectionListIterator walk(edit, selection);
    while (const Selection* entry = walk.Next()) {
        if (!entry->IsBarItem() || !entry->GetBar() || IsForBarBehind(*entry, selection)) continue;
        const BitMask192 mask = filter.Choose(*entry->GetItem());
        // Makes an entry of its own, since the walk uses a single one for all objects of a
        // passage.
        if (!mask.IsEmpty())
            chosen.emplace_back(entry->GetStave(), entry->GetBar(), entry->GetObject(), mask);
    }
    return SelectInstead(music, chosen, edit);
}
