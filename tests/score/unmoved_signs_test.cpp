/*
 * Checks where staff texts stand after their style gets another default height. One text is put at
 * the default, one at its negative and one 40 units off it, and then the default is moved by 60
 * within one undo step. The first two must follow the style, the third must keep its height, and
 * Undo must bring the old height back.
 */
#include "score/edits/unmoved_signs.h"

#include "score/housestyle/style_edits.h"
#include "score/housestyle/text_style.h"
#include "score/text/text_item.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

// Only the user's own heights stay when a style gets another one, on either side of the stave.
TEST(UnmovedSigns, GoWhereTheirStyleHasThemNow) {
    Music music;
    BuildEmptyScore(music, 1, 4);
    StyleTable<TextStyle>& styles = music.GetHouseStyle().TextStyles();
    TextStyle& style = *styles.Find(StyleIds::TextStaffTechnique);
    constexpr int staveHeight = 128;
    const auto usual = [&] { return style.GetDefaultY(PartSelection(), staveHeight); };
    const int before = usual();
    const auto add = [&](int bar, int dy) -> const Item& {
        return *music.GetStaveAt(0).GetBarAt(bar)->AddItem(
            std::make_shared<Text>(int16_t{0}, StyledString(u"pizz.", &style), kAllVoices,
                                   int16_t{0}, static_cast<int16_t>(dy)));
    };
    const Item& above = add(1, before);
    const Item& below = add(2, -before);
    const Item& moved = add(3, before + 40);
    {
        const ScopedEdit edit(music, u"Look");
        // Made while the style still has its old default; Follow comes after ChangeStyle, when
        // GetDefaultY already gives the new one.
        const UnmovedSigns signs(music);
        TextStyle changed(style);
        EditableTypeOptions position = changed.GetDefaultPosition();
        position.DefaultDy += 60;
        changed.SetDefaultPosition(position);
        ChangeStyle(styles, style, changed, edit);
        signs.Follow(edit);
    }
    // If the default had not changed, the next two checks would pass with nothing moved.
    ASSERT_NE(usual(), before);
    EXPECT_EQ(above.GetDy(PartSelection()), usual());
    EXPECT_EQ(below.GetDy(PartSelection()), -usual());
    EXPECT_EQ(moved.GetDy(PartSelection()), before + 40);
    music.GetHistory().Undo();
    EXPECT_EQ(above.GetDy(PartSelection()), before);
}
