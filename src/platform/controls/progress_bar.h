/*
 * Declares a progress bar whose position always stays within its range and which redraws itself
 * when messages change either.
 */
#pragma once

#include "platform/controls/control.h"

namespace platform {

// msctls_progress32
class ProgressBar : public Control {
protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc, const RECT& client) override;

private:
    LRESULT SetRange(int low, int high);
    LRESULT SetPosition(int position);

    int low_ = 0;
    int high_ = 100;
    int position_ = 0;
};

} // namespace platform
