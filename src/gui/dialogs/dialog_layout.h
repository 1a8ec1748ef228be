#pragma once

#include "platform/types.h"

#include <vector>

class GuiDialog;

// Which controls of a dialog follow its right and lower edge while the user sizes it. The others
// stay where they are.
class DialogLayout {
public:
    enum Way { kMovesRight = 1, kMovesDown = 2, kGrowsRight = 4, kGrowsDown = 8 };

    // Reads the places of the dialog and its controls: make it before the dialog is sized.
    explicit DialogLayout(const GuiDialog& dialog);

    void Add(int controlId, int ways);
    void Arrange() const; // to the present size

private:
    struct Follower {
        int id;
        int ways;
        RECT place; // at first
    };

    const GuiDialog& dialog_;
    const RECT client_; // at first
    std::vector<Follower> followers_;
};
