/*
 * Runs a program's open or save request as one modal dialog. Run makes the object current and
 * builds an empty window; Fill adds the controls at WM_INITDIALOG, and Handle then routes what the
 * user does. Showing a folder goes through Open, Refresh and ShowEntries, which keep list rows and
 * entries_ in the same order, as all lookups by row need. Accept turns the name field into checked
 * names and leaves folder_ and names_ for the caller to read once Run has answered true.
 */
#include "platform/dialogs/file_dialog_window.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "core/files/standard_folders.h"
#include "platform/base/native_text.h"
#include "platform/common_controls.h"
#include "platform/controls.h"
#include "platform/controls/window_text.h"
#include "platform/dialogs/dialog_controls.h"
#include "platform/dialogs/dialog_state.h"
#include "platform/dialogs/dialog_template.h"
#include "platform/dialogs/name_dialog.h"
#include "platform/dialogs/path_text.h"
#include "platform/window.h"

namespace platform {

namespace {

// Starting at 100 keeps these ids clear of IDOK and IDCANCEL, which share the same dialog.
enum Id { kPath = 100, kUp, kNewFolder, kPlaces, kList, kNameLabel, kName, kTypeLabel, kType };

// Pixels
constexpr SIZE kFirstSize{620, 400};
constexpr int kMargin = 12;
constexpr int kGap = 6;
constexpr int kPlacesWidth = 120;
constexpr int kLabelWidth = 64;
constexpr SIZE kButton{80, 23};

struct Column {
    const WCHAR* title;
    int width;
    int format;
    FolderOrder order;
};
// The position here is the list's column number. SortBy looks up the order by it, and DrawEntry
// draws name, size and date as columns 0, 1 and 2.
constexpr Column kColumns[] = {{u"Name", 250, LVCFMT_LEFT, FolderOrder::Name},
                               {u"Size", 70, LVCFMT_RIGHT, FolderOrder::Size},
                               {u"Modified", 130, LVCFMT_LEFT, FolderOrder::Modified}};

// The folder and size of the last dialog, for the next one.
std::u16string& LastFolder() {
    // The string is made at first use and never destroyed, so it stays usable while the program
    // shuts down.
    static auto& folder = *new std::u16string;
    return folder;
}
SIZE g_lastSize = kFirstSize;

// The window's own data slots are left to the program, which may put an object of its own there.
FileDialogWindow* g_current = nullptr;

// The first folder that exists wins: that of the preset file, the one the program asks for, that
// of the last accepted dialog, then the documents. The root is left when none does.
std::u16string FirstFolder(const OPENFILENAME& request) {
    const std::u16string file = request.lpstrFile ? request.lpstrFile : u"";
    const std::u16string documents = UserDocumentsFolder().Chars();
    for (const std::u16string& folder :
         {ParentOf(file), std::u16string(request.lpstrInitialDir ? request.lpstrInitialDir : u""),
          LastFolder(), documents})
        if (!folder.empty() && IsFolder(folder)) return folder;
    return u"/";
}

} // namespace

FileDialogWindow::FileDialogWindow(OPENFILENAME& request, bool isSave)
    : request_(request), isSave_(isSave), types_(ParseFileTypes(request.lpstrFilter)),
      type_(request.nFilterIndex > 0 ? request.nFilterIndex - 1 : 0), folder_(FirstFolder(request)),
      firstName_(request.lpstrFile ? NameOf(request.lpstrFile) : u"") {
    // The request counts types from 1 and type_ from 0, so 3 becomes 2. With only two types that
    // is out of range and falls back to the first.
    if (type_ >= types_.size()) type_ = 0;
}

bool FileDialogWindow::Run() {
    DialogTemplate plan;
    plan.style = WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME;
    plan.title = request_.lpstrTitle ? request_.lpstrTitle : isSave_ ? u"Save As" : u"Open";
    // This must come before BuildDialog, which sends WM_INITDIALOG while Procedure already needs
    // the object. The outer dialog is put back afterwards, so one file dialog can run inside
    // another.
    FileDialogWindow* outer = std::exchange(g_current, this);
    HWND dialog = BuildDialog(plan, nullptr, request_.hwndOwner, Procedure, 0, true);
    const bool isChosen = dialog && RunDialog(dialog, request_.hwndOwner) == IDOK;
    g_current = outer;
    // A cancelled dialog leaves the remembered folder as it was.
    if (isChosen) LastFolder() = folder_;
    return isChosen;
}

intptr_t FileDialogWindow::Procedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    if (!g_current) return FALSE;
    if (message == WM_INITDIALOG) g_current->dialog_ = dialog;
    // While an inner file dialog is current, messages for the outer one get FALSE and so the
    // default treatment.
    return g_current->dialog_ == dialog ? g_current->Handle(message, wParam, lParam) : FALSE;
}

