#include "gui/dialogs/folder_chooser.h"

#include "gui/gui_window.h"
#include "platform/dialogs.h"
#include "platform/window.h"

namespace {

constexpr int kLongestPath = 4096;

int FollowChoice(HWND dialog, UINT message, LPARAM item, LPARAM data) {
    if (message == BFFM_INITIALIZED) SendMessage(dialog, BFFM_SETSELECTION, 1, data);
    if (message != BFFM_SELCHANGED) return 0;
    WCHAR path[kLongestPath];
    if (SHGetPathFromIDList(reinterpret_cast<const void*>(item), path))
        SendMessage(dialog, BFFM_SETSTATUSTEXT, 0, reinterpret_cast<LPARAM>(path));
    return 0;
}

} // namespace

bool FolderChooser::Run() {
    BROWSEINFO request{};
    request.hwndOwner = owner_.GetHandle();
    request.lpszTitle = title_.Chars();
    request.ulFlags = BIF_RETURNONLYFSDIRS | BIF_DONTGOBELOWDOMAIN | BIF_STATUSTEXT | BIF_EDITBOX |
                      BIF_NEWDIALOGSTYLE;
    request.lpfn = FollowChoice;
    request.lParam = reinterpret_cast<LPARAM>(path_.Chars());
    void* const item = SHBrowseForFolder(&request);
    if (!item) return false;

    WCHAR path[kLongestPath];
    const bool isFolder = SHGetPathFromIDList(item, path);
    CoTaskMemFree(item);
    if (!isFolder) return false;
    path_ = path;
    if (!path_.EndsWith(u"/")) path_ += u'/';
    return true;
}
