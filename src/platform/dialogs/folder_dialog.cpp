// SHBrowseForFolder: a dialog that walks through folders.

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <string>
#include <vector>

#include "core/files/standard_folders.h"
#include "platform/controls.h"
#include "platform/controls/look.h"
#include "platform/controls/text/text_clipboard.h"
#include "platform/controls/window_text.h"
#include "platform/dialogs.h"
#include "platform/dialogs/dialog_controls.h"
#include "platform/dialogs/dialog_state.h"
#include "platform/dialogs/file_icons.h"
#include "platform/dialogs/folder_listing.h"
#include "platform/dialogs/name_dialog.h"
#include "platform/dialogs/object_dialog.h"
#include "platform/dialogs/path_text.h"
#include "platform/window.h"
#include "platform/window/interface_text.h"

using namespace platform;

namespace {

// These start at 100 to stay clear of IDOK and IDCANCEL, which are ids of controls in the same
// dialog.
enum Id { kTitle = 100, kPath, kList, kUp, kNewFolder };

// In units, with the terminator. Accept refuses longer paths, so that a chosen one fits a buffer
// of this size whole.
constexpr size_t kLongestPath = 260;

// Shows the subfolders of one folder at a time. Open sets folder_, folders_ and the rows of the
// list together, and the other methods rely on row n being folders_[n]. The request is held by
// reference and has to outlive the dialog.
class FolderDialogWindow {
public:
    explicit FolderDialogWindow(const BROWSEINFO& request) : request_(request) {}

    bool Run() { return RunObjectDialog(*this, u"Choose Folder", request_.hwndOwner); }
    const std::u16string& Chosen() const { return chosen_; }

private:
    // RunObjectDialog calls Fill and Handle, which are private.
    template <class Window>
    friend bool platform::RunObjectDialog(Window&, const WCHAR*, HWND);

    bool Handle(UINT message, WPARAM wParam, LPARAM lParam) {
        switch (message) {
        case WM_COMMAND:
            HandleCommand(LOWORD(wParam), HIWORD(wParam));
            return true;
        case WM_DRAWITEM:
            DrawFolder(*reinterpret_cast<const DRAWITEMSTRUCT*>(lParam));
            return true;
        case BFFM_SETSELECTION:
            // A nonzero wParam says that lParam points to a path as text.
            if (wParam && lParam) OpenNearest(reinterpret_cast<const WCHAR*>(lParam));
            return true;
        case BFFM_SETSTATUSTEXT:
            return true; // the path is always shown
        default:
            return false;
        }
    }

    void Fill(HWND dialog) {
        dialog_ = dialog;
        const DWORD tab = WS_TABSTOP;
        SetClientSize(dialog, {360, 330});
        AddControl(dialog, u"STATIC", request_.lpszTitle, SS_NOPREFIX, kTitle, {12, 12, 348, 40});
        AddControl(dialog, u"EDIT", u"", tab | ES_AUTOHSCROLL, kPath, {12, 44, 348, 65},
                   WS_EX_CLIENTEDGE);
        AddControl(dialog, u"LISTBOX", u"",
                   tab | WS_VSCROLL | LBS_NOTIFY | LBS_NOINTEGRALHEIGHT | LBS_OWNERDRAWFIXED |
                       LBS_HASSTRINGS,
                   kList, {12, 71, 348, 284}, WS_EX_CLIENTEDGE);
        SendMessage(Item(kList), LB_SETITEMHEIGHT, 0, 17);
        AddControl(dialog, u"BUTTON", u"&Up", tab, kUp, {12, 295, 72, 318});
        AddControl(dialog, u"BUTTON", u"New &Folder", tab, kNewFolder, {78, 295, 158, 318});
        AddControl(dialog, u"BUTTON", u"OK", tab | BS_DEFPUSHBUTTON, IDOK, {192, 295, 267, 318});
        AddControl(dialog, u"BUTTON", u"Cancel", tab, IDCANCEL, {273, 295, 348, 318});
        SendMessage(dialog, DM_SETDEFID, IDOK, 0);
        // This needs the controls above, as it fills the list and the path field. It also reports
        // BFFM_SELCHANGED, so the program's callback hears that before BFFM_INITIALIZED.
        Open(UserDocumentsFolder().Chars());
        // Comes last, so that a callback can answer with BFFM_SETSELECTION and replace the folder
        // opened above.
        Call(BFFM_INITIALIZED, 0);
    }

    HWND Item(int id) const { return GetDlgItem(dialog_, id); }

    void Call(UINT message, LPARAM lParam) const {
        if (request_.lpfn) request_.lpfn(dialog_, message, lParam, request_.lParam);
    }

    void HandleCommand(int id, int code) {
        // A single click only shows the path of the row; folder_ stays as it is until a double
        // click opens the row.
        if (id == kList && code == LBN_SELCHANGE) return Show(Selected());
        if (id == kList && code == LBN_DBLCLK) return Open(Selected());
        if (code != BN_CLICKED) return;
        if (id == kUp) Open(ParentOf(folder_));
        if (id == kNewFolder) MakeFolder();
        if (id == IDOK) Accept();
        if (id == IDCANCEL) EndDialog(dialog_, IDCANCEL);
    }

    std::u16string Selected() const {
        const LRESULT row = SendMessage(Item(kList), LB_GETCURSEL, 0, 0);
        // Without a selected row (LB_ERR is negative) the open folder itself counts as selected.
        return row < 0 ? folder_ : JoinPath(folder_, folders_[static_cast<size_t>(row)].name);
    }

