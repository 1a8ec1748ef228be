/*
 * Appends one score to another and checks that both songs still read as they did alone. The
 * fixture holds two scores of two staves and four bars, so after Append bar 4 is the joint and bar
 * 5 is the first bar of the second song. Tests prepare either score first, append, and then look
 * at the joined score, mostly at what stands on both sides of the joint. Some keep pointers to
 * items of the second score and ask the joined one about them.
 */
#include "score/edits/score_append.h"

#include "score/bars/bar_editor.h"
#include "score/bars/bar_number.h"
#include "score/bars/bar_spacing.h"
#include "score/edits/item_placer.h"
#include "score/housestyle/clef_style.h"
#include "score/music_parts.h"
#include "score/music_summary.h"
#include "score/options/music_options.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/time_signature.h"
#include "score/signatures/transposition.h"
#include "score/staves/stave_state.h"
#include "score/symbols/rehearsal_mark.h"
#include "score/text/score_text_source.h"
#include "score/text/system_text_item.h"
#include "score/text/text_item.h"
#include "score/undo/edit_history.h"
#include "support/score_text.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

// Two songs of four bars; the second one is in another key.
class ScoreAppendTest : public testing::Test {
protected:
    ScoreAppendTest() {
        for (Music* const song : {&music, &other})
            BuildEmptyScore(*song, 2, 4);
        for (const auto& stave : other.Staves()) {
            // Bar 0 comes before the first bar and holds what is in force from the start of the
            // score.
            stave->GetBarAt(0)->AddItem(std::make_shared<KeySignature>(3));
            stave->InvalidateStates(0);
        }
    }
    // Ties the text to the text source of its own song, from which codes such as the title are
    // filled in, and puts it at the start of bar 1.
    SystemTextItem& AddText(Music& song, const StyleId& style, const String& words) {
        auto text = std::make_shared<SystemTextItem>(
            0, StyledString(words, song.GetHouseStyle().TextStyles().Find(style),
                            &song.GetTextSource()));
        song.GetSystemStave().GetBarAt(1)->AddItem(text);
        return *text;
    }
    // Reads the joined score and gives the texts with their codes filled in, as the full score
    // shows them.
    std::vector<String> GetTexts(int bar) const {
        std::vector<String> texts;
        for (const Item* const item : music.GetSystemStave().GetBarAt(bar)->Items())
            if (item->TypeId() == TypeCode::SystemTextItem)
                texts.push_back(
                    static_cast<const SystemTextItem*>(item)->GetStyledString().GetPlainText(
                        PartSelection()));
        return texts;
    }
    // The edit closes before this returns, so the tests see its finished result.
    void Append() {
        const ScopedEdit edit(music, u"Append");
        EXPECT_TRUE(AppendScore(music, other, edit));
    }

    const EditContext building;
    Music music;
    Music other;
};

TEST_F(ScoreAppendTest, TextsGoOnSayingWhatTheySaid) {
    music.GetMusicSummary().Set(MusicSummary::Title, u"First Song", building);
    music.GetMusicSummary().Set(MusicSummary::Composer, u"Anna", building);
    // The backslash also marks codes in a text, so this title shows whether it survives being
    // written into one.
    other.GetMusicSummary().Set(MusicSummary::Title, u"Second \\ Song", building);
    AddText(other, StyleIds::TextSystemPageAlignedTitle, u"\\B\\No. 2: \\$Title\\");
    // The first song has a composer and this one has none. Filled in from the joined score, the
    // text would name Anna.
    AddText(other, StyleIds::TextSystemPageAlignedComposer, u"\\$Composer\\"); // nobody is known
    AddText(other, StyleIds::TextSystemPageAlignedHeaderNotp1, u"\\$HeaderPartName\\");
    Append();
    // One text is left of three: the title with its value written out. The two that had nothing to
    // say are gone.
    EXPECT_EQ(GetTexts(5), std::vector<String>{u"No. 2: Second \\ Song"});
}

