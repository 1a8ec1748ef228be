/*
 * Carries music from one score to another through the file clipboard and checks that what arrives
 * belongs to the target. Both tests build the source in an inner block, select, copy and store
 * there, and let the source be destroyed before the target loads and pastes. Whatever still
 * pointed into the source would then dangle. The clipboard is a shared object reached through
 * Get(), so each Load depends on the Store before it.
 */
#include "document/file_clipboard.h"

#include "document/score.h"
#include "score/clipboard/paster.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/numbered_style_edits.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/style_edits.h"
#include "score/housestyle/text_style.h"
#include "score/music_extras.h"
#include "score/selection/music_selection_list.h"
#include "score/text/text_item.h"
#include "support/sample_items.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

// What was copied refers to its own score, which may be closed long before it is pasted.
TEST(FileClipboardTest, PastedMusicBelongsToItsNewScore) {
    const EditContext building;
    Score targetScore;
    Music& target = targetScore.GetMusic();
    BuildEmptyScore(target, 2, 4);
    {
        Score sourceScore;
        Music& source = sourceScore.GetMusic();
        BuildEmptyScore(source, 2, 4);
        GraphicDataList& pictures = source.GetExtras().graphics;
        // The picture has to be in the list before SampleItems is called, which gets the list for
        // its graphic.
        pictures.push_back(std::make_unique<GraphicData>(TVArray<GuiColor>(6), 3, 4.0F, 4.0F));
        for (const auto& item : SampleItems(source.GetHouseStyle(), pictures)) {
            // System objects belong on the system stave, the others go on stave 0; all stand in
            // bar 2 and are pasted at bar 3.
            StaveBase& home =
                source.GetStave(item->IsSystemObject() ? Music::kSystemStaveNumber : 0);
            Bar& bar = *home.GetBarAt(2);
            bar.AddItem(item);
            source.GetSelectionList().AddItem(home, bar, *item, 0, building);
        }
        CopiedMusic copied;
        ASSERT_TRUE(CopySelection(source, PartSelection(), copied));
        FileClipboard::Get().Store(copied, sourceScore);
    }
    {
        // The source score is gone by now. Load gets the target, so that the items can refer to
        // its styles and pictures.
        const CopiedMusic copied = FileClipboard::Get().Load(targetScore, building);
        ASSERT_FALSE(copied.entries.empty());
        EXPECT_TRUE(Paster(target, building).Paste(copied, {.stave = 0, .bar = 3}).isPasted);
    }

    const GraphicDataList& pictures = target.GetExtras().graphics;
    ASSERT_EQ(pictures.size(), 1U);
    int found = 0;
    for (const Item* item : target.GetStaveAt(0).GetBarAt(3)->Items()) {
        if (item->TypeId() == TypeCode::Graphic) {
            ++found;
            // Compares addresses: the graphic must use the picture in the target's own list, and
            // an equal one elsewhere isn't enough.
            EXPECT_EQ(static_cast<const Graphic*>(item)->GetData(), pictures[0].get());
        }
        if (item->TypeId() == TypeCode::Text) {
            ++found;
            const StyledString& text = static_cast<const Text*>(item)->GetStyledString();
            EXPECT_TRUE(text.HasWildcards(PartSelection(), true));
        }
    }
    // One graphic and one text are expected; without this count, a paste that lost them would skip
    // the checks in the loop and pass.
    EXPECT_EQ(found, 2);
}

// A style, symbol and notehead of a user's own, all numbered 1 in their score.
void MakeOwnStyles(HouseStyle& house, const String& name, uint8_t character) {
    const EditContext edit;
    // The part goes into the house style first, because the whole symbol refers to it by its
    // position in the symbol list.
    Symbol& part = AddNumberedStyle(
        house,
        std::make_unique<Symbol>(name + u" part", character,
                                 house.TextStyles().Find(StyleIds::TextStaffSymbolSpecial), 0, 0),
        edit);
    auto symbol = std::make_unique<Symbol>(name, 0, nullptr, 0, 0);
    symbol->AddSubSymbol(SubSymbol(static_cast<uint16_t>(house.Symbols().PositionOf(part)), 3, 4));
    Symbol& whole = AddNumberedStyle(house, std::move(symbol), edit);

    // Clef, line and stave type start as copies of styles the house already has, and Derive gives
    // each a new id. They are told apart by their names, which is what the tests count.
    auto clef = std::make_unique<ClefStyle>(*house.ClefStyles().Find(StyleIds::ClefBass));
    clef->SetName(name);
    // The clef and the notehead below share one symbol, so a paste has to bring it once for both,
    // together with the part inside it.
    clef->SetSymbol(&whole);
    AddStyle(house.ClefStyles(), std::move(clef), NewStyleId::Derive, edit);
    auto line = std::make_unique<LineStyle>(*house.LineStyles().Find(StyleIds::LineStaffTuplet));
    line->SetName(name);
    AddStyle(house.LineStyles(), std::move(line), NewStyleId::Derive, edit);
    auto type = std::make_unique<StaveType>(house.StaveTypes().At(0));
    type->SetName(name);
    AddStyle(house.StaveTypes(), std::move(type), NewStyleId::Derive, edit);
    auto head = std::make_unique<NoteStyle>(name);
    head->SetNotehead(NoteStyle::Black, &whole);
    AddNumberedStyle(house, std::move(head), edit);
}