    void Show(const std::u16string& path) {
        SetWindowText(Item(kPath), path.c_str());
        // The callback gets a pointer to this copy, which is gone once Show returns.
        std::u16string item = path; // the program asks for its path
        Call(BFFM_SELCHANGED, reinterpret_cast<LPARAM>(item.data()));
    }

    void Open(std::u16string path) {
        // Trailing slashes go, but a lone "/" stays: "/home/" becomes "/home".
        while (path.size() > 1 && path.ends_with(u'/'))
            path.pop_back();
        // Falls back to the root when the path is no folder, so there is always something to list.
        folder_ = IsFolder(path) ? path : u"/";
        folders_ = ListFolder(folder_, nullptr);
        std::erase_if(folders_, [](const FolderEntry& entry) { return !entry.isFolder; });
        // The list box has no LBS_SORT, so its rows keep this order. If it sorted them itself,
        // Selected and DrawFolder would pick the wrong entries.
        Sort(folders_, FolderOrder::Name, false);
        SendMessage(Item(kList), LB_RESETCONTENT, 0, 0);
        for (const FolderEntry& entry : folders_)
            SendMessage(Item(kList), LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(entry.name.c_str()));
        Show(folder_);
    }

    // The folder itself may have gone.
    void OpenNearest(std::u16string path) {
        // Climbs until a folder exists. With "/a/b/c" where only "/a" is left, "/a" is opened.
        // When nothing is found, the dialog stays where it was.
        while (!path.empty() && !IsFolder(path))
            path = ParentOf(path);
        if (!path.empty()) Open(path);
    }

    void MakeFolder() {
        const std::u16string name = AskForName(dialog_, u"New Folder", u"&Name of the new folder:");
        // Empty after Cancel, but also after OK with an empty field; neither is an error.
        if (name.empty()) return;
        const std::u16string path = JoinPath(folder_, name);
        // The slash is looked for first, so a name such as "a/b" is refused before anything is
        // made on disk. A folder that was made is opened at once.
        if (name.find(u'/') == std::u16string::npos && MakeFolderAt(path)) return Open(path);
        Complain(u"The folder \"" + name + u"\" could not be made.");
    }

    void Accept() {
        // The text field decides, not the selected row, so a typed path is taken too. After a
        // refusal the dialog stays open, and the next try overwrites chosen_.
        chosen_ = JoinPath(folder_, TextOf(Item(kPath)));
        if (IsFolder(chosen_) && chosen_.size() < kLongestPath) {
            EndDialog(dialog_, IDOK);
            return;
        }
        Complain(u"There is no folder \"" + chosen_ + u"\".");
    }

    void Complain(const std::u16string& text) const {
        MessageBox(dialog_, text.c_str(), TextOf(dialog_).c_str(), MB_OK | MB_ICONWARNING);
    }

    void DrawFolder(const DRAWITEMSTRUCT& item) const {
        // An empty list can ask for its focus to be drawn with item -1, which as an unsigned
        // number is beyond any row.
        if (item.itemID >= folders_.size()) return;
        const bool isSelected = item.itemState & ODS_SELECTED;
        FillArea(item.hDC, item.rcItem, GetSysColor(isSelected ? COLOR_HIGHLIGHT : COLOR_WINDOW));
        const int left = item.rcItem.left + 5;
        // Centres the icon: in a row from 0 to 17 the 12 pixels start at 2.
        const int top = (item.rcItem.top + item.rcItem.bottom - kFileIconSize.cy) / 2;
        DrawFolderIcon(item.hDC, left, top);
        const RECT text{left + kFileIconSize.cx + 5, item.rcItem.top, item.rcItem.right,
                        item.rcItem.bottom};
        DrawTextLine(item.hDC, text, folders_[item.itemID].name,
                     GetSysColor(isSelected ? COLOR_HIGHLIGHTTEXT : COLOR_WINDOWTEXT));
    }

    const BROWSEINFO& request_;
    HWND dialog_ = nullptr;
    std::u16string folder_;
    std::vector<FolderEntry> folders_;
    std::u16string chosen_;
};

} // namespace

// The item is the path itself.
void* SHBrowseForFolder(BROWSEINFO* request) {
    FolderDialogWindow dialog(*request);
    if (!dialog.Run()) return nullptr;
    const std::u16string& path = dialog.Chosen();
    if (request->pszDisplayName) CopyOut(NameOf(path), request->pszDisplayName, kLongestPath);
    // In bytes, with room for the terminator. The block belongs to the caller, who gives it back
    // through CoTaskMemFree; it is null when memory runs out.
    const size_t size = (path.size() + 1) * sizeof(WCHAR);
    void* item = std::malloc(size);
    if (item) std::memcpy(item, path.c_str(), size);
    return item;
}

// Takes an item from SHBrowseForFolder, which is plain text here. The buffer behind path needs
// room for kLongestPath units.
BOOL SHGetPathFromIDList(const void* item, WCHAR* path) {
    if (!item) return FALSE;
    CopyOut(static_cast<const WCHAR*>(item), path, kLongestPath);
    return TRUE;
}

// Has to stay the counterpart of the malloc in SHBrowseForFolder.
void CoTaskMemFree(void* memory) {
    std::free(memory);
}
