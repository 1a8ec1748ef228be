#include "score/clipboard/moved_words.h"

#include "score/bars/bar.h"
#include "score/lyrics/lyric_item.h"
#include "score/music.h"
#include "score/notes/held_chord.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave.h"

#include <algorithm>
#include <cstdlib>
#include <set>

namespace {

// Notes to which a syllable can be sung, and where the ties that hold each of them end.
struct SungNote {
    int32_t start;
    int32_t lastStart;
};
using SungNotes = std::vector<SungNote>;

// A tied note counts as one of its own where a word has been put under it.
SungNotes FindSungNotes(const Stave& stave, uint8_t voices, const std::set<int32_t>& words) {
    SungNotes notes;
    const NoteRest* previous = nullptr;
    for (int i = 1; i < stave.GetNumBarEntries(); ++i)
        for (const Item* const item : stave.GetBarAt(i)->Items()) {
            const auto* chord = As<NoteRest>(item);
            if (!chord || !item->SharesVoice(voices)) continue;
            if (!chord->HasNotes() || chord->IsGraceNote()) continue;
            const int32_t start = chord->GetStart();
            const bool isHeld = previous && IsHeldFrom(*previous, *chord) && !words.contains(start);
            previous = chord;
            if (isHeld || (!notes.empty() && notes.back().start == start))
                notes.back().lastStart = start;
            else
                notes.push_back({start, start});
        }
    return notes;
}

// The first one that ends there or later.
int FindNote(const SungNotes& notes, int32_t at) {
    return static_cast<int>(std::ranges::lower_bound(notes, at, {}, &SungNote::lastStart) -
                            notes.begin());
}

class WordMover {
public:
    WordMover(const SungNotes& notes, int distance) : notes_(notes), distance_(distance) {}

    // Words that find no more notes stand behind the last one, where they can be seen.
    int32_t MoveStart(int32_t start) const {
        constexpr int32_t step = 64;
        const int note = FindNote(notes_, start) + distance_;
        const int past = std::max(note - static_cast<int>(notes_.size()) + 1, 0);
        return At(note).start + past * step;
    }
    // A held syllable lasts up to the start of its last note, also of a tied one.
    int32_t MoveEnd(int32_t end, bool isHeld) const {
        const SungNote& note = At(FindNote(notes_, end) + distance_);
        return isHeld ? note.lastStart : note.start;
    }

private:
    const SungNote& At(int note) const {
        return notes_[std::clamp(note, 0, static_cast<int>(notes_.size()) - 1)];
    }

    const SungNotes& notes_;
    int distance_;
};

} // namespace

std::vector<PasteSelection> MoveWordsByNotes(const Music& music, const CopiedMusic& copied,
                                             int stave, int32_t start) {
    const int32_t origin = copied.GetStart();
    const int32_t way = start - origin;
    if (copied.isPassage || way == 0 || stave < 0 || stave >= music.GetNumStaves()) return {};
    const bool areWords = std::ranges::all_of(copied.entries, [stave](const PasteSelection& entry) {
        return entry.stave == stave && entry.item->TypeId() == TypeCode::LyricItem;
    });
    if (!areWords) return {};
    const Stave& singer = music.GetStaveAt(stave);
    std::set<int32_t> words;
    for (const PasteSelection& entry : copied.entries)
        words.insert(entry.GetStart());
    SungNotes notes = FindSungNotes(singer, copied.entries.front().item->Voices(), words);
    const auto areSungAt = [&](int32_t distance) {
        return std::ranges::all_of(copied.entries, [&](const PasteSelection& entry) {
            const int32_t at = entry.GetStart() + distance;
            const size_t note = FindNote(notes, at);
            return note < notes.size() && notes[note].start == at;
        });
    };
    if (!areSungAt(0)) notes = FindSungNotes(singer, kAllVoices, words);
    if (!areSungAt(0)) return {}; // they come from another score, for example
    const bool isFarAway = std::abs(way) > copied.GetEnd() - origin;
    if (isFarAway && areSungAt(way)) return {}; // to the same notes, as in a repeat

    const WordMover mover(notes, FindNote(notes, start) - FindNote(notes, origin));
    std::vector<PasteSelection> moved = copied.entries;
    for (PasteSelection& entry : moved) {
        auto lyric = std::make_shared<LyricItem>(static_cast<const LyricItem&>(*entry.item));
        const int32_t from = entry.GetStart();
        const int32_t to = mover.MoveStart(from);
        const bool isHeld = lyric->GetSyllableType() == LyricItem::Syllable::EndOfWord;
        if (lyric->GetDuration() > 0)
            lyric->SetDurationRaw(
                std::max(mover.MoveEnd(from + lyric->GetDuration(), isHeld) - to, 0));
        entry.item = std::move(lyric);
        entry.barStart += to - from - way; // copies move by that time
    }
    return moved;
}
