// The window procedures around document windows: of their client area, their frame and themselves.

#include "platform/mdi.h"
#include "platform/mdi/document_client.h"
#include "platform/menus/menu_tracking.h"
#include "platform/window.h"
#include "platform/window/window_class.h"
#include "platform/window/window_tree.h"

using namespace platform;

namespace {

HWND AsWindow(WPARAM wParam) {
    return reinterpret_cast<HWND>(wParam);
}

// The caller may pass a pointer to a BOOL in lParam to learn as well whether the document is
// maximised; zero means it does not ask.
LRESULT GetActiveDocument(const DocumentClient& client, LPARAM isMaximized) {
    if (isMaximized) *reinterpret_cast<BOOL*>(isMaximized) = client.Zoomed() != nullptr;
    return reinterpret_cast<LRESULT>(client.Active());
}

LRESULT HandleRequest(DocumentClient& client, HWND window, UINT message, WPARAM wParam,
                      LPARAM lParam) {
    switch (message) {
    case WM_MDICREATE: {
        // The structure's hOwner is the application instance, not a window, and the client itself
        // becomes the parent.
        auto* wish = reinterpret_cast<MDICREATESTRUCT*>(lParam);
        return reinterpret_cast<LRESULT>(CreateMDIWindow(wish->szClass, wish->szTitle, wish->style,
                                                         wish->x, wish->y, wish->cx, wish->cy,
                                                         window, wish->hOwner, wish->lParam));
    }
    case WM_MDIDESTROY:
        client.Destroy(AsWindow(wParam));
        return 0;
    // Sent to the client, this is a request with the wanted window in wParam. Activate sends the
    // same message on to the documents, there with the old and the new window.
    case WM_MDIACTIVATE:
        client.Activate(AsWindow(wParam));
        return 0;
    case WM_MDIGETACTIVE:
        return GetActiveDocument(client, lParam);
    case WM_MDINEXT:
        client.ActivateNext(AsWindow(wParam), lParam != 0);
        return 0;
    case WM_MDIMAXIMIZE:
        return ShowWindow(AsWindow(wParam), SW_MAXIMIZE), 0;
    case WM_MDIRESTORE:
        return ShowWindow(AsWindow(wParam), SW_RESTORE), 0;
    case WM_MDITILE:
        client.Tile(wParam & MDITILE_HORIZONTAL);
        return TRUE;
    case WM_MDICASCADE:
        client.Cascade();
        return TRUE;
    case WM_MDIICONARRANGE:
        client.ArrangeIcons();
        return 0;
    case WM_MDISETMENU:
        // The answer is the frame's former menu, which the caller may want to put back or destroy.
        return reinterpret_cast<LRESULT>(
            client.SetMenus(reinterpret_cast<HMENU>(wParam), reinterpret_cast<HMENU>(lParam)));
    case WM_MDIREFRESHMENU:
        client.RefreshList();
        return 0;
    }
    return 0;
}

// The DocumentClient lives from WM_NCCREATE to WM_NCDESTROY and is reached through
// DocumentClient::Of; messages outside that span get the default treatment.
LRESULT ClientProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_NCCREATE) {
        auto* record = reinterpret_cast<CREATESTRUCT*>(lParam);
        auto* wish = static_cast<CLIENTCREATESTRUCT*>(record->lpCreateParams);
        constexpr UINT kFirstId = 10000;
        // The constructor enters the object in the list, so the pointer need not be kept here.
        // Without creation data there is no window menu, and the ids start at 10000.
        new DocumentClient(window, wish ? wish->hWindowMenu : nullptr,
                           wish ? wish->idFirstChild : kFirstId);
        ShowScrollBar(window, SB_BOTH, FALSE); // documents keep inside
        return DefWindowProc(window, message, wParam, lParam);
    }
    DocumentClient* client = DocumentClient::Of(window);
    if (!client) return DefWindowProc(window, message, wParam, lParam);
    switch (message) {
    case WM_NCDESTROY:
        // After this the pointer is dead; WM_NCDESTROY lies outside the range tested below, so
        // only DefWindowProc still runs.
        delete client;
        break;
    case WM_PARENTNOTIFY:
        // The child's handle comes in lParam while the window is still there, which Forget needs
        // to pass on its maximised state.
        if (LOWORD(wParam) == WM_DESTROY) client->Forget(reinterpret_cast<HWND>(lParam));
        return 0;
    case WM_SETFOCUS:
        if (client->Active()) SetFocus(client->Active());
        return 0;
    case WM_SIZE:
        client->FollowSize();
        break;
    }
    // The numbers of three unrelated messages lie between the first and the last MDI message and
    // must go to DefWindowProc.
    if (message >= WM_MDICREATE && message <= WM_MDIREFRESHMENU && message != WM_ENTERSIZEMOVE &&
        message != WM_EXITSIZEMOVE && message != WM_DROPFILES)
        return HandleRequest(*client, window, message, wParam, lParam);
    return DefWindowProc(window, message, wParam, lParam);
}

// The class exists as soon as the library is loaded.
const bool isRegistered = [] {
    WindowClass::RegisterSystem(u"MDICLIENT", 0, ClientProcedure);
    // A class brush may be a system colour number plus one; the one keeps colour 0 apart from "no
    // brush".
    WindowClass::Find(u"MDICLIENT")->background =
        reinterpret_cast<HBRUSH>(uintptr_t{COLOR_APPWORKSPACE + 1});
    return true;
}();

// Alt with the minus key opens the system menu of the active document window.
bool OpenDocumentMenu(DocumentClient& client, HWND frame) {
    // A maximised document has its system menu on the frame's bar, so the bar is opened instead.
    // The 0 in lParam, in place of the minus sign, keeps DefFrameProc from coming back here.
    if (client.Zoomed()) {
        SendMessage(frame, WM_SYSCOMMAND, SC_KEYMENU, 0);
        return true;
    }
    WindowNode* child = FindNode(client.Active());
    if (!child) return false;
    POINT corner = ClientOrigin(*child);
    TrackSystemMenu(*child, corner);
    return true;
}

