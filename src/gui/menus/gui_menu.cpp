#include "gui/menus/gui_menu.h"

#include "core/logging/errors.h"
#include "core/resources/res_id.h"
#include "graphics/graphic_surface.h"
#include "graphics/window_exception.h"
#include "gui/frame/mdi_frame_window.h"
#include "gui/gui_window.h"
#include "gui/menus/menu_owner.h"
#include "gui/menus/shortcut_table.h"
#include "platform/base.h"
#include "platform/menus.h"
#include "platform/messages.h"

#include <utility>

namespace {

GuiMenu* currentPopup = nullptr;

HMENU LoadMenuResource(const ResId& resource) {
    const auto module = static_cast<HMODULE>(resource.Module());
    return resource.Name().IsNotEmpty() ? LoadMenu(module, resource.Name().Chars())
                                        : LoadMenu(module, resource.Number());
}

String TextOf(HMENU menu, int item, UINT flags) {
    const auto which = static_cast<UINT>(item);
    const int length = GetMenuString(menu, which, nullptr, 0, flags);
    if (length <= 0) return String();
    std::vector<WChar> text(static_cast<size_t>(length) + 1);
    return String(text.data(), GetMenuString(menu, which, text.data(), length + 1, flags));
}

// In the sub-menus too.
void ReplaceAppName(HMENU menu) {
    for (int i = 0, count = GetMenuItemCount(menu); i < count; ++i) {
        if (const HMENU subMenu = GetSubMenu(menu, i)) ReplaceAppName(subMenu);
        const String text = TextOf(menu, i, MF_BYPOSITION);
        if (!text.Contains(u"%app")) continue;
        const String named = text.ReplaceAppName();
        MENUITEMINFO info{};
        info.cbSize = sizeof info;
        info.fMask = MIIM_STRING;
        info.dwTypeData = const_cast<WChar*>(named.Chars());
        SetMenuItemInfo(menu, static_cast<UINT>(i), TRUE, &info);
    }
}

constexpr UINT ColumnFlag(bool startsColumn) {
    return startsColumn ? MF_MENUBARBREAK : 0;
}

} // namespace

GuiMenu::GuiMenu(bool isPopup)
    : menu_(isPopup ? CreatePopupMenu() : CreateMenu()), ownsHandle_(true) {
    if (!menu_) ReportWindowFailure(u"Could not create menu");
}

GuiMenu::GuiMenu(const ResId& resource, MenuOwner* owner)
    : menu_(LoadMenuResource(resource)), owner_(owner), ownsHandle_(true) {
    if (menu_)
        ReplaceAppName(menu_);
    else
        ReportWindowFailure(u"Could not load menu");
}

GuiMenu::GuiMenu(HMENU menu, MenuOwner* owner) : menu_(menu), owner_(owner) {}

GuiMenu::~GuiMenu() {
    if (currentPopup == this) currentPopup = nullptr;
    if (ownsHandle_ && menu_ && IsMenu(menu_)) DestroyMenu(menu_);
}

void GuiMenu::EnableItem(int command) {
    EnableMenuItem(menu_, static_cast<UINT>(command), MF_BYCOMMAND | MF_ENABLED);
}

void GuiMenu::DisableItem(int command) {
    EnableMenuItem(menu_, static_cast<UINT>(command), MF_BYCOMMAND | MF_DISABLED | MF_GRAYED);
}

void GuiMenu::CheckItem(int command) {
    if (CheckMenuItem(menu_, static_cast<UINT>(command), MF_BYCOMMAND | MF_CHECKED) == UINT32_MAX)
        LogErrorf(u"Could not check menu item");
}

void GuiMenu::UncheckItem(int command) {
    if (CheckMenuItem(menu_, static_cast<UINT>(command), MF_BYCOMMAND | MF_UNCHECKED) == UINT32_MAX)
        LogErrorf(u"Could not uncheck menu item");
}

bool GuiMenu::HasItem(int command) const {
    MENUITEMINFO info{};
    info.cbSize = sizeof info;
    info.fMask = MIIM_STATE;
    return GetMenuItemInfo(menu_, static_cast<UINT>(command), FALSE, &info);
}

void GuiMenu::SetItemText(int command, const String& text) {
    const auto item = static_cast<UINT>(command);
    MENUITEMINFO info{};
    info.cbSize = sizeof info;
    info.fMask = MIIM_STATE;
    if (!GetMenuItemInfo(menu_, item, FALSE, &info)) return;
    ModifyMenu(menu_, item, MF_BYCOMMAND | MF_STRING | info.fState, item, text.Chars());
}