HWND FileDialogWindow::Item(int id) const {
    return GetDlgItem(dialog_, id);
}

std::u16string FileDialogWindow::PathOf(const std::u16string& name) const {
    return JoinPath(folder_, name);
}

intptr_t FileDialogWindow::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    const int id = LOWORD(wParam);
    const int code = HIWORD(wParam);
    switch (message) {
    case WM_INITDIALOG:
        Fill();
        SetFocus(Item(kName));
        // Selects the whole preset name, so that typing replaces it.
        SendMessage(Item(kName), EM_SETSEL, 0, -1);
        return FALSE; // the focus is set
    case WM_SIZE:
        Arrange();
        return TRUE;
    case WM_GETMINMAXINFO:
        reinterpret_cast<MINMAXINFO*>(lParam)->ptMinTrackSize = {420, 280};
        return TRUE;
    case WM_DRAWITEM:
        DrawEntry(*reinterpret_cast<const DRAWITEMSTRUCT*>(lParam));
        return TRUE;
    case WM_NOTIFY:
        if (static_cast<int>(wParam) == kList) HandleList(*reinterpret_cast<const NMHDR*>(lParam));
        return TRUE;
    case WM_COMMAND:
        // The notification code is checked along with the id, since controls send WM_COMMAND for
        // other events as well, such as a change of focus.
        if (id == IDOK && code == BN_CLICKED) Accept();
        if (id == IDCANCEL && code == BN_CLICKED) EndDialog(dialog_, IDCANCEL);
        if (id == kUp && code == BN_CLICKED) OpenParent();
        if (id == kNewFolder && code == BN_CLICKED) MakeFolder();
        if (id == kType && code == CBN_SELCHANGE) ChooseType();
        if (id == kPlaces && code == LBN_SELCHANGE) ChoosePlace();
        return TRUE;
    default:
        return FALSE;
    }
}

// ---- The controls

