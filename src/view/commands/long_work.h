#pragma once

#include "core/text/text.h"
#include "gui/cursor.h"
#include "gui/dialogs/progress_dialog.h"

#include <optional>

// A waiting cursor, and for much work a window that shows how it goes on.
class LongWork {
public:
    LongWork(GuiWindow& owner, const String& title, int steps, int fewSteps) {
        if (steps <= fewSteps) return;
        progress_.emplace(&owner, title, ProgressDialog::Cancelling::No);
        progress_->SetRange(0, steps);
    }
    void Advance() {
        if (progress_) progress_->Advance(1);
    }
    // For work that tells its own steps; null when there is little of it.
    ProgressCallback* GetProgress() { return progress_ ? &*progress_ : nullptr; }

private:
    BusyCursor busy_;
    std::optional<ProgressDialog> progress_;
};