int GuiMenu::ItemCount() const {
    return menu_ ? GetMenuItemCount(menu_) : 0;
}

int GuiMenu::ItemIdAt(int position) const {
    return static_cast<int>(GetMenuItemID(menu_, position));
}

int GuiMenu::PositionOfId(int command) const {
    for (int i = 0, count = ItemCount(); i < count; ++i)
        if (ItemIdAt(i) == command) return i;
    return -1;
}

int GuiMenu::PositionOfSubMenu(int number) const {
    for (int i = 0; i < ItemCount(); ++i)
        if (GetSubMenu(menu_, i) && number-- == 0) return i;
    return -1;
}

String GuiMenu::ItemTextAt(int position) const {
    return TextOf(menu_, position, MF_BYPOSITION);
}

void GuiMenu::EnableItemAt(int position) {
    EnableMenuItem(menu_, static_cast<UINT>(position), MF_BYPOSITION | MF_ENABLED);
}

void GuiMenu::DisableItemAt(int position) {
    if (EnableMenuItem(menu_, static_cast<UINT>(position),
                       MF_BYPOSITION | MF_DISABLED | MF_GRAYED) == UINT32_MAX)
        LogErrorf(u"Can't disable menu item pos %d", position);
}

void GuiMenu::InsertItem(int position, int command, const String& text) {
    if (!InsertMenu(menu_, static_cast<UINT>(position), MF_BYPOSITION | MF_STRING,
                    static_cast<UINT>(command), text.Chars()))
        ReportWindowFailure(u"Could not insert menu item");
}

int GuiMenu::InsertItemSorted(int command, const String& text) {
    int position = 0;
    const int count = ItemCount();
    while (position < count && !(text < ItemTextAt(position)))
        ++position;
    InsertItem(position, command, text);
    return position;
}

void GuiMenu::InsertSeparator(int position) {
    if (!InsertMenu(menu_, static_cast<UINT>(position), MF_BYPOSITION | MF_SEPARATOR, 0, nullptr))
        ReportWindowFailure(u"Could not insert menu separator");
}

void GuiMenu::InsertColumnBreak(int position) {
    if (!InsertMenu(menu_, static_cast<UINT>(position), MF_BYPOSITION | MF_MENUBARBREAK, 0,
                    nullptr))
        ReportWindowFailure(u"Could not insert menu item");
}

void GuiMenu::InsertOwnerDrawnItem(int position, int command, bool startsColumn) {
    if (!InsertMenu(menu_, static_cast<UINT>(position),
                    MF_BYPOSITION | MF_OWNERDRAW | ColumnFlag(startsColumn),
                    static_cast<UINT>(command), nullptr))
        ReportWindowFailure(u"Could not insert menu item");
}

void GuiMenu::InsertPopup(int position, std::unique_ptr<GuiMenu> menu, const String& text) {
    if (!menu) return;
    if (!InsertMenu(menu_, static_cast<UINT>(position), MF_BYPOSITION | MF_POPUP,
                    reinterpret_cast<UINT_PTR>(menu->menu_), text.Chars()))
        return ReportWindowFailure(u"Could not insert menu item");
    menu->ownsHandle_ = false;
}

void GuiMenu::AppendItem(int command, const String& text) {
    if (!AppendMenu(menu_, MF_STRING, static_cast<UINT>(command), text.Chars()))
        ReportWindowFailure(u"Could not append menu item");
}

void GuiMenu::AppendSeparator() {
    if (!AppendMenu(menu_, MF_SEPARATOR, 0, nullptr))
        ReportWindowFailure(u"Could not insert menu separator");
}

void GuiMenu::AppendOwnerDrawnItem(int command, bool startsColumn) {
    if (!AppendMenu(menu_, MF_OWNERDRAW | ColumnFlag(startsColumn), static_cast<UINT>(command),
                    nullptr))
        ReportWindowFailure(u"Could not append menu item");
}

void GuiMenu::RemoveItemAt(int position) {
    if (!DeleteItemAt(position)) ReportWindowFailure(u"Could not remove menu item");
}

bool GuiMenu::DeleteItemAt(int position) {
    const HMENU subMenu = GetSubMenu(menu_, position);
    if (!DeleteMenu(menu_, static_cast<UINT>(position), MF_BYPOSITION)) return false;
    if (subMenu) ForgetSubMenu(subMenu);
    return true;
}

void GuiMenu::ForgetSubMenu(HMENU menu) {
    std::erase_if(subMenus_, [menu](const SubMenu& each) { return each.menu->menu_ == menu; });
}

int GuiMenu::Shifted(int position, bool skipsSystemMenu) const {
    return position + (skipsSystemMenu && frame_ && frame_->IsDocumentMaximized());
}

