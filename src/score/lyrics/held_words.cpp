/*
 * Sets where lyric items end after notes or syllables around them have changed. EndWordsAtNotes
 * and EndWordsBefore pick the items concerned, from the lines that reach the place and, in the
 * first case, from the bars themselves. Both hand held words to EndAtNoteBefore, which walks the
 * notes of their singers and sets duration and note count together.
 */
#include "score/lyrics/held_words.h"

#include "score/bars/bar.h"
#include "score/lines/lines_over_bars.h"
#include "score/lyrics/lyric_item.h"
#include "score/lyrics/lyric_voices.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave_base.h"

#include <algorithm>
#include <vector>

namespace {

using Syllable = LyricItem::Syllable;

// Over that time, or up to it: a word lasts to the start of its last note.
std::vector<Line*> FindLinesTo(const StaveBase& stave, int32_t time) {
    return time > 0 ? FindLinesOver(stave, time - 1) : std::vector<Line*>();
}

bool AreOfOneVerse(const LyricItem& a, const LyricItem& b) {
    const TextStyle* const style = a.GetTextStyle();
    // All further verses share a style.
    const bool isLast = style && style->GetId() == StyleIds::TextStaffSpaceHypenLyricsVerse5;
    // Verses in the shared last style are told apart by their height, and a common singer is
    // needed in any case.
    return style == b.GetTextStyle() && (!isLast || a.GetDy({}) == b.GetDy({})) &&
           (FindSingers(a) & FindSingers(b)) != 0;
}

} // namespace

void EndAtNoteBefore(LyricItem& word, int32_t time, const EditContext& edit) {
    const int singers = FindSingers(word);
    const StaveBase& stave = word.GetBar()->GetStave();
    int bar = word.GetBar()->GetIndex();
    int32_t last = word.GetStart();
    int notes = 1;
    const uint8_t voices = singers != 0 ? static_cast<uint8_t>(singers) : kAllVoices;
    const NoteRest* note = stave.FindNextNoteRest(&word, voices, true, bar);
    for (; note && note->GetStart() < time;
         note = stave.FindNextNoteRest(note, voices, true, bar)) {
        // Notes that start together count once, as last has to grow: for a word at 0 with notes at
        // 256, 512 and 768 and a time of 768, last becomes 512 and notes 3.
        if (note->IsRest() || note->GetStart() <= last) continue;
        last = note->GetStart();
        ++notes;
    }
    // The walk can shorten a word but not lengthen it; otherwise its count stays, too.
    if (last >= word.GetEnd()) return;
    const BarEditContext context = word.GetBar()->Context(edit);
    word.SetDuration(last - word.GetStart(), context);
    word.SetNumNotes(notes, context);
}

void EndWordsAtNotes(const StaveBase& stave, int firstBar, int lastBar, const EditContext& edit) {
    std::vector<Line*> lines = FindLinesTo(stave, stave.GetMusic().GetBarStartPosition(firstBar));
    for (int i = firstBar; i <= lastBar; ++i)
        for (Item* const item : stave.GetBarAt(i)->Items())
            if (auto* const words = As<LyricItem>(item)) lines.push_back(words);
    for (Line* const line : lines) {
        auto* const words = As<LyricItem>(line);
        if (!words || words->GetDuration() == 0) continue;
        const bool leadsOn = words->GetSyllableType() == Syllable::WithinWord && words->FindNext();
        // One past the end lets a note that starts right at the end count, so such a word keeps
        // its length.
        if (!leadsOn) EndAtNoteBefore(*words, words->GetEnd() + 1, edit);
    }
}

void EndWordsBefore(const LyricItem& syllable, const EditContext& edit) {
    const int32_t start = syllable.GetStart();
    for (Line* const line : FindLinesTo(syllable.GetBar()->GetStave(), start)) {
        auto* const words = As<LyricItem>(line);
        if (!words || !AreOfOneVerse(*words, syllable)) continue;
        // A held word falls back to its last note, while hyphens run right up to the new syllable.
        if (words->GetSyllableType() == Syllable::EndOfWord)
            EndAtNoteBefore(*words, start, edit);
        else
            words->SetDuration(start - words->GetStart(), words->GetBar()->Context(edit));
    }
}
