#pragma once

#include "dialogs/styles/styles_dialog.h"
#include "gui/controls/list_view_control_callback.h"

#include <memory>

class Music;
class NoteStyle;
class NoteStyleListControl;
class ScoreView;

// The noteheads of a score: makes, changes and deletes them, each as one step to undo, and lets the
// user choose one for the notes that are selected.
class NoteStylesDialog : public StylesDialog, public ListViewControlCallback {
public:
    static constexpr int kMostStyles = 64; // notes have no room for higher numbers

    explicit NoteStylesDialog(ScoreView& view);
    ~NoteStylesDialog() override;

    int GetChosenIndex() const { return chosen_; } // -1: none

    void BuildControls() override;
    void OnMeasureItem(int controlId, int& width, int& height) override;
    void OnListViewSelectionChanged(ListViewControl* list) override;
    void OnListViewDoubleClicked(ListViewControl* list) override;

private:
    void UpdateButtons();
    void Refill(int selected);
    void Accept() override;
    void MakeNew() override;
    void EditSelected() override;
    void DeleteSelected() override;

    ScoreView& view_;
    Music& music_;
    std::unique_ptr<NoteStyleListControl> list_;
    int chosen_ = -1;
};
