/*
 * Fills a coloured band for each highlight that reaches into a stretch of bars. DrawHighlights
 * looks through the bars that GetStateBars names and those of the stretch itself, and
 * DrawHighlight turns the start and end of a line into a rectangle. XInStretch clamps both ends to
 * the sides of the stretch, so a highlight that goes on elsewhere fills it to its edge.
 */
#include "score/engraving/highlights.h"

#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/lines/line_kinds.h"
#include "score/music.h"
#include "score/painting/music_painter.h"
#include "score/staves/stave.h"

#include <algorithm>

namespace {

// The x of a position of the score, within the stretch.
int XInStretch(int32_t position, const StaveDrawer::Stretch& stretch, const PartSelection& part) {
    const Music& music = stretch.stave->GetMusic();
    if (position < music.GetBarStartPosition(stretch.firstBar)) return stretch.left;
    const BarPlace place = music.PositionToBar(position);
    if (place.bar > stretch.lastBar) return stretch.right;
    return music.GetScoreBar(place.bar).GetXForPosition(part.part, place.position, true);
}

constexpr int kBeforeNote = 8;

// Whole bars are marked up to their barline, others up to the next note.
int FindEnd(int32_t position, const StaveDrawer::Stretch& stretch, const PartSelection& part) {
    const Music& music = stretch.stave->GetMusic();
    const BarPlace place = music.PositionToBar(position);
    // A highlight that ends at position 0 of bar 5 ends at the barline of bar 4. The first bar is
    // left out, as the bar before it is not in the stretch.
    const bool isAtBarline =
        place.position == 0 && place.bar > stretch.firstBar && place.bar <= stretch.lastBar;
    return isAtBarline ? music.GetScoreBar(place.bar - 1).GetSpacings(part.part).BarEnd().GetX()
                       : XInStretch(position, stretch, part) - kBeforeNote;
}

void DrawHighlight(const Line& line, const Bar& bar, const StaveDrawer::Stretch& stretch,
                   MusicPainter& painter) {
    const PartSelection& part = painter.GetPart();
    const int left = XInStretch(line.GetStart(), stretch, part) + line.GetDx(part) - kBeforeNote;
    const int right = FindEnd(line.GetEnd(), stretch, part) + line.GetRhDx(part);
    // The offsets of the two ends can push them past each other.
    if (right <= left) return;

    constexpr int reach = 96; // a space beyond the outermost lines
    // The offset of the start moves the top and that of the end the bottom, so unequal ones change
    // the height.
    const PageRect band{left, reach + line.GetDy(part), right, -reach + line.GetRhDy(part)};
    const DrawRequest request{.item = &line, .subPart = Line::WholeHandle};
    painter.SetBar(&bar);
    painter.FillRect(band, painter.DrawColour(request));
    painter.AddRegion(request, band);
}

} // namespace

void DrawHighlights(const StaveDrawer::Stretch& stretch, MusicPainter& painter) {
    if (!painter.HasFlag(PaintsOwnColours)) return; // a black band would cover the notes
    const int32_t stretchStart = stretch.stave->GetMusic().GetBarStartPosition(stretch.firstBar);
    const auto drawOf = [&](int index) {
        const Bar& bar = *stretch.stave->GetBarAt(index);
        for (const Item* item : bar.Items()) {
            const auto* line = As<HighLight>(item);
            // A highlight that ends exactly where the stretch starts has nothing to show in it.
            if (line && line->GetEnd() > stretchStart) DrawHighlight(*line, bar, stretch, painter);
        }
    };
    for (const int before : stretch.stave->GetStateBars(1, stretch.firstBar))
        drawOf(before);
    for (int i = stretch.firstBar; i <= stretch.lastBar; ++i)
        drawOf(i);
    // DrawHighlight leaves its bar set in the painter.
    painter.SetBar(nullptr);
}
