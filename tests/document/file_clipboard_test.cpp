#include "document/file_clipboard.h"

#include "score/clipboard/paster.h"
#include "score/music_extras.h"
#include "score/selection/music_selection_list.h"
#include "score/text/text_item.h"
#include "support/sample_items.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

// What was copied refers to its own score, which may be closed long before it is pasted.
TEST(FileClipboardTest, PastedMusicBelongsToItsNewScore) {
    const EditContext building;
    Music target;
    BuildEmptyScore(target, 2, 4);
    {
        Music source;
        BuildEmptyScore(source, 2, 4);
        GraphicDataList& pictures = source.GetExtras().graphics;
        pictures.push_back(std::make_unique<GraphicData>(TVArray<GuiColor>(6), 3, 4.0F, 4.0F));
        std::vector<std::shared_ptr<Item>> items = SampleItems(source.GetHouseStyle(), pictures);
        items.push_back(std::make_shared<Text>(
            0, StyledString(u"\\$Title\\", source.GetHouseStyle().TextStyles().Find(
                                               StyleIds::TextStaffTechnique))));
        for (const auto& item : items) {
            StaveBase& home =
                source.GetStave(item->IsSystemObject() ? Music::kSystemStaveNumber : 0);
            Bar& bar = *home.GetBarAt(2);
            bar.AddItem(item);
            source.GetSelectionList().AddItem(home, bar, *item, 0, building);
        }
        CopiedMusic copied;
        ASSERT_TRUE(CopySelection(source, PartSelection(), copied));
        FileClipboard::Get().Store(copied, source);
    }
    {
        const CopiedMusic copied = FileClipboard::Get().Load(target, building);
        ASSERT_FALSE(copied.entries.empty());
        EXPECT_TRUE(Paster(target, building).Paste(copied, {.stave = 0, .bar = 3}).isPasted);
    }

    const GraphicDataList& pictures = target.GetExtras().graphics;
    ASSERT_EQ(pictures.size(), 1U);
    int found = 0;
    for (const Item* item : target.GetStaveAt(0).GetBarAt(3)->Items()) {
        if (item->TypeId() == TypeCode::Graphic) {
            ++found;
            EXPECT_EQ(static_cast<const Graphic*>(item)->GetData(), pictures[0].get());
        }
        if (item->TypeId() == TypeCode::Text) {
            ++found;
            const StyledString& text = static_cast<const Text*>(item)->GetStyledString();
            EXPECT_TRUE(text.HasWildcards(PartSelection(), true));
        }
    }
    EXPECT_EQ(found, 2);
}

} // namespace