void FileDialogWindow::Fill() {
    const DWORD tab = WS_TABSTOP;
    AddControl(dialog_, u"STATIC", u"", SS_LEFTNOWORDWRAP | SS_NOPREFIX | SS_CENTERIMAGE, kPath);
    AddControl(dialog_, u"BUTTON", u"&Up", tab, kUp);
    AddControl(dialog_, u"BUTTON", u"New &Folder", tab, kNewFolder);
    AddControl(dialog_, u"LISTBOX", u"", tab | LBS_NOTIFY | LBS_NOINTEGRALHEIGHT, kPlaces, {},
               WS_EX_CLIENTEDGE);
    const bool isMultiple = request_.Flags & OFN_ALLOWMULTISELECT;
    // Owner drawing makes the list send WM_DRAWITEM for its rows, which ends in DrawEntry.
    AddControl(dialog_, u"SysListView32", u"",
               tab | LVS_REPORT | LVS_SHOWSELALWAYS | LVS_OWNERDRAWFIXED |
                   (isMultiple ? 0 : LVS_SINGLESEL),
               kList, {}, WS_EX_CLIENTEDGE);
    AddControl(dialog_, u"STATIC", u"File &name:", SS_CENTERIMAGE, kNameLabel);
    AddControl(dialog_, u"EDIT", firstName_.c_str(), tab | ES_AUTOHSCROLL, kName, {},
               WS_EX_CLIENTEDGE);
    AddControl(dialog_, u"STATIC", u"File &type:", SS_CENTERIMAGE, kTypeLabel);
    AddControl(dialog_, u"COMBOBOX", u"", tab | CBS_DROPDOWNLIST | WS_VSCROLL, kType);
    AddControl(dialog_, u"BUTTON", isSave_ ? u"&Save" : u"&Open", tab | BS_DEFPUSHBUTTON, IDOK);
    AddControl(dialog_, u"BUTTON", u"Cancel", tab, IDCANCEL);
    // The button style alone does not tell the dialog; DM_GETDEFID answers from the id stored by
    // this message.
    SendMessage(dialog_, DM_SETDEFID, IDOK, 0);

    for (int i = 0; i < static_cast<int>(std::size(kColumns)); ++i) {
        const Column& column = kColumns[i];
        LVCOLUMN record{LVCF_TEXT | LVCF_WIDTH | LVCF_FMT,
                        column.format,
                        column.width,
                        const_cast<WCHAR*>(column.title),
                        0,
                        i};
        SendMessage(Item(kList), LVM_INSERTCOLUMN, static_cast<WPARAM>(i),
                    reinterpret_cast<LPARAM>(&record));
    }
    for (const FileType& type : types_)
        SendMessage(Item(kType), CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(type.name.c_str()));
    SendMessage(Item(kType), CB_SETCURSEL, type_, 0);
    AddPlaces();
    // Needs the path line, the list and the chosen type, so it comes after all of them are set up.
    Open(folder_);
    SetClientSize(dialog_, g_lastSize);
    // Called outright, so the controls get their places even if the size did not change.
    Arrange();
    // Comes last, so that the hook finds the dialog complete.
    CallHook();
}

void FileDialogWindow::AddPlaces() {
    const char* home = getenv("HOME");
    struct Place {
        const WCHAR* name;
        std::u16string path;
    };
    const Place places[] = {{u"Last Folder", LastFolder()},
                            {u"Documents", UserDocumentsFolder().Chars()},
                            {u"Home", FromNative(home ? home : "")},
                            {u"Media", u"/media"},
                            {u"Computer", u"/"}};
    for (const Place& place : places) {
        // A place that is skipped goes into neither places_ nor the list box, so an index means
        // the same in both. In the first dialog Last Folder is empty and the next existing place
        // gets row 0.
        if (place.path.empty() || !IsFolder(place.path)) continue;
        places_.push_back(place.path);
        SendMessage(Item(kPlaces), LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(place.name));
    }
}

void FileDialogWindow::Arrange() {
    // Cancel is the last control Fill makes. Until it exists a WM_SIZE must neither lay out a
    // half-filled window nor overwrite the remembered size.
    if (!Item(IDCANCEL)) return;
    RECT client;
    GetClientRect(dialog_, &client);
    const int right = client.right - kMargin;
    const auto place = [&](int id, int left, int top, int width, int height) {
        // In a very small window the differences below turn negative; they are held at 0.
        SetWindowPos(Item(id), nullptr, left, top, std::max(width, 0), std::max(height, 0),
                     SWP_NOZORDER | SWP_NOACTIVATE);
    };
    // The rows are reckoned from the bottom up. A client area of 620 by 400 puts the type row at
    // 365, the name row at 336 and the list at 138, 41 with 470 by 283 pixels, enough for the 450
    // of its columns.
    const int bottom = client.bottom - kMargin - kButton.cy;
    const int nameRow = bottom - kButton.cy - kGap;
    const int listTop = kMargin + kButton.cy + kGap;
    const int listLeft = kMargin + kPlacesWidth + kGap;
    const int buttonLeft = right - kButton.cx;

    place(kPath, kMargin, kMargin, buttonLeft - kButton.cx - 2 * kGap - kMargin, kButton.cy);
    place(kUp, buttonLeft - kButton.cx - kGap, kMargin, kButton.cx, kButton.cy);
    place(kNewFolder, buttonLeft, kMargin, kButton.cx, kButton.cy);
    place(kPlaces, kMargin, listTop, kPlacesWidth, nameRow - 2 * kGap - listTop);
    place(kList, listLeft, listTop, right - listLeft, nameRow - 2 * kGap - listTop);
    const int fieldLeft = listLeft + kLabelWidth;
    const int fieldWidth = buttonLeft - 2 * kGap - fieldLeft;
    place(kNameLabel, listLeft, nameRow, kLabelWidth, kButton.cy);
    place(kName, fieldLeft, nameRow + 1, fieldWidth, kButton.cy - 2);
    place(IDOK, buttonLeft, nameRow, kButton.cx, kButton.cy);
    place(kTypeLabel, listLeft, bottom, kLabelWidth, kButton.cy);
    // The height of a combo box includes its dropped list, hence 200 in place of a row's height.
    place(kType, fieldLeft, bottom + 1, fieldWidth, 200);
    place(IDCANCEL, buttonLeft, bottom, kButton.cx, kButton.cy);
    // Kept at each layout, so the size outlasts a cancelled dialog too.
    g_lastSize = {client.right, client.bottom};
}

