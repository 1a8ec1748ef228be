// The program finds some sub-menus of resources/menus/main.menu by their order.
#include "app/mainwindow/menu_places.h"
#include "core/text/text.h"
#include "gui/menus/gui_menu.h"
#include "platform/base.h"
#include "platform/menus.h"
#include "support/program_resources.h"

#include <gtest/gtest.h>

#include <map>
#include <vector>

namespace {

class MenuPlaces : public testing::Test {
protected:
    // Members are made in the order in which they are declared below, so library has to stay above
    // menu, which is loaded from it.
    MenuPlaces() : library(LoadProgramResources()), menu(LoadMenu(library, 170)) {}
    ~MenuPlaces() override {
        DestroyMenu(menu);
        FreeLibrary(library);
    }

    HMODULE library;
    HMENU menu;
};

TEST_F(MenuPlaces, SubMenusStandInTheOrderInWhichTheyAreLookedFor) {
    using namespace MenuPlace;
    // The places are counted along the menu bar, so one more menu there would shift those behind
    // it.
    ASSERT_EQ(GetMenuItemCount(menu), 11);
    const struct {
        int place; // in the menu bar
        std::vector<int> numbers;
        UINT item; // that it holds; 0: it is filled by the program
    } cases[] = {
        {kFile, {kRecentFiles}, 20087},
        {kEdit, {kFilters}, 4068},
        {kCreate, {kTexts}, 1336},
        {kCreate, {kTexts, kStaveTexts}, 0},
        {kCreate, {kTexts, kPageTexts}, 1343},
        {kCreate, {kTexts, kSpecialTexts}, 4176},
        {kCreate, {kOtherObjects}, 4187},
        {kCreate, {kOtherObjects, kStaveTypes, 0}, 0}, // pitched
        {kCreate, {kOtherObjects, kStaveTypes, 1}, 0}, // tablature
        {kCreate, {kOtherObjects, kStaveTypes, 2}, 0}, // percussion
    };
    for (const auto& [place, numbers, item] : cases) {
        GuiMenu bar(menu, nullptr);
        // The first step counts along the bar, the later ones count sub-menus, whose number
        // PositionOfSubMenu turns into a position. For percussion the way leads from Create to the
        // other objects, to the stave types and there to number 2, the third sub-menu.
        GuiMenu* found = bar.GetSubMenuAt(place);
        for (const int number : numbers)
            if (found) found = found->GetSubMenuAt(found->PositionOfSubMenu(number));
        // A step that finds nothing leaves found null, and the remaining steps are passed over
        // until this line reports it.
        ASSERT_TRUE(found) << place << ", " << numbers.back();
        EXPECT_TRUE(item ? found->HasItem(item) : found->ItemCount() == 0) << item;
    }
}

// They go together with the item.
TEST_F(MenuPlaces, SeparatorsStandBeforeItemsThatCanGo) {
    const struct {
        int place;
        UINT item;
    } cases[] = {{5, 4873}, {9, 4112}};
    for (const auto& [place, item] : cases) {
        const HMENU holder = GetSubMenu(menu, place);
        int position = 0;
        while (position < GetMenuItemCount(holder) && GetMenuItemID(holder, position) != item)
            ++position;
        // At position 0 nothing stands before the item, and the position - 1 below would be none.
        ASSERT_GT(position, 0);
        EXPECT_TRUE(GetMenuState(holder, static_cast<UINT>(position - 1), MF_BYPOSITION) &
                    MF_SEPARATOR);
    }
}

// Goes down into the sub-menus and counts the other items by number. Separators have the number 0
// and are left out.
void CountItems(HMENU menu, std::map<UINT, int>& counts) {
    for (int i = 0; i < GetMenuItemCount(menu); ++i) {
        if (const HMENU inner = GetSubMenu(menu, i))
            CountItems(inner, counts);
        else if (GetMenuItemID(menu, i) != 0)
            ++counts[GetMenuItemID(menu, i)];
    }
}

// Items are enabled and checked by their numbers, which reach the first alone.
TEST_F(MenuPlaces, EveryCommandStandsOnce) {
    std::map<UINT, int> counts;
    CountItems(menu, counts);
    for (const auto& [item, count] : counts)
        EXPECT_EQ(count, 1) << item;
}

} // namespace
