#pragma once

#include "core/non_copyable.h"
#include "core/text/utf16_string.h"
#include "platform/types.h"

#include <memory>
#include <vector>

class GraphicSurface;
class GuiWindow;
class MDIFrameWindow;
class MenuOwner;
class ResId;
class ShortcutTable;
struct DRAWITEMSTRUCT;
struct MEASUREITEMSTRUCT;

// A menu bar or pop-up menu. Items are named by their command, in sub-menus too, or by their
// position from 0. Failures are reported and the menu stays as it was.
class GuiMenu : NonCopyable {
public:
    explicit GuiMenu(bool isPopup);
    GuiMenu(const ResId& resource, MenuOwner* owner);
    GuiMenu(HMENU menu, MenuOwner* owner); // stays the caller's
    virtual ~GuiMenu();

    HMENU GetHandle() const { return menu_; }
    MenuOwner* GetOwner() const { return owner_; }
    void SetOwner(MenuOwner* owner) { owner_ = owner; }
    // Whose menu bar this is: a maximised document puts its system menu first on it.
    void SetFrame(MDIFrameWindow* frame) { frame_ = frame; }

    // --- Items by their command ---

    virtual void EnableItem(int command);
    virtual void DisableItem(int command);
    virtual void CheckItem(int command);
    virtual void UncheckItem(int command);
    virtual bool HasItem(int command) const;
    virtual void SetItemText(int command, const String& text);

    // --- Items by their position ---

    int ItemCount() const;
    int ItemIdAt(int position) const; // -1 for a sub-menu
    int PositionOfId(int command) const;
    // The first sub-menu is 0, whatever items stand before it; -1: there are not so many.
    int PositionOfSubMenu(int number) const;
    String ItemTextAt(int position) const;
    void EnableItemAt(int position);
    void DisableItemAt(int position);

    void InsertItem(int position, int command, const String& text);
    int InsertItemSorted(int command, const String& text); // answers where
    void InsertSeparator(int position);
    void InsertColumnBreak(int position);
    void InsertOwnerDrawnItem(int position, int command, bool startsColumn);
    void InsertPopup(int position, std::unique_ptr<GuiMenu> menu, const String& text);
    void AppendItem(int command, const String& text);
    void AppendSeparator();
    void AppendOwnerDrawnItem(int command, bool startsColumn);
    void RemoveItemAt(int position);
    bool DeleteItemAt(int position); // false, without a report, when there is none

    // The same object for each position until the item is removed; null when it has no sub-menu.
    GuiMenu* GetSubMenuAt(int position, bool skipsSystemMenu = false);

    // --- Pop-ups: at the pointer when no point of the window is given ---

    // The owner, or else the window, runs what is chosen.
    int ShowPopup(GuiWindow& window, const POINT* client = nullptr);
    void ShowSubMenuPopup(GuiWindow& window, int position, bool skipsSystemMenu = false);
    int TrackPopup(GuiWindow& window, UINT alignment, UINT flags, int x, int y);
    static GuiMenu* GetCurrentPopup(); // while one is shown

    // --- The shortcuts at the right of the items ---

    int ShowAcceleratorTexts(const ShortcutTable& shortcuts);
    void ShowAcceleratorText(int command, const ShortcutTable& shortcuts);

    // --- Owner-drawn items ---

    virtual void MeasureItem(int command, int item, int& width, int& height);
    virtual void DrawItem(int command, GraphicSurface& surface, const RECT& place, bool isSelected,
                          bool isChecked, bool isGreyed);
    virtual LRESULT OnMeasureItem(MEASUREITEMSTRUCT& item);
    virtual LRESULT OnDrawItem(const DRAWITEMSTRUCT& item);

private:
    struct SubMenu {
        int position;
        std::unique_ptr<GuiMenu> menu;
    };
    int Shifted(int position, bool skipsSystemMenu) const;
    void ForgetSubMenu(HMENU menu);

    HMENU menu_ = nullptr;
    MenuOwner* owner_ = nullptr;
    bool ownsHandle_ = false;
    MDIFrameWindow* frame_ = nullptr;
    std::vector<SubMenu> subMenus_;
};
