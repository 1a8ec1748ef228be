#pragma once

#include <string>
#include <vector>

#include "platform/controls/control.h"

struct TCITEM;

namespace platform {

// SysTabControl32: a row of tabs on top of a framed area that belongs to the program.
class TabControl : public Control {
protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc, const RECT& client) override;
    void FontChanged() override { Redraw(); }

private:
    struct Tab {
        std::u16string text;
        LPARAM data = 0;
    };

    int Count() const { return static_cast<int>(tabs_.size()); }
    int TabHeight() const;
    int TabWidth(const Tab& tab) const;
    RECT TabPlace(int index) const;
    int TabAt(POINT point) const;
    LRESULT HandleRequest(UINT message, WPARAM wParam, LPARAM lParam);
    void Choose(int index); // by the user
    void Set(Tab& tab, const TCITEM& item);
    void Get(const Tab& tab, TCITEM& item) const;
    LRESULT Insert(int index, const TCITEM& item);
    LRESULT Delete(int index);
    void AdjustRect(bool isForDisplay, RECT& place) const;
    void PaintTab(HDC dc, int index);

    std::vector<Tab> tabs_;
    int current_ = -1;
};

} // namespace platform
