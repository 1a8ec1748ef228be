#pragma once

#include "dialogs/controls/style_list_control.h"

// The noteheads of a score: the number of each, and its four heads on a line.
class NoteStyleListControl : public StyleListControl {
public:
    NoteStyleListControl(EventWindow* dialog, ListViewControlCallback* callback, int id,
                         Music& music);

    void Fill(); // again, after the noteheads changed

private:
    void DrawLabel(MusicPainter& painter, int row, int width, int height) const override;
    void DrawEntry(MusicPainter& painter, int row, int width, int height) override;
};
