#pragma once

#include "dialogs/staves/stave_type_draft.h"

#include <cstdint>
#include <functional>

class GuiWindow;
class Music;

// The sheet that changes a copy of a stave type. Its pages depend on the kind of stave.
class StaveTypeEditor {
public:
    // `play`: lets a key of the drums be heard.
    StaveTypeEditor(GuiWindow* parent, Music& music, const StaveType& type,
                    std::function<void(uint8_t key)> play);

    bool Run(); // true after OK
    const StaveType& GetStaveType() const { return draft_.Get(); }

private:
    GuiWindow* const parent_;
    Music& music_;
    StaveTypeDraft draft_;
    const std::function<void(uint8_t)> play_;
};
