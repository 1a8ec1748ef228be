#pragma once

#include "core/containers/value_array.h"
#include "gui/gui_control_window.h"

class ListBoxCallback;

// A list of texts. Positions of nothing are -1. A text that is cut off shows whole in a tip.
class GuiListBox : public GuiControlWindow {
public:
    GuiListBox(EventWindow* dialog, ListBoxCallback* callback, int id);
    GuiListBox(EventWindow* parent, ListBoxCallback* callback, int id, int x, int y, int width,
               int height);

    int AddString(const String& text); // answers its place
    int InsertString(const String& text, int index);
    int AddStringSorted(const String& text);
    void DeleteString(int index);
    void Clear();
    int GetCount() const;
    String GetText(int index) const;
    using GuiControlWindow::GetText;
    void SetItemData(int index, intptr_t value);
    intptr_t GetItemData(int index) const;
    int FindString(const String& text) const;
    int ItemFromPoint(POINT client) const;

    int GetSelection() const;
    void SetSelection(int index);
    int SelectString(const String& text);
    String GetSelectedText() const;
    // For lists in which several can be selected.
    void SelectRange(int first, int last);
    void SetItemSelected(int index, bool isSelected);
    int GetSelectedCount() const;
    TVArray<int> GetSelectedItems() const;

    bool OnParentCommand(int code) override;
    String GetToolTipText(POINT client) override;

private:
    LRESULT Ask(UINT message, int index = 0, LPARAM parameter = 0) const;

    ListBoxCallback* callback_;
};