TEST_F(ScoreAppendTest, EverySongCountsItsBarsAsBefore) {
    other.GetSystemStave().GetBarAt(0)->AddItem(std::make_shared<BarNumber>(10));
    Append();
    EXPECT_EQ(music.GetSystemStave().GetBarNumber(4), 4);
    // The number 10 stood in bar 0 of the second song, so its first bar is 11, while the first
    // song still counts to 4.
    EXPECT_EQ(music.GetSystemStave().GetBarNumber(5), 11);
}

TEST_F(ScoreAppendTest, EverySongHasItsOwnRehearsalMarks) {
    const auto addMark = [](Music& song, int bar) {
        const auto mark = std::make_shared<RehearsalMark>();
        song.GetSystemStave().GetBarAt(bar)->AddItem(mark);
        return mark;
    };
    addMark(music, 2);
    const auto first = addMark(other, 2);
    const auto second = addMark(other, 3);
    Append();
    // Counting through from the first song's mark would make this 1, but the second song begins
    // again at 0.
    EXPECT_EQ(music.GetSystemStave().GetRehearsalMarkNumber(*first), 0);
    EXPECT_EQ(music.GetSystemStave().GetRehearsalMarkNumber(*second), 1);
}

TEST(ScoreAppend, SongsKeepTheBarlineThatEndsThem) {
    for (const BarlineType type : {BarlineType::EndRepeat, BarlineType::Final}) {
        Music song;
        Music next;
        BuildEmptyScore(song, 1, 2);
        BuildEmptyScore(next, 1, 2);
        Bar& last = *song.GetSystemStave().GetBarAt(2);
        last.AddItem(std::make_shared<SpecialBarline>(type));
        EXPECT_TRUE(AppendScore(song, next, EditContext()));
        // The joint must not replace the repeat or final barline that the first song already has
        // at its end.
        EXPECT_TRUE(last.FindItem(TypeCode::SpecialBarline, kBarEnd, kBarEnd));
    }
}

TEST_F(ScoreAppendTest, SongsBeginOnPagesOfTheirOwnInAllPartsAndUnannounced) {
    // One part exists before the songs are joined and one is made afterwards; the page break has
    // to hold for both, as well as for the full score.
    const int32_t before = music.GetParts().Add({&music.GetStaveAt(0)}, building);
    Append();
    const int32_t after = music.GetParts().Add({&music.GetStaveAt(1)}, building);
    BarSpacing& joint = music.GetScoreBar(4);
    for (const int32_t part : {kFullScore, before, after})
        EXPECT_EQ(joint.GetBreakType(part, music.GetEngravingRules()), BarBreak::EndOfPage);

    const Item* const key =
        music.GetStaveAt(0).GetBarAt(4)->FindItem(TypeCode::KeySignature, kBarEnd, kBarEnd);
    ASSERT_TRUE(key);
    const auto getWidth = [&] {
        int16_t left = 0;
        int16_t right = 0;
        StaveState state = music.GetStaveAt(0).GetPartStateAtBar(PartSelection(), 4, 0);
        key->GetExtent(PartSelection(), state, left, right);
        return right - left;
    };
    // The key of the second song is there at the end of bar 4, but it takes no width while the
    // next song starts on a new page.
    EXPECT_EQ(getWidth(), 0);
    joint.SetBreakType(BarBreak::None, building); // the next song goes on in the same system
    EXPECT_GT(getWidth(), 0);
}

