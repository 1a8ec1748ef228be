/*
 * Declares a list view that shows several diagrams in each row. It reads a list owned elsewhere,
 * so Rebuild has to follow each change to that list.
 */
#pragma once

#include "gui/controls/list_view_control.h"

#include <memory>

class GuitarFrameList;
class Music;
class MusicPainter;

// Chord diagrams side by side in rows, to choose one from.
class FrameListControl : public ListViewControl {
public:
    FrameListControl(EventWindow* dialog, ListViewControlCallback* callback, int id, Music& music,
                     const GuitarFrameList& frames);
    // Defined in the source file, where MusicPainter is a complete type, as unique_ptr needs to
    // delete it.
    ~FrameListControl() override;

    int GetSelected() const { return selected_; } // -1: none
    void Select(int index);
    void SetShown(bool names, bool fingerings); // shows them again
    void Rebuild();                             // after the list changed; nothing is selected

    void OnMeasureItem(int controlId, int& width, int& height) override;
    void OnDrawItem(int row, GraphicSurface& surface, const RECT& place, UINT state,
                    UINT_PTR data) override;
    void ItemClicked(POINT client, KeyCode modifiers) override;

protected:
    LRESULT HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    // Cells with names are wider. The count turns an index into a row and cell, so Rebuild must
    // follow when it changes.
    int GetCellsPerRow() const { return showNames_ ? 3 : 5; }
    bool MoveSelection(WPARAM key);

    Music& music_;
    // Not owned: the list must outlive this control.
    const GuitarFrameList& frames_;
    std::unique_ptr<MusicPainter> painter_;
    bool showNames_ = false;
    bool showFingerings_ = false;
    int cellWidth_ = 1; // pixels
    int selected_ = -1;
};
