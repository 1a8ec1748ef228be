#pragma once

#include "platform/controls/control.h"

namespace platform {

// STATIC: texts, icons, pictures, frames, and fields that the parent draws.
class StaticControl : public Control {
public:
    ~StaticControl() override;

protected:
    void Created(const CREATESTRUCT& creation) override;
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc, const RECT& client) override;

private:
    DWORD Kind() const;
    void PaintText(HDC dc, const RECT& client);
    void PaintPicture(HDC dc, const RECT& client);
    void PaintByOwner(HDC dc, const RECT& client);
    HANDLE SetImage(HANDLE image);

    HANDLE image_ = nullptr;   // an icon or a bitmap
    HBITMAP loaded_ = nullptr; // the one that the template named
};

} // namespace platform
