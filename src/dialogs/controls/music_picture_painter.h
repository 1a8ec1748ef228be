#pragma once

#include "platform/types.h"
#include "score/painting/music_painter.h"

#include <functional>

class GraphicSurface;

// Draws small pictures of music into the rows of lists. Lengths are those of the score, 1/32 spaces
// with y upwards.
class MusicPicturePainter {
public:
    // `scale`: how many 1/32 spaces a pixel shows.
    MusicPicturePainter(Music& music, int scale);
    ~MusicPicturePainter();

    void SetMusic(Music& music);
    Music& GetMusic() const { return *music_; }

    // The origin is the lower left corner of the row. A selected row gets a colour.
    using Draw = std::function<void(MusicPainter& painter, int width, int height)>;
    void DrawRow(GraphicSurface& surface, const RECT& place, Colour selected, const Draw& draw);

    // The number of an entry that has no name, half way up at `middle`.
    static void DrawNumber(MusicPainter& painter, int number, int x, int middle);

private:
    Music* music_;
    const int scale_;
    MusicPainter painter_;
};
