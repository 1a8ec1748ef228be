// Rows of notes that are typed over barlines, corrected on the way and taken back.
#include "commands/command.h"
#include "score/notes/held_chord.h"
#include "score/signatures/time_signature.h"
#include "score/staves/system_stave.h"
#include "view/commands/score_view_commands.h"
#include "view/editing_fixture.h"

#include <random>
#include <vector>

namespace {

// Start and length use the units of the music, 256 to a quarter. The start counts from the
// beginning of the score, not of the bar, so that a sound may cross barlines.
struct Sound {
    int start;
    int length;
    std::vector<int> pitches;
    bool operator==(const Sound&) const = default;
};

// Lets a failed comparison print its rows. Times are shown in eighths: start 256, length 128 and
// pitch 144 give [2+1: 144].
std::ostream& operator<<(std::ostream& out, const Sound& sound) {
    out << '[' << sound.start / 128.0 << '+' << sound.length / 128.0 << ':';
    for (const int pitch : sound.pitches)
        out << ' ' << pitch;
    return out << ']';
}

class RandomRowsTest : public EditingTest {
protected:
    static constexpr int kBars = 12;
    RandomRowsTest() : EditingTest(1, kBars) {
        constexpr std::pair<int, int> times[] = {{7, 8}, {3, 4}, {5, 4}, {4, 4}};
        const EditContext building;
        for (int bar = 1; bar <= kBars; ++bar) {
            // Bar 1 gets 3/4, bar 2 5/4, bar 3 4/4, bar 4 7/8, and so on in turn, so that the same
            // note values meet barlines at different places.
            const auto [beats, unit] = times[bar % std::size(times)];
            music.GetSystemStave().GetBarAt(bar)->AddItem(
                std::make_shared<TimeSignature>(beats, unit));
            music.GetScoreBar(bar).SetBarLength(beats * kWholeNote / unit, building);
        }
        Respacer(music, building).ResetRange({1, 0}, {kBars, kPastBarEnd});
    }
    // A plain remainder instead of a distribution: the standard fixes the output of mt19937, so
    // with its constant seed the rows are the same with every library.
    int Pick(int count) { return static_cast<int>(random_() % count); }

    // Tied chords are one sound.
    std::vector<Sound> GetSounds() const {
        std::vector<Sound> sounds;
        const NoteRest* before = nullptr;
        for (int bar = 1; bar <= music.GetNumBars(); ++bar) {
            for (const Item* const item : music.GetStaveAt(0).GetBarAt(bar)->Items()) {
                const auto* const chord = As<NoteRest>(item);
                if (!chord) continue;
                // A chord that is held from the one before lengthens the last sound: 128 before
                // the barline and 128 behind it are one sound of 256. A rest becomes `before` as
                // well and so ends the chain. As `before` has notes here, `sounds` can't be empty.
                if (chord->HasNotes() && before && before->HasNotes() &&
                    IsHeldFrom(*before, *chord)) {
                    sounds.back().length += chord->GetDuration();
                } else if (chord->HasNotes()) {
                    Sound& sound =
                        sounds.emplace_back(Sound{chord->GetStart(), chord->GetDuration(), {}});
                    for (const Note& note : chord->Notes())
                        sound.pitches.push_back(note.Chrom2());
                }
                before = chord;
            }
        }
        return sounds;
    }
    // The caret as a distance from the start of the score, which can be compared with at + length
    // even if a note crossed a barline.
    int GetCaret() const {
        const Caret& caret = owner.GetCaret();
        return music.GetBarStartPosition(caret.bar) + caret.position;
    }

    std::mt19937 random_{73};
};

TEST_F(RandomRowsTest, StandAsTheyWereTyped) {
    constexpr std::pair<char, int> values[] = {{'4', 128}, {'5', 256}, {'6', 512}, {'7', 1024}};
    for (int row = 0; row < 25; ++row) {
        Key(VK_ESCAPE);
        Key(VK_ESCAPE);
        Click(PointAt(1, 0, 0));
        Key('N');
        std::vector<Sound> typed;
        std::string keys;
        // Collects the keys of the row, so that a failure shows what has to be typed to see it
        // again.
        const auto press = [&](uint32_t key, const char* name) {
            Key(key);
            keys += name;
        };
        for (int i = 0; i < 20; ++i) {
            const auto [value, length] = values[Pick(std::size(values))];
            press(static_cast<uint32_t>(value), std::string(1, value).c_str());
            const int at = GetCaret();
            if (at > 0 && Pick(6) == 0) { // at the start, the key chooses what letters mean
                press('0', "0");
                const int bar = music.PositionToBar(at).bar;
                // A rest stops at the barline, while a note goes on behind it. In a 3/4 bar a half
                // rest at 640 leaves the caret at 768, not at 1152.
                ASSERT_EQ(std::min(at + length, music.GetBarStartPosition(bar + 1)), GetCaret())
                    << keys;
                continue;
            }
            const char letter = static_cast<char>('A' + Pick(7));
            press(static_cast<uint32_t>(letter), std::string(1, letter).c_str());
            ASSERT_EQ(at + length, GetCaret()) << keys;
            const auto& chord = static_cast<const NoteRest&>(
                *music.GetSelectionList().GetFirst(PartSelection())->GetItem());
            typed.push_back({at, length, {chord.Notes()[0].Chrom2()}});
            switch (Pick(5)) {
            case 0:
                press(VK_UP | KeyCode::kExtended | KeyCode::kCtrl, "^");
                typed.back().pitches[0] += kQuarterTonesInOctave;
                ASSERT_EQ(typed, GetSounds()) << keys;
                press(VK_DOWN | KeyCode::kExtended, "v");
                // The size of a step down depends on the letter, so the new pitch is read from the
                // chord. The octave above is computed and checked on its own.
                typed.back().pitches[0] = chord.Notes()[0].Chrom2();
                break;
            case 1:
                press('G' | KeyCode::kShift, "+g");
                typed.back().pitches.push_back(chord.GetTopNote().Chrom2());
                break;
            case 2:
                press(VK_BACK, "<");
                typed.pop_back();
                // Holds for a note that was cut by barlines too: one Backspace takes all its tied
                // pieces away.
                ASSERT_EQ(at, GetCaret()) << keys;
                break;
            }
            ASSERT_EQ(typed, GetSounds()) << keys;
            constexpr int high = 190; // another octave would leave the range
            if (!typed.empty() && typed.back().pitches.back() > high) break;
        }
        // Rests that were typed are taken back like notes, until the caret is at the start again.
        while (GetCaret() > 0)
            press(VK_BACK, "<");
        // The number of bars is read anew, as a row can outgrow the twelve bars: they hold 11904
        // units, and twenty whole notes would need 20480.
        for (int bar = 1; bar <= music.GetNumBars(); ++bar)
            ASSERT_EQ("0 BarRest", Bar(bar)) << bar << ": " << keys;
    }
}

} // namespace
