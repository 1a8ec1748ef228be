/*
 * Keeps the last dialog error in one global; reading doesn't clear it.
 */
#include "platform/dialogs/common_dialog_error.h"

#include "platform/dialogs.h"

namespace {

DWORD g_error = 0;

} // namespace

void platform::SetCommonDialogError(DWORD code) {
    g_error = code;
}

DWORD CommDlgExtendedError() {
    return g_error;
}
