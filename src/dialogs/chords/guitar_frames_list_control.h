#pragma once

#include "dialogs/controls/style_list_control.h"

#include <memory>
#include <vector>

class GuitarFrame;
class TreeNode;

// The numbered chord diagrams of a map file. Those that the score has no strings or styles for keep
// their place, and what the file says of them.
class GuitarFramesListControl : public StyleListControl {
public:
    GuitarFramesListControl(EventWindow* dialog, ListViewControlCallback* callback, int id,
                            Music& music, const TreeNode* frames);
    ~GuitarFramesListControl() override;

    std::unique_ptr<TreeNode> Write() const;
    int GetFrameCount() const { return static_cast<int>(entries_.size()); }
    void RemoveSelected();

    void OnMeasureItem(int controlId, int& width, int& height) override;

private:
    struct Entry {
        std::unique_ptr<TreeNode> node;
        std::shared_ptr<GuitarFrame> frame; // null for one that cannot be shown
    };

    void DrawEntry(MusicPainter& painter, int row, int width, int height) override;

    std::vector<Entry> entries_;
};
