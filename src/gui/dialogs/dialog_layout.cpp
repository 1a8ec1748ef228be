#include "gui/dialogs/dialog_layout.h"

#include "gui/dialogs/gui_dialog.h"

#include <algorithm>

DialogLayout::DialogLayout(const GuiDialog& dialog)
    : dialog_(dialog), client_(dialog.GetClientRectangle()) {}

void DialogLayout::Add(int controlId, int ways) {
    followers_.push_back({controlId, ways, GuiWindow(dialog_, controlId).GetRectInParent()});
}

void DialogLayout::Arrange() const {
    const RECT client = dialog_.GetClientRectangle();
    const int dx = client.right - client_.right, dy = client.bottom - client_.bottom;
    for (const auto& [id, ways, place] : followers_) {
        const int width = place.right - place.left + (ways & kGrowsRight ? dx : 0);
        const int height = place.bottom - place.top + (ways & kGrowsDown ? dy : 0);
        GuiWindow(dialog_, id)
            .SetBounds(place.left + (ways & kMovesRight ? dx : 0),
                       place.top + (ways & kMovesDown ? dy : 0), std::max(width, 0),
                       std::max(height, 0));
    }
}
