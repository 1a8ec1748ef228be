#pragma once

#include "gui/event_window.h"
#include "platform/controls.h"
#include "platform/dialogs.h"
#include "platform/keys.h"
#include "platform/window.h"

#include <utility>

// A table whose cells are edited in place.
class CellEditorOwner {
public:
    virtual void CommitEdit() = 0;
    virtual void CancelEdit() = 0;

protected:
    ~CellEditorOwner() = default;
};

// The field or list that lies over a cell while it is edited, else hidden. Enter and Escape end the
// edit, not the dialog; so does going on with another control of the dialog.
template <class Control>
class CellEditor : public Control {
public:
    template <class... Arguments>
    CellEditor(EventWindow& table, CellEditorOwner& owner, int id, Arguments&&... arguments)
        : Control(&table, nullptr, id, 0, 0, 0, 0, std::forward<Arguments>(arguments)...),
          table_(table), owner_(owner) {
        Control::Hide();
    }

protected:
    LRESULT HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        const bool isEnd = wParam == VK_RETURN || wParam == VK_ESCAPE;
        const LRESULT answer = Control::HandleControlMessage(message, wParam, lParam);
        if (message == WM_GETDLGCODE && isEnd) return answer | DLGC_WANTMESSAGE;
        if (message == WM_KILLFOCUS && IsElsewhereInDialog(reinterpret_cast<HWND>(wParam)))
            owner_.CommitEdit();
        if (message == WM_KEYDOWN && isEnd) {
            table_.SetFocus(); // whoever is told of the new text may give it on
            wParam == VK_RETURN ? owner_.CommitEdit() : owner_.CancelEdit();
        }
        return answer;
    }

private:
    bool IsElsewhereInDialog(HWND next) const {
        HWND table = table_.GetHandle();
        return next && next != table && !IsChild(table, next) && IsChild(GetParent(table), next);
    }

    EventWindow& table_;
    CellEditorOwner& owner_;
};
