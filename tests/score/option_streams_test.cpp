// Engraving rules, score options and the spacing rule in score files.
#include "score/edit_context.h"
#include "score/housestyle/spacing_table.h"
#include "score/options/music_options.h"
#include "score/options/score_options.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_memory.h"
#include "score/undo/transaction.h"

#include <gtest/gtest.h>

namespace {

// The score and two parts, whose numbers neither start at 0 nor follow each other.
constexpr int32_t kParts[] = {kFullScore, 7, 9};

// A value unlike the present one, and unlike those of other options.
template <typename T>
T Other(const T& value) {
    // Every type T has a counter of its own, because each instantiation has its own static.
    static int count = 0;
    ++count;
    // A bool has just one other value. Numbers grow by 1 to 50, so they differ from the one given:
    // the first call for a type makes 12 of 10.
    if constexpr (std::is_same_v<T, bool>)
        return !value;
    else if constexpr (std::is_same_v<T, String>)
        return value + String(count);
    else if constexpr (std::is_same_v<T, StyleId>)
        return StyleId(u"text.user." + String(count));
    else
        return static_cast<T>(value + 1 + count % 50);
}

// Puts the options into a list as its only record; Read goes the same way back. The save kind
// picks the form of the file, by default the current one.
template <typename Options>
std::vector<uint8_t> Write(const Options& options, bool asText = false,
                           int saveKind = kCurrentSaveKind) {
    ScoreOutForm form;
    form.text = asText;
    form.saveKind = saveKind;
    ScoreOutMemory out(form);
    out.BeginList(u"Root", 1);
    out.Record(u"Options", options);
    out.EndList();
    return out.Finish();
}

template <typename Options>
void Read(Options& options, std::vector<uint8_t> bytes) {
    ScoreInForm form;
    // With text allowed the same reader takes both forms, so callers need not say which one they
    // pass.
    form.allowText = true;
    ScoreInStream in(std::move(bytes), form);
    in.BeginUnnamedList();
    in.Record(u"Options", options);
}

void ChangeAll(MusicOptions& rules, const EditContext& edit) {
// The included table is expanded with these macros into one setter call for each entry, so a rule
// added there is tested without a change here. Rules that parts can have for themselves are read
// through the edit, to start from the value seen there.
#define RULE(key, type, initial, id, notices, ...)                                                 \
    rules.Set##key(Other<type>(rules.Get##key()), edit);
#define PART_RULE(key, type, initial, id, notices, store, ...)                                     \
    rules.Set##key(Other<type>(rules.Get##key(edit)), edit);
#include "score/options/engraving_rules.inc"
    // These come after the table, so their values are the ones that last where both set the same
    // rule.
    rules.SetMultiRestBarNumberStyle(1, edit);
    rules.SetBeamMaxGradientFloat(2.5f, edit);
    rules.SetStaveHeightmm(6.5f, edit);
    rules.SetPageLMarginmm(20, edit);
    rules.SetSmallStaveScale(50, edit);
    rules.SetShowBreaks(false, edit);
    if (edit.part == kFullScore) rules.SetShowBarRests(false, edit); // those of parts: see Score
    rules.SetTieWideSyllables(false, edit);
    rules.SetStemsPageFlag(true, edit);
    rules.SetDefaultPosition(TypeCode::Text, {1, 2, 3, 4, 5}, edit);
    // A copy is changed here, which has no effect on the rules until it is set again.
    ExtractOptions extract = rules.GetExtractOptions();
    extract.NewPageBottommm = 33;
    extract.UseAutoPageBreaks = false;
    rules.SetExtractOptions(extract, edit);
}

void ExpectEqual(const MusicOptions& a, const MusicOptions& b) {
// The same table, now expanded into comparisons. FIELD and PART_FIELD get other bodies further
// down without an #undef in between, so the table has to drop them itself.
#define FIELD(key, ...) EXPECT_EQ(a.Get##key(), b.Get##key()) << #key;
#define PART_FIELD(key, ...)                                                                       \
    for (int32_t part : kParts)                                                                    \
        EXPECT_TRUE(a.Get##key(part) == b.Get##key(part)) << #key << " " << part;
#include "score/options/engraving_rules.inc"
    EXPECT_EQ(a.GetShowBarRestsPlus(), b.GetShowBarRestsPlus());
    EXPECT_EQ(a.GetDefaultPosition(TypeCode::Text), b.GetDefaultPosition(TypeCode::Text));
    EXPECT_EQ(a.GetExtractOptions().NewPageBottommm, b.GetExtractOptions().NewPageBottommm);
    EXPECT_EQ(a.GetExtractOptions().UseAutoPageBreaks, b.GetExtractOptions().UseAutoPageBreaks);
    for (int32_t part : kParts)
        EXPECT_EQ(a.GetScaleFactor(part, 1), b.GetScaleFactor(part, 1)) << part;
}

class OptionStreams : public testing::TestWithParam<bool> {};
// Runs each test twice, with GetParam() as false for the typed form and true for text.
INSTANTIATE_TEST_SUITE_P(TypedAndText, OptionStreams, testing::Bool());

TEST_P(OptionStreams, KeepEveryEngravingRule) {
    MusicOptions rules;
    for (int32_t part : kParts) {
        // Comes before the changes, so that these find the part with values of its own.
        rules.MakeOverridesForPart(part);
        ChangeAll(rules, EditContext(part));
    }
    const std::vector<uint8_t> bytes = Write(rules, GetParam());
    MusicOptions reread;
    Read(reread, bytes);
    ExpectEqual(rules, reread);
    // Writing once more also catches a loss in values that ExpectEqual does not ask for.
    EXPECT_TRUE(Write(reread, GetParam()) == bytes);
}

TEST_P(OptionStreams, KeepEveryScoreOption) {
    ScoreOptions options;
    for (int32_t part : kParts) {
        const EditContext edit(part);
        options.MakeOverridesForPart(part);
#define PART_OPTION(key, type, initial, id, notices, store, ...)                                   \
    options.Set##key(Other<type>(options.Get##key(part)), edit);
#include "score/options/score_options.inc"
        // Depends on the part, so that values mixed up between parts would show: part 7 gets a
        // zoom of 8.5 and the page position 7, 14.
        options.SetSavedZoom(edit, 2, 1.5f + part);
        options.SetSavedPagePosition(edit, part, 2 * part);
    }
    options.SetGlobalSnap(true);
    const std::vector<uint8_t> bytes = Write(options, GetParam());
    ScoreOptions reread;
    Read(reread, bytes);
#define FIELD(key, ...) EXPECT_EQ(options.Get##key(), reread.Get##key()) << #key;
#define PART_FIELD(key, ...)                                                                       \
    for (int32_t part : kParts)                                                                    \
        EXPECT_TRUE(options.Get##key(part) == reread.Get##key(part)) << #key << " " << part;
#include "score/options/score_options.inc"
    // Zoom and page position are set outside the table, and this comparison of bytes covers them
    // in any case.
    EXPECT_TRUE(Write(reread, GetParam()) == bytes);
}

TEST_P(OptionStreams, KeepTheSpacingRule) {
    SpacingTable spacing;
    for (int32_t part : kParts) {
        // Starts from what the part sees at this point and changes each value in it, so the three
        // sets end up different from each other.
        SpacingRuleValues values = spacing.GetValues(part);
#define SPACING(key, type, initial) values.key = Other<type>(values.key);
#include "score/housestyle/spacing_rules.inc"
        spacing.SetValues(values, EditContext(part));
    }
    const std::vector<uint8_t> bytes = Write(spacing, GetParam());
    SpacingTable reread;
    Read(reread, bytes);
    for (int32_t part : kParts) {
        EXPECT_EQ(spacing.GetValues(part), reread.GetValues(part));
        // Compares a computed width too: 384 lies between two note values and so draws on more
        // than one of the stored ones.
        EXPECT_EQ(spacing.GetWidth(part, 0, 384), reread.GetWidth(part, 0, 384)) << part;
    }
    EXPECT_TRUE(Write(reread, GetParam()) == bytes);
}

// Older forms of the file hold some rules in other ways, and lack others.
TEST(OlderForms, KeepTheRulesThatTheyKnow) {
    const EditContext edit;
    MusicOptions rules;
    rules.SetNoteDotGap(21, edit);
    rules.SetTimeSignatureTextStyle(StyleIds::TextSystemTimesigLarge, edit);
    // 0 is a proper value here and has to come back as such, not be taken for one that is missing.
    rules.SetArticulationXPos(0, edit);
    rules.SetTieAboveFirstGap(12, edit);
    rules.SetTieAboveVertGap(10, edit);
    rules.SetMultiRestStyle(1, edit);
    rules.SetShowBarRests(false, edit);
    for (int saveKind : {1, 2, 3}) {
        MusicOptions reread;
        Read(reread, Write(rules, false, saveKind));
        EXPECT_EQ(reread.GetNoteDotGap(), 21) << saveKind;
        EXPECT_EQ(reread.GetTimeSignatureTextStyle(kFullScore), StyleIds::TextSystemTimesigLarge);
        EXPECT_EQ(reread.GetArticulationXPos(), 0) << saveKind;
        // Only gaps above were set, yet those below are asked for: the 12 of the first gap above
        // is expected as the second gap below, and the 10 as the vertical one.
        EXPECT_EQ(reread.GetTieBelowSecondGap(), 12) << saveKind;
        EXPECT_EQ(reread.GetTieBelowVertGap(), 10) << saveKind;
        EXPECT_EQ(reread.GetMultiRestStyle(kFullScore), 1) << saveKind;
        EXPECT_FALSE(reread.GetShowBarRests(kFullScore)) << saveKind;
        // Part 3 was never set up, so this and the next line show what a part gets when the file
        // says nothing about it.
        EXPECT_FALSE(reread.GetUseScorePageBreaksInPart(3)) << "as it was before there was a rule";
        EXPECT_TRUE(reread.GetShowPartNameOnFirstPage(3)) << "its text shows it";
    }
}

// Damaged values must not reach layout, which divides by them.
TEST(OptionStreamsOfDamagedFiles, MendWhatIsDividedBy) {
    MusicOptions rules;
    const EditContext edit;
    // A scale of 0 is expected to come back as 1, in the score as well as in a part with its own
    // value.
    rules.SetSmallStaveScale(0, edit);
    rules.SetCueNoteScale(0, EditContext(4));
    MusicOptions reread;
    Read(reread, Write(rules));
    EXPECT_EQ(reread.GetSmallStaveScale(kFullScore), 1);
    EXPECT_EQ(reread.GetCueNoteScale(4), 1);

    ScoreOptions options;
    // A negative zoom is mended to 1 as well, not just a zero.
    options.SetSavedZoom(PartSelection(), 0, -3);
    ScoreOptions rereadOptions;
    Read(rereadOptions, Write(options));
    EXPECT_EQ(rereadOptions.GetSaveZoomFactor(kFullScore), 1);
}

TEST(SpacingTable, InterpolatesBetweenNoteValues) {
    SpacingTable spacing;
    const struct {
        // Widths between two note values lie in proportion: 384 is halfway from 256 to 512, so its
        // width is 132 + (200 - 132) / 2 = 166. No distance at all still has a width, 48.
        int from;
        int to;
        int width;
    } cases[] = {
        {0, 256, 132}, {0, 384, 166},  {0, 512, 200},  {0, 1024, 272}, {0, 85, 81},
        {0, 7, 52},    {0, 4096, 367}, {-1, 256, 384}, {0, 0, 48},
    };
    for (const auto& c : cases)
        EXPECT_EQ(spacing.GetWidth(kFullScore, c.from, c.to), c.width) << c.from << " " << c.to;

    // Downwards the quotients are rounded down too.
    SpacingRuleValues values = spacing.GetValues(kFullScore);
    // Now the widths fall towards the quarter. 248 is just short of 256 and already has the full
    // 90, since the fraction is rounded down and not towards zero.
    values.Quarter = 90;
    spacing.SetValues(values, EditContext());
    EXPECT_EQ(spacing.GetWidth(kFullScore, 0, 136), 95);
    EXPECT_EQ(spacing.GetWidth(kFullScore, 0, 248), 90);

    // A part has one width of its own, and the others of the score.
    constexpr int32_t part = 3;
    SpacingRuleValues own = values;
    own.Half = 300;
    // The part is given a whole set, but only Half differs from the score. The quarter of 90 must
    // not become the part's own, as the next lines show when the score goes to 120 and the part
    // follows.
    spacing.SetValues(own, EditContext(part));
    values.Quarter = 120;
    spacing.SetValues(values, EditContext());
    EXPECT_EQ(spacing.GetWidth(part, 0, 256), 120);
    EXPECT_EQ(spacing.GetWidth(part, 0, 512), 300);

    // What was undone there leaves no trace.
    Transaction step{String(u"Edit")};
    own.Quarter = 100;
    // The transaction is passed directly, without a history, and records the change so that it can
    // be undone below.
    spacing.SetValues(own, EditContext(part, &step));
    EXPECT_EQ(spacing.GetWidth(part, 0, 256), 100);
    step.Undo(EditContext());
    EXPECT_EQ(spacing.GetWidth(part, 0, 256), 120);
    values.Quarter = 130;
    // Seeing 120 again after the undo is not enough, as the part could have kept that as its own
    // value. It follows the score to 130 only if the value was really removed.
    spacing.SetValues(values, EditContext());
    EXPECT_EQ(spacing.GetWidth(part, 0, 256), 130);
}

} // namespace
