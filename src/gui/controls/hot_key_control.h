#pragma once

#include "gui/controls/subclassed_control.h"

class HotKeyControl;

class HotKeyControlCallback {
public:
    // `key`: a VK_ code. The answer is that of the key message: 0, when the field is not to see it.
    virtual LRESULT OnHotKey(HotKeyControl* control, int key, int repeat) = 0;

protected:
    ~HotKeyControlCallback() = default;
};

// A field that shows the keys which are pressed in it. The listener hears of each in its place.
class HotKeyControl : public SubclassedControl {
public:
    HotKeyControl(EventWindow* dialog, int id, HotKeyControlCallback* callback);

    KeyCode GetHotKey() const;
    void SetHotKey(KeyCode key);

protected:
    LRESULT HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    HotKeyControlCallback* callback_;
};
