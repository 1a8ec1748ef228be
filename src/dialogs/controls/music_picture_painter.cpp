/*
 * Paints one list row at a time with a single MusicPainter that is used again for each. DrawRow
 * builds the row in memory, lets the caller's function draw the music, and copies the finished
 * picture to the screen. The music is held by pointer and not owned, so it has to outlive this
 * object or be replaced through SetMusic.
 */
#include "dialogs/controls/music_picture_painter.h"

#include "graphics/gui_font.h"
#include "graphics/memory_surface.h"

namespace {

constexpr uint32_t kPainting =
    PaintsSelection | PaintsThinLinesGrey | PaintsHiddenObjects | PaintsSystemMarks;
constexpr int kNumberSize = 44;
constexpr int kNumberRise = 16; // from its baseline to its middle

} // namespace

MusicPicturePainter::MusicPicturePainter(Music& music, int scale)
    : music_(&music), scale_(scale), painter_(PartSelection(), kPainting) {
    painter_.AttachMusic(music_);
}

MusicPicturePainter::~MusicPicturePainter() {
    painter_.AttachMusic(nullptr);
}

void MusicPicturePainter::SetMusic(Music& music) {
    music_ = &music;
    painter_.AttachMusic(music_);
}

// Made ready in memory, so that it does not flicker.
void MusicPicturePainter::DrawRow(GraphicSurface& surface, const RECT& place, Colour selected,
                                  const Draw& draw) {
    const int width = place.right - place.left, height = place.bottom - place.top;
    if (width <= 0 || height <= 0) return;
    MemorySurface picture(surface, width, height);
    picture.FillRect(RECT{0, 0, width, height}, GuiColors::White);

    painter_.SetSurface(&picture);
    // At a scale of 4 a row of 100 by 20 pixels spans 400 by 80 units.
    painter_.SetViewport(width, height, width * scale_, height * scale_);
    painter_.SetOrigin(0, 0);
    if (selected != kNoColour) painter_.ForceColour(selected);
    // The drawing function is told 2 pixels less in width than there are: 392 units in that row
    // instead of 400.
    draw(painter_, (width - 2) * scale_, height * scale_);
    // Colour and origin are reset for the next row, and the surface is taken away because the
    // picture ends with this function.
    painter_.ClearForcedColour();
    painter_.ClearYOrigin();
    painter_.SetSurface(nullptr);

    surface.CopyFrom(place, picture, POINT{0, 0});
}

void MusicPicturePainter::DrawNumber(MusicPainter& painter, int number, int x, int middle) {
    // Made on first use and kept until the program ends, so rows do not each create a font.
    static const GuiFont& font = *[] {
        FontSpec spec;
        spec.faceName = u"Arial";
        spec.size = kNumberSize;
        return new GuiFont(spec);
    }();
    // Text is placed by its baseline: a middle of 40 puts it at 24.
    painter.DrawString({x, middle - kNumberRise}, String(number), font, 0);
}