// It is written for its own players already: no sign at the joint says anything new of it.
TEST_F(ScoreAppendTest, AppendedMusicReadsAsItDid) {
    // Gives a song a clef and a transposition from its start and a chord symbol in its first bar.
    const auto begin = [&](Music& song, const StyleId& clef, TransposingInterval transposition) {
        Bar& start = *song.GetStaveAt(0).GetBarAt(0);
        start.AddItem(std::make_shared<Clef>(song.GetHouseStyle().ClefStyles().Find(clef)));
        start.AddItem(std::make_shared<Transposition>(transposition, TransposingInterval()));
        song.GetStaveAt(0).GetBarAt(1)->AddItem(std::make_shared<Text>(
            0, StyledString(u"Dmaj7", song.GetHouseStyle().TextStyles().Find(
                                          StyleIds::TextStaffSpaceChordsymbol))));
        song.GetStaveAt(0).InvalidateStates(0);
    };
    constexpr TransposingInterval inBFlat{-1, -4};
    begin(music, StyleIds::ClefTreble, {});
    begin(other, StyleIds::ClefBass, inBFlat);
    const auto nameAt = [&](int bar) {
        const Item* const name =
            music.GetStaveAt(0).GetBarAt(bar)->FindItem(TypeCode::Text, kBarStart, kBarEnd);
        return static_cast<const Text&>(*name).GetStyledString().GetText();
    };
    Append();
    EXPECT_EQ(nameAt(1), String(u"Dmaj7"));
    // The second song's transposition is in force from here on, but its chord symbol was already
    // written for it and must not be transposed again.
    EXPECT_EQ(nameAt(5), String(u"Dmaj7"));
    const StaveState state = music.GetStaveAt(0).GetPartStateAtBar(PartSelection(), 5);
    EXPECT_EQ(state.GetClefStyle()->GetId(), StyleIds::ClefBass);
    EXPECT_EQ(state.GetTransposition()->GetDiatonic(PartSelection(), true), inBFlat.diat);
}

TEST_F(ScoreAppendTest, ChordSymbolsFollowTheViewOfTheScoreThatTheyComeTo) {
    // The second score is set not to transpose, while the first keeps its own setting, so the
    // chord symbol has to change with the view.
    other.GetEngravingRules().SetTransposingScore(false, building);
    Bar& start = *other.GetStaveAt(0).GetBarAt(0);
    start.AddItem(
        std::make_shared<Transposition>(TransposingInterval{-1, -4}, TransposingInterval()));
    other.GetStaveAt(0).InvalidateStates(0);
    const auto name =
        std::make_shared<Text>(0, StyledString(u"C", other.GetHouseStyle().TextStyles().Find(
                                                         StyleIds::TextStaffSpaceChordsymbol)));
    other.GetStaveAt(0).GetBarAt(1)->AddItem(name);
    Append();
    // The instrument sounds one step lower than written, so a sounding C has to be read as D.
    EXPECT_EQ(name->GetStyledString().GetText(), String(u"D"));
}

TEST_F(ScoreAppendTest, AClefOfAPartAloneEndsWithItsSong) {
    const int32_t part = music.GetParts().Add({&music.GetStaveAt(0)}, building);
    other.GetParts().Add({&other.GetStaveAt(0)}, building);
    // The last argument limits the clef to one view, such as a single part.
    const auto put = [&](Music& song, int bar, const StyleId& clef, const PartSelection& madeFor) {
        song.GetStaveAt(0).GetBarAt(bar)->AddItem(std::make_shared<Clef>(
            song.GetHouseStyle().ClefStyles().Find(clef), int16_t{0}, madeFor));
        song.GetStaveAt(0).InvalidateStates(0);
    };
    for (Music* const song : {&music, &other})
        put(*song, 0, StyleIds::ClefBass, PartSelection());
    // A tenor clef from bar 3 on that the part alone has; the full score stays in the bass clef.
    put(music, 3, StyleIds::ClefTenor, PartSelection(part));
    Append();
    const auto clefAt = [&](int bar, int32_t view) {
        return music.GetStaveAt(0)
            .GetPartStateAtBar(PartSelection(view), bar)
            .GetClefStyle()
            ->GetId();
    };
    EXPECT_EQ(clefAt(4, part), StyleIds::ClefTenor);
    // In the full score both songs have the bass clef, so nothing changes at the joint there. The
    // part still comes from the tenor clef and needs the change.
    EXPECT_EQ(clefAt(5, part), StyleIds::ClefBass);
    EXPECT_EQ(clefAt(5, kFullScore), StyleIds::ClefBass);
}

