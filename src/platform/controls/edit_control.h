#pragma once

#include "platform/controls/text/text_field.h"

namespace platform {

// EDIT: a field with one font.
class EditControl : public TextField {
public:
    // A combo box around a field sees its keys first.
    class KeyFilter {
    public:
        virtual bool TakesKey(int key, bool isAltHeld) = 0;
        virtual bool WantsKeyFromDialog(int key) const = 0; // Enter or Escape

    protected:
        ~KeyFilter() = default;
    };

    EditControl();
    void SetKeyFilter(KeyFilter* filter) { filter_ = filter; }

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void TextChanged() override;
    bool Accepts(WCHAR character) const override;

private:
    KeyFilter* filter_ = nullptr;
};

} // namespace platform
