#include "playback/played_score.h"

#include "score/symbols/symbol_item.h"

#include <gtest/gtest.h>

namespace {

using Keys = std::vector<int>;

constexpr int kTrill = 32;
constexpr int kUpperMordent = 36;
constexpr int kMordent = 37;
constexpr int kTurn = 39;

void AddOrnament(PlayedScore& score, int position, int symbol, int dx = 0) {
    score.music.GetStaveAt(0).GetBarAt(1)->AddItem(std::make_shared<SymbolItem>(
        &score.music.GetHouseStyle().Symbols().At(symbol), static_cast<int16_t>(position),
        kAllVoices, static_cast<int16_t>(dx), int16_t{100}));
}

} // namespace

TEST(PlayedOrnaments, GoToTheNeighboursInTheKey) {
    struct Case {
        int symbol;
        int dx;
        Keys keys;
    };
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
    EXPECT_EQ(ends, (Keys{60, 76}));
    EXPECT_EQ(NotesOf(score.music).size(), 4U);
}

TEST(PlayedOrnaments, TheSignOfATrillAlonePlaysOne) {
    PlayedScore score;
    score.Write(0, 1, 1, "e5/2 g5/2");
    AddOrnament(score, 0, kTrill);
    const Keys keys = KeysOf(score.music);
    ASSERT_GT(keys.size(), 6U);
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
