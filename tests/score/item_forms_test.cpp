#include "score/bar_rest.h"
#include "score/chords/guitar_frame.h"
#include "score/housestyle/default_house_style.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/lines/line_kinds.h"
#include "score/lines/repeat_time_line.h"
#include "score/lines/ritard_line.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/pictures/graphic.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/stave_type_change.h"
#include "score/signatures/time_signature.h"
#include "score/signatures/transposition.h"
#include "score/signatures/tuplet.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_memory.h"
#include "score/symbols/rehearsal_mark.h"
#include "score/symbols/symbol_item.h"

#include <gtest/gtest.h>

namespace {

using Bytes = std::vector<uint8_t>;

class ItemForms : public testing::Test {
protected:
    ItemForms() {
        FillDefaultHouseStyle(house);
        graphics.push_back(std::make_unique<GraphicData>(TVArray<GuiColor>(6), 3, 4.0F, 4.0F));
    }

    Bytes Write(const Item& item, int saveKind = kCurrentSaveKind) {
        ScoreOutForm form;
        form.saveKind = saveKind;
        ScoreOutMemory out(form);
        out.SetList(ScoreList::Symbols, house.Symbols());
        out.SetList(ScoreList::GraphicData, graphics);
        out.WriteRecord(item);
        out.WriteInt32(kEnd);
        return out.Finish();
    }
    std::shared_ptr<Item> Read(const Bytes& bytes) {
        ScoreInStream in(bytes);
        in.SetMusic(&music);
        std::shared_ptr<Item> item = CreateItem(in.ReadObjectType());
        item->Read(in);
        // A value too many or too few, and everything behind it would be misread.
        EXPECT_EQ(in.ReadInt32(), kEnd);
        return item;
    }

    static constexpr int32_t kEnd = 0x2B0B1E5;
    Music music;
    HouseStyle& house = music.GetHouseStyle();
    GraphicDataList& graphics = music.GetExtras().graphics;
};

std::vector<std::shared_ptr<Item>> SampleItems(HouseStyle& house, const GraphicDataList& graphics) {
    const PartSelection part(3);
    const BarEditContext inPart(EditContext(3), 1);
    const BarEditContext edit(EditContext(), 1);
    LineStyle* const ending = house.LineStyles().Find(StyleIds::LineSystemRepeat2nd);
    LineStyle* const line = house.LineStyles().Find(StyleIds::LineStaffTuplet);
    ClefStyle* const bass = house.ClefStyles().Find(StyleIds::ClefBass);
    StaveType* const tab = &house.StaveTypes().At(house.StaveTypes().Count() - 1);

    std::vector<std::shared_ptr<Item>> items;
    const auto add = [&](auto item) {
        items.push_back(item);
        return item;
    };
    add(std::make_shared<Clef>(bass, 256, part))->SetNotRepeatedAtSystemStart(true);
    add(std::make_shared<KeySignature>(-3, false, kBarEnd, true))->SetSharps(2, inPart);
    add(std::make_shared<Transposition>(TransposingInterval{-1, -4}, TransposingInterval{}))
        ->SetEnabledInPart(false, inPart);
    add(std::make_shared<StaveTypeChange>(tab, 512));
    add(std::make_shared<TimeSignature>(7, 8))->SetDrawnBySystem(true, edit);
    add(std::make_shared<TimeSignature>(2, 2, TimeSignature::CutTime));
    const auto barline = add(std::make_shared<SpecialBarline>(BarlineType::EndRepeat));
    barline->GetYPositions()->SetDy(*barline, 2, -40, inPart);
    const auto tuplet = add(std::make_shared<Tuplet>(128, 1, 5, 4, 64, line));
    tuplet->SetNumberFormat(Tuplet::NumberFormat::Ratio, edit);
    tuplet->SetFlipped(true, inPart);
    const auto second = add(std::make_shared<RepeatTimeLine>(kBarStart, 2048, ending));
    second->SetEndDy(1, 16, inPart);
    add(std::make_shared<RitardLine>(0, 512))->SetUsingPercent(false, edit);
    add(std::make_shared<HighLight>(0, kAllVoices, 256));
    add(std::make_shared<OctavaLine>(0, 1, 1024, line));
    add(std::make_shared<PedalLine>(0, 1, 1024, line));
    add(std::make_shared<ArpeggioLine>(256, 2, line, -20, 8));
    add(std::make_shared<GlissandoLine>(0, 1, 128));
    add(std::make_shared<BoxLine>());
    add(std::make_shared<BeamLine>());
    add(std::make_shared<SymbolItem>(&house.Symbols().At(30), 64, 1, 4, -8, 2));
    add(std::make_shared<SystemSymbolItem>(&house.Symbols().At(31), 0, 0, 24));
    add(std::make_shared<RehearsalMark>(0, 9, false));
    const auto frame = add(std::make_shared<GuitarFrame>(tab));
    frame->SetString(1, {120, FrameString::Played});
    frame->SetFingerings(u"x2");
    frame->SetShown(false, true); // no name to show
    add(std::make_shared<Graphic>(graphics[0].get(), 0, 8, 8))->SetXScale(2, inPart);
    add(std::make_shared<BarRest>(768, 2));
    return items;
}

TEST_F(ItemForms, EveryKindSurvivesAFile) {
    for (const auto& item : SampleItems(house, graphics)) {
        SCOPED_TRACE(item->TypeId());
        const Bytes stored = Write(*item);
        const std::shared_ptr<Item> read = Read(stored);
        EXPECT_EQ(read->TypeId(), item->TypeId());
        EXPECT_TRUE(Write(*read) == stored);
        EXPECT_TRUE(Write(*item->Clone()) == stored);
    }
}

TEST_F(ItemForms, EveryKindSurvivesOlderFiles) {
    for (int saveKind = 1; saveKind < kCurrentSaveKind; ++saveKind) {
        for (const auto& item : SampleItems(house, graphics)) {
            SCOPED_TRACE(item->TypeId() * 10 + saveKind);
            const std::shared_ptr<Item> read = Read(Write(*item, saveKind));
            EXPECT_EQ(read->SortKey(), item->SortKey());
        }
    }
}

TEST(RepeatTimeLine, CaptionsNamePasses) {
    const struct {
        const WChar* caption;
        std::vector<int> passes;
    } cases[] = {{u"2.", {2}},           {u"1.-3.", {1, 2, 3}}, {u"1, 2.", {1, 2}}, {u"12.", {2}},
                 {u"1st & 2nd", {1, 2}}, {u"Fine", {}},         {u"3-1", {}}};
    for (const auto& row : cases)
        EXPECT_EQ(ParseEndingNumbers(row.caption), row.passes);
}

TEST(RehearsalMark, CountsOn) {
    const struct {
        int32_t style;
        int32_t number;
        const WChar* text;
    } cases[] = {{RepeatedLetters, 25, u"Z"},
                 {RepeatedLetters, 52, u"AAA"},
                 {LettersWithNumbers, 26, u"A1"},
                 {LettersWithNumbers, 53, u"B2"},
                 {Numbers, 0, u"1"},
                 {BarNumbers, 5, u"17"},
                 {-1, 0, u""}};
    for (const auto& row : cases)
        EXPECT_TRUE(FormatMark(row.style, 17, row.number) == row.text);
    EXPECT_LT(FormatMark(RepeatedLetters, 17, INT32_MAX).Length(), 100);
}

} // namespace
