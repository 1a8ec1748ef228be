#pragma once

#include "dialogs/controls/music_combo_box.h"

// The noteheads of a score: the number of each, its black head and its half note.
class NoteheadComboBox : public MusicComboBox {
public:
    using MusicComboBox::MusicComboBox;

    void SetMusic(Music& music) override;

private:
    void DrawEntry(MusicPainter& painter, int row, int width, int height) const override;
    int GetFrameLeft() const override { return 22; } // behind the number
};
