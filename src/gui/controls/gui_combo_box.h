#pragma once

#include "gui/controls/subclassed_control.h"

class ComboBoxCallback;

// A list that drops down, with or without a field to type in. Positions of nothing are -1.
class GuiComboBox : public SubclassedControl {
public:
    enum Kind { kSimple, kDropDownList, kDropDown };

    GuiComboBox(EventWindow* dialog, ComboBoxCallback* callback, int id);
    // The height is that of the opened list.
    GuiComboBox(EventWindow* parent, ComboBoxCallback* callback, int id, int x, int y, int width,
                int height, bool isSorted, Kind kind);
    ~GuiComboBox() override;

    int AddString(const String& text); // answers its place
    int InsertString(const String& text, int index);
    int AddSorted(const String& text); // before the first that comes after it
    void DeleteString(int index);
    void Clear();
    int GetCount() const;
    String GetItemText(int index) const;
    void SetItemData(int index, intptr_t value);
    intptr_t GetItemData(int index) const;

    void SetSelection(int index);
    int GetSelection() const;
    // A text that is not in the list shows in the field, and nothing is selected.
    virtual int SelectString(const String& text);
    int SelectItemData(intptr_t value);
    String GetText() const override; // the selected item's, else the field's
    void ShowDropDown(bool isShown);

    void SetEditSelection(int start, int end);
    void GetEditSelection(int& start, int& end) const override;
    void ReplaceEditSelection(const String& text); // the user can undo it
    // While the user chooses from the list: keeps the choice out of the field. Answers whether he
    // does.
    bool SuppressNextTextChange();

    virtual bool AllowMouseDown() { return true; }
    bool OnParentCommand(int code) override;

protected:
    void Unsubclass() override;
    LRESULT HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    static constexpr int kEnterPressed = 100; // a notification of its own

    static LRESULT FieldProcedure(HWND field, UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT HandleFieldMessage(UINT message, WPARAM wParam, LPARAM lParam);
    bool PassesToField(UINT message, WPARAM wParam, LPARAM lParam);
    void TellEnterPressed();
    void Attach();
    void LeaveField();

    ComboBoxCallback* callback_;
    HWND field_ = nullptr; // null: there is only the list
    WNDPROC fieldProcedure_ = nullptr;
    bool isChoosing_ = false;
    bool isTextChangeSuppressed_ = false;
};
