#pragma once

#include "core/text/chars.h"
#include "gui/key_code.h"
#include "platform/types.h"

// Gets what a StringEditor does not do itself.
class StringEditorCallback {
public:
    // True: it was done, and the text stays as it is.
    virtual bool TextKeyPressed(KeyCode key) = 0;
    virtual void TextKeyReleased(KeyCode key) = 0;
    virtual bool TextCharacterTyped(WChar character) = 0;
    virtual bool ShowWordMenu(POINT onScreen) = 0; // false: the text has none
    // The look of what is selected, or typed next.
    virtual void TextLookChanged() = 0;
    // The end of the text, with the caret there; in pixels of the view.
    virtual void TextEndMoved(int x) = 0;

protected:
    ~StringEditorCallback() = default;
};
