/*
 * Writes the house style of one score to memory and imports it into another, to pin down what an
 * import takes over, what it leaves alone and how it joins styles that clash. The bytes go from
 * WriteHouseStyle through a ScoreInStream to ImportHouseStyle, where a HouseStyleImport says how
 * much to take and the EditContext whether the full score or one part receives it; one test reads
 * an older house style from disk instead. The receiving score is filled first, since the results
 * depend on what it already has.
 */
#include "document/score_house_style.h"

#include "document/score.h"
#include "document/score_file.h"
#include "score/bars/bar.h"
#include "score/edit_context.h"
#include "score/housestyle/default_house_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/staves/system_stave.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_memory.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

TEST(ScoreHouseStyle, TravelsBetweenScores) {
    Score from;
    Score to;
    // Both start from the same defaults, so a value of the first score can reach the second
    // through the import alone.
    for (Score* score : {&from, &to})
        FillDefaultHouseStyle(score->GetMusic().GetHouseStyle());
    const EditContext edit;
    from.GetMusic().GetEngravingRules().SetBraceDx(99, edit);
    // This margin must not travel: the receiving score has no instruments, so it ends up with 0
    // and not 999.
    from.GetMusic().GetEngravingRules().SetStaffLeftMarginFullNames(999, edit);
    from.GetScoreOptions().SetFirstPageNumber(5, edit);
    PartAppearance appearance;
    appearance.Landscape = true;
    from.SetDefaultPartAppearance(appearance, edit);

    ScoreOutMemory out{ScoreOutForm()};
    WriteHouseStyle(out, from);
    const std::vector<uint8_t> file = out.Finish();
    // Opens a new stream over the same bytes for each import, so that the second one reads from
    // the beginning again.
    const auto import = [&](const HouseStyleImport& choice) {
        ScoreInStream in(file);
        ImportHouseStyle(in, to, choice, edit);
    };

    import(HouseStyleImport::MissingStyles());
    // Importing missing styles leaves the rules, the score options and the appearance of parts as
    // they were.
    EXPECT_NE(to.GetMusic().GetEngravingRules().GetBraceDx(kFullScore), 99);
    EXPECT_NE(to.GetScoreOptions().GetFirstPageNumber(kFullScore), 5);
    EXPECT_FALSE(to.GetDefaultPartAppearance().Landscape);
    import(HouseStyleImport::Everything());
    EXPECT_EQ(to.GetMusic().GetEngravingRules().GetBraceDx(kFullScore), 99);
    // Room for the names of its own instruments: it has none.
    EXPECT_EQ(to.GetMusic().GetEngravingRules().GetStaffLeftMarginFullNames(kFullScore), 0);
    EXPECT_EQ(to.GetScoreOptions().GetFirstPageNumber(kFullScore), 5);
    EXPECT_TRUE(to.GetDefaultPartAppearance().Landscape);
}

// Each score numbers its users' own styles, those that came back from older versions from 0, and
// its noteheads in their order.
TEST(ScoreHouseStyle, UsersOwnStylesGoByTheirNames) {
    // Both scores use these ids for styles with different names, so an import that went by ids
    // would mix them up.
    const StyleId line(u"line.staff.user.0000000"_s);
    const StyleId text(u"text.staff.user.0000001"_s);
    const StyleId kit(u"stafftype.percussion.user.0000001"_s);
    const auto addStyles = [&](Score& score, const String& name) {
        HouseStyle& house = score.GetMusic().GetHouseStyle();
        FillDefaultHouseStyle(house);
        house.LineStyles().Add(std::make_unique<LineStyle>(line, name));
        house.TextStyles().Add(std::make_unique<TextStyle>(text, name));
        house.NoteStyles().push_back(std::make_unique<NoteStyle>(name));
        auto drums = std::make_unique<StaveType>(kit, name);
        drums->Category = StaveType::Percussion;
        PitchMap sounds;
        // A pitch map refers to its notehead by index. The score's own notehead was pushed last,
        // so its index is size() - 1. Both scores started from the same defaults, so the number is
        // the same in both although the noteheads differ.
        sounds.At(0).emplace_back().NoteHead = static_cast<uint16_t>(house.NoteStyles().size() - 1);
        drums->SetPitchMap(sounds);
        house.StaveTypes().Add(std::move(drums));
    };
    Score from;
    Score to;
    addStyles(from, u"Theirs"_s);
    addStyles(to, u"Mine"_s);
    const EditContext edit;
    // The rules refer to the style by its id. After the import they have to lead to "Theirs",
    // although this id belongs to "Mine" in the receiving score.
    from.GetMusic().GetEngravingRules().SetBarNumberTextStyleId(text, edit);
    ScoreOutMemory out{ScoreOutForm()};
    WriteHouseStyle(out, from);
    const std::vector<uint8_t> file = out.Finish();
    const HouseStyle& house = to.GetMusic().GetHouseStyle();
    // Counted with "Mine" already added, so the one line style more is "Theirs".
    const int lines = house.LineStyles().Count();
    for (int i = 0; i < 2; ++i) { // the second time adds nothing
        ScoreInStream in(file);
        ImportHouseStyle(in, to, HouseStyleImport::Everything(), edit);
    }
    EXPECT_EQ(house.LineStyles().Count(), lines + 1);
    // The score's own style keeps its id, so the newcomer has to be given another.
    EXPECT_EQ(house.LineStyles().Find(line)->GetName(), u"Mine"_s);
    const TextStyle* const numbers = house.TextStyles().Find(
        to.GetMusic().GetEngravingRules().GetBarNumberTextStyleId(kFullScore));
    ASSERT_TRUE(numbers);
    EXPECT_EQ(numbers->GetName(), u"Theirs"_s);
    for (const String& name : {u"Mine"_s, u"Theirs"_s}) {
        const StaveType* const drums = house.StaveTypes().FindByName(name);
        ASSERT_TRUE(drums);
        // Follows the index to the notehead itself. Both maps were made with the same index, but
        // one place in the list can't have both names, so the import has to renumber the map that
        // it brings in.
        const uint16_t head = drums->GetPitchMap()->At(0)[0].NoteHead;
        // Checked before the list is indexed, which has no range check of its own.
        ASSERT_LT(head, house.NoteStyles().size());
        EXPECT_EQ(house.NoteStyles()[head]->GetName(), name);
    }
}

