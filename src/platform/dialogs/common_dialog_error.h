#pragma once

#include "platform/types.h"

namespace platform {

constexpr DWORD kBufferTooSmall = 0x3003;

// What CommDlgExtendedError answers; 0 when the user cancelled.
void SetCommonDialogError(DWORD code);

} // namespace platform
