#pragma once

#include "dialogs/controls/style_id_list_control.h"

class LineStyle;
class VellomarCommandSet;

// The line styles of a score, each drawn as a line, with the key that creates it: those of staves,
// or those of the whole system.
class LineStyleListControl : public StyleIdListControl {
public:
    // Tuplets and syllables bring their own lines: nobody creates one alone.
    enum class Shown : bool { Creatable, All };

    // Without commands no keys are shown.
    LineStyleListControl(EventWindow* dialog, ListViewControlCallback* callback, int id,
                         Music& music, bool isForStaves, Shown shown,
                         const VellomarCommandSet* commands);

    void Fill(); // again, after the styles changed
    LineStyle* GetSelectedStyle() const;

private:
    void AddRow(const LineStyle& style);
    void FindKeyRooms();
    LineStyle* GetStyle(int row) const;

    void DrawStyle(MusicPainter& painter, const StyleId& id, int width, int height) override;
    int GetEntryCommand(int row) const override;
    int GetKeyRoom(int row) const override { return keyRooms_[static_cast<size_t>(row)]; }

    const bool isForStaves_;
    const Shown shown_;
    const VellomarCommandSet* const commands_;
    std::vector<int> keyRooms_; // of the rows
};
