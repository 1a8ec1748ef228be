#pragma once

#include "platform/controls/control.h"
#include "platform/controls/edit_control.h"
#include "platform/controls/typed_start.h"

namespace platform {

class DropList;

// COMBOBOX: a field with a list that drops down from it, or stands below it in the simple kind.
// The height given to the window is that of the field and the opened list together.
class ComboBox : public Control, private EditControl::KeyFilter {
protected:
    void Created(const CREATESTRUCT& creation) override;
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc, const RECT& client) override;
    void FontChanged() override;

private:
    DWORD Kind() const;
    bool IsSimple() const;
    bool IsOwnerDrawn() const;
    DropList& List() const;
    bool IsDropped() const;

    void MakeParts();
    void PlaceParts();
    int FieldHeight() const;
    void HoldHeight(WINDOWPOS& place);
    RECT DropPlace() const;

    void TakeFocus();
    LRESULT DialogCode(const MSG* key) const;
    LRESULT HandleList(UINT message, WPARAM wParam, LPARAM lParam, bool& isKnown);
    LRESULT HandleRequest(UINT message, WPARAM wParam, LPARAM lParam);
    void HandleCommand(int id, int code);
    bool TakesKey(int key, bool isAltHeld) override;
    bool WantsKeyFromDialog(int key) const override;
    void HandleCharacter(WCHAR character);

    void Drop();
    void Close();
    void Choose(int index); // by the user
    void SetCurrent(int index);
    void ShowChosenText();
    std::u16string Text() const;
    void PaintField(HDC dc, const RECT& place);

    TypedStart typed_;
    HWND edit_ = nullptr;
    HWND list_ = nullptr;
    int chosen_ = -1; // the list's own current entry follows the pointer while it is open
    int itemHeight_ = 0;
    int droppedHeight_ = 0;
    int droppedWidth_ = 0;
    bool isSettingText_ = false;
};

} // namespace platform