// The program's hook gets a child of the dialog, and finds the dialog as its parent.
void FileDialogWindow::CallHook() {
    if (!(request_.Flags & OFN_ENABLEHOOK) || !request_.lpfnHook) return;
    DialogTemplate plan;
    plan.style = WS_CHILD;
    // The request travels as the parameter, so the hook receives it in the lParam of
    // WM_INITDIALOG.
    BuildDialog(plan, nullptr, dialog_, request_.lpfnHook, reinterpret_cast<LPARAM>(&request_),
                false);
}

// ---- Folders

void FileDialogWindow::Open(const std::u16string& folder) {
    // The name field is not touched, so a name typed for saving survives a walk through the
    // folders.
    folder_ = folder;
    SetWindowText(Item(kPath), folder_.c_str());
    Refresh();
}

void FileDialogWindow::OpenParent() {
    Open(ParentOf(folder_));
}

void FileDialogWindow::Refresh() {
    entries_ = ListFolder(folder_, Type());
    ShowEntries();
}

void FileDialogWindow::ShowEntries() {
    // Sorting comes before the rows are made, because row i stands for entries_[i] from then on.
    // Deleting the old rows also drops the selection.
    Sort(entries_, order_, isDescending_);
    HWND list = Item(kList);
    // Without this the list could repaint for each inserted row; it is drawn once at the end.
    SendMessage(list, WM_SETREDRAW, FALSE, 0);
    SendMessage(list, LVM_DELETEALLITEMS, 0, 0);
    for (size_t i = 0; i < entries_.size(); ++i) {
        LVITEM item{};
        item.mask = LVIF_TEXT;
        item.iItem = static_cast<int>(i);
        // Only the name is handed over; DrawEntry takes size and date from entries_.
        item.pszText = entries_[i].name.data();
        SendMessage(list, LVM_INSERTITEM, 0, reinterpret_cast<LPARAM>(&item));
    }
    SendMessage(list, WM_SETREDRAW, TRUE, 0);
    InvalidateRect(list, nullptr, TRUE);
}

void FileDialogWindow::SortBy(int column) {
    const FolderOrder order = kColumns[column].order;
    // Compares with the old order, so it must run before order_ changes. A first click on Size
    // sorts ascending, a second descending, and a click on Name then starts ascending again.
    isDescending_ = order == order_ && !isDescending_;
    order_ = order;
    ShowEntries();
}

void FileDialogWindow::ChooseType() {
    type_ = static_cast<size_t>(SendMessage(Item(kType), CB_GETCURSEL, 0, 0));
    Refresh();
}

void FileDialogWindow::ChoosePlace() {
    const LRESULT place = SendMessage(Item(kPlaces), LB_GETCURSEL, 0, 0);
    // The answer is negative when no row is selected.
    if (place >= 0) Open(places_[static_cast<size_t>(place)]);
}

