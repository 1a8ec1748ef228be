#pragma once

#include "gui/controls/vellomar_list_view_control.h"
#include "gui/controls/vellomar_list_view_control_callback.h"

#include <memory>
#include <vector>

class TreeNode;

// Which chord diagram every character of a chord font stands for.
class GuitarFramesMapControl : public VellomarListViewControl,
                               public VellomarListViewControlCallback {
public:
    struct MapInfo {
        String font;
        int character = 0;
        int mapTo = 0; // the number of the diagram, from 0
    };

    GuitarFramesMapControl(EventWindow* dialog, ListViewControlCallback* callback, int id,
                           const TreeNode* characters);

    std::unique_ptr<TreeNode> Write() const;
    // The text that says what is wrong with the first bad row, which is selected; empty for none.
    String Validate(int frameCount);

    void AddRow();
    void RemoveSelectedRow();
    bool RefersToFrame(int frame) const;
    void RemoveFrameReferences(int frame); // later diagrams move up

private:
    void ListCellEdited(const String& text, int row, int column, intptr_t value) override;
    void ListCellEditMask(int row, int column, EditMask& mask) override;
    void ShowRows();

    std::vector<MapInfo> rows_;
};
