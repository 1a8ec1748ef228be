// The program finds some sub-menus by their places in resources/menus/main.menu.
#include "core/text/text.h"
#include "platform/base.h"
#include "platform/menus.h"
#include "support/program_resources.h"

#include <gtest/gtest.h>

#include <map>
#include <vector>

namespace {

class MenuPlaces : public testing::Test {
protected:
    MenuPlaces() : library(LoadProgramResources()), menu(LoadMenu(library, 170)) {}
    ~MenuPlaces() override {
        DestroyMenu(menu);
        FreeLibrary(library);
    }

    HMENU SubMenu(const std::vector<int>& places) const {
        HMENU found = menu;
        for (const int place : places)
            found = GetSubMenu(found, place);
        return found;
    }

    HMODULE library;
    HMENU menu;
};

TEST_F(MenuPlaces, SubMenusStandWhereTheyAreLookedFor) {
    ASSERT_EQ(GetMenuItemCount(menu), 11);
    const struct {
        std::vector<int> places;
        UINT item; // that it holds; 0: it is filled by the program
    } cases[] = {
        {{0, 2}, 20087},     // recent files
        {{1, 12}, 4202},     // selecting
        {{1, 13}, 4821},     // hiding
        {{1, 19}, 4268},     // voices
        {{1, 20}, 4068},     // filters
        {{3, 13}, 4258},     // intervals above
        {{3, 14}, 4222},     // intervals below
        {{3, 15}, 21233},    // tuplets
        {{3, 19}, 4283},     // beams
        {{4, 0}, 1212},      // bars
        {{4, 1}, 1321},      // clefs
        {{4, 10}, 1336},     // texts
        {{4, 10, 5}, 0},     // on staves
        {{4, 10, 14}, 1343}, // on pages
        {{4, 10, 16}, 4176}, // drawn by the program
        {{4, 14, 1}, 4187},  // highlights
        {{4, 14, 3}, 0},     // chord diagrams
        {{4, 14, 5, 0}, 0},  // stave types: pitched
        {{4, 14, 5, 1}, 0},  // tablature
        {{4, 14, 5, 2}, 0},  // percussion
        {{5, 13}, 4366},     // video
        {{6, 12}, 1294},     // resetting
        {{6, 13}, 1292},     // aligning
    };
    for (const auto& [places, item] : cases) {
        const HMENU found = SubMenu(places);
        EXPECT_TRUE(found) << places.front() << ", " << places.back();
        const bool holdsIt = GetMenuState(found, item, MF_BYCOMMAND) != UINT32_MAX;
        EXPECT_TRUE(!item || holdsIt) << item;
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
        ASSERT_GT(position, 0);
        EXPECT_TRUE(GetMenuState(holder, static_cast<UINT>(position - 1), MF_BYPOSITION) &
                    MF_SEPARATOR);
    }
}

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
