// GetOpenFileName and GetSaveFileName: the request's buffers around the dialog.

#include <algorithm>

#include "platform/dialogs.h"
#include "platform/dialogs/common_dialog_error.h"
#include "platform/dialogs/file_dialog_window.h"
#include "platform/dialogs/path_text.h"
#include "platform/display/preset_files.h"

using namespace platform;

namespace {

// One file as a path; several as the folder and the names, each with its zero, and one more zero.
std::u16string Packed(const std::u16string& folder, const std::vector<std::u16string>& names) {
    if (names.size() == 1) return JoinPath(folder, names[0]) + u'\0';
    std::u16string packed = folder + u'\0';
    for (const std::u16string& name : names)
        packed += name + u'\0';
    return packed;
}

BOOL Deliver(OPENFILENAME& request, const std::u16string& packed) {
    if (packed.size() + 1 > request.nMaxFile || !request.lpstrFile) {
        SetCommonDialogError(kBufferTooSmall);
        return FALSE;
    }
    // What is left of the buffer becomes zero, so that a list of names ends.
    std::fill(std::ranges::copy(packed, request.lpstrFile).out,
              request.lpstrFile + request.nMaxFile, u'\0');
    const std::u16string first(packed.c_str());
    request.nFileOffset = static_cast<WORD>(first.size() - NameOf(first).size());
    const size_t dot = first.rfind(u'.');
    const bool hasExtension = dot != std::u16string::npos && dot >= request.nFileOffset;
    request.nFileExtension = static_cast<WORD>(hasExtension ? dot + 1 : 0);
    return TRUE;
}

BOOL Ask(OPENFILENAME* request, bool isSave) {
    SetCommonDialogError(0);
    if (!request) return FALSE;
    std::u16string preset;
    if (TakePresetFile(preset)) return !preset.empty() && Deliver(*request, preset + u'\0');
    FileDialogWindow dialog(*request, isSave);
    const bool isChosen = dialog.Run();
    request->nFilterIndex = static_cast<DWORD>(dialog.TypeIndex()) + 1;
    return isChosen && Deliver(*request, Packed(dialog.Folder(), dialog.Names()));
}

} // namespace

BOOL GetOpenFileName(OPENFILENAME* request) {
    return Ask(request, false);
}

BOOL GetSaveFileName(OPENFILENAME* request) {
    return Ask(request, true);
}
