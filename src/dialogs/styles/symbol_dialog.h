/*
 * Declares a modal editor that works on its own copy of a symbol and leaves the score's symbol
 * alone. The caller runs DoModal and, when that returns true, reads the result with GetSymbol and
 * stores it itself, as SymbolsDialog does inside a ScopedEdit. One object receives the callbacks
 * of all its lists and fields.
 */
#pragma once

#include "gui/controls/combo_box_callback.h"
#include "gui/controls/edit_control.h"
#include "gui/controls/list_box_callback.h"
#include "gui/controls/list_view_control_callback.h"
#include "gui/dialogs/gui_dialog.h"
#include "score/housestyle/symbol.h"

#include <memory>

class GuiComboBox;
class GuiListBox;
class Music;
class MusicPainter;
class SpaceEdit;
class SymbolControl;
class SymbolListControl;
class VellomarCommandSet;

// Edits a copy of a symbol: its character, and the other symbols that it is built of.
class SymbolDialog : public GuiDialog,
                     public ListViewControlCallback,
                     public ListBoxCallback,
                     public ComboBoxCallback,
                     public EditControlCallback {
public:
    SymbolDialog(GuiWindow* parent, Music& music, const Symbol& symbol, MusicPainter& painter,
                 const VellomarCommandSet* commands);
    // Defined out of line because the unique_ptr members hold types that are only declared here,
    // and deleting them needs the complete types.
    ~SymbolDialog() override;

    // The reference points into the dialog, so copy the symbol before the dialog goes out of
    // scope.
    const Symbol& GetSymbol() const { return symbol_; }

    void BuildControls() override;
    void OnMeasureItem(int controlId, int& width, int& height) override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    void OnListViewSelectionChanged(ListViewControl* list) override;
    void OnListSelectionChanged(GuiListBox* list) override;
    void OnComboSelectionChanged(GuiComboBox* combo) override;
    void EditLostFocus(EditControl* edit) override;
    void EditChanged(EditControl* edit) override;

    void FillStyles();
    void FillParts(int selected);
    void ShowOffsets(); // of the selected part, else of the symbol's character
    void ApplyOffsets(int controlId);
    void StepOffset(SpaceEdit& field, int step);
    void SetCharacter(int character);
    void AddPart();
    void RemovePart();

    Music& music_;
    // Only a reference: the symbol handed to the constructor must outlive the dialog, even when it
    // is a temporary blank one.
    const Symbol& original_;
    Symbol symbol_;
    MusicPainter& painter_;
    const VellomarCommandSet* const commands_;
    bool isFilling_ = true;

    std::unique_ptr<EditControl> name_;
    std::unique_ptr<EditControl> code_;
    std::unique_ptr<SpaceEdit> x_;
    std::unique_ptr<SpaceEdit> y_;
    std::unique_ptr<SymbolControl> preview_;
    std::unique_ptr<GuiComboBox> styles_;
    std::unique_ptr<SymbolListControl> characters_;
    std::unique_ptr<GuiListBox> parts_;
};
