/*
 * Writes the house style of one score to memory, imports it into a second one and checks what
 * arrived and what was left alone. Both scores start from the default style, and the fixture then
 * marks one value of each kind in the source. Exchange does the round trip with the chosen import
 * options, and the small getters read the target only. Each test runs once with the typed form and
 * once with the text form of the stream.
 */
#include "score/edit_context.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/default_house_style.h"
#include "score/housestyle/house_style_exchange.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/style_edits.h"
#include "score/housestyle/style_transfer.h"
#include "score/housestyle/text_style.h"
#include "score/items/style_mapper.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/playback/playback_data.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_memory.h"
#include "score/undo/transaction.h"

#include <gtest/gtest.h>

namespace {

// One number marks the trill, the brace and the spacing. It has to differ from their defaults, or
// the checks that nothing was brought would fail.
constexpr int16_t kGap = 99;
constexpr int32_t kPart = 7;

class HouseStyleExchange : public testing::TestWithParam<bool> {
protected:
    // The target keeps the plain defaults. Text styles, line styles, engraving rules, spacing and
    // playback words each get a mark, so that a test can tell which of them an import touched.
    HouseStyleExchange() {
        for (Music* music : {&from, &to})
            FillDefaultHouseStyle(music->GetHouseStyle());
        from.GetHouseStyle().TextStyles().Find(StyleIds::TextSystemTempo)->SetAngle(5);
        from.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffTrill)->GapLength = kGap;
        from.GetEngravingRules().SetBraceDx(kGap, EditContext());
        // The spacing values are a copy. They are changed there and set back as a whole.
        SpacingRuleValues spacing = from.GetHouseStyle().Spacing().GetValues(kFullScore);
        spacing.Minimum = kGap;
        from.GetHouseStyle().Spacing().SetValues(spacing, EditContext());
        from.GetPlaybackData().staveKeywords.push_back(
            std::make_unique<MusicKeyword>(u"pizz.", MusicKeyword::Category::Patch));
    }

    // The house style lies under the key "Music" within a list. The reader has to open the same
    // list and key in the same order before ImportHouseStyle finds its data. The edit context
    // decides whether the import can be undone and whether it is for the full score or a part.
    void Exchange(const HouseStyleImport& import, const EditContext& edit) {
        ScoreOutForm form;
        form.text = GetParam();
        ScoreOutMemory out(form);
        out.BeginList(u"Root", 1);
        out.WriteKeyName(u"Music");
        WriteHouseStyle(out, from);
        out.EndList();
        ScoreInForm inForm;
        // Allowed for both forms, so one reader serves both runs.
        inForm.allowText = true;
        ScoreInStream in(out.Finish(), inForm);
        in.BeginUnnamedList();
        in.BeginKey(u"Music");
        ImportHouseStyle(in, kHouseStyleVersion, to, import, edit);
        in.EndKey();
    }

    int TempoAngle() const {
        return to.GetHouseStyle().TextStyles().Find(StyleIds::TextSystemTempo)->GetAngle();
    }
    int TrillGap() const {
        return to.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffTrill)->GapLength;
    }
    // Without a part this asks for the full score, which can differ from a part once the part has
    // values of its own.
    int BraceGap(int32_t part = kFullScore) const {
        return to.GetEngravingRules().GetBraceDx(part);
    }
    int MinimumSpace() const { return to.GetHouseStyle().Spacing().GetMinimum(kFullScore); }

    Music from;
    Music to;
};
INSTANTIATE_TEST_SUITE_P(TypedAndText, HouseStyleExchange, testing::Bool());

// The first import brings text styles alone and isn't recorded. The second brings everything and
// gathers its changes in step, so undoing that step has to give the rules, lines, spacing and
// words their former values again.
TEST_P(HouseStyleExchange, BringsWhatWasChosen) {
    HouseStyleImport texts;
    texts.textStyles = true;
    Exchange(texts, EditContext());
    EXPECT_EQ(TempoAngle(), 5);
    EXPECT_NE(TrillGap(), kGap);
    EXPECT_NE(BraceGap(), kGap);

    Transaction step{String(u"Import")};
    Exchange(HouseStyleImport::Everything(), EditContext(kFullScore, &step));
    EXPECT_EQ(TrillGap(), kGap);
    EXPECT_EQ(BraceGap(), kGap);
    EXPECT_EQ(MinimumSpace(), kGap);
    EXPECT_EQ(to.GetPlaybackData().staveKeywords.size(), 1u);

    Transaction redo{String(u"Undo")};
    step.Undo(EditContext(kFullScore, &redo));
    EXPECT_NE(TrillGap(), kGap);
    EXPECT_NE(BraceGap(), kGap);
    EXPECT_NE(MinimumSpace(), kGap);
    EXPECT_TRUE(to.GetPlaybackData().staveKeywords.empty());
}

