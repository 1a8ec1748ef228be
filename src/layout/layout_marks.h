#pragma once

class MusicOptions;
class MusicPainter;
class Page;
struct PartSelection;

bool ShowsLayoutMarks(const MusicOptions& rules, const PartSelection& part);

// What tells of the layout on the screen, while the part shows them: why bars end their system
// or page, how high systems are, and where staves are hidden. The margins are those of the page.
void DrawLayoutMarks(const Page& page, int leftMargin, int rightMargin, MusicPainter& painter);
