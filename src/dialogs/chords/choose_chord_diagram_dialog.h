#pragma once

#include "components/vlm_chord_generator.h"
#include "gui/controls/combo_box_callback.h"
#include "gui/controls/list_view_control_callback.h"
#include "gui/dialogs/gui_dialog.h"
#include "score/chords/chord_name.h"

#include <memory>

class ChordLibrariesCombo;
class EditContext;
class FrameListControl;
class GuiComboBox;
class GuitarFrame;
class StaveType;

// Offers the shapes of a chord, and lets the user draw others.
class ChooseChordDiagramDialog : public GuiDialog,
                                 public ListViewControlCallback,
                                 public ComboBoxCallback {
public:
    // `existing`: the diagram that is to be replaced; null for a new one, which begins with the
    // chord, or with the last one that was asked for.
    ChooseChordDiagramDialog(GuiWindow* parent, Music& music, const GuitarFrame* existing,
                             const ChordName& chord = ChordName());
    ~ChooseChordDiagramDialog() override;

    const std::shared_ptr<GuitarFrame>& GetChosenFrame() const { return chosen_; }

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnListViewSelectionChanged(ListViewControl* list) override;
    void OnListViewDoubleClicked(ListViewControl* list) override;
    void OnComboSelectionChanged(GuiComboBox* combo) override;

private:
    void FillChord();
    void FillStaveTypes();
    void FillSpans();
    StaveType* GetStaveType() const;
    ChordName GetChord() const;

    void ShowSources();
    void Regenerate();
    void ShowFrames(int selected);
    void UpdateButtons();
    bool HasFingerings() const;
    void ShowLibrary(const String& name);
    void TakeShownLibrary();
    void SwitchLibrary(const String& listedName);

    void Edit(const GuitarFrame& frame);
    void EditSelected();
    void MakeNew();
    void KeepSelected(bool isKept); // in the chosen library
    void ChooseLibraries();
    void Accept(const GuitarFrame& frame);
    void AcceptSelected();
    void RememberSettings() const;
    void SetSpan(int span, const EditContext& edit);
    int TakeBackSpan(); // answers what it was

    Music& music_;
    const GuitarFrame* const existing_;
    const ChordName firstChord_;
    const int oldSpan_; // of the score's rules
    const int oldFrets_;
    VlmChordGenerator generator_;
    std::shared_ptr<GuitarFrame> chosen_;
    std::unique_ptr<GuiComboBox> root_;
    std::unique_ptr<GuiComboBox> type_;
    std::unique_ptr<GuiComboBox> bass_;
    std::unique_ptr<GuiComboBox> staveTypes_;
    std::unique_ptr<GuiComboBox> span_;
    std::unique_ptr<ChordLibrariesCombo> libraries_;
    std::unique_ptr<FrameListControl> list_;
};
