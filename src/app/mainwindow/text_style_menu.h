#pragma once

class GuiMenu;
class HouseStyle;
class VellomarCommandSet;

// Fills the menu that creates texts with the text styles of a score, under the names that they have
// there. The common ones have their places; the others go into its sub-menus.
void UpdateTextStyleMenu(GuiMenu& menu, const HouseStyle& style, const VellomarCommandSet& set);
