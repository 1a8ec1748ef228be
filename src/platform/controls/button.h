/*
 * Declares a control that overrides the creation, message handling and painting steps of Control,
 * and keeps its check state and its held, pressed and hot flags in the object, which goes when the
 * window does.
 */
#pragma once

#include "platform/controls/control.h"
#include "platform/controls/look.h"

namespace platform {

// BUTTON: push buttons, check boxes, radio buttons and group boxes.
class Button : public Control {
protected:
    void Created(const CREATESTRUCT& creation) override;
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    // Control::Handle calls this for WM_PAINT with the control's font already selected in dc and a
    // client rectangle that starts at 0, 0.
    void Paint(HDC dc, const RECT& client) override;

private:
    DWORD Kind() const;
    bool IsPushButton() const;
    LRESULT DialogCode() const;
    ControlState State() const;

    void PaintPushButton(HDC dc, const RECT& client);
    void PaintMarkButton(HDC dc, const RECT& client);
    void PaintGroupBox(HDC dc, const RECT& client);
    void PaintByOwner(HDC dc, const RECT& client, UINT action);

    LRESULT HandleRequest(UINT message, WPARAM wParam, LPARAM lParam);
    void Press(bool byMouse);
    void FollowMouse(POINT point);
    void Release(bool isClick);
    void Click();
    void SetCheck(WPARAM state);
    void ChooseAmongGroup();
    void ShowPressed(bool isPressed);

    // 0 is BST_UNCHECKED, so the object starts out unchecked.
    int check_ = 0; // a BST_ value
    bool isHeld_ = false;
    bool isPressed_ = false;
    bool isHot_ = false;
};

} // namespace platform
