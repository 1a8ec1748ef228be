#pragma once

#include "dialogs/styles/styles_dialog.h"
#include "gui/controls/list_box_callback.h"
#include "score/housestyle/style_id.h"

#include <memory>
#include <optional>
#include <vector>

class GuiListBox;
class Music;
class ScoreView;
class StaveType;

// The stave types of a score, one kind at a time: makes, changes and deletes them, each as one step
// to undo.
class StaveTypesDialog : public StylesDialog, public ListBoxCallback {
public:
    explicit StaveTypesDialog(ScoreView& view);
    ~StaveTypesDialog() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    void OnListSelectionChanged(GuiListBox*) override { UpdateButtons(); }
    void OnListDoubleClicked(GuiListBox*) override { EditSelected(); }

    const StaveType* GetTypeOfSelection() const; // of the first selected stave; else null
    int GetCategory() const;
    void FillList(const StyleId& selected);
    StaveType* GetSelectedStaveType() const;
    void UpdateButtons();
    // What the user makes of it; none after Cancel.
    std::optional<StaveType> RunEditor(const StaveType& type, const StaveType& draft);

    void MakeNew() override;
    void EditSelected() override;
    void DeleteSelected() override;

    ScoreView& view_;
    Music& music_;
    std::unique_ptr<GuiListBox> list_;
    std::vector<StyleId> ids_; // of the rows: names may be equal
};
