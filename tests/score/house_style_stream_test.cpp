// The house style in score files.
#include "score/housestyle/default_house_style.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/symbol_category.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_memory.h"

#include "support/damage.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

// The style is written inside a list of its own, which has to be closed before Finish hands over
// the bytes. Read below opens that list again.
std::vector<uint8_t> Write(const HouseStyle& house, bool asText = false) {
    ScoreOutForm form;
    form.text = asText;
    ScoreOutMemory out(form);
    out.BeginList(u"Root", 1);
    house.Serialize(out);
    out.EndList();
    return out.Finish();
}

// The stream is told its score before the style is read. The result refers into that score, so the
// caller has to keep it alive.
const HouseStyle& Read(ScoreInStream& in, Music& music) {
    in.SetMusic(&music);
    in.BeginUnnamedList();
    music.GetHouseStyle().Read(in);
    return music.GetHouseStyle();
}

// The parameter chooses the form: false is typed, true is text.
class HouseStyleStreams : public testing::TestWithParam<bool> {};
INSTANTIATE_TEST_SUITE_P(TypedAndText, HouseStyleStreams, testing::Bool());

TEST_P(HouseStyleStreams, KeepsEveryDefinition) {
    HouseStyle house;
    FillDefaultHouseStyle(house);
    const std::vector<uint8_t> bytes = Write(house, GetParam());

    ScoreInForm form;
    form.allowText = true;
    ScoreInStream in(bytes, form);
    Music music;
    const HouseStyle& reread = Read(in, music);
    EXPECT_EQ(reread.Symbols().Count(), house.Symbols().Count());
    EXPECT_EQ(reread.LineStyles().Count(), house.LineStyles().Count());
    // Writing again what was read has to give the same bytes, which covers definitions that the
    // counts above don't look into. The comparison stands in EXPECT_TRUE so that a failure doesn't
    // print both arrays.
    EXPECT_TRUE(Write(reread, GetParam()) == bytes);
}

TEST(HouseStyleStream, AddsWhatEveryScoreMustHave) {
    HouseStyle house;
    FillDefaultHouseStyle(house);
    house.LineStyles().Remove(StyleIds::LineStaffTrill);
    house.TextStyles().Find(StyleIds::TextSystemTempo)->SetAngle(5);
    const size_t headings = house.SymbolCategories().size();
    std::erase_if(house.SymbolCategories(), [](const auto& each) { return each->Name == u"Jazz"; });
    // Makes sure that exactly one heading went, or the count after reading would prove nothing.
    ASSERT_EQ(house.SymbolCategories().size(), headings - 1);
    ScoreInStream in(Write(house));
    Music music;
    const HouseStyle& reread = Read(in, music);
    EXPECT_EQ(reread.SymbolCategories().size(), headings);
    // The heading that was missing must be put in its place by start index and not just at the
    // end.
    EXPECT_TRUE(std::ranges::is_sorted(reread.SymbolCategories(), {},
                                       [](const auto& each) { return each->StartIndex; }));
    const LineStyle* const trill = reread.LineStyles().Find(StyleIds::LineStaffTrill);
    ASSERT_TRUE(trill);
    // The trill that was added has to use a symbol of the table just read, since its position is
    // looked up there.
    EXPECT_EQ(reread.Symbols().PositionOf(*trill->StartSymbol.symbol), 32);
    // Filling the gaps must not reset a style that the file does have.
    EXPECT_EQ(reread.TextStyles().Find(StyleIds::TextSystemTempo)->GetAngle(), 5);
}

TEST(HouseStyleStream, SurvivesDamage) {
    HouseStyle house;
    FillDefaultHouseStyle(house);
    const int refused = ReadDamaged(Write(house), 100, [](ScoreInStream& in) {
        // A fresh score for each try keeps damage from one out of the next. Extents and a note
        // style are asked for because a bad definition may be read without complaint and do harm
        // only when used.
        Music music;
        const HouseStyle& damaged = Read(in, music);
        for (const auto& symbol : damaged.Symbols())
            symbol->GetExtents(PartSelection());
        damaged.GetNoteStyle(0);
    });
    EXPECT_GT(refused, 50);
}

} // namespace
