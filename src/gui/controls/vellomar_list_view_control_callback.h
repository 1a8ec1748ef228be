#pragma once

#include "core/text/utf16_string.h"

#include <cstdint>

class EditMask;
class GuiComboBox;
class VellomarListViewControl;

// Hears of the edits in a grid, and says what its cells can take.
class VellomarListViewControlCallback {
public:
    virtual void ListCellFillCombo(VellomarListViewControl*, GuiComboBox* /*emptied*/, int /*row*/,
                                   int /*column*/) {}
    virtual void ListCellSpinRange(VellomarListViewControl*, int /*column*/, int /*row*/,
                                   int& /*minimum*/, int& /*maximum*/, int& /*step*/) {}
    virtual void ListCellActivated(VellomarListViewControl*, int /*row*/, int /*column*/) {}
    // The cell has the text already. `value`: of the entry chosen from a list, else 0.
    virtual void ListCellEdited(const String& /*text*/, int /*row*/, int /*column*/,
                                intptr_t /*value*/) {}
    // Before a field opens: which characters it takes.
    virtual void ListCellEditMask(int /*row*/, int /*column*/, EditMask&) {}

protected:
    ~VellomarListViewControlCallback() = default;
};
