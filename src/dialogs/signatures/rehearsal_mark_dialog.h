#pragma once

#include "gui/controls/edit_control.h"
#include "gui/dialogs/gui_dialog.h"

#include <cstdint>
#include <memory>
#include <optional>

// Whether a rehearsal mark is the next one, or another sequence begins with it.
class RehearsalMarkDialog : public GuiDialog, public EditControlCallback {
public:
    RehearsalMarkDialog(GuiWindow* parent, const String& title);

    // 0 for "A" and "1"; none: the next one.
    std::optional<int32_t> GetMark() const { return mark_; }

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void EditChanged(EditControl* edit) override;

private:
    void Choose(int button);
    void Accept() override;

    const String title_;
    std::unique_ptr<EditControl> field_;
    std::optional<int32_t> mark_;
};
