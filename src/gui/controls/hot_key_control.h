#pragma once

#include "gui/controls/subclassed_control.h"

class HotKeyControl;

class HotKeyControlCallback {
public:
    // The answer is that of the key message. The field itself does not see the key.
    virtual LRESULT OnHotKey(HotKeyControl* control, KeyCode key, int repeat) = 0;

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
