#pragma once

#include "platform/types.h"

namespace platform {

class PixelSurface;
class Region;
struct WindowNode;

// Puts the surfaces of the top-level windows together on the screen: in their order, with their
// alpha and shadows.

// A window appeared, went, moved or changed its place in the order; the rectangle is its frame.
void DamageScreen(const RECT& frame);
// Composes what changed and shows it.
void PresentDamage();
// The same, but at most once in the time of a picture: for loops that never rest.
void PresentDamageInTime();
const PixelSurface& ScreenPixels();

} // namespace platform
