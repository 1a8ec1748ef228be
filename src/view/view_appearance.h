#pragma once

#include "graphics/gui_color.h"

// The paper of the pages and the desk that they lie on, for views of full scores and of parts.
struct ViewAppearance {
    struct Look {
        bool hasTexturedPaper = false; // with the owner's picture
        bool hasTexturedDesk = false;
        GuiColor paper = 0xFFFFFF;
        GuiColor desk = 0xA9B4C2;
    };
    Look score;
    Look parts;
};
