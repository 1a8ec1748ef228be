#pragma once

struct _cairo;

namespace platform {

class Path;

void AppendPath(_cairo* cairo, const Path& path);
void SetColour(_cairo* cairo, unsigned colour); // 0xRRGGBB, opaque

} // namespace platform
