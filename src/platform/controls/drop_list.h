#pragma once

#include "platform/controls/list_box.h"

namespace platform {

// ComboLBox: the list of a combo box, whose window is the creation parameter. While it is dropped
// down it has the mouse, but never the focus.
class DropList : public ListBox {
public:
    static constexpr int kId = 1000;

protected:
    void Created(const CREATESTRUCT& creation) override;
    HWND Parent() const override { return combo_; }
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    bool IsSorted() const override;
    bool IsOwnerDrawn() const override;
    bool HasTexts() const override;
    void DrawByOwner(DRAWITEMSTRUCT& item) override;
    void MeasureByOwner() override {} // the combo box has done it
    bool LooksActive() const override { return true; }

private:
    DWORD ComboStyle() const;
    bool IsDropped() const; // else it stands inside a combo box of the simple kind
    void PressWhileDropped(POINT point);
    void ReleaseWhileDropped(POINT point);

    HWND combo_ = nullptr;
    bool wasEntered_ = false; // the pointer was over an entry since the list opened
};

} // namespace platform
