#pragma once

#include "gui/gui_control_window.h"
#include "plugins/editor/dialog_editor_item.h"

#include <unordered_map>
#include <vector>

struct WINDOWPOS;

// What the dialog editor designs on: live controls that the mouse selects, moves and sizes in place
// of using them. Their order is that of the Tab key. Positions of nothing are -1.
class DialogEditorControl : public GuiControlWindow {
public:
    static constexpr const WChar* kClassName = u"DLGEDIT_W";
    static constexpr int kMostItems = 99;

    // Told to the parent with WM_COMMAND.
    enum Notification { kSelectionChanged = 2, kMovedOrSized, kRightClicked };

    // The window's own messages; the answer 0 is yes, -1 no, unless it is a value.
    enum Message : UINT {
        kAddItem = 0x400 + 100, // lParam: a DialogEditorItem
        kReplaceItem,           // wParam: an index, here and below
        kGetItem,
        kFindItem, // wParam 1: lParam is a POINT, else a window
        kDeleteItem,
        kHasSelection,
        kGetItemCount,
        kGetFocusedItem,
        kSetTestMode = 0x400 + 110,
        kGetSelectedItem,
        kSetGrid, // wParam: whether it shows; lParam: the steps, as in kGetGrid
        kGetGrid, // x in the low word, y in the high one
        kIsGridShown,
        kSetSnap,
        kIsSnapOn,
        kSetTabOrderMode,
        kIsInTabOrderMode,
        kIsInTestMode,
        kSetUserData,
    };

    DialogEditorControl(EventWindow* parent, int id, int x, int y, int width, int height);
    ~DialogEditorControl() override;

    // These answer false when nothing was changed.
    bool AddItem(const DialogEditorItem& item); // selects it
    bool ReplaceItem(int index, const DialogEditorItem& item);
    bool DeleteItem(int index);
    bool GetItem(int index, DialogEditorItem& item) const;
    bool SetUserData(int index, intptr_t data);

    int GetItemCount() const { return static_cast<int>(items_.size()); }
    int FindItemAt(POINT client) const;
    int FindItem(HWND window) const;
    int GetSelectedItem() const { return selected_; }

    // Items come to stand on points of the grid while they snap to it.
    void SetGrid(SIZE step, bool isShown);
    SIZE GetGrid() const { return grid_; }
    bool IsGridShown() const { return isGridShown_; }
    void SetSnap(bool isOn) { isSnapping_ = isOn; }
    bool IsSnapOn() const { return isSnapping_; }

    // The controls work as they will in the dialog.
    void SetTestMode(bool isOn);
    bool IsInTestMode() const { return isTesting_; }
    // Clicks number the controls in their new order, which they take when the mode ends.
    void SetTabOrderMode(bool isOn);
    bool IsInTabOrderMode() const { return isNumbering_; }

    LRESULT HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                          bool& callDefault) override;
    void OnPaint(WindowPaintSurface& surface) override;
    void OnMouseUp(int button, KeyCode modifiers, int x, int y) override;

private:
    struct Item {
        DialogEditorItem made; // without its place, which the window knows
        int tabNumber = 0;
    };

    static DialogEditorControl* FindSurface(HWND control);
    static LRESULT ItemProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

    bool Has(int index) const { return index >= 0 && index < GetItemCount(); }
    HWND MakeWindow(const DialogEditorItem& item);
    void TakeOver(HWND control);
    LRESULT AnswerMessage(UINT message, WPARAM wParam, LPARAM lParam);

    LRESULT HandleItemMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    int HitTest(int index, POINT onScreen) const;
    bool PressItem(int index); // false: the mouse moves or sizes it
    void Snap(HWND item, WINDOWPOS& place) const;
    void DrawMarks(int index) const;

    void Select(int index);
    void TakeNextTabNumber(int index);
    void ApplyTabNumbers();
    void OrderWindows() const;
    void Notify(Notification code) const;
    void RedrawItems() const;

    std::vector<Item> items_;
    std::unordered_map<HWND, WNDPROC> procedures_; // those of the controls, and of their parts
    int selected_ = -1;
    int focused_ = 0;
    SIZE grid_{10, 10};
    bool isGridShown_ = false;
    bool isSnapping_ = false;
    bool isTesting_ = false;
    bool isNumbering_ = false;
    int nextTabNumber_ = 0;
};
