#pragma once

#include "platform/gdi/path.h"

namespace platform {

class ScaledFont;
struct Glyph;

// The shape of a glyph whose drawing point is at (x, y), to be filled by the winding rule.
Path OutlineOf(const ScaledFont& font, const Glyph& glyph, int x, int y);

} // namespace platform
