#pragma once

#include "core/text/utf16_string.h"
#include "gui/controls/edit_control.h"
#include "gui/dialogs/gui_dialog.h"

#include <memory>

// Asks for the name of a new library of chord diagrams.
class NewChordLibraryDialog : public GuiDialog, public EditControlCallback {
public:
    enum class Result { MakesIt, NameOnly }; // the caller has something to save under the name
    explicit NewChordLibraryDialog(GuiWindow* parent, Result result = Result::MakesIt);
    ~NewChordLibraryDialog() override;

    const String& GetName() const { return name_; }

    void BuildControls() override;
    void EditChanged(EditControl* edit) override;

private:
    void Accept() override;

    const Result result_;
    std::unique_ptr<EditControl> field_;
    String name_;
};
