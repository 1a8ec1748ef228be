#pragma once

#include <string>
#include <vector>

#include "platform/controls/control.h"

namespace platform {

// msctls_statusbar32: texts side by side at the bottom of its parent.
class StatusBar : public Control {
protected:
    void Created(const CREATESTRUCT& creation) override;
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc, const RECT& client) override;
    void FontChanged() override;

private:
    struct Part {
        int right = -1; // -1: the bar's end
        std::u16string text;
        UINT frame = 0; // SBT_ flags
    };

    void Place();
    RECT PartPlace(size_t index) const;
    void SetText(size_t part, UINT frame, const WCHAR* text);
    void PaintPart(HDC dc, const Part& part, const RECT& place) const;

    std::vector<Part> parts_{1};
    Part simple_;
    bool isSimple_ = false;
};

} // namespace platform
