/*
 * Merges styles and symbols of one house style into another and checks which entries are replaced,
 * added, renamed or left alone. Angles and character numbers serve as marks that show where an
 * entry came from. Merges made with the fixture's edit are gathered in its transaction, and
 * UndoAll takes them back together. Several tests merge twice, because a repeated import must not
 * add the same entries again.
 */
#include "score/edit_context.h"
#include "score/housestyle/default_house_style.h"
#include "score/housestyle/house_style_merge.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/text_style.h"
#include "score/undo/transaction.h"

#include <gtest/gtest.h>

namespace {

const StyleId kTitle(u"text.user.0000001");
const StyleId kSubtitle(u"text.user.0000002");

// Each style made here is named "Title", whatever its id, so that adding a second one makes the
// names collide. The flags tell the kind of text.
TextStyle& AddText(StyleTable<TextStyle>& table, const StyleId& id, int angle,
                   uint32_t flags = TextStyle::StaffText) {
    auto style = std::make_unique<TextStyle>(id, u"Title");
    style->SetAngle(angle);
    style->SetFlags(flags);
    return *table.Add(std::move(style));
}

class HouseStyleMerge : public testing::Test {
protected:
    void UndoAll() {
        Transaction redo{String(u"Undo")};
        step.Undo(EditContext(kFullScore, &redo));
    }
    // The edit context is given the address of this transaction, which is how a merge made with it
    // can be undone by UndoAll.
    Transaction step{String(u"Merge")};
    EditContext edit{kFullScore, &step};
    HouseStyle house;
    HouseStyle other;
};

TEST_F(HouseStyleMerge, ReplacesAndAddsAsAsked) {
    // The title exists on both sides with angles 1 and 2, and the subtitle only in the source.
    // Replace gives 2, the other modes leave 1. AddCompulsory doesn't bring the subtitle, as it is
    // a user's style. Where it is added, it becomes "Title (2)" since its name is taken.
    for (const MergeMode mode : {MergeMode::AddNew, MergeMode::AddCompulsory, MergeMode::Replace}) {
        StyleTable<TextStyle> table;
        AddText(table, kTitle, 1);
        StyleTable<TextStyle> source;
        AddText(source, kTitle, 2);
        AddText(source, kSubtitle, 3);
        MergeStyles(table, source, mode, EditContext());
        EXPECT_EQ(table.Find(kTitle)->GetAngle(), mode == MergeMode::Replace ? 2 : 1);
        const TextStyle* const added = table.Find(kSubtitle);
        ASSERT_EQ(added != nullptr, mode != MergeMode::AddCompulsory);
        EXPECT_TRUE(!added || added->GetName() == u"Title (2)"_s);
    }
}

TEST_F(HouseStyleMerge, KeepsStylesOfAnotherKind) {
    AddText(house.TextStyles(), kTitle, 1);
    // The id is the same but the flags are 0, so this isn't staff text. Even Replace has to leave
    // the style of the house as it was.
    AddText(other.TextStyles(), kTitle, 2, 0);
    MergeStyles(house.TextStyles(), other.TextStyles(), MergeMode::Replace, edit);
    EXPECT_EQ(house.TextStyles().Find(kTitle)->GetAngle(), 1);
}

// The name was taken, so that the style got another one.
TEST_F(HouseStyleMerge, ARenamedStyleIsFoundTheNextTime) {
    StyleTable<TextStyle>& table = house.TextStyles();
    AddText(table, StyleIds::TextSystemPageAlignedTitle, 1);
    AddText(other.TextStyles(), kTitle, 2);
    for (int i = 0; i < 2; ++i)
        MergeStyles(table, other.TextStyles(), MergeMode::AddNew, edit);
    ASSERT_EQ(table.Count(), 2);
    other.TextStyles().Find(kTitle)->SetAngle(3);
    // The id finds the style even though the names no longer agree. It takes the new angle and
    // keeps the name it was given here, as "Title" is still in use.
    MergeStyles(table, other.TextStyles(), MergeMode::Replace, edit);
    ASSERT_EQ(table.Count(), 2);
    EXPECT_EQ(table.Find(kTitle)->GetAngle(), 3);
    EXPECT_EQ(table.Find(kTitle)->GetName(), u"Title (2)"_s);
}

TEST_F(HouseStyleMerge, SymbolsGoByNumberAndNoteStylesByName) {
    const auto symbol = [](const WChar* name, uint8_t character) {
        return std::make_unique<Symbol>(name, character, nullptr, 0, 0);
    };
    // At position 0 New takes the place of Old in spite of the other name, and Second is added
    // behind it.
    house.Symbols().Add(symbol(u"Old", 65));
    other.Symbols().Add(symbol(u"New", 66));
    other.Symbols().Add(symbol(u"Second", 67));
    MergeSymbols(house, other.Symbols(), true, edit);
    ASSERT_EQ(house.Symbols().Count(), 2);
    EXPECT_EQ(house.Symbols().At(0).GetCharacter(), 66);

    // Two note styles of the source share a name. The first merge makes Cross and Cross (2), and
    // the second must recognise both.
    for (int i = 0; i < 2; ++i)
        other.NoteStyles().push_back(std::make_unique<NoteStyle>(u"Cross"));
    for (int i = 0; i < 2; ++i)
        MergeNoteStyles(house, other.NoteStyles(), true, edit);
    ASSERT_EQ(house.NoteStyles().size(), 2u) << "the second time adds nothing";
    EXPECT_EQ(house.NoteStyles()[1]->GetName(), u"Cross (2)"_s);

    UndoAll();
    EXPECT_TRUE(house.NoteStyles().empty());
    ASSERT_EQ(house.Symbols().Count(), 1);
    EXPECT_EQ(house.Symbols().At(0).GetCharacter(), 65);
}

// Importing a style again brings what was changed in it since.
TEST_F(HouseStyleMerge, AUsersSymbolIsReplacedWhereNameAndPlaceAgree) {
    // The built-in places are filled first, so that the named symbol counts as a user's. A second
    // call for the same table finds them full and only adds its symbol.
    const auto fill = [](SymbolList& symbols, const WChar* name, uint8_t character) {
        while (symbols.Count() < kBuiltInSymbolCount)
            symbols.Add(std::make_unique<Symbol>(u"Built in", 1, nullptr, 0, 0));
        symbols.Add(std::make_unique<Symbol>(name, character, nullptr, 0, 0));
    };
    const SymbolList& symbols = house.Symbols();
    fill(house.Symbols(), u"Bow", 65);
    fill(other.Symbols(), u"Bow", 66);
    fill(other.Symbols(), u"Mute", 67);
    // Without replacing, the Bow with 66 is added behind the one with 65, and Mute follows at
    // kBuiltInSymbolCount + 2, the position returned last. This merge isn't recorded, so UndoAll
    // takes back only the next one.
    EXPECT_EQ(MergeSymbols(house, other.Symbols(), false, EditContext()).back(),
              kBuiltInSymbolCount + 2);
    EXPECT_EQ(symbols.At(kBuiltInSymbolCount).GetCharacter(), 65);

    MergeSymbols(house, other.Symbols(), true, edit);
    EXPECT_EQ(symbols.Count(), kBuiltInSymbolCount + 3);
    EXPECT_EQ(symbols.At(kBuiltInSymbolCount).GetCharacter(), 66);
    UndoAll();
    EXPECT_EQ(symbols.At(kBuiltInSymbolCount).GetCharacter(), 65);
}

} // namespace
