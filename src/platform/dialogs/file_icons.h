/*
 * Draws small folder and file icons at a given point.
 */
#pragma once

#include "platform/types.h"

namespace platform {

constexpr SIZE kFileIconSize{14, 12};

void DrawFolderIcon(HDC dc, int x, int y);
void DrawFileIcon(HDC dc, int x, int y);

} // namespace platform
