#pragma once

#include <string>
#include <vector>

#include "platform/common_controls.h"
#include "platform/controls/control.h"

namespace platform {

// tooltips_class32: a small window with the text of the tool under the pointer.
class ToolTip : public Control {
public:
    ToolTip();
    ~ToolTip() override;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc, const RECT& client) override;

private:
    struct Tool {
        UINT flags;
        HWND owner;
        UINT_PTR id;
        RECT area; // in the owner's client coordinates
        std::u16string text;
        bool asksForText; // with TTN_GETDISPINFO
    };

    static LRESULT WatchMouse(int code, WPARAM message, LPARAM record);

    Tool* Find(const TOOLINFO& info);
    Tool* ToolAt(HWND window, POINT onScreen);
    void Set(Tool& tool, const TOOLINFO& info);
    void Add(const TOOLINFO& info);
    void Remove(const TOOLINFO& info);
    void SetDelay(WPARAM which, int milliseconds);

    void FollowMouse(HWND window, UINT message, POINT onScreen);
    void Arm(Tool* tool);
    void HandleTimer(UINT_PTR id);
    void Show(const Tool& tool, POINT onScreen);
    void Hide();
    std::u16string TextOf(const Tool& tool) const;
    SIZE SizeFor(std::u16string_view text) const;

    std::vector<Tool> tools_;
    UINT_PTR current_ = 0; // the tool under the pointer, by its place from 1
    std::u16string text_;  // that is shown
    DWORD hiddenAt_ = 0;
    int firstDelay_ = 500; // milliseconds
    int nextDelay_ = 100;
    int stay_ = 65000;
    int maxWidth_ = 0; // 0: one line
    bool isActive_ = true;
    POINT trackedPlace_{};
};

} // namespace platform
