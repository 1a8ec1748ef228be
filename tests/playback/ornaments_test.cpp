/*
 * Places ornament signs and breath marks on notes of the first bar and checks which notes sound in
 * their stead. A sign is a SymbolItem that belongs to all voices, so its height has to decide
 * which of two voices it affects. The tests compare keys where the pitches matter and ticks where
 * the timing does, with 256 ticks to a quarter.
 */
#include "playback/played_score.h"

#include "score/symbols/symbol_item.h"

#include <gtest/gtest.h>

namespace {

using Keys = std::vector<int>;

// These numbers are places in the symbol list of the house style, where AddOrnament looks them up.
constexpr int kTrill = 32;
constexpr int kUpperMordent = 36;
constexpr int kMordent = 37;
constexpr int kTurn = 39;

// A positive dy puts the sign on the side of the upper voice, a negative one on that of the lower.
// With dx above zero it stands behind its note.
void AddOrnament(PlayedScore& score, int position, int symbol, int dx = 0, int dy = 100) {
    score.music.GetStaveAt(0).GetBarAt(1)->AddItem(std::make_shared<SymbolItem>(
        &score.music.GetHouseStyle().Symbols().At(symbol), static_cast<int16_t>(position),
        kAllVoices, static_cast<int16_t>(dx), static_cast<int16_t>(dy)));
}

// Of one line, by its pitches.
std::vector<PlayedNote> NotesBetween(const PlayedScore& score, int lowest, int highest) {
    std::vector<PlayedNote> notes = NotesOf(score.music);
    std::erase_if(notes, [&](const auto& note) { return note.key < lowest || note.key > highest; });
    return notes;
}

} // namespace

TEST(PlayedOrnaments, GoToTheNeighboursInTheKey) {
    struct Case {
        int symbol;
        int dx;
        Keys keys;
    };
    // Two sharps make the upper neighbour of e5 an f sharp, 78 instead of 77, and the lower one
    // d5, 74. A turn right over the note begins on the upper neighbour; moved to the right, it
    // lets the note itself sound first.
    const Case cases[] = {{kUpperMordent, 0, {76, 78, 76, 79}},
                          {kMordent, 0, {76, 74, 76, 79}},
                          {kTurn, 0, {78, 76, 74, 76, 79}},
                          {kTurn, 40, {76, 78, 76, 74, 76, 79}}};
    for (const Case& each : cases) {
        PlayedScore score;
        score.SetKey(2);
        score.Write(0, 1, 1, "e5/2 g5/2");
        AddOrnament(score, 0, each.symbol, each.dx);
        const std::vector<PlayedNote> notes = NotesOf(score.music);
        EXPECT_EQ(KeysOf(score.music), each.keys) << each.symbol;
        EXPECT_EQ(notes.front().start, 0);
        for (size_t i = 1; i < notes.size(); ++i)
            EXPECT_EQ(notes[i].start, notes[i - 1].end) << each.symbol;
        // Behind its note, a turn leads to the next one.
        EXPECT_EQ(notes[1].start > 256, each.dx > 0) << each.symbol;
    }
}

TEST(PlayedOrnaments, AMordentOnATiedChordHoldsItsNotes) {
    PlayedScore score;
    score.Write(0, 1, 1, "c4+e5/2~ c4+e5/2");
    AddOrnament(score, 0, kMordent);
    std::vector<int> ends;
    for (const PlayedNote& note : NotesOf(score.music))
        if (note.end > 512) ends.push_back(note.key);
    // The mordent is played on the upper note of the chord. Its last e5 has to last through the
    // tie beyond 512, as the plain c4 does; with the first e5 and the d5 that makes four notes.
    EXPECT_EQ(ends, (Keys{60, 76}));
    EXPECT_EQ(NotesOf(score.music).size(), 4U);
}

TEST(PlayedOrnaments, TheSignOfATrillAlonePlaysOne) {
    PlayedScore score;
    score.Write(0, 1, 1, "e5/2 g5/2");
    AddOrnament(score, 0, kTrill);
    const Keys keys = KeysOf(score.music);
    ASSERT_GT(keys.size(), 6U);
    // Without a key signature the upper neighbour of e5 is f5, 77.
    EXPECT_EQ(keys[1], 77);
    EXPECT_EQ(keys.back(), 79);
}

TEST(PlayedOrnaments, ABreathEndsTheNoteBeforeIt) {
    constexpr int comma = 52;
    PlayedScore score;
    score.Write(0, 1, 1, "e5/2 g5/2");
    AddOrnament(score, 0, comma);
    const std::vector<PlayedNote> notes = NotesOf(score.music);
    EXPECT_EQ(notes[0].end, 512 - 85); // a fifth of a second
    EXPECT_EQ(notes[1].end, 1024);
}

// Whoever holds a note under them is heard as if it were alone.
TEST(PlayedOrnaments, BelongToOneOfTwoVoices) {
    constexpr int comma = 52;
    constexpr int below = -100;
    for (const int symbol : {kTrill, kUpperMordent, kMordent, kTurn, comma})
        for (const int dy : {100, below}) {
            PlayedScore score;
            score.Write(0, 1, 1, dy > 0 ? "b4/2 g4/2" : "b4/1");
            score.Write(0, 1, 2, dy > 0 ? "c4/1" : "c4/2 e4/2");
            AddOrnament(score, 0, symbol, 0, dy);
            // The ranges pick out the voice that has no sign: c4 lies below 62, and b4 above 67.
            // An ornament given to the wrong voice would break its whole note into several or end
            // it before 1024.
            const auto held = dy > 0 ? NotesBetween(score, 0, 62) : NotesBetween(score, 67, 127);
            ASSERT_EQ(held.size(), 1U) << symbol << ' ' << dy;
            EXPECT_EQ(held[0].start, 0);
            EXPECT_EQ(held[0].end, 1024) << symbol << ' ' << dy;
        }
}

TEST(PlayedOrnaments, ABreathIsTakenByAllWhoseNotesEndThere) {
    constexpr int comma = 52;
    PlayedScore score;
    score.Write(0, 1, 1, "e5/4 g5/4 c5/2");
    score.Write(0, 1, 2, "c4/2 e4/2");
    AddOrnament(score, 256, comma);
    const std::vector<PlayedNote> notes = NotesOf(score.music);
    // The comma stands at 256 but works at the end of the note there, at 512. The c4 of the other
    // voice ends at the same tick and is shortened too, to 427, while the e5 that ends at 256 is
    // left alone.
    EXPECT_EQ(NotesBetween(score, 79, 79)[0].end, 512 - 85);
    EXPECT_EQ(NotesBetween(score, 60, 60)[0].end, 512 - 85);
    EXPECT_EQ(NotesBetween(score, 76, 76)[0].end, 256);
}

TEST(PlayedOrnaments, ATrillLastsAsLongAsItsTiedNote) {
    PlayedScore score;
    score.Write(0, 1, 1, "c5/1~");
    score.Write(0, 2, 1, "c5/2 c5/2");
    AddOrnament(score, 0, kTrill);
    const std::vector<PlayedNote> notes = NotesOf(score.music);
    ASSERT_GT(notes.size(), 20U);
    for (size_t i = 1; i < notes.size(); ++i)
        EXPECT_LE(notes[i - 1].end, notes[i].start) << i;
    // The tied note lasts 1024 + 512 = 1536 ticks, so the trill must go on in the second bar
    // almost up to there. The untied c5 after it is struck once and held.
    EXPECT_GT(notes[notes.size() - 2].start, 1500);
    EXPECT_EQ(notes.back().start, 1536);
    EXPECT_EQ(notes.back().end, 2048);
}
