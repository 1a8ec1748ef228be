#pragma once

#include "gui/controls/edit_control.h"
#include "gui/controls/edit_mask.h"

class MaskedEditControl;

class EditKeyListener {
public:
    // Enter or Escape, without other keys held. The listener may take the field away.
    virtual void EditKeyEnter(MaskedEditControl* edit, bool isEnter) = 0;
    virtual void EditKeyFocusLost(MaskedEditControl* edit, HWND next) = 0;

protected:
    ~EditKeyListener() = default;
};

// A field that takes only what its mask allows.
class MaskedEditControl : public EditControl {
public:
    MaskedEditControl(EventWindow* dialog, EditControlCallback* callback, int id,
                      const EditMask& mask);
    MaskedEditControl(EventWindow* parent, EditControlCallback* callback, int id, int x, int y,
                      int width, int height, const String& text, Look look, const EditMask& mask);

    void SetMask(const EditMask& mask) { mask_ = mask; }
    void SetMaxLength(int length) { maxLength_ = length; } // -1: no limit
    // The length is that of the text in 8-bit characters.
    void SetByteLength(bool countsBytes) { countsBytes_ = countsBytes; }
    void SetKeyListener(EditKeyListener* listener) { keyListener_ = listener; }
    int TextLength(const String& text) const;

    bool OnKeyDown(KeyCode key, int repeat) override;
    bool OnKeyUp(KeyCode key) override;
    bool OnChar(WChar character) override;

protected:
    LRESULT HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    bool PassesKey(UINT message, WPARAM wParam, LPARAM lParam);

    EditMask mask_;
    int maxLength_ = -1;
    bool countsBytes_ = false;
    EditKeyListener* keyListener_ = nullptr;
};
