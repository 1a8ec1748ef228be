#pragma once

#include "dialogs/controls/music_picture_painter.h"
#include "gui/controls/gui_combo_box.h"

#include <memory>

// A list that drops down with small pictures of music. The dialog's template has it "drawn".
class MusicComboBox : public GuiComboBox {
public:
    using GuiComboBox::GuiComboBox;

    virtual void SetMusic(Music& music); // whose styles it shows; it has none before
    void ForgetMusic();                  // before the music goes

    void OnDrawItem(int row, GraphicSurface& surface, const RECT& place, UINT state,
                    UINT_PTR data) override;

protected:
    Music& GetMusic() const { return pictures_->GetMusic(); }
    // The origin is the lower left corner of the row.
    virtual void DrawEntry(MusicPainter& painter, int row, int width, int height) const = 0;
    static void DrawCentred(MusicPainter& painter, const Symbol* symbol, int x, int y);
    // Of the frame around what is selected, in pixels.
    static constexpr int kMargin = 2;
    virtual int GetFrameLeft() const { return kMargin; }

private:
    std::unique_ptr<MusicPicturePainter> pictures_;
};
