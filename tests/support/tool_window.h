#pragma once

#include "support/driven_program.h"

#include <gtest/gtest.h>

#include <sstream>
#include <string>

// Whether the running editor shows the tool window with that title. A line of its answer:
// "0x10006  0x10004  GuiPopupWindow  0  1482  782  118  218  shown  Keypad"
inline bool IsShown(DrivenProgram& editor, const std::string& title) {
    std::istringstream windows(editor.Send("idle\nwindows\n"));
    for (std::string line; std::getline(windows, line);)
        if (line.find("\tGuiPopupWindow\t") != std::string::npos && line.ends_with('\t' + title))
            return line.find("\tshown\t") != std::string::npos;
    ADD_FAILURE() << "no window " << title;
    return false;
}