void FileDialogWindow::MakeFolder() {
    const std::u16string name = AskForName(dialog_, u"New Folder", u"&Name of the new folder:");
    if (name.empty()) return;
    const std::u16string path = PathOf(name);
    // A slash is refused before anything is made, so the new folder lies directly in the one
    // shown.
    if (name.find(u'/') != std::u16string::npos || !MakeFolderAt(path))
        return Tell(u"The folder \"" + name + u"\" could not be made.");
    Open(path);
}

// ---- The list

std::vector<int> FileDialogWindow::ChosenRows() const {
    std::vector<int> rows;
    int row = -1;
    // The search begins after the given row; -1 makes it start at the first and is also the answer
    // when no more are found. The rows come out in ascending order.
    while ((row = static_cast<int>(SendMessage(Item(kList), LVM_GETNEXTITEM,
                                               static_cast<WPARAM>(row), LVNI_SELECTED))) >= 0)
        rows.push_back(row);
    return rows;
}

// The field shows what is chosen: one name as it is, several in quotes.
void FileDialogWindow::TakeNamesFromList() {
    std::vector<const FolderEntry*> files;
    for (const int row : ChosenRows())
        if (!entries_[static_cast<size_t>(row)].isFolder)
            files.push_back(&entries_[static_cast<size_t>(row)]);
    // With only folders or nothing selected the field keeps its text, so a typed name is not lost.
    if (files.empty()) return;
    std::u16string text;
    listedNames_.clear();
    for (const FolderEntry* file : files) {
        // Two files give "a.txt" "b.txt" with a space after each; a single one stands without
        // quotes.
        text += files.size() == 1 ? file->name : u"\"" + file->name + u"\" ";
        listedNames_.push_back(file->name);
    }
    // Text and names are kept together so that TypedNames can return the exact names while the
    // field is unchanged, even if a name contains quotes.
    listedText_ = text;
    SetWindowText(Item(kName), text.c_str());
}

void FileDialogWindow::HandleList(const NMHDR& header) {
    switch (static_cast<int>(header.code)) {
    case LVN_ITEMCHANGED:
        return TakeNamesFromList();
    case LVN_COLUMNCLICK:
        return SortBy(reinterpret_cast<const NMLISTVIEW&>(header).iSubItem);
    case LVN_KEYDOWN:
        if (reinterpret_cast<const NMLVKEYDOWN&>(header).wVKey == VK_BACK) OpenParent();
        return;
    case NM_DBLCLK:
        // A double click on empty space must not accept whatever stands in the field.
        if (!ChosenRows().empty()) Accept();
        return;
    }
}

// ---- Choosing

void FileDialogWindow::Tell(const std::u16string& text) const {
    MessageBox(dialog_, text.c_str(), TextOf(dialog_).c_str(), MB_OK | MB_ICONWARNING);
}

// Several names to open stand in quotes. Elsewhere quotes belong to the name, as in "Heroes".
std::vector<std::u16string> FileDialogWindow::TypedNames() const {
    const std::u16string text = TextOf(Item(kName));
    // Text that still matches what the list wrote needs no parsing.
    if (text == listedText_) return listedNames_;
    // When saving, or when a file with exactly this text as its name exists, the quotes are part
    // of one name. Only outer spaces are cut: two spaces, "a b" and one more space give start 2
    // and length 3.
    if (isSave_ || !text.starts_with(u'"') || FileExists(PathOf(text))) {
        const size_t first = text.find_first_not_of(u' ');
        if (first == std::u16string::npos) return {};
        return {text.substr(first, text.find_last_not_of(u' ') - first + 1)};
    }
    std::vector<std::u16string> names;
    // For "a" "b" the quotes stand at 0, 2, 4 and 6: the first round takes a and moves to 4, the
    // second takes b and finds no further quote, which ends the loop. A name whose closing quote
    // is missing is dropped.
    for (size_t start = 0; start < text.size();) {
        const size_t end = text.find(u'"', start + 1);
        if (end == std::u16string::npos) break;
        names.push_back(text.substr(start + 1, end - start - 1));
        start = text.find(u'"', end + 1);
    }
    return names;
}