// Both scores have a symbol of their own at one position.
TEST_P(HouseStyleExchange, OwnSymbolsStayWhatTheyAre) {
    // Both tables are equally long before this, so the two symbols get the same position, count -
    // 1, though they are different symbols.
    const auto addOwn = [](Music& music, const WChar* name, uint8_t character) {
        music.GetHouseStyle().Symbols().Add(
            std::make_unique<Symbol>(name, character, nullptr, 0, 0));
    };
    addOwn(from, u"Bow", 65);
    addOwn(to, u"Mute", 66);
    SymbolList& symbols = to.GetHouseStyle().Symbols();
    const int count = symbols.Count();
    ClefStyle& clef = *from.GetHouseStyle().ClefStyles().Find(StyleIds::ClefBass);
    // The clef points to the Bow of the source. After the import it has to point to the Bow in the
    // target's own table, which is at position count because Mute holds count - 1.
    clef.SetSymbol(&from.GetHouseStyle().Symbols().At(count - 1));
    for (int i = 0; i < 2; ++i)
        Exchange(HouseStyleImport::Everything(), EditContext());
    ASSERT_EQ(symbols.Count(), count + 1) << "the second time adds nothing";
    EXPECT_EQ(symbols.At(count - 1).GetCharacter(), 66);
    EXPECT_EQ(symbols.At(count).GetCharacter(), 65);
    EXPECT_EQ(to.GetHouseStyle().ClefStyles().Find(StyleIds::ClefBass)->GetSymbol(),
              &symbols.At(count));

    // The same when music comes from another score.
    addOwn(from, u"Bow", 67);
    for (int i = 0; i < 2; ++i)
        TransferStyles(from, to, StylesToTransfer::All, EditContext());
    ASSERT_EQ(symbols.Count(), count + 2);
    // The source now has two symbols called Bow, 65 at count - 1 and 67 at count. The name alone
    // doesn't settle which is meant: the second has to be added as well, and mapped to the one
    // with character 67.
    const Symbol& last = from.GetHouseStyle().Symbols().At(count);
    EXPECT_EQ(StyleMapper(from, to).MapSymbol(&last)->GetCharacter(), 67);
}

// Both scores have a text style of their own, with one number.
TEST_P(HouseStyleExchange, RulesDoNotTakeTheStyleOfAnotherUser) {
    // The new style is a copy of the one for bar numbers. Its id is derived by AddStyle, and the
    // assertion below makes sure that both scores arrive at the same id for different styles,
    // since the test would show nothing otherwise.
    const auto addOwn = [](Music& music, const String& name) {
        StyleTable<TextStyle>& styles = music.GetHouseStyle().TextStyles();
        auto own = std::make_unique<TextStyle>(*styles.Find(StyleIds::TextSystemBarnumber));
        own->SetName(name);
        return AddStyle(styles, std::move(own), NewStyleId::Derive, EditContext())->GetId();
    };
    const StyleId large = addOwn(from, u"Large");
    ASSERT_EQ(addOwn(to, u"Small"), large);
    from.GetEngravingRules().SetBarNumberTextStyleId(large, EditContext());
    HouseStyleImport rules;
    rules.engravingRules = true;
    rules.mode = MergeMode::Replace;
    const auto styleOfNumbers = [&] {
        return to.GetEngravingRules().GetBarNumberTextStyleId(kFullScore);
    };
    // Only the rules are brought, so the id would lead to Small in the target. The rule has to
    // fall back on the built-in style instead.
    Exchange(rules, EditContext());
    EXPECT_EQ(styleOfNumbers(), StyleIds::TextSystemBarnumber);
    rules.textStyles = true;
    Exchange(rules, EditContext());
    // The style is looked up through the rule and not by the old id, as Large may have got another
    // id where Small already had this one.
    const TextStyle* const brought = to.GetHouseStyle().TextStyles().Find(styleOfNumbers());
    ASSERT_TRUE(brought);
    EXPECT_EQ(brought->GetName(), u"Large");
}

TEST_P(HouseStyleExchange, SizesHoldAtOnce) {
    constexpr int graceNotes = 4;
    from.GetEngravingRules().SetGraceNoteScale(30, EditContext());
    const auto scaleOf = [&](const Music& music) {
        return music.GetEngravingRules().GetScaleFactor(kFullScore, graceNotes);
    };
    // The factors must differ beforehand, or their being equal after the import would prove
    // nothing. They are read straight after it, with no other step between.
    ASSERT_NE(scaleOf(from), scaleOf(to));
    Exchange(HouseStyleImport::Everything(), EditContext());
    EXPECT_EQ(scaleOf(to), scaleOf(from));
}

TEST_P(HouseStyleExchange, MarginsOfPartsKeepTheirMillimetres) {
    // The part needs overrides of its own before the margin is read. Another stave height then
    // comes in with the import: the part has to report the same margin as before, while the full
    // score takes that of the source.
    to.GetEngravingRules().MakeOverridesForPart(kPart);
    const int margin = to.GetEngravingRules().GetPageLMargin(kPart);
    from.GetEngravingRules().SetStaveHeightmm(5, EditContext());
    Exchange(HouseStyleImport::Everything(), EditContext());
    EXPECT_EQ(to.GetEngravingRules().GetPageLMargin(kPart), margin);
    EXPECT_EQ(to.GetEngravingRules().GetPageLMargin(kFullScore),
              from.GetEngravingRules().GetPageLMargin(kFullScore));
}

TEST_P(HouseStyleExchange, AddsOnlyWhatIsMissing) {
    // The trill is the one style missing, so it comes with the gap of the source. The tempo style
    // exists and keeps its angle of 0, although the source has 5.
    to.GetHouseStyle().LineStyles().Remove(StyleIds::LineStaffTrill);
    Exchange(HouseStyleImport::MissingStyles(), EditContext());
    EXPECT_EQ(TrillGap(), kGap);
    EXPECT_EQ(TempoAngle(), 0);
    EXPECT_NE(BraceGap(), kGap);
    EXPECT_TRUE(to.GetPlaybackData().staveKeywords.empty());
}

TEST_P(HouseStyleExchange, PartsTakeTheRulesAlone) {
    // An import for a part may set that part's rules, but styles belong to the whole score and
    // have to stay as they are.
    Exchange(HouseStyleImport::Everything(), EditContext(kPart));
    EXPECT_EQ(BraceGap(kPart), kGap);
    EXPECT_NE(BraceGap(), kGap);
    EXPECT_NE(TrillGap(), kGap);
}

} // namespace
