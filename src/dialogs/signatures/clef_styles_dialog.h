/*
 * Declares a list that draws each clef style on a short stave, and the dialog around it. The
 * dialog owns the list and is also its callback; callers read the chosen style and the repeat
 * setting after it has closed.
 */
#pragma once

#include "dialogs/controls/style_id_list_control.h"
#include "gui/controls/list_view_control_callback.h"
#include "gui/dialogs/gui_dialog.h"
#include "score/housestyle/style_id.h"

class ClefStyleListControl : public StyleIdListControl {
public:
    ClefStyleListControl(EventWindow* dialog, ListViewControlCallback* callback, int id,
                         Music& music);

    StyleId GetChosenId() const { return GetStyleId(GetSelectedIndex()); } // not set: none

private:
    void DrawStyle(MusicPainter& painter, const StyleId& id, int width, int height) override;
};

// Lets the user choose the clef to be created.
class ClefStylesDialog : public GuiDialog, public ListViewControlCallback {
public:
    ClefStylesDialog(GuiWindow* parent, Music& music);
    ~ClefStylesDialog() override;

    const StyleId& GetChosenStyle() const { return chosen_; }
    // Off: later systems do not repeat the clef.
    bool IsRepeated() const;

    void BuildControls() override;
    void OnMeasureItem(int controlId, int& width, int& height) override;
    void OnListViewDoubleClicked(ListViewControl* list) override;

private:
    void Accept() override;

    Music& music_;
    // Null until BuildControls has run, and Accept relies on it.
    std::unique_ptr<ClefStyleListControl> list_;
    // The treble clef until Accept finds a selected row.
    StyleId chosen_;
};
