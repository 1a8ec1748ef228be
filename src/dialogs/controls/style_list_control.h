#pragma once

#include "dialogs/controls/music_picture_painter.h"
#include "gui/controls/list_view_control.h"

class GuiFont;
class ShortcutTable;

// A list whose rows are small pictures of music: a clef, a key, a line ... with the key that creates
// each. Lengths are those of the score, 1/32 spaces with y upwards.
class StyleListControl : public ListViewControl {
public:
    // `scale`: how many 1/32 spaces a pixel shows.
    StyleListControl(EventWindow* dialog, ListViewControlCallback* callback, int id, Music& music,
                     int scale, const ShortcutTable* shortcuts = nullptr);

    void SetMusic(Music& music) { pictures_.SetMusic(music); }

    void OnDrawItem(int row, GraphicSurface& surface, const RECT& place, UINT state,
                    UINT_PTR data) override;

protected:
    Music& GetMusic() const { return pictures_.GetMusic(); }
    // The origin is the lower left corner of the row.
    virtual void DrawEntry(MusicPainter& painter, int row, int width, int height) = 0;
    // The text of a row: the key that creates its entry.
    virtual void DrawLabel(MusicPainter& painter, int row, int width, int height) const;
    // Whose key is shown; 0: none.
    virtual int GetEntryCommand(int /*row*/) const { return 0; }
    // What the key at the right leaves no picture; it can be more than the key of the row needs.
    virtual int GetKeyRoom(int row) const { return MeasureKey(row); }
    int MeasureKey(int row) const; // 0: it has none
    // Five lines, from the lowest.
    static void DrawStave(MusicPainter& painter, int left, int right, int lowestLine);

private:
    String GetKeyText(int row) const;
    GuiFont GetKeyFont() const;

    MusicPicturePainter pictures_;
    const int scale_;
    const ShortcutTable* const shortcuts_; // null: no keys are shown
};
