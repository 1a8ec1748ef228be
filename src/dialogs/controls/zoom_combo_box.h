#pragma once

#include "gui/controls/gui_combo_box.h"

struct ZoomSetting;

// Shows how large a score is, as a percentage or as what fits into the window, and lets the user
// choose or type another size.
class ZoomComboBox : public GuiComboBox {
public:
    enum class Sizes { All, Few }; // few: whole sizes for pictures

    // Of a dialog.
    ZoomComboBox(EventWindow* dialog, ComboBoxCallback* callback, int id, Sizes sizes = Sizes::All);
    ZoomComboBox(EventWindow* parent, ComboBoxCallback* callback, int id, int width, int height);

    ZoomSetting GetZoom() const;
    void SetZoom(const ZoomSetting& zoom);
    bool Shows(const ZoomSetting& zoom) const;
    bool IsDroppedDown() const;

    // Its field takes whole numbers alone; the keys of the list are taken while that is open.
    bool OnKeyDown(KeyCode key, int repeat) override;
    bool OnKeyUp(KeyCode key) override;
    bool OnChar(WChar character) override;
    bool OnParentCommand(int code) override;

private:
    void Fill(Sizes sizes);
};
