/*
 * Keeps track of the document windows inside a client area and carries out what the window
 * procedures ask: switching, tiling, cascading, listing, and joining a maximised document with its
 * frame. Objects enter themselves in a process-wide list, through which the procedures find them
 * by window handle. Activate is the centre: it changes active_, tells both windows, hands over the
 * maximised state and then calls FollowZoom, which brings menu bar, title and window list up to
 * date. ActivateListed and RefreshList both count through Documents(), so a menu id stands for a
 * place in that order.
 */
#include "platform/mdi/document_client.h"

#include "platform/mdi.h"
#include "platform/menus.h"
#include "platform/menus/menu.h"
#include "platform/rectangles.h"
#include "platform/window.h"
#include "platform/window/window_frame.h"
#include "platform/window/window_tree.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace platform {
namespace {

constexpr UINT kMostListed = 200;

// The vector is never freed, so a client destroyed while the program shuts down can still take
// itself off the list.
std::vector<DocumentClient*>& Clients() {
    static auto* clients = new std::vector<DocumentClient*>;
    return *clients;
}

std::u16string TextOf(HWND window) {
    WindowNode* node = FindNode(window);
    return node ? node->text : std::u16string();
}

// Document titles are plain text, menu items are not.
std::u16string AsLabel(const std::u16string& title) {
    // A single ampersand would mark the next letter as a shortcut instead of showing, so "R&D"
    // becomes "R&&D".
    std::u16string label;
    for (WCHAR c : title)
        label += c == u'&' ? std::u16string(u"&&") : std::u16string(1, c);
    return label;
}

// Puts each digit before those already there: 12 gives "2", then "12". Zero gives an empty text;
// RefreshList passes numbers from 1 up.
std::u16string Number(size_t number) {
    std::u16string digits;
    for (; number; number /= 10)
        digits.insert(digits.begin(), static_cast<WCHAR>(u'0' + number % 10));
    return digits;
}

} // namespace

// The frame's text at this moment becomes the base title, to which ShowTitle adds the name of a
// maximised document.
DocumentClient::DocumentClient(HWND client, HMENU windowMenu, UINT firstId)
    : client_(client), windowMenu_(windowMenu), firstId_(firstId),
      frameTitle_(TextOf(GetParent(client))) {
    Clients().push_back(this);
}

DocumentClient::~DocumentClient() {
    std::erase(Clients(), this);
}

DocumentClient* DocumentClient::Of(HWND client) {
    for (DocumentClient* one : Clients())
        if (one->client_ == client) return one;
    return nullptr;
}

DocumentClient* DocumentClient::OfFrame(HWND frame) {
    // Frame() is null for a client without a node or parent, so a null frame must not be compared:
    // it would match such a client.
    for (DocumentClient* one : Clients())
        if (frame && one->Frame() == frame) return one;
    return nullptr;
}

HWND DocumentClient::Frame() const {
    WindowNode* client = FindNode(client_);
    return client && client->parent ? client->parent->handle : nullptr;
}

HWND DocumentClient::Zoomed() const {
    return IsZoomed(active_) ? active_ : nullptr;
}

std::vector<HWND> DocumentClient::Documents() const {
    std::vector<HWND> documents;
    for (HWND child : order_)
        if (IsWindow(child) && IsWindowVisible(child)) documents.push_back(child);
    return documents;
}

std::vector<HWND> DocumentClient::Placeable() const {
    std::vector<HWND> documents = Documents();
    std::erase_if(documents, [](HWND child) { return IsIconic(child); });
    return documents;
}

