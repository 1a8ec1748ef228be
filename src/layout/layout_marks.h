#pragma once

#include "score/painting/music_painter.h"

class MusicOptions;
class Page;
struct PartSelection;

// As all that only the screen shows.
void DrawDashedLine(MusicPainter& painter, Colour colour, PagePoint from, PagePoint to);

bool ShowsLayoutMarks(const MusicOptions& rules, const PartSelection& part);

// What tells of the layout on the screen, while the part shows them: why bars end their system
// or page, how high systems are, and where staves are hidden. The margins are those of the page.
void DrawLayoutMarks(const Page& page, int leftMargin, int rightMargin, MusicPainter& painter);
