#pragma once

class MusicPainter;
class Page;

// Frames the staves of a selected passage, where a page shows them.
void DrawPassageFrame(const Page& page, MusicPainter& painter);
