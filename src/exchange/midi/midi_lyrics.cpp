/*
 * Collects the syllables of a MIDI file and writes them under a stave as lyrics. Add takes them
 * one by one, in the order in which they are sung, as a blank at the start of one ends the word
 * before it. CountMatches tells how well they fit a stave, and AddTo places them; both look for
 * the nearest note in the same way, so the count foretells what AddTo will find. The stave must
 * have its notes by then.
 */
#include "exchange/midi/midi_lyrics.h"

#include "document/import/score_texts.h"
#include "score/bars/bar.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/text_style.h"
#include "score/lyrics/lyric_item.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave.h"
#include "score/text/score_text_source.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <optional>

namespace {

// Where notes begin that can be sung, without those that only go on. In order.
std::vector<int64_t> FindOnsets(const Stave& stave) {
    // Only voice 1 counts. isHeld outlives the bar, so a note tied over the barline is no new
    // onset, and a rest clears it. In a chord the first note decides about the tie.
    std::vector<int64_t> onsets;
    bool isHeld = false;
    for (int i = 1; Bar* const bar = stave.GetBarAt(i); ++i)
        for (const Item* const item : bar->Items()) {
            const auto* chord = As<NoteRest>(item);
            if (!chord || !item->SharesVoice(1)) continue;
            if (chord->HasNotes() && !isHeld) onsets.push_back(item->GetStart());
            isHeld = chord->HasNotes() && chord->Notes()[0].IsTied();
        }
    return onsets;
}

// The onsets must be sorted. Of two equally near, the earlier wins: between 0 and 100, position 50
// goes to 0. A distance of 63 still matches, 64 does not.
std::optional<int64_t> FindNearest(const std::vector<int64_t>& onsets, int64_t position) {
    constexpr int64_t kSemiquaver = 64;
    auto nearest = std::ranges::lower_bound(onsets, position);
    const bool isPastLast = nearest == onsets.end();
    if (nearest != onsets.begin() &&
        (isPastLast || position - *std::prev(nearest) <= *nearest - position))
        --nearest;
    if (nearest == onsets.end() || std::abs(*nearest - position) >= kSemiquaver) return {};
    return *nearest;
}

} // namespace

// A blank at its end says that the word ends there, too.
void MIDILyrics::Add(int64_t position, const String& text) {
    // The blanks are looked for in the untrimmed text below. "Glo-" is kept as "Glo" with a
    // hyphen, while a lone "-" stays as it is.
    String trimmed = text.Trimmed();
    if (trimmed.IsEmpty()) return;
    const bool hasHyphen = trimmed.Length() > 1 && trimmed.Last() == u'-';
    if (hasHyphen) trimmed = trimmed.First(trimmed.Length() - 1);
    const bool endsWord = text.EndsWith(u" ") || text.EndsWith(u"\n") || text.EndsWith(u"\r");
    const bool beginsWord = text.StartsWith(u" ");
    if (beginsWord && !syllables_.empty()) syllables_.back().endsWord = true;
    syllables_.push_back({position, trimmed, endsWord, hasHyphen});
}

// Counts syllables, not notes: two near the same note are two matches.
int MIDILyrics::CountMatches(const Stave& stave) const {
    const std::vector<int64_t> onsets = FindOnsets(stave);
    return static_cast<int>(std::ranges::count_if(syllables_, [&](const Syllable& syllable) {
        return FindNearest(onsets, syllable.position).has_value();
    }));
}

void MIDILyrics::AddTo(Music& music, Stave& stave) const {
    const HouseStyle& styles = music.GetHouseStyle();
    TextStyle* const textStyle =
        styles.TextStyles().Find(StyleIds::TextStaffSpaceHypenLyricsVerse1);
    LineStyle* const lineStyle = styles.LineStyles().Find(StyleIds::LineStaffLyric);
    const StaveType* const type = stave.GetInitialStaveType();
    const int16_t dy = textStyle->GetDefaultY(PartSelection(), type ? type->Height() : 0);
    const std::vector<int64_t> onsets = FindOnsets(stave);
    // Files part words by hyphens or blanks. Those without either have whole words.
    const bool hasHyphens = std::ranges::any_of(syllables_, &Syllable::hasHyphen);
    // Blanks are asked only if there is no hyphen at all. "Glo", "ri", "a " then make one word, as
    // only the last ends it.
    const bool hasBlanks = std::ranges::any_of(syllables_, &Syllable::endsWord);
    LyricItem* previous = nullptr;
    int64_t previousStart = 0;
    // The last position inside the last bar. Words sung after the music are put there.
    const int64_t end = music.GetBarStartPosition(music.GetNumBars() + 1) - 1;
    for (const Syllable& syllable : syllables_) {
        const std::optional<int64_t> onset = FindNearest(onsets, syllable.position);
        // A note takes one syllable. With a note at 256, syllables at 250 and 270 both find it;
        // the first goes there, the second stays at 270.
        const bool isOfNote = onset && (!previous || *onset != previousStart);
        const int64_t start = isOfNote ? *onset : std::min(syllable.position, end);
        const BarPlace place = music.PositionToBar(static_cast<int32_t>(start));
        const StyledString words(EscapeFileText(syllable.text), textStyle, &music.GetTextSource());
        auto lyric = std::make_shared<LyricItem>(place.position, words, 0, lineStyle, dy);
        if (hasHyphens ? syllable.hasHyphen : hasBlanks && !syllable.endsWord)
            lyric->SetSyllableType(LyricItem::Syllable::WithinWord,
                                   BarEditContext(EditContext(), place.bar));
        // Hyphens lead to the next syllable.
        if (previous && previous->GetSyllableType() == LyricItem::Syllable::WithinWord)
            previous->SetDurationRaw(static_cast<int32_t>(start - previousStart));
        // The lyric has been moved away, so the item that comes back is kept: its length is known
        // only when the next syllable has its place. The last one keeps its length of 0.
        previous = static_cast<LyricItem*>(stave.GetBarAt(place.bar)->AddItem(std::move(lyric)));
        previousStart = start;
    }
}
