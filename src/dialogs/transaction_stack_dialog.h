/*
 * Declares a list dialog for the steps of a history and its two forms, which differ in the stack
 * they show and the way they take steps.
 */
#pragma once

#include "gui/controls/list_box_callback.h"
#include "gui/dialogs/gui_dialog.h"

#include <memory>

class GuiListBox;
class Music;
class TransactionStack;

// The steps that can be undone, or redone, the next one first: the user takes all down to one of
// them.
class TransactionStackDialog : public GuiDialog, public ListBoxCallback {
public:
    ~TransactionStackDialog() override;

    void BuildControls() override;
    void OnListDoubleClicked(GuiListBox* list) override;

protected:
    TransactionStackDialog(const ResId& dialogTemplate, GuiWindow* parent, Music& music);
    Music& GetMusic() const { return music_; }

private:
    // Called from BuildControls, not from the constructor, where the override of a derived class
    // could not be reached yet.
    virtual const TransactionStack& GetSteps() const = 0;
    // Gets the number of steps, not a row: at least 1. Accept calls it after EndModal.
    virtual void Take(int steps) = 0;
    void Accept() override;

    Music& music_;
    // Empty until BuildControls has run.
    std::unique_ptr<GuiListBox> list_;
};

class UndoDialog : public TransactionStackDialog {
public:
    UndoDialog(GuiWindow* parent, Music& music);

private:
    const TransactionStack& GetSteps() const override;
    void Take(int steps) override;
};

class RedoDialog : public TransactionStackDialog {
public:
    RedoDialog(GuiWindow* parent, Music& music);

private:
    const TransactionStack& GetSteps() const override;
    void Take(int steps) override;
};
