#pragma once

// Where the program finds the menus of resources/menus/main.menu that it fills or switches.
namespace MenuPlace {

// In the menu bar.
constexpr int kFile = 0;
constexpr int kEdit = 1;
constexpr int kNotes = 3;
constexpr int kCreate = 4;
constexpr int kPlay = 5;
constexpr int kLayout = 6;
constexpr int kPlugins = 8;

// Which of the sub-menus of its menu it is.
constexpr int kRecentFiles = 0;
constexpr int kFilters = 4;
constexpr int kTexts = 4;
constexpr int kStaveTexts = 0; // in that one
constexpr int kPageTexts = 1;
constexpr int kSpecialTexts = 2;
constexpr int kOtherObjects = 5;
constexpr int kStaveTypes = 2; // in that one

} // namespace MenuPlace
