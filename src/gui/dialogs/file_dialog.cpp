#include "gui/dialogs/file_dialog.h"

#include "platform/dialogs.h"
#include "platform/window.h"

#include <algorithm>
#include <utility>

namespace {

constexpr size_t kAnswerCapacity = 32768; // units: room for many names
constexpr DWORD kCommonFlags = OFN_HIDEREADONLY | OFN_ENABLEHOOK | OFN_EXPLORER | OFN_ENABLESIZING;
constexpr DWORD kFlags[] = {
    // by Purpose
    kCommonFlags | OFN_ALLOWMULTISELECT | OFN_FILEMUSTEXIST,
    kCommonFlags | OFN_PATHMUSTEXIST,
    kCommonFlags | OFN_PATHMUSTEXIST | OFN_OVERWRITEPROMPT,
};

bool usesInitialFolder = false;
WNDPROC frameProcedure = nullptr; // the platform's own

String Joined(const StringList& extensions, const WChar* before, const WChar* between) {
    String text;
    for (const String& extension : extensions) {
        if (text.IsNotEmpty()) text += between;
        text += before + extension;
    }
    return text;
}

// "Scores (.vlm; .mid)", then "*.vlm;*.mid"
String FilterOf(const FileDialogTypeList& types) {
    String filter;
    for (const FileDialogType& type : types) {
        filter += type.name;
        if (type.showsExtensions) filter += u" (" + Joined(type.extensions, u".", u"; ") + u')';
        filter += u'\n';
        filter += Joined(type.extensions, u"*.", u";");
        filter += u'\n';
    }
    return filter + u'\n';
}

} // namespace

FileDialog::FileDialog(GuiWindow* parent, Purpose purpose, const String& title,
                       const FileDialogTypeList& types, const String& firstType)
    : GuiDialog(parent), purpose_(purpose), title_(title), filter_(FilterOf(types)) {
    const auto first = std::ranges::find(types, firstType, &FileDialogType::name);
    if (first != types.end()) typeIndex_ = static_cast<int>(first - types.begin());
}

void FileDialog::UseInitialFolderOnce() {
    usesInitialFolder = true;
}

bool FileDialog::Run() {
    std::vector<WChar> filter(filter_.begin(), filter_.end());
    std::ranges::replace(filter, u'\n', u'\0');
    std::vector<WChar> answer(kAnswerCapacity);
    const String name = initialFile_.IsSet() ? initialFile_.GetName() : String();
    std::copy_n(name.begin(), std::min<size_t>(name.Length(), kAnswerCapacity - 1), answer.begin());
    const bool usesFolder =
        purpose_ != Purpose::SaveWithPrompt || std::exchange(usesInitialFolder, false);
    const String folder = usesFolder ? initialFolder_.GetPathString() : String();

    OPENFILENAME request{};
    request.lStructSize = sizeof request;
    request.hwndOwner = GetParentWindow() ? GetParentWindow()->GetHandle() : nullptr;
    request.lpstrFilter = filter.data();
    request.nFilterIndex = static_cast<DWORD>(typeIndex_) + 1;
    request.lpstrFile = answer.data();
    request.nMaxFile = kAnswerCapacity;
    request.lpstrInitialDir = folder.IsNotEmpty() ? folder.Chars() : nullptr;
    request.lpstrTitle = title_.Chars();
    request.lpstrDefExt = defaultExtension_.Chars();
    request.Flags = kFlags[static_cast<int>(purpose_)];
    request.lCustData = reinterpret_cast<LPARAM>(this);
    request.lpfnHook = Hook;
    const bool isChosen =
        purpose_ == Purpose::Open ? GetOpenFileName(&request) : GetSaveFileName(&request);
    UnbindWindow();

    typeIndex_ = std::max(static_cast<int>(request.nFilterIndex) - 1, 0);
    files_.clear();
    if (!isChosen) return false;
    ReadFiles(answer);
    initialFolder_ = files_.front().GetParent();
    return true;
}

// One path; or a folder, and the names of several files in it.
void FileDialog::ReadFiles(const std::vector<WChar>& answer) {
    const String first(answer.data());
    const WChar* next = answer.data() + first.Length() + 1;
    if (purpose_ == Purpose::SaveWithPrompt || !*next) {
        files_.push_back(DiskFile(first));
        return;
    }
    for (; *next; next += WStrLength(next) + 1)
        files_.push_back(DiskFile(DiskFolder(first), next));
}

intptr_t FileDialog::Hook(HWND child, UINT message, WPARAM, LPARAM lParam) {
    if (message != WM_INITDIALOG) return 0;
    const HWND frame = GetParent(child);
    const auto* const request = reinterpret_cast<const OPENFILENAME*>(lParam);
    reinterpret_cast<FileDialog*>(request->lCustData)->BindWindow(frame);
    frameProcedure = reinterpret_cast<WNDPROC>(
        SetWindowLong(frame, GWL_WNDPROC, reinterpret_cast<LONG_PTR>(&FrameProcedure)));
    return 0;
}

LRESULT FileDialog::FrameProcedure(HWND frame, UINT message, WPARAM wParam, LPARAM lParam) {
    auto* const dialog = static_cast<FileDialog*>(FindWindowObject(frame));
    if (message != WM_PAINT || !dialog)
        return CallWindowProc(frameProcedure, frame, message, wParam, lParam);
    dialog->Paint(frame);
    return 0;
}
