#pragma once

#include "dialogs/style_list_control.h"

// The noteheads of a score, by their numbers: each in its four lengths.
class NoteStyleListControl : public StyleListControl {
public:
    NoteStyleListControl(EventWindow* dialog, ListViewControlCallback* callback, int id,
                         Music& music);

    void Fill(); // again after every change of the styles

private:
    void DrawEntry(MusicPainter& painter, int row, int width, int height) override;
};