// A folder or a pattern in the field leads to another list in place of an answer.
bool FileDialogWindow::OpenTypedFolder(const std::u16string& typed) {
    const char* home = getenv("HOME");
    // Only a lone tilde or one before a slash means the home folder, so ~backup stays an ordinary
    // name. With HOME as /home/me, ~/maps becomes /home/me/maps.
    const bool isInHome = home && (typed == u"~" || typed.starts_with(u"~/"));
    const std::u16string path = isInHome ? FromNative(home) + typed.substr(1) : PathOf(typed);
    if (!IsFolder(path)) return false;
    Open(path);
    // The typed folder has served its purpose; saving gets its first name back, opening an empty
    // field.
    SetWindowText(Item(kName), isSave_ ? firstName_.c_str() : u"");
    return true;
}

bool FileDialogWindow::MayReplace(const std::u16string& name) const {
    if (!(request_.Flags & OFN_OVERWRITEPROMPT) || !FileExists(PathOf(name))) return true;
    const std::u16string question =
        u"\"" + NameOf(name) + u"\" already exists.\nDo you want to replace it?";
    // No is the default button, so a hasty Enter does not replace the file. Any answer but Yes
    // leaves the dialog open.
    return MessageBox(dialog_, question.c_str(), TextOf(dialog_).c_str(),
                      MB_YESNO | MB_ICONWARNING | MB_DEFBUTTON2) == IDYES;
}

bool FileDialogWindow::Check(std::u16string& name) const {
    const std::u16string_view ending = request_.lpstrDefExt ? request_.lpstrDefExt : u"";
    if (isSave_) {
        // The extension is settled before the tests below, so that the question about replacing
        // concerns the file that would be written.
        if (request_.lpstrDefExt) name = WithExtension(name, types_, type_, ending);
        if (IsFolder(ParentOf(PathOf(name)))) return MayReplace(name);
        Tell(u"There is no folder \"" + ParentOf(PathOf(name)) + u"\".");
        return false;
    }
    if (FileExists(PathOf(name))) return true;
    // The name as typed has precedence. If it is missing, a lengthened one is tried, as readme.txt
    // for readme, and taken over only if that file exists.
    const std::u16string longer = WithExtension(name, types_, type_, ending);
    if (FileExists(PathOf(longer))) {
        name = longer;
        return true;
    }
    // Without this flag a missing file is accepted under the name as typed, not the lengthened
    // one.
    if (!(request_.Flags & OFN_FILEMUSTEXIST)) return true;
    Tell(u"There is no file \"" + name + u"\".");
    return false;
}

// Ends the dialog only when every name has passed; each early return leaves it open for another
// try.
void FileDialogWindow::Accept() {
    // Enter or a double click on a folder opens it.
    const std::vector<int> rows = ChosenRows();
    // With the focus in the name field, the typed text counts even if a folder is selected in the
    // list.
    const bool isInList = GetFocus() == Item(kList);
    if (isInList && rows.size() == 1 && entries_[static_cast<size_t>(rows[0])].isFolder)
        return Open(PathOf(entries_[static_cast<size_t>(rows[0])].name));

    std::vector<std::u16string> names = TypedNames();
    if (names.empty() || (names.size() == 1 && OpenTypedFolder(names[0]))) return;
    // Check may lengthen a name in place, so the path below must be formed after this loop.
    for (std::u16string& name : names)
        if (!Check(name)) return;
    // A typed path brings its folder with it.
    const std::u16string path = PathOf(names[0]);
    // For a single name the folder is taken from its full path, so that folder_ and names_
    // together still lead to the file. Several names stay as they are, relative to the folder
    // shown.
    if (names.size() == 1) {
        folder_ = ParentOf(path);
        names[0] = NameOf(path);
    }
    names_ = std::move(names);
    // The answer must be complete before this, since Run returns once the dialog has ended and its
    // caller then reads folder and names.
    EndDialog(dialog_, IDOK);
}

} // namespace platform
