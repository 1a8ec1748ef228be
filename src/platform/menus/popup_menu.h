#pragma once

#include "platform/types.h"

#include <vector>

namespace platform {

struct Menu;
struct MenuItem;

// One open pop-up menu: its window, the places of its items and the selected one.
class PopupMenu {
public:
    PopupMenu(HMENU menu, HWND owner);
    ~PopupMenu();
    PopupMenu(const PopupMenu&) = delete;
    PopupMenu& operator=(const PopupMenu&) = delete;

    SIZE Size() const { return size_; }
    void Open(POINT corner); // on the screen
    HWND Window() const { return window_; }
    Menu* Items() const;
    HMENU Handle() const { return menu_; }

    int ItemAt(POINT onScreen) const; // -1: none; separators count
    bool Covers(POINT onScreen) const;
    RECT ItemOnScreen(int index) const;
    int Selected() const { return selected_; }
    MenuItem* SelectedItem() const;
    void Select(int index);
    void SelectNext(int step); // past separators, round at the ends

private:
    void LayOut();
    SIZE Measure(const MenuItem& item) const;
    void Paint();
    void DrawItem(HDC dc, int index) const;
    void DrawOwnItem(HDC dc, const MenuItem& item, const RECT& place, bool isSelected) const;
    static LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

    HMENU menu_;
    HWND owner_;
    HWND window_ = nullptr;
    std::vector<RECT> places_;
    std::vector<int> columnLines_; // where a line separates two columns
    SIZE size_{};
    int selected_ = -1;
};

} // namespace platform