// The new handle is in active_ before any message goes out, so a nested call for the same child,
// such as the one its WM_SETFOCUS makes, returns at once. A null child only deactivates the old
// window.
void DocumentClient::Activate(HWND child) {
    if (child == active_ || isSwitching_) return;
    if (child && std::find(order_.begin(), order_.end(), child) == order_.end())
        order_.push_back(child);
    HWND old = std::exchange(active_, child);
    bool wasZoomed = IsZoomed(old);
    // Both windows get the same pair, old and new, and tell from it whether they gain or lose; the
    // loser hears first.
    auto changed = [&](HWND window) {
        SendMessage(window, WM_NCACTIVATE, window == child, 0);
        SendMessage(window, WM_MDIACTIVATE, reinterpret_cast<WPARAM>(old),
                    reinterpret_cast<LPARAM>(child));
    };
    if (IsWindow(old)) changed(old);
    if (!IsWindow(child)) return FollowZoom();
    isSwitching_ = true; // both windows change their size: bar and title follow at the end
    SetWindowPos(child, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    // The maximised state moves on to the new document, which grows before the old one shrinks. A
    // minimised child stays as it is, and then the old window keeps its size too.
    if (wasZoomed && !IsIconic(child)) {
        if (!IsZoomed(child)) ShowWindow(child, SW_MAXIMIZE);
        if (IsWindow(old)) ShowWindow(old, SW_RESTORE);
    }
    isSwitching_ = false;
    changed(child);
    // The messages just sent may have destroyed the window.
    if (IsWindow(child)) SetFocus(child);
    FollowZoom();
}

bool DocumentClient::IsListed(UINT id) const {
    return id >= firstId_ && id < firstId_ + kMostListed;
}

void DocumentClient::ActivateListed(UINT id) {
    std::vector<HWND> documents = Documents();
    // An id below firstId_ wraps round to a huge unsigned number and fails the range check below.
    size_t index = id - firstId_;
    if (index >= documents.size()) return;
    // Activate leaves a minimised window minimised, so it is restored first.
    if (IsIconic(documents[index])) ShowWindow(documents[index], SW_RESTORE);
    Activate(documents[index]);
}

void DocumentClient::ActivateNext(HWND from, bool backwards) {
    std::vector<HWND> documents = Documents();
    auto at = std::find(documents.begin(), documents.end(), from ? from : active_);
    if (documents.size() < 2 || at == documents.end()) return;
    size_t count = documents.size();
    size_t index = at - documents.begin();
    // Adding count - 1 steps back without going below zero: from index 0 of 3, (0 + 2) % 3 gives
    // 2, the last one.
    Activate(documents[(index + (backwards ? count - 1 : 1)) % count]);
}

void DocumentClient::Destroy(HWND child) {
    if (IsChild(client_, child)) DestroyWindow(child);
}

// The window below takes over, as large as the one that went.
void DocumentClient::Forget(HWND child) {
    // The window still exists at this point, so it has to leave order_ before the list is built
    // again, or Documents() would still report it.
    std::erase(order_, child);
    if (child == onBar_) ShowSystemMenuOnBar(nullptr);
    if (child != active_) return RefreshList();
    WindowNode* client = FindNode(client_);
    HWND next = nullptr;
    for (WindowNode* other : client ? client->children : std::vector<WindowNode*>())
        if (!next && other->handle != child && other->IsShown()) next = other->handle;
    // The dying window can still answer whether it is maximised, and that is how Activate passes
    // the state on. Without a successor, next is null and no document is active.
    Activate(next);
    RefreshList();
}

void DocumentClient::Tile(bool horizontally) {
    std::vector<HWND> documents = Placeable();
    if (documents.empty()) return;
    if (HWND zoomed = Zoomed()) ShowWindow(zoomed, SW_RESTORE);
    auto count = static_cast<int>(documents.size());
    // Nearly square fields; the last lines across hold one more when the count is odd.
    int lines = static_cast<int>(std::sqrt(count));
    RECT area{};
    GetClientRect(client_, &area);
    // A line is a row of windows side by side, or with horizontally set a column of windows one
    // above the other; across runs along its windows, along from line to line.
    int across = horizontally ? area.bottom : area.right;
    int along = horizontally ? area.right : area.bottom;
    if (count < 4) lines = 1; // few windows lie in one row
    int placed = 0;
    for (int line = 0; line < lines; line++) {
        // The remainder goes to the last lines, one window each: 5 windows in 2 lines give 2 and
        // 3, 10 in 3 lines give 3, 3 and 4.
        int inLine = count / lines + (line >= lines - count % lines ? 1 : 0);
        for (int i = 0; i < inLine; i++, placed++) {
            // Multiplying before dividing makes neighbours share an edge, so rounding leaves no
            // gap: 100 across 3 windows gives 0-33, 33-66 and 66-100.
            int start = across * i / inLine, end = across * (i + 1) / inLine;
            int low = along * line / lines, high = along * (line + 1) / lines;
            RECT place = horizontally ? RECT{low, start, high, end} : RECT{start, low, end, high};
            MoveWindow(documents[placed], place.left, place.top, Width(place), Height(place), TRUE);
        }
    }
}

void DocumentClient::Cascade() {
    if (HWND zoomed = Zoomed()) ShowWindow(zoomed, SW_RESTORE);
    RECT area{};
    GetClientRect(client_, &area);
    constexpr int kStep = 24;
    constexpr int kPerRow = 8;
    int index = 0;
    for (HWND child : Placeable()) {
        // After eight windows the steps start again at the corner: the eighth lies at 168, the
        // ninth at 0.
        int offset = kStep * (index++ % kPerRow);
        SetWindowPos(child, HWND_TOP, offset, offset, area.right * 3 / 4, area.bottom * 3 / 4,
                     SWP_NOACTIVATE);
    }
    // The loop raised one window after the other, so the active one has to be brought back to the
    // top.
    if (active_)
        SetWindowPos(active_, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
}

void DocumentClient::ArrangeIcons() {
    RECT area{};
    GetClientRect(client_, &area);
    int x = 0, y = area.bottom;
    for (HWND child : Documents()) {
        if (!IsIconic(child)) continue;
        RECT frame{};
        GetWindowRect(child, &frame);
        // Here y is the lower edge of the current row, and rows grow upwards. Testing x first lets
        // an icon wider than the area stay in a row it begins.
        if (x && x + Width(frame) > area.right) x = 0, y -= Height(frame);
        SetWindowPos(child, nullptr, x, y - Height(frame), 0, 0,
                     SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
        x += Width(frame);
    }
}

HMENU DocumentClient::SetMenus(HMENU frameMenu, HMENU windowMenu) {
    HMENU old = GetMenu(Frame());
    HWND zoomed = onBar_;
    if (frameMenu && frameMenu != old) {
        // The document's item must leave the old bar while that is still the frame's menu, since
        // ShowSystemMenuOnBar works on whatever GetMenu returns. The caller thus gets the old menu
        // back without it.
        ShowSystemMenuOnBar(nullptr);
        SetMenu(Frame(), frameMenu);
        ShowSystemMenuOnBar(zoomed);
    }
    if (windowMenu) windowMenu_ = windowMenu;
    RefreshList();
    return old;
}

void DocumentClient::RefreshList() {
    Menu* menu = FindMenu(windowMenu_);
    if (!menu) return;
    auto& items = menu->items;
    auto first = std::find_if(items.begin(), items.end(), [this](auto& item) {
        return !item.subMenu && !item.IsSeparator() && IsListed(item.id);
    });
    if (first != items.end()) {
        // Everything from the first listed document to the end of the menu goes, together with the
        // separator before it, and is built anew.
        if (first != items.begin() && (first - 1)->IsSeparator()) --first;
        items.erase(first, items.end());
    }
    size_t number = 0;
    for (HWND child : Documents()) {
        if (number >= kMostListed) break;
        if (!number++ && GetMenuItemCount(windowMenu_))
            AppendMenu(windowMenu_, MF_SEPARATOR, 0, nullptr);
        // The first nine get a digit as shortcut, "&1 " to "&9 "; from 10 on there is none. The id
        // is firstId_ plus the place from 0, which ActivateListed reverses.
        std::u16string text =
            (number < 10 ? u"&" : u"") + Number(number) + u" " + AsLabel(TextOf(child));
        AppendMenu(windowMenu_, child == active_ ? MF_CHECKED : 0, firstId_ + number - 1,
                   text.c_str());
    }
}

void DocumentClient::SetFrameTitle(const WCHAR* title) {
    frameTitle_ = title ? title : u"";
    ShowTitle();
}

void DocumentClient::ShowTitle() {
    std::u16string title = frameTitle_;
    if (HWND zoomed = Zoomed()) title += u" - [" + TextOf(zoomed) + u"]";
    // Goes straight to DefWindowProc: sent to the frame, WM_SETTEXT would reach SetFrameTitle
    // through DefFrameProc and make the joined title the new base.
    if (title != TextOf(Frame()))
        DefWindowProc(Frame(), WM_SETTEXT, 0, reinterpret_cast<LPARAM>(title.c_str()));
}

// While onBar_ is set, place 0 of the bar belongs to that document. RemoveMenu takes the item off
// but leaves the sub-menu alive, as it is the document's own system menu. Without a bar onBar_
// stays null, so a later call tries again.
void DocumentClient::ShowSystemMenuOnBar(HWND zoomed) {
    if (zoomed == onBar_) return;
    HMENU bar = GetMenu(Frame());
    if (onBar_) RemoveMenu(bar, 0, MF_BYPOSITION);
    onBar_ = FindMenu(bar) ? zoomed : nullptr;
    if (onBar_)
        InsertMenu(bar, 0, MF_BYPOSITION | MF_POPUP | MF_BITMAP,
                   reinterpret_cast<UINT_PTR>(GetSystemMenu(zoomed, FALSE)), nullptr);
    DrawMenuBar(Frame());
}

void DocumentClient::FollowZoom() {
    // During a switch both windows change size and would each trigger this; Activate calls it once
    // at the end.
    if (isSwitching_) return;
    ShowSystemMenuOnBar(Zoomed());
    ShowTitle();
    RefreshList();
}

void DocumentClient::FollowSize() {
    HWND zoomed = Zoomed();
    if (zoomed) ShowWindow(zoomed, SW_MAXIMIZE);
    ArrangeIcons();
}

HWND ZoomedDocument(HWND frame) {
    DocumentClient* client = DocumentClient::OfFrame(frame);
    return client ? client->Zoomed() : nullptr;
}

void CompleteDocumentStyle(CREATESTRUCT& record) {
    DocumentClient* client = DocumentClient::Of(record.hwndParent);
    if (!client) return;
    record.style |= WS_CHILD | WS_CLIPSIBLINGS | WS_VISIBLE | WS_OVERLAPPEDWINDOW;
    // A document born while another is maximised starts maximised too, unless it asks to be
    // minimised.
    if (client->Zoomed() && !(record.style & WS_MINIMIZE)) record.style |= WS_MAXIMIZE;
}

// A document created minimised does not take over from the active one; it enters order_ when it is
// first activated.
void DocumentCreated(HWND child) {
    if (DocumentClient* client = DocumentClient::Of(GetParent(child)))
        if (!IsIconic(child)) client->Activate(child);
}

} // namespace platform
