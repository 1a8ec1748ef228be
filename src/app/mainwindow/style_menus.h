#pragma once

class GuiMenu;
class HouseStyle;
class VellomarCommandSet;

// Menus that hold the styles of a score, under the names that they have there.

// Creates texts. The common ones have their places; the others go into its sub-menus.
void UpdateTextStyleMenu(GuiMenu& menu, const HouseStyle& style, const VellomarCommandSet& set);

// Changes the type of a stave. The three sub-menus: with pitches, tablature, percussion.
void UpdateStaveTypeMenu(GuiMenu& menu, const HouseStyle& style, const VellomarCommandSet& set);
