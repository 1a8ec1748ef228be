#pragma once

#include "graphics/gui_color.h"

class GuiWindow;

// Asks the user for a colour. The colours that he mixes are offered again until the program ends.
class ColourChooser {
public:
    ColourChooser(const GuiWindow& owner, GuiColor colour);

    bool Run(); // false: cancelled, and the colour stays
    GuiColor GetColour() const { return colour_; }

private:
    const GuiWindow& owner_;
    GuiColor colour_;
};