// Its lists are numbered, and its noteheads have names.
TEST(ScoreHouseStyle, AnOldOneChangesTheStylesThatItHas) {
    Score score;
    HouseStyle& house = score.GetMusic().GetHouseStyle();
    FillDefaultHouseStyle(house);
    // An unchanged count shows that the styles of the file were matched with those of the score
    // and not added beside them.
    const int texts = house.TextStyles().Count();
    ScoreInFile in(DiskFile(u"tests/document/House style 12.0.vhs"));
    ImportHouseStyle(in, score, HouseStyleImport::Everything(), EditContext());
    EXPECT_EQ(house.TextStyles().Count(), texts);
    EXPECT_EQ(house.TextStyles().Find(StyleIds::TextStaffTechnique)->GetName(), u"text 16"_s);
    // Compares pointers: the symbol has to refer to the style object in the score's own list.
    EXPECT_EQ(house.Symbols().At(32).GetTextStyle(),
              house.TextStyles().Find(StyleIds::TextStaffSymbolCommon));
    const StaveType* const drums = house.StaveTypes().FindByName(u"Cowbell"_s);
    ASSERT_TRUE(drums);
    const uint16_t head = drums->GetPitchMap()->At(0)[0].NoteHead;
    EXPECT_EQ(house.GetNoteStyle(head).GetName(), u"Mine"_s);
}

// The default gap comes with the rules; what the first system has above it stands out by as much as
// before, so the title isn't covered.
TEST(ScoreHouseStyle, TheTitleKeepsItsRoom) {
    Score from;
    Score to;
    for (Score* score : {&from, &to})
        BuildEmptyScore(score->GetMusic(), 1, 4);
    const EditContext edit;
    Bar& first = *to.GetMusic().GetSystemStave().GetBarAt(1);
    // The gap of the first bar, 408, exceeds this default by 288. With the new default of 300 it
    // has to become 300 + 288 = 588.
    to.GetScoreOptions().SetDefaultSystemGap(120, edit);
    first.SetGapBelowStave(408, edit);
    from.GetScoreOptions().SetDefaultSystemGap(300, edit);

    ScoreOutMemory out{ScoreOutForm()};
    WriteHouseStyle(out, from);
    const std::vector<uint8_t> file = out.Finish();
    ScoreInStream in(file);
    ImportHouseStyle(in, to, HouseStyleImport::Everything(), edit);
    EXPECT_EQ(to.GetScoreOptions().GetDefaultSystemGap(kFullScore), 300);
    EXPECT_EQ(first.GapBelowStave().Get(PartSelection()).size, 588);
}

// One singer needs large print. How parts are laid out is nothing that a full score could tell.
TEST(ScoreHouseStyle, APartKeepsItsLayout) {
    Score from;
    Score to;
    for (Score* score : {&from, &to})
        BuildEmptyScore(score->GetMusic(), 2, 4);
    from.GetMusic().GetEngravingRules().SetStaveHeightmm(9, EditContext());
    to.GetMusic().GetEngravingRules().SetStaffLeftMarginNoNames(70, EditContext());
    ScoreOutMemory out{ScoreOutForm()};
    WriteHouseStyle(out, from);
    const std::vector<uint8_t> file = out.Finish();

    // The part is added before the import, and the context names it as the receiver. The bytes
    // hold the full score's settings of the other score.
    const EditContext edit(
        PartSelection(to.GetMusic().GetParts().Add({&to.GetMusic().GetStaveAt(0)}, EditContext())),
        nullptr);
    ScoreInStream in(file);
    ImportHouseStyle(in, to, HouseStyleImport::Everything(), edit);
    const MusicOptions& rules = to.GetMusic().GetEngravingRules();
    EXPECT_EQ(rules.GetStaveHeightmm(edit.part), 9);
    EXPECT_EQ(rules.GetStaffLeftMarginNoNames(edit.part), 70); // the room for names is the score's
    const ScoreOptions& options = to.GetScoreOptions();
    // Names, multi-bar rests and page breaks have to stay as suits a part, whatever the imported
    // full score has.
    EXPECT_EQ(options.GetNameAtStart(edit.part), ScoreOptions::NoNames);
    EXPECT_EQ(options.GetNameSubsequently(edit.part), ScoreOptions::NoNames);
    EXPECT_TRUE(options.GetShowMultiRests(edit.part));
    EXPECT_TRUE(options.GetUseAutoPageBreaks(edit.part));
}

} // namespace