TEST(FileClipboardTest, OwnStylesGoAlongOnceAndKeepTheirLooks) {
    const EditContext edit;
    Score targetScore;
    Music& target = targetScore.GetMusic();
    BuildEmptyScore(target, 1, 8);
    HouseStyle& house = target.GetHouseStyle();
    MakeOwnStyles(house, u"Theirs", 60);
    // Of another kind: the line that comes gets another name.
    auto slur = std::make_unique<LineStyle>(*house.LineStyles().Find(StyleIds::LineStaffSlurUp));
    // Has the name of the source's line style but starts from a slur instead of a tuplet line, so
    // the two can't be taken for the same style.
    slur->SetName(u"Mine");
    AddStyle(house.LineStyles(), std::move(slur), NewStyleId::Derive, edit);
    {
        Score sourceScore;
        Music& source = sourceScore.GetMusic();
        BuildEmptyScore(source, 1, 2);
        HouseStyle& own = source.GetHouseStyle();
        // No item uses these. They stand before "Mine" in the source's lists, so a paste that took
        // along too much, or the wrong style, shows in the counts or in the character 70.
        MakeOwnStyles(own, u"Unused", 70);
        MakeOwnStyles(own, u"Mine", 61);
        Stave& stave = source.GetStaveAt(0);
        Bar& bar = *stave.GetBarAt(1);
        bar.AddItem(std::make_shared<Clef>(own.ClefStyles().FindByName(u"Mine"), 0));
        bar.AddItem(std::make_shared<StaveTypeChange>(own.StaveTypes().FindByName(u"Mine"), 0));
        bar.AddItem(std::make_shared<OctavaLine>(0, 1, 512, own.LineStyles().FindByName(u"Mine")));
        bar.AddItem(std::make_shared<SymbolItem>(
            &own.Symbols().At(own.Symbols().PositionOfName(u"Mine")), 0, 1, 0, 0, 0));
        const auto chord = MakeChord(0, {30});
        // MakeOwnStyles adds its notehead last, so after the second call size - 1 is the number of
        // "Mine".
        chord->BuildNotes()[0].SetNoteStyle(static_cast<int>(own.NoteStyles().size()) - 1);
        bar.AddItem(chord);
        source.GetSelectionList().SelectRange(SelectionRange(0, 1, kBarStart, 0, 1, kBarEnd), edit);
        CopiedMusic copied;
        ASSERT_TRUE(CopySelection(source, PartSelection(), copied));
        FileClipboard::Get().Store(copied, sourceScore);
    }
    // The second paste finds the styles that the first one brought and must use them again instead
    // of adding more.
    for (int bar : {2, 5}) {
        const CopiedMusic copied = FileClipboard::Get().Load(targetScore, edit);
        ASSERT_TRUE(Paster(target, edit).Paste(copied, {.stave = 0, .bar = bar}).isPasted);
    }

    const auto count = [](const auto& styles, const String& name) {
        return std::count_if(styles.begin(), styles.end(),
                             [&](const auto& style) { return style->GetName() == name; });
    };
    for (const WChar* name : {u"Mine", u"Theirs", u"Unused"}) {
        const int expected = String(name) == u"Unused" ? 0 : 1;
        EXPECT_EQ(count(house.ClefStyles(), name), expected);
        // The one "Mine" here is the target's own slur; the line that came along is counted below
        // as "Mine (2)".
        EXPECT_EQ(count(house.LineStyles(), name), expected);
        EXPECT_EQ(count(house.StaveTypes(), name), expected);
        EXPECT_EQ(count(house.Symbols(), name), expected);
        EXPECT_EQ(count(house.NoteStyles(), name), expected);
    }
    EXPECT_EQ(count(house.LineStyles(), u"Mine (2)"), 1);
    // A third name would mean that the second paste didn't recognise the line renamed by the
    // first.
    EXPECT_EQ(count(house.LineStyles(), u"Mine (3)"), 0);
    const Symbol& symbol = house.Symbols().At(house.Symbols().PositionOfName(u"Mine"));
    ASSERT_EQ(symbol.SubSymbols().size(), 1U);
    ASSERT_TRUE(symbol.SubSymbols()[0].symbol);
    // The characters tell the parts apart: 61 is that of "Mine", 60 of "Theirs" and 70 of
    // "Unused".
    EXPECT_EQ(symbol.SubSymbols()[0].symbol->GetCharacter(), 61);
    EXPECT_EQ(house.ClefStyles().FindByName(u"Mine")->GetSymbol(), &symbol);
    // Bar 5 holds the second paste, whose items must refer to the styles that came with the first.
    for (const Item* item : target.GetStaveAt(0).GetBarAt(5)->Items()) {
        if (item->TypeId() == TypeCode::Clef) {
            EXPECT_EQ(static_cast<const Clef*>(item)->GetClefStyle(PartSelection())->GetName(),
                      u"Mine");
        }
        if (item->TypeId() != TypeCode::NoteRest) continue;
        const auto& chord = static_cast<const NoteRest&>(*item);
        // Rests are NoteRests as well and have no first note to ask.
        if (chord.HasNotes()) {
            EXPECT_EQ(house.GetNoteStyle(chord.Notes()[0].NoteStyle()).GetName(), u"Mine");
        }
    }
}

} // namespace
