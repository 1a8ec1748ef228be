/*
 * Stores the styles of a specially styled score and imports them into blank scores, by component
 * name, by file path or straight from a stream. The look of a score is written out as text before
 * an import, so that one string comparison afterwards shows whether an undo or a failed import
 * left anything changed. Tests that look up styles by name keep a TestApplication alive
 * throughout, while the stream test needs only scores.
 */
#include "components/house_style_importer.h"

#include "components/vellomar_component_manager.h"
#include "document/blank_score.h"
#include "document/score.h"
#include "document/score_file.h"
#include "score/chords/custom_chord_name.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/options/music_options.h"
#include "score/stream/score_stream_errors.h"
#include "score/undo/edit_history.h"
#include "support/test_application.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

// The style can be changed even through a const score, so one helper serves both for styling and
// for checking. The score must have the style, because the result of Find is dereferenced at once.
TextStyle& TempoOf(const Score& score) {
    return *score.GetMusic().GetHouseStyle().TextStyles().Find(StyleIds::TextSystemTempo);
}

float StaveHeightOf(const Score& score) {
    return score.GetMusic().GetEngravingRules().GetStaveHeightmm(kFullScore);
}

// Another font of tempo words, smaller staves and a chord name of its own.
std::unique_ptr<Score> MakeStyledScore() {
    std::unique_ptr<Score> score = MakeBlankScore();
    TempoOf(*score).SetFontName(u"Liberation Mono");
    score->GetMusic().GetEngravingRules().SetStaveHeightmm(6, EditContext());
    CustomChordName name;
    name.Type = 3;
    name.Name = u"own";
    score->GetMusic().GetExtras().chordNames.push_back(name);
    return score;
}

// Uses the same writer as the stored component, so whatever WriteHouseStyle covers takes part in
// the comparison, and nothing else of the score does.
std::string DumpLook(const Score& score) {
    TextDump dump;
    WriteHouseStyle(dump, score);
    return dump.Take();
}

} // namespace

TEST(HouseStyleImporter, TakesOverWhatIsChosenInOneStep) {
    const TestApplication application;
    const std::unique_ptr<Score> source = MakeStyledScore();
    VellomarComponentManager houseStyles(ComponentKind::HouseStyles);
    houseStyles.Rescan();
    ComponentName name(u"Mine");
    // Later steps look this component up, so the test stops here if it can't be stored.
    ASSERT_TRUE(houseStyles.CreateComponent(
        name, [&](ScoreOutStream& stream) { WriteHouseStyle(stream, *source); },
        VellomarComponentManager::IfExists::Replace));

    const std::unique_ptr<Score> score = MakeBlankScore();
    Music& music = score->GetMusic();
    // Both are taken before the first import, as they are what Undo and a partial import are
    // measured against.
    const std::string before = DumpLook(*score);
    const float staveHeight = StaveHeightOf(*score);
    HouseStyleImport texts;
    texts.textStyles = true;
    // An unknown name is reported by false and not by an exception.
    EXPECT_FALSE(HouseStyleImporter(*score).Import(u"Nobody's", texts));
    // The component was stored as "Mine", so names are matched without regard to case.
    EXPECT_TRUE(HouseStyleImporter(*score).Import(u"mine", texts));
    EXPECT_EQ(TempoOf(*score).GetFontName(), u"Liberation Mono");
    // Only the text styles were chosen: the source has staves of 6 mm and a chord name, and
    // neither may arrive.
    EXPECT_EQ(StaveHeightOf(*score), staveHeight);
    EXPECT_TRUE(music.GetExtras().chordNames.empty());
    // A single Undo has to bring back the whole look, so an import must be one step of the history
    // however many styles it changes.
    music.GetHistory().Undo();
    EXPECT_EQ(DumpLook(*score), before);

    // Import takes the path of a component's file as well as its name. The score is back at its
    // first look here, so the second import starts from the same state.
    const DiskFile file = HouseStyleImporter::Find(u"Mine");
    EXPECT_TRUE(
        HouseStyleImporter(*score).Import(file.GetPathString(), HouseStyleImport::Everything()));
    EXPECT_EQ(StaveHeightOf(*score), 6);
    EXPECT_EQ(music.GetExtras().chordNames.size(), 1U);
    music.GetHistory().Undo();
    EXPECT_EQ(DumpLook(*score), before);
    // Components lie in a folder that outlives the test, so the stored one is taken away again.
    EXPECT_TRUE(houseStyles.DeleteComponent(name, true));
}

// The file ends after the styles.
TEST(HouseStyleImporter, NothingIsLeftOfADamagedFile) {
    const std::unique_ptr<Score> source = MakeStyledScore();
    // The score's object is built by hand: version, flag, then the key whose value is the music,
    // of which only the house style is written. The bytes are well formed as far as they go, so
    // reading gets through the styles before it fails.
    ScoreOutMemory out{ScoreOutForm()};
    out.BeginObject(Score::kTypeId);
    out.Int32(u"StylesVersion", kHouseStyleVersion);
    out.Bool(u"FromDynamicPart", false);
    out.WriteKeyName(u"Music");
    WriteHouseStyle(out, source->GetMusic());
    out.EndObject();
    const std::vector<uint8_t> file = out.Finish();

    const std::unique_ptr<Score> score = MakeBlankScore();
    const std::string before = DumpLook(*score);
    ScoreInStream stream(file);
    // The exception reaches the caller, yet styles that were read before it must not show in the
    // score.
    EXPECT_THROW(HouseStyleImporter(*score).Import(stream, HouseStyleImport::Everything()),
                 ScoreInException);
    EXPECT_EQ(DumpLook(*score), before);
    // A failed import leaves no empty step either, which a user would have to undo without seeing
    // a change.
    EXPECT_EQ(score->GetMusic().GetHistory().UndoSteps().GetCount(), 0);
}

TEST(HouseStyleImporter, ThoseOfTheEditorHaveTheirOwnLooks) {
    const TestApplication application;
    // Height in millimetres and tempo font are enough to tell these five apart, except that
    // several share one of the two values.
    const struct {
        const WChar* name;
        float staveHeight;
        const WChar* font;
    } cases[] = {{u"Standard", 7, u"Times New Roman"},
                 {u"Sans Serif", 7, u"Liberation Sans"},
                 {u"Study Score", 4.5F, u"Times New Roman"},
                 {u"Large Print", 9, u"Times New Roman"},
                 {u"Handwritten", 7, u"Scrivet2 Script"}};
    for (const auto& [name, staveHeight, font] : cases) {
        // A new score for each case, so that nothing of the style before it can make a check pass.
        const std::unique_ptr<Score> score = MakeBlankScore();
        ASSERT_TRUE(HouseStyleImporter(*score).Import(name, HouseStyleImport::Everything()));
        EXPECT_FLOAT_EQ(StaveHeightOf(*score), staveHeight);
        EXPECT_EQ(TempoOf(*score).GetFontName(), font);
    }
}
