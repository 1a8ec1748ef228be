#pragma once

#include "platform/messages.h"

#include <string>
#include <vector>

namespace platform {

// The area of a frame that holds its document windows (class "MDICLIENT"): knows which of them is
// active, lists them in the window menu and joins a maximised one with the frame's bar and title.
class DocumentClient {
public:
    DocumentClient(HWND client, HMENU windowMenu, UINT firstId);
    ~DocumentClient();
    DocumentClient(const DocumentClient&) = delete;
    DocumentClient& operator=(const DocumentClient&) = delete;
    static DocumentClient* Of(HWND client);
    static DocumentClient* OfFrame(HWND frame);

    HWND Active() const { return active_; }
    HWND Zoomed() const; // the active window when it is maximised
    void Activate(HWND child);
    void ActivateListed(UINT id);
    bool IsListed(UINT id) const;
    void ActivateNext(HWND from, bool backwards);
    void Destroy(HWND child);
    void Forget(HWND child); // it is being destroyed
    void Tile(bool horizontally);
    void Cascade();
    void ArrangeIcons();
    HMENU SetMenus(HMENU frameMenu, HMENU windowMenu);
    void RefreshList();
    void SetFrameTitle(const WCHAR* title);
    void FollowZoom(); // a document window was maximised or restored, or has a new title
    void FollowSize();

private:
    std::vector<HWND> Documents() const; // in the order of their making
    std::vector<HWND> Placeable() const;
    HWND Frame() const;
    void ShowTitle();
    void ShowSystemMenuOnBar(HWND zoomed);

    HWND client_;
    HWND active_ = nullptr;
    HWND onBar_ = nullptr; // the document whose system menu stands on the frame's bar
    HMENU windowMenu_;
    UINT firstId_;
    std::vector<HWND> order_;
    std::u16string frameTitle_;
    bool isSwitching_ = false;
};

// The maximised document window of a frame, or null.
HWND ZoomedDocument(HWND frame);
// A document window arrives with the barest styles: adds caption, border and boxes.
void CompleteDocumentStyle(CREATESTRUCT& record);
void DocumentCreated(HWND child);

} // namespace platform
