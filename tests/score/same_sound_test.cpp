// Edits that write music in another way keep what is heard.
#include "score/clipboard/bar_rewriter.h"
#include "score/clipboard/paster.h"
#include "support/random_edits.h"
#include "support/score_text.h"

#include <gtest/gtest.h>

namespace {

// Start and end count from the beginning of the score. The order of the members matters: the
// defaulted comparison goes by pitch, then start, then end, and SoundsOf relies on that when it
// sorts.
struct Sound {
    int pitch;
    int32_t start;
    int32_t end;
    auto operator<=>(const Sound&) const = default;
};

// The keys that are held down while a stave is played, however its notes are tied and shared out
// among voices.
std::vector<Sound> SoundsOf(const Stave& stave, int firstBar, int lastBar) {
    std::vector<Sound> notes;
    for (int i = firstBar; i <= lastBar; ++i) {
        const Bar& bar = *stave.GetBarAt(i);
        for (const Item* item : bar.Items()) {
            if (item->TypeId() != TypeCode::NoteRest) continue;
            const auto& chord = static_cast<const NoteRest&>(*item);
            for (const Note& note : chord.Notes())
                notes.push_back({note.Chrom2(), bar.GetStartPosition() + chord.Position(),
                                 bar.GetStartPosition() + bar.GetNoteRestEnd(chord)});
        }
    }
    // Brings notes of one pitch together in order of time, so that the loop below has to compare a
    // note with the last sound alone.
    std::sort(notes.begin(), notes.end());
    std::vector<Sound> sounds;
    for (const Sound& note : notes) {
        // Notes of one pitch that overlap or touch count as one sound: 0 to 256 and 256 to 512
        // become 0 to 512. Ties are not looked at, so a note that is struck again at once counts
        // as held on.
        const bool goesOn =
            !sounds.empty() && sounds.back().pitch == note.pitch && note.start <= sounds.back().end;
        if (goesOn)
            sounds.back().end = std::max(sounds.back().end, note.end);
        else
            sounds.push_back(note);
    }
    return sounds;
}

// Begins with bar 1 and stops at the first number for which the stave has no bar.
std::string TextOf(const Stave& stave) {
    std::string text;
    for (int i = 1; stave.GetBarAt(i); ++i)
        text += std::to_string(i) + ": " + BarText(*stave.GetBarAt(i)) + "\n";
    return text;
}

// The parameter chooses a block of random scores. Each test measures the sounds of a stave, makes
// one edit and expects the same sounds afterwards.
class SameSound : public testing::TestWithParam<unsigned> {
protected:
    static constexpr int kSeries = 25; // each parameter

    // Does something to another score each time.
    template <typename Change>
    void ForRandomScores(Change change) {
        for (unsigned series = 0; series < kSeries; ++series) {
            Music music;
            BuildEmptyScore(music, 2, 6);
            // Parameter 1 gives the seeds 25 to 49 and parameter 2 gives 50 to 74, so no score is
            // made twice.
            const unsigned seed = GetParam() * kSeries + series;
            RandomEdits edits(music, seed);
            for (int i = 0; i < 15; ++i)
                edits.MakeOne();
            // The choices of the test start from the same seed as the score, so a failing series
            // can be repeated from the number in its trace.
            random_.seed(seed);
            const ScopedEdit edit(music, u"Edit");
            // Written before the change, so a failure shows the music as it was; the checks add
            // the text after it.
            SCOPED_TRACE("series " + std::to_string(seed) + "\n" + TextOf(music.GetStaveAt(0)) +
                         TextOf(music.GetStaveAt(1)));
            change(music, edit);
        }
    }
    // Gives 0 to count - 1, so count must be above 0.
    int Pick(int count) { return static_cast<int>(random_() % static_cast<unsigned>(count)); }
    // Takes one to three whole bars, cut off at the end of the score: from bar 6 of 6 it is that
    // bar alone.
    SelectionRange PickPassage(const Music& music, int lastStave) {
        const int first = 1 + Pick(music.GetNumBars());
        const int last = std::min(first + Pick(3), music.GetNumBars());
        return SelectionRange(0, first, kBarStart, lastStave, last, kBarEnd);
    }