void ChangeDocument(DocumentClient& client, HWND child, WPARAM command) {
    // The low four bits of a system command are used by the system itself and have to be masked
    // off before comparing.
    bool backwards = (command & 0xFFF0) == SC_PREVWINDOW;
    client.ActivateNext(child, backwards);
}

} // namespace

// The document finds the MDICREATESTRUCT, with `parameter` in its lParam, as its creation data.
// The record lies on the stack, so it is valid only until CreateWindowEx returns and must be
// copied if needed later.
HWND CreateMDIWindow(const WCHAR* className, const WCHAR* title, DWORD style, int x, int y,
                     int width, int height, HWND client, HINSTANCE instance, LPARAM parameter) {
    MDICREATESTRUCT record{className, title, instance, x, y, width, height, style, parameter};
    return CreateWindowEx(WS_EX_MDICHILD, className, title, style | WS_CHILD, x, y, width, height,
                          client, nullptr, instance, &record);
}

// Stands in for DefWindowProc in a frame's procedure. Focus runs down a chain: the frame hands it
// to the client window, whose procedure hands it to the active document.
LRESULT DefFrameProc(HWND frame, HWND clientWindow, UINT message, WPARAM wParam, LPARAM lParam) {
    DocumentClient* client = DocumentClient::Of(clientWindow);
    if (!client) return DefWindowProc(frame, message, wParam, lParam);
    switch (message) {
    case WM_COMMAND:
        // A zero lParam means a menu or a shortcut; a control would send its handle, and its id
        // could fall into the same range.
        if (!lParam && client->IsListed(LOWORD(wParam)))
            return client->ActivateListed(LOWORD(wParam)), 0;
        break;
    case WM_SETTEXT:
        // The text is kept as the base title, and ShowTitle sets what the frame really shows, such
        // as "Editor - [Notes]".
        client->SetFrameTitle(reinterpret_cast<const WCHAR*>(lParam));
        return TRUE;
    case WM_NCACTIVATE:
        // The active document's caption follows the frame's; the frame's own is then drawn by the
        // default below.
        if (client->Active()) SendMessage(client->Active(), WM_NCACTIVATE, wParam, 0);
        break;
    case WM_SETFOCUS:
        SetFocus(clientWindow);
        return 0;
    case WM_SIZE:
        // The client fills the frame. Minimising is left out so that the documents are not
        // squeezed into an empty area.
        if (wParam != SIZE_MINIMIZED)
            MoveWindow(clientWindow, 0, 0, LOWORD(static_cast<UINT_PTR>(lParam)),
                       HIWORD(static_cast<UINT_PTR>(lParam)), TRUE);
        return 0;
    case WM_SYSCOMMAND:
        if ((wParam & 0xFFF0) == SC_KEYMENU && lParam == u'-' && OpenDocumentMenu(*client, frame))
            return 0;
        break;
    }
    return DefWindowProc(frame, message, wParam, lParam);
}

LRESULT DefMDIChildProc(HWND child, UINT message, WPARAM wParam, LPARAM lParam) {
    DocumentClient* client = DocumentClient::Of(GetParent(child));
    if (!client) return DefWindowProc(child, message, wParam, lParam);
    switch (message) {
    case WM_CLOSE:
        // Closing goes through the client window, so a client procedure that handles WM_MDIDESTROY
        // sees it.
        SendMessage(GetParent(child), WM_MDIDESTROY, reinterpret_cast<WPARAM>(child), 0);
        return 0;
    case WM_SETTEXT:
        // The new text must be stored first, because FollowZoom reads it for the frame's title and
        // the window list.
        DefWindowProc(child, message, wParam, lParam);
        client->FollowZoom();
        return TRUE;
    case WM_MOUSEACTIVATE:
        client->Activate(child);
        return MA_ACTIVATE;
    case WM_SETFOCUS:
        // Activate sets the focus itself, which leads back here; by then the child is active and
        // the call returns at once.
        client->Activate(child);
        break;
    case WM_SIZE:
        client->FollowZoom();
        break;
    case WM_SYSCOMMAND:
        switch (wParam & 0xFFF0) {
        case SC_NEXTWINDOW:
        case SC_PREVWINDOW:
            return ChangeDocument(*client, child, wParam), 0;
        }
        break;
    }
    return DefWindowProc(child, message, wParam, lParam);
}

// Belongs in the message loop before dispatching; TRUE means the key is used up. With Ctrl held
// and Alt up, F4 closes the active document, and F6 or Tab goes to the next one, with Shift to the
// previous.
BOOL TranslateMDISysAccel(HWND clientWindow, MSG* message) {
    DocumentClient* client = DocumentClient::Of(clientWindow);
    if (!client || !client->Active() || message->message != WM_KEYDOWN) return FALSE;
    if (GetKeyState(VK_CONTROL) >= 0 || GetKeyState(VK_MENU) < 0) return FALSE;
    WPARAM command = 0;
    bool isShifted = GetKeyState(VK_SHIFT) < 0;
    if (message->wParam == VK_F4 && !isShifted) command = SC_CLOSE;
    if (message->wParam == VK_F6 || message->wParam == VK_TAB)
        command = isShifted ? SC_PREVWINDOW : SC_NEXTWINDOW;
    if (!command) return FALSE;
    // The document gets a system command, so its own procedure can step in before DefMDIChildProc
    // changes the document.
    SendMessage(client->Active(), WM_SYSCOMMAND, command, 0);
    return TRUE;
}
