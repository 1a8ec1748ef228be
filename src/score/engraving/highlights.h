#pragma once

#include "score/engraving/stave_drawer.h"

// Draws the coloured bands of the highlights that reach into a stretch of a stave. They lie under
// everything else, so this comes before the lines of the stave. The painter has to be at the stave.
void DrawHighlights(const StaveDrawer::Stretch& stretch, MusicPainter& painter);
