#pragma once

#include "dialogs/controls/music_combo_box.h"

// The symbols that a bar's rest can be drawn with.
class BarRestComboBox : public MusicComboBox {
public:
    using MusicComboBox::MusicComboBox;

    void SetMusic(Music& music) override;

    void SetSymbol(int symbol); // by its number in the house style; one that is not listed: none
    int GetSymbol() const;      // -1: none is chosen

private:
    void DrawEntry(MusicPainter& painter, int row, int width, int height) const override;
};