    std::mt19937 random_;
};

TEST_P(SameSound, InAnotherVoice) {
    ForRandomScores([&](Music& music, const EditContext& edit) {
        const int bars = music.GetNumBars();
        const std::vector<Sound> before = SoundsOf(music.GetStaveAt(0), 1, bars);
        music.GetSelectionList().SelectRange(PickPassage(music, 1), edit);
        // A voice is passed as a mask with one bit set: 1, 2, 4 or 8.
        SelectionEditor(music, edit).ChangeVoice(static_cast<uint8_t>(1 << Pick(4)));
        EXPECT_TRUE(before == SoundsOf(music.GetStaveAt(0), 1, bars))
            << "->\n"
            << TextOf(music.GetStaveAt(0));
    });
}

TEST_P(SameSound, InBarsOfAnotherLength) {
    ForRandomScores([&](Music& music, const EditContext& edit) {
        const int bar = 1 + Pick(music.GetNumBars());
        // The new time holds up to the next time signature, so the bars from there on are left
        // out.
        const int end = music.GetSystemStave().GetNextTimeSignatureBar(bar);
        const std::vector<Sound> before = SoundsOf(music.GetStaveAt(0), bar, end - 1);
        // Two to seven beats, of quarters or eighths.
        const auto time = std::make_shared<TimeSignature>(2 + Pick(6), 4 << Pick(2));
        if (!ChangeTime(music, bar, time, edit)) return;
        // Other bar lengths can need another number of bars, so the end has to be looked up again.
        const int newEnd = music.GetSystemStave().GetNextTimeSignatureBar(bar);
        EXPECT_TRUE(before == SoundsOf(music.GetStaveAt(0), bar, newEnd - 1))
            << "->\n"
            << TextOf(music.GetStaveAt(0));
    });
}

TEST_P(SameSound, PastedAcrossOtherBarlines) {
    ForRandomScores([&](Music& music, const EditContext& edit) {
        const SelectionRange passage = PickPassage(music, 0);
        music.GetSelectionList().SelectRange(passage, edit);
        CopiedMusic copied;
        if (!CopySelection(music, PartSelection(), copied)) return;
        music.GetSelectionList().Clear(edit);
        std::vector<Sound> source =
            SoundsOf(music.GetStaveAt(0), passage.GetStartBar(), passage.GetEndBar());

        const int bar = music.GetNumBars() + 1;
        const int position = 128 * Pick(4);
        // Adds twelve empty bars of two to five quarters behind the music, so that the pasted
        // notes meet other barlines than before.
        music.AddBars(bar, 12, 256 * (2 + Pick(4)), edit);
        Paster paster(music, edit);
        if (!paster.Paste(copied, {1, bar, static_cast<int16_t>(position), false}).isPasted) return;
        // Moves the expected sounds to the place of the paste. A passage from 1024, pasted 128
        // into a bar that starts at 6144, moves by 6144 + 128 - 1024 = 5248.
        const int32_t moved = music.GetBarStartPosition(bar) + position - copied.GetStart();
        for (Sound& sound : source) {
            sound.start += moved;
            sound.end += moved;
        }
        // Reads up to the end of the score, so that notes pasted too many would show as well.
        EXPECT_TRUE(source == SoundsOf(music.GetStaveAt(1), bar, music.GetNumBars()))
            << "->\n"
            << TextOf(music.GetStaveAt(1));
    });
}

TEST_P(SameSound, BesideANoteThatIsAdded) {
    constexpr int pitch = 240; // no other note is that high
    ForRandomScores([&](Music& music, const EditContext& edit) {
        std::vector<Sound> expected = SoundsOf(music.GetStaveAt(0), 1, music.GetNumBars());
        const int32_t start = 128 * Pick(40);
        const int32_t length = 128 * (1 + Pick(12));
        NoteEntry(music, music.GetStaveAt(0), edit)
            .AddNote(Note::FromPitch(pitch), static_cast<uint8_t>(1 << Pick(3)), start, length);
        std::vector<Sound> after = SoundsOf(music.GetStaveAt(0), 1, music.GetNumBars());
        // Takes the added note out again; what is left has to be what sounded before it came.
        std::erase_if(after, [&](const Sound& sound) { return sound.pitch == pitch; });
        EXPECT_TRUE(expected == after) << start << " for " << length << " ->\n"
                                       << TextOf(music.GetStaveAt(0));
    });
}

INSTANTIATE_TEST_SUITE_P(Scores, SameSound, testing::Range(1u, 3u));

} // namespace
