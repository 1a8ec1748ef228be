/*
 * Keeps the last error code of each thread and turns codes into English sentences. SetLastError
 * replaces the code and reading does not clear it, so it says something only right after a call
 * has reported failure. FormatMessage takes the code as a parameter and does not read the stored
 * one, but it stores a new code itself when the buffer is too small.
 */
#include "platform/base.h"

#include <algorithm>
#include <string_view>

namespace {

// One per thread, so that a failure in one thread does not replace the code another is about to
// read.
thread_local DWORD lastError = ERROR_SUCCESS;

struct ErrorText {
    DWORD code;
    std::u16string_view text;
};

// Searched from the start by code, so the order of the rows has no meaning.
constexpr ErrorText kErrorTexts[] = {
    {ERROR_SUCCESS, u"The operation completed successfully."},
    {ERROR_FILE_NOT_FOUND, u"The file was not found."},
    {ERROR_PATH_NOT_FOUND, u"The folder was not found."},
    {ERROR_ACCESS_DENIED, u"Access is denied."},
    {ERROR_INVALID_HANDLE, u"The handle is not valid."},
    {ERROR_NOT_ENOUGH_MEMORY, u"There is not enough memory."},
    {ERROR_BAD_FORMAT, u"The file has an unknown format."},
    {ERROR_WRITE_FAULT, u"The device or file could not be written."},
    {ERROR_INVALID_PARAMETER, u"A parameter is not valid."},
    {ERROR_DISK_FULL, u"The disk is full."},
    {ERROR_CALL_NOT_IMPLEMENTED, u"This system does not have the call."},
    {ERROR_INSUFFICIENT_BUFFER, u"The buffer is too small."},
    {ERROR_MOD_NOT_FOUND, u"The module was not found."},
    {ERROR_PROC_NOT_FOUND, u"The module does not have the call."},
    {ERROR_ALREADY_EXISTS, u"It exists already."},
    {ERROR_MORE_DATA, u"There is more data."},
    {ERROR_NO_MORE_ITEMS, u"There are no more items."},
    {ERROR_INVALID_WINDOW_HANDLE, u"The window handle is not valid."},
    {ERROR_INVALID_MENU_HANDLE, u"The menu handle is not valid."},
    {ERROR_CANNOT_FIND_WND_CLASS, u"The window class was not found."},
    {ERROR_CLASS_ALREADY_EXISTS, u"The window class exists already."},
    {ERROR_CLASS_DOES_NOT_EXIST, u"The window class does not exist."},
    {ERROR_CONTROL_ID_NOT_FOUND, u"The control was not found."},
    {ERROR_RESOURCE_DATA_NOT_FOUND, u"The file holds no resources."},
    {ERROR_RESOURCE_TYPE_NOT_FOUND, u"There is no resource of this type."},
    {ERROR_RESOURCE_NAME_NOT_FOUND, u"The resource was not found."},
};

} // namespace

DWORD GetLastError() {
    return lastError;
}

void SetLastError(DWORD code) {
    lastError = code;
}

// Flags, source, language and arguments are ignored. A code without a row gets a general sentence,
// so an unknown code is no failure.
DWORD FormatMessage(DWORD, const void*, DWORD code, DWORD, WCHAR* text, DWORD capacity, void*) {
    const ErrorText* found = std::ranges::find(kErrorTexts, code, &ErrorText::code);
    const std::u16string_view message =
        found != std::end(kErrorTexts) ? found->text : u"The call failed.";
    // Equal is too small as well, since the zero needs a place: "Access is denied." has 17
    // characters and needs a capacity of 18.
    if (message.size() >= capacity) {
        SetLastError(ERROR_INSUFFICIENT_BUFFER);
        return 0;
    }
    *std::ranges::copy(message, text).out = 0;
    // The zero is written but not counted.
    return static_cast<DWORD>(message.size());
}
