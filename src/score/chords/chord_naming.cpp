/*
 * Names a set of notes by trying them as the root, from the lowest up, and comparing the intervals
 * above that root with those of the listed types. A second round over the same roots adds a fifth
 * that nobody plays. The lowest note becomes the bass, whichever root fits.
 */
#include "score/chords/chord_naming.h"

#include "score/chords/chord_type_table.h"
#include "score/chords/note_spelling.h"
#include "score/notes/note.h"

#include <algorithm>

namespace {

constexpr uint32_t kFifth = 1U << 14;

// -1 for none. The commonest types are listed first.
int FindType(uint32_t intervals) {
    for (int position = 0; position < ChordTypeTable::GetCount(); ++position) {
        const int type = ChordTypeTable::GetAtDisplayPosition(position);
        if (ChordTypeTable::GetIntervals(type) == intervals) return type;
    }
    return -1;
}

uint32_t IntervalsAbove(const Note& root, const std::vector<Note>& notes) {
    uint32_t intervals = 0;
    for (const Note& note : notes) {
        // The remainder is negative for notes below the root: -4 becomes 20, the same note an
        // octave up.
        const int above = (note.Chrom2() - root.Chrom2()) % kQuarterTonesInOctave;
        intervals |= 1U << (above < 0 ? above + kQuarterTonesInOctave : above);
    }
    return intervals;
}

int SpellingOf(const Note& note) {
    return NoteSpelling::FromNote(note.Diat() % kStepsInOctave, note.GetAccidental());
}

} // namespace

// The lowest note is the likeliest root.
std::optional<ChordName> NameChord(const std::vector<Note>& notes) {
    std::vector<Note> sorted = notes;
    std::sort(sorted.begin(), sorted.end(),
              [](const Note& a, const Note& b) { return a.Chrom2() < b.Chrom2(); });
    for (const uint32_t missing : {0U, kFifth}) {
        for (const Note& root : sorted) {
            const uint32_t intervals = IntervalsAbove(root, sorted);
            // Just the root and its octaves: another root would give the same, so the search ends.
            if (intervals == 1) return std::nullopt; // one note alone
            const int type = FindType(intervals | missing);
            if (type >= 0) return ChordName(SpellingOf(root), type, SpellingOf(sorted.front()));
        }
    }
    return std::nullopt;
}
