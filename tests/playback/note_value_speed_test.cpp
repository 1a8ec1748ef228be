/*
 * Scales the note values in a range of bars and checks that the bars still last as long as before.
 * The test writes tempo marks and no notes, so what it compares is the length of each bar,
 * rendered to events and measured in milliseconds. Each case runs with both scales on a fresh
 * score: scale, scale back with the opposite, then undo the two steps.
 */
#include "playback/played_score.h"
#include "score/edits/note_value_scaling.h"
#include "score/signatures/time_signature.h"
#include "score/text/metronome_mark.h"
#include "score/text/score_text_source.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

constexpr int kBars = 6;

struct Mark {
    int bar;
    const WChar* text;
};

// As users type it.
void Type(PlayedScore& score, const Mark& mark) {
    // WithNotesInMark takes the styled string itself, so the string is built from the plain
    // letters first and then given the result as its text.
    StyledString text(mark.text,
                      score.music.GetHouseStyle().TextStyles().Find(StyleIds::TextSystemTempo),
                      &score.music.GetTextSource());
    text.SetText(WithNotesInMark(text));
    score.music.GetSystemStave().GetBarAt(mark.bar)->AddItem(
        std::make_shared<SystemTextItem>(int16_t{0}, text));
}

// How long each bar sounds, in milliseconds.
std::vector<int> LengthsOf(const Music& music) {
    const std::vector<MIDIEvent> events = Render(music);
    std::vector<int> lengths;
    // The last bar is measured up to the start of bar 7, one past the end of the score. Adding 0.5
    // before the cast rounds to the nearest millisecond.
    for (int bar = 1; bar <= kBars; ++bar)
        lengths.push_back(
            static_cast<int>(1000 * (SecondsAt(events, music.GetBarStartPosition(bar + 1)) -
                                     SecondsAt(events, music.GetBarStartPosition(bar))) +
                             0.5));
    return lengths;
}

} // namespace

TEST(NoteValueSpeed, MusicSoundsAsBeforeInOtherNoteValues) {
    const struct {
        int first;
        int last;
        std::vector<Mark> marks;
    } cases[] = {
        {2, kBars, {{1, u"q = 60"}}},
        {2, 4, {{1, u"q = 60"}}},
        {2, 4, {{1, u"q = 60"}, {3, u"q = 90"}}},
        {2, 4, {{1, u"q = 60"}, {2, u"Presto"}, {5, u"q = 132"}}},
        {2, 4, {{1, u"Adagio"}, {3, u"Allegro"}, {4, u"Tempo I"}, {6, u"Tempo I"}}},
        {1, 3, {{1, u"Andante q. = 40"}, {5, u"Presto"}, {6, u"Tempo I"}}},
        {1, kBars, {}},
        {3, 4, {{1, u"~q = 75"}, {3, u"~q = 50"}, {5, u"a tempo"}}},
        {2, 4, {{1, u"q = 60"}, {2, u"q = h"}, {4, u"meno mosso"}}},
    };
    for (const auto& each : cases) {
        for (const auto scale : {NoteValueScale::Halve, NoteValueScale::Double}) {
            SCOPED_TRACE(testing::Message()
                         << "case " << &each - cases << " scale " << static_cast<int>(scale));
            PlayedScore score;
            score.AddBars(kBars);
            for (const Mark& mark : each.marks)
                Type(score, mark);
            Music& music = score.music;
            const std::vector<int> before = LengthsOf(music);
            const std::string written = DumpScore(music);
            const auto write = [&](NoteValueScale in) {
                return ScaleNoteValues(music, each.first, each.last, in,
                                       ScopedEdit(music, u"Scale"));
            };
            ASSERT_TRUE(write(scale));
            EXPECT_EQ(LengthsOf(music), before);
            ASSERT_TRUE(write(scale == NoteValueScale::Halve ? NoteValueScale::Double
                                                             : NoteValueScale::Halve));
            // The way back is compared by its sound alone; the written score is compared after the
            // undo.
            EXPECT_EQ(LengthsOf(music), before);
            // Each call of write makes a ScopedEdit of its own, so two steps bring back the score
            // as typed.
            music.GetHistory().Undo(2);
            EXPECT_EQ(DumpScore(music), written);
            EXPECT_EQ(LengthsOf(music), before);
        }
    }
}
