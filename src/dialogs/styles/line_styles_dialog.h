/*
 * Offers the line styles of a score in two lists that report to the same callbacks.
 * StylesDialog::OnCommand brings the new, edit and delete buttons to the overrides here, and the
 * caller reads the choice through GetChosenId.
 */
#pragma once

#include "dialogs/styles/styles_dialog.h"
#include "gui/controls/list_view_control_callback.h"
#include "score/housestyle/style_id.h"

#include <memory>

class LineStyle;
class LineStyleListControl;
class Music;
class ScoreView;

// The lines of a score: to put one into the music, or to change them. Every change is a step to
// undo.
class LineStylesDialog : public StylesDialog, public ListViewControlCallback {
public:
    enum class Form : bool { Create, HouseStyle };

    LineStylesDialog(ScoreView& view, Form form);
    // The lists are held by types that are only declared here, so the destructor has to be defined
    // where both are complete.
    ~LineStylesDialog() override;

    // Refers to a member, so copy it if it must outlive the dialog.
    const StyleId& GetChosenId() const { return chosen_; } // not set: none

    void BuildControls() override;
    void OnMeasureItem(int controlId, int& width, int& height) override;
    void OnListViewSelectionChanged(ListViewControl* list) override;
    void OnListViewDoubleClicked(ListViewControl* list) override;

private:
    LineStyle* GetSelectedStyle() const;
    void UpdateButtons();
    void RememberSelection();
    void Refill(const StyleId& selected);

    void Accept() override;
    void ChooseSelected();
    void MakeNew() override;
    void EditSelected() override;
    void DeleteSelected() override;

    ScoreView& view_;
    Music& music_;
    const Form form_;
    std::unique_ptr<LineStyleListControl> staveLines_;
    std::unique_ptr<LineStyleListControl> systemLines_;
    bool isSelecting_ = true;
    StyleId chosen_;
};
