#pragma once

#include "platform/types.h"
#include "view/geometry/view_transform.h"

class ScoreGeometry;
class ScoreLayoutView;

// Changes how large a view shows the score, or how large its window is.

// For a window of that size, in the zoom mode of the setting. What is selected stays in view.
void FitView(ScoreLayoutView& view, const RECT& window, const ZoomSetting& zoom);
// To a free factor, towards the selection or away from it.
void FitViewToFactor(ScoreLayoutView& view, float factor);

// Zoom modes that fit something into the window keep it in its place there: the visible area with
// its edges where the mode wants them.
ScoreRect AlignToZoomMode(const ScoreGeometry& geometry, const ScoreRect& visible,
                          const ZoomSetting& zoom);
