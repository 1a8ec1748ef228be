/*
 * Closes the gap that a verse leaves in a song when its last syllable has been deleted. It gathers
 * the stave's syllables in that song, looks for the nearest verse that is left at or below the
 * gap, and moves the lower verses up line by line. A verse is told by its text style, so moving up
 * mostly means taking the style before.
 */
#include "score/edits/verse_gap.h"

#include "score/bars/bar.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/text_style.h"
#include "score/items/user_property.h"
#include "score/lyrics/lyric_item.h"
#include "score/music.h"
#include "score/staves/stave_base.h"
#include "score/staves/stave_units.h"
#include "score/text/page_texts.h"

#include <algorithm>
#include <vector>

namespace {

// The order counts: the index is the verse, from 0, and the entry before it is the line above.
const StyleId* const kVerses[] = {
    &StyleIds::TextStaffSpaceHypenLyricsVerse1, &StyleIds::TextStaffSpaceHypenLyricsVerse2,
    &StyleIds::TextStaffSpaceHypenLyricsVerse3, &StyleIds::TextStaffSpaceHypenLyricsVerse4,
    &StyleIds::TextStaffSpaceHypenLyricsVerse5};
constexpr int kNoVerse = -1;

int GetVerse(const LyricItem& syllable) {
    const TextStyle* const style = syllable.GetTextStyle();
    const auto found = std::ranges::find_if(
        kVerses, [&](const StyleId* id) { return style && style->GetId() == *id; });
    return found == std::end(kVerses) ? kNoVerse : static_cast<int>(found - kVerses);
}

std::vector<LyricItem*> GetSyllablesOfSong(const Music& music, const StaveBase& stave, int bar) {
    const BarSpan song = FindSong(music, bar);
    std::vector<LyricItem*> syllables;
    for (int index = song.first; index < song.end; ++index)
        for (Item* const item : stave.GetBarAt(index)->Items())
            if (item->TypeId() == TypeCode::LyricItem)
                syllables.push_back(static_cast<LyricItem*>(item));
    return syllables;
}

void MoveUp(LyricItem& syllable, int verse, const HouseStyle& house,
            const BarEditContext& context) {
    constexpr int staveHeight = 4 * kSpace;
    // How far the syllable stands below the default height of its style. Two lines below the last
    // style it is raised by one line distance in each of two rounds; in a third it stands at the
    // default height and takes the style before.
    const int below =
        syllable.GetTextStyle()->GetDefaultY(context, staveHeight) - syllable.GetDy(context);
    // Verses after the last style stand below it in that style.
    if (verse + 1 == std::ssize(kVerses) && below >= LyricItem::kLineDistance) {
        const auto dy = static_cast<int16_t>(syllable.GetDy(context) + LyricItem::kLineDistance);
        syllable.SetDy(dy, context);
        syllable.SetRhDy(dy, context);
    } else if (const TextStyle* const upper = house.TextStyles().Find(*kVerses[verse - 1])) {
        syllable.SetUserProperty(
            ItemCreateSpec::FromText(UserProperty::TextStyleName, upper->GetName()), context);
    }
}

} // namespace

void CloseVerseGap(const Music& music, const StaveBase& stave, int barIndex,
                   const LyricItem& deleted, const EditContext& edit) {
    const int gap = GetVerse(deleted);
    if (gap == kNoVerse || gap == 0) return; // the first line waits for other words
    // The deleted syllable must be out of its bar by now, or it would count as one that is left
    // and keep the gap open.
    const std::vector<LyricItem*> syllables = GetSyllablesOfSong(music, stave, barIndex);
    // With verse 1 gone and 0, 2 and 3 left, next is 2 and all below the gap move up one line. A
    // syllable left in verse 1 makes next equal to the gap, and no round is run. When nothing is
    // left from the gap down, next keeps the number of styles and there is nothing to move.
    int next = static_cast<int>(std::size(kVerses)); // of those that are left
    for (const LyricItem* const syllable : syllables)
        if (const int verse = GetVerse(*syllable); verse >= gap) next = std::min(next, verse);
    if (next == std::ssize(kVerses)) return;
    // The verse is asked for anew in each round, as the round before has changed it. If only verse
    // 3 is left below a gap at 1, it goes to 2 and then to 1. As verses at the gap or above it
    // don't move, MoveUp gets one that has a style before it.
    for (int lines = next - gap; lines > 0; --lines)
        for (LyricItem* const syllable : syllables)
            if (const int verse = GetVerse(*syllable); verse > gap)
                MoveUp(*syllable, verse, music.GetHouseStyle(), syllable->GetBar()->Context(edit));
}
