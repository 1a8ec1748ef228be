#pragma once

#include "core/progress_callback.h"
#include "gui/dialogs/gui_dialog.h"

#include <chrono>
#include <memory>

class ProgressBarControl;

// Shows how long work goes on, from its construction to its end. Whoever works tells it as often as
// is convenient, and stops when the answer is false.
class ProgressDialog : public GuiDialog, public ProgressCallback {
public:
    enum class Cancelling { No, AtOnce, AfterQuestion };

    ProgressDialog(GuiWindow* parent, const String& title, Cancelling cancelling);
    ~ProgressDialog() override;

    void SetRange(int low, int high) override;
    bool SetPositionAndMessage(int position, const String& message) override;
    bool SetPosition(int position) override;
    using GuiDialog::SetPosition;
    void SetStages(const std::vector<int>& ends) override;
    bool Advance(int delta) override;
    void SetMessage(const String& message) override;

    bool IsCancelled() const { return isCancelled_; }

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    void ShowMessageLine(const String& message);
    bool GoOn(); // lets the user act, now and then

    Cancelling cancelling_;
    bool isCancelled_ = false;
    std::chrono::steady_clock::time_point lastPause_;
    std::unique_ptr<ProgressBarControl> bar_;
    String message_;
};
