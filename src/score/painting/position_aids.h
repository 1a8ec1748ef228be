#pragma once

#include "score/painting/page_geometry.h"

class Item;
class MusicPainter;

// Shows on the screen where an object belongs: an arrow from it to its rhythmic place on the stave,
// and a ruler with its distance from the stave. The view options say which, and for which objects.
//
// Once the object is drawn. `place` is where its item says that it stands, at full size; halfStave
// reaches from the stave's middle, the origin, to its outermost line.
void DrawPositionAids(const Item& item, PagePoint place, int halfStave, MusicPainter& painter);
// The arrow alone, on the page: from a title or a footnote to its place, at x in its bar.
void DrawArrowToBar(const Item& text, PagePoint place, int x, MusicPainter& painter);