// The first song is in 3/4 and the second has no time signature. One has to stand at bar 5 to end
// the 3/4, but the score must not show it.
TEST_F(ScoreAppendTest, ASongInFreeMetreShowsNoTime) {
    music.GetSystemStave().GetBarAt(0)->AddItem(std::make_shared<TimeSignature>(3, 4));
    Append();
    const Item* const time =
        music.GetSystemStave().GetBarAt(5)->FindItem(TypeCode::TimeSignature, kBarStart, kBarEnd);
    ASSERT_TRUE(time);
    EXPECT_TRUE(time->IsHiddenIn(PartSelection()));
}

TEST(ScoreAppend, AScoreStartsAsItDidOnItsOwn) {
    Music music;
    BuildEmptyScore(music, 4, 8);
    const auto barOf = [&](int stave, int bar) -> Bar& {
        return *music.GetStaveAt(stave).GetBarAt(bar);
    };
    // Taken before anything is appended, to compare with the score after the undo.
    const std::string before = DumpScore(music);
    Music other;
    BuildEmptyScore(other, 4, 3, 768);
    const EditContext building;
    ItemPlacer placer(other, building);
    placer.Add(other.GetSystemStave(), 1, std::make_shared<TimeSignature>(3, 4));
    placer.Add(other.GetStaveAt(0), 1, std::make_shared<KeySignature>(2));
    placer.Add(other.GetStaveAt(1), 1,
               std::make_shared<Clef>(other.GetHouseStyle().ClefStyles().Find(StyleIds::ClefBass)));
    // A note in bar 2 of the second stave, which has to turn up unchanged in bar 8 + 2 = 10 of the
    // joined score.
    BarEditor(*other.GetStaveAt(1).GetBarAt(2), other.GetMeter(2), building)
        .InsertNoteRest(MakeChord(0, {30}));
    const std::string note = BarText(*other.GetStaveAt(1).GetBarAt(2));
    {
        const ScopedEdit edit(music, u"Append");
        Music fewer;
        BuildEmptyScore(fewer, 3, 1);
        // Three staves do not fit four, so this is refused. It runs in the same edit as the append
        // that follows, and the counts below show that it left no bars.
        EXPECT_FALSE(AppendScore(music, fewer, edit));
        EXPECT_TRUE(AppendScore(music, other, edit));
    }
    EXPECT_EQ(11, music.GetNumBars());
    EXPECT_EQ(1024, music.GetBarLength(8));
    // The second score was built with bars of 768, and they keep that length behind bars of 1024.
    EXPECT_EQ(768, music.GetBarLength(9));
    EXPECT_EQ(note, BarText(barOf(1, 10)));
    EXPECT_TRUE(music.GetScoreBar(8).IsSectionEnd(kFullScore));
    // Starts with the system stave, so the change of key is looked for there as well as in the
    // four staves.
    for (int stave = Music::kSystemStaveNumber; stave < 4; ++stave)
        EXPECT_TRUE(
            music.GetStave(stave).GetBarAt(8)->FindItem(TypeCode::KeySignature, kBarEnd, kBarEnd));
    // The first stave goes on in the clef it has, so no clef stands at the joint; the second
    // changes to the bass clef and announces it at the end of bar 8.
    EXPECT_FALSE(barOf(0, 8).FindItem(TypeCode::Clef, kBarStart, kBarEnd));
    EXPECT_TRUE(barOf(1, 8).FindItem(TypeCode::Clef, kBarEnd, kBarEnd));
    // One step takes back the bars, the signs at the joint and the section end together.
    music.GetHistory().Undo();
    EXPECT_EQ(before, DumpScore(music));
}

} // namespace