GuiMenu* GuiMenu::GetSubMenuAt(int position, bool skipsSystemMenu) {
    position = Shifted(position, skipsSystemMenu);
    const HMENU subMenu = menu_ ? GetSubMenu(menu_, position) : nullptr;
    if (!subMenu) return nullptr;
    for (SubMenu& each : subMenus_) {
        if (each.position != position) continue;
        each.menu->menu_ = subMenu;
        return each.menu.get();
    }
    subMenus_.push_back({position, std::make_unique<GuiMenu>(subMenu, owner_)});
    return subMenus_.back().menu.get();
}

GuiMenu* GuiMenu::GetCurrentPopup() {
    return currentPopup;
}

int GuiMenu::TrackPopup(GuiWindow& window, UINT alignment, UINT flags, int x, int y) {
    currentPopup = this;
    const int chosen =
        TrackPopupMenu(menu_, alignment | flags, x, y, 0, window.GetHandle(), nullptr);
    currentPopup = nullptr;
    // A pop-up that answers the command also answers 0 when the user chose none.
    if (!chosen && !(flags & TPM_RETURNCMD)) ReportWindowFailure(u"Could not show menu");
    return chosen;
}

int GuiMenu::ShowPopup(GuiWindow& window, const POINT* client) {
    const POINT at = window.ClientToScreenPoint(client ? *client : window.GetCursorPosition());
    if (!owner_) return TrackPopup(window, TPM_LEFTALIGN, TPM_RIGHTBUTTON, at.x, at.y);
    const int command =
        TrackPopup(window, TPM_LEFTALIGN, TPM_RETURNCMD | TPM_RIGHTBUTTON, at.x, at.y);
    return command > 0 && owner_->MenuCommand(this, command);
}

void GuiMenu::ShowSubMenuPopup(GuiWindow& window, int position, bool skipsSystemMenu) {
    GuiMenu* const menu = GetSubMenuAt(position, skipsSystemMenu);
    if (!menu) return;
    const POINT at = window.ClientToScreenPoint(window.GetCursorPosition());
    menu->TrackPopup(window, TPM_LEFTALIGN, TPM_RIGHTBUTTON, at.x, at.y);
}

int GuiMenu::ShowAcceleratorTexts(const ShortcutTable& shortcuts) {
    const int count = ItemCount();
    for (int i = 0; i < count; ++i) {
        if (GuiMenu* const subMenu = GetSubMenuAt(i))
            subMenu->ShowAcceleratorTexts(shortcuts);
        else if (const int command = ItemIdAt(i); command > 0)
            ShowAcceleratorText(command, shortcuts);
    }
    return count;
}

void GuiMenu::ShowAcceleratorText(int command, const ShortcutTable& shortcuts) {
    const auto item = static_cast<UINT>(command);
    MENUITEMINFO info{};
    info.cbSize = sizeof info;
    info.fMask = MIIM_FTYPE | MIIM_STATE;
    if (!GetMenuItemInfo(menu_, item, FALSE, &info)) return;
    if (info.fType & (MF_SEPARATOR | MF_OWNERDRAW)) return;

    const String old = TextOf(menu_, command, MF_BYCOMMAND);
    const int tab = old.FindFirst(u'\t');
    String text = tab < 0 ? old : old.First(tab);
    if (KeyCode key; shortcuts.FindDisplayKey(command, key)) text += u'\t' + key.ToString();
    if (text == old) return;
    ModifyMenu(menu_, item, MF_BYCOMMAND | MF_STRING | info.fType | info.fState, item,
               text.Chars());
}

void GuiMenu::MeasureItem(int, int, int&, int&) {}
void GuiMenu::DrawItem(int, GraphicSurface&, const RECT&, bool, bool, bool) {}

LRESULT GuiMenu::OnMeasureItem(MEASUREITEMSTRUCT& item) {
    int width = static_cast<int>(item.itemWidth), height = static_cast<int>(item.itemHeight);
    const int id = static_cast<int>(item.itemID);
    MeasureItem(id, id, width, height);
    item.itemWidth = static_cast<UINT>(width);
    item.itemHeight = static_cast<UINT>(height);
    return 0;
}

LRESULT GuiMenu::OnDrawItem(const DRAWITEMSTRUCT& item) {
    GraphicSurface surface(item.hDC, true);
    DrawItem(static_cast<int>(item.itemID), surface, item.rcItem, item.itemState & ODS_SELECTED,
             item.itemState & ODS_CHECKED, item.itemState & ODS_GRAYED);
    return 0;
}
