#pragma once

#include "gui/menus/gui_menu.h"

class FontFace;
class GuiFont;
class TextStyle;
struct MusicTerm;
struct MusicTerms;

// The words that can be chosen for a text, each as it will look, with the keys that type them.
class MusicTermsMenu : public GuiMenu {
public:
    MusicTermsMenu(const MusicTerms& terms, const FontFace& musicFont, const TextStyle& style,
                   MenuOwner& owner);

    static int IndexOfId(int id); // of the term; -1: none of them

private:
    void MeasureItem(int command, int item, int& width, int& height) override;
    void DrawItem(int command, GraphicSurface& surface, const RECT& place, bool isSelected,
                  bool isChecked, bool isGreyed) override;
    const MusicTerm* FindTerm(int id) const;
    GuiFont FontOf(const MusicTerm& term) const;

    const MusicTerms& terms_;
    const FontFace& musicFont_;
    const TextStyle& style_;
};
