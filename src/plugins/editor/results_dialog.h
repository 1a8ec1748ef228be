#pragma once

#include "gui/dialogs/dialog_layout.h"
#include "gui/dialogs/modeless_dialog.h"

#include <memory>
#include <optional>

class ListViewControl;

class ResultsDialogOwner {
public:
    virtual void ResultsDialogClosed() = 0;

protected:
    ~ResultsDialogOwner() = default;
};

// Lists what plug-ins have found in a score.
class ResultsDialog : public ModelessDialog {
public:
    enum Kind { kError, kWarning }; // others show nothing

    ResultsDialog(ResultsDialogOwner& owner, GuiWindow* parent);
    ~ResultsDialog() override;

    // Negative numbers show nothing. The window comes to the front.
    void AddMessage(const String& score, const String& stave, int kind, int bar, int beat,
                    const String& message);

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnSize(int width, int height) override;

private:
    String ListAsText() const;
    void Save();

    ResultsDialogOwner& owner_;
    std::unique_ptr<ListViewControl> list_;
    std::optional<DialogLayout> layout_;
};
