/*
 * Draws the standard message pictures with cairo, straight into the pixel buffer of a
 * CursorObject. DrawStandardIcon sets up the surface and a round, 3-wide pen, then picks the
 * drawing function from a table by number. Those functions share the small helpers for discs, dots
 * and lines, and rely on the pen settings unless they set their own. The current colour carries
 * over from one helper to the next, so the order of the calls matters.
 */
#include "platform/base/standard_icon.h"

#include <cairo.h>
#include <cstddef>
#include <numbers>

#include "platform/base.h"
#include "platform/window/cursor_object.h"

namespace platform {

namespace {

constexpr int kSize = 32;
constexpr double kCentre = kSize / 2.0;
constexpr double kFullTurn = 2 * std::numbers::pi;

// Takes 0xRRGGBB; the top byte must be 0, since red is shifted down without a mask.
void SetColour(cairo_t* cairo, uint32_t rgb) {
    cairo_set_source_rgb(cairo, (rgb >> 16) / 255.0, (rgb >> 8 & 0xFF) / 255.0,
                         (rgb & 0xFF) / 255.0);
}

void Disc(cairo_t* cairo, uint32_t rgb) {
    SetColour(cairo, rgb);
    // Radius 14 around 16 covers 2 to 30, leaving a margin of 2 on each side.
    cairo_arc(cairo, kCentre, kCentre, 14, 0, kFullTurn);
    cairo_fill(cairo);
    // Leaves white as the colour for the symbol drawn on the disc next.
    SetColour(cairo, 0xFFFFFF);
}

void Dot(cairo_t* cairo, double y) {
    cairo_arc(cairo, kCentre, y, 2, 0, kFullTurn);
    cairo_fill(cairo);
}

void Line(cairo_t* cairo, double x1, double y1, double x2, double y2) {
    cairo_move_to(cairo, x1, y1);
    cairo_line_to(cairo, x2, y2);
    cairo_stroke(cairo);
}

void DrawError(cairo_t* cairo) {
    Disc(cairo, 0xC4342D);
    Line(cairo, 11, 11, 21, 21);
    Line(cairo, 21, 11, 11, 21);
}

void DrawInformation(cairo_t* cairo) {
    Disc(cairo, 0x1C5FB4);
    Line(cairo, kCentre, 15, kCentre, 22.5);
    Dot(cairo, 9.5);
}

void DrawQuestion(cairo_t* cairo) {
    Disc(cairo, 0x1C5FB4);
    // Cairo's angles run clockwise on screen, so this goes from the left over the top to the lower
    // right, ending near (18.8, 14.8). The curve continues the same path down to the middle, and
    // one stroke draws both.
    cairo_arc(cairo, kCentre, 12, 4, -std::numbers::pi, 0.25 * std::numbers::pi);
    cairo_curve_to(cairo, 17.5, 16, kCentre, 16.5, kCentre, 18.5);
    cairo_stroke(cairo);
    Dot(cairo, 23);
}

void DrawWarning(cairo_t* cairo) {
    SetColour(cairo, 0xF0B429);
    cairo_move_to(cairo, kCentre, 4.5);
    cairo_line_to(cairo, 28.5, 26.5);
    cairo_line_to(cairo, 3.5, 26.5);
    cairo_close_path(cairo);
    // Keeps the path, which a plain fill would clear before the stroke could use it.
    cairo_fill_preserve(cairo);
    cairo_stroke(cairo); // rounds the corners
    SetColour(cairo, 0x3A2C00);
    Line(cairo, kCentre, 12, kCentre, 18.5);
    Dot(cairo, 23.5);
}

// A page with staff lines and a note.
void DrawApplication(cairo_t* cairo) {
    SetColour(cairo, 0xFFFFFF);
    // Edges at half coordinates let the 1-wide stroke cover whole pixels instead of blurring over
    // two.
    cairo_rectangle(cairo, 5.5, 2.5, 21, 27);
    cairo_fill_preserve(cairo);
    SetColour(cairo, 0x606060);
    cairo_set_line_width(cairo, 1);
    cairo_stroke(cairo);
    // Five lines, at 10, 13, 16, 19 and 22, still in the grey and width of the page's border.
    for (int y = 10; y <= 22; y += 3)
        Line(cairo, 8, y + 0.5, 24, y + 0.5);
    SetColour(cairo, 0x1C5FB4);
    // The unit circle becomes a tilted ellipse under this matrix. Restoring the matrix keeps the
    // path already built, so the fill still gets the ellipse while later coordinates are plain
    // again.
    cairo_save(cairo);
    cairo_translate(cairo, 14, 20);
    cairo_rotate(cairo, -0.35);
    cairo_scale(cairo, 3.4, 2.4);
    cairo_arc(cairo, 0, 0, 1, 0, kFullTurn);
    cairo_restore(cairo);
    cairo_fill(cairo);
    cairo_set_line_width(cairo, 1.5);
    // The stem starts inside the right part of the note head, so no gap shows between them.
    Line(cairo, 16.6, 19, 16.6, 7);
}

struct Icon {
    int number;
    void (*draw)(cairo_t*);
};

constexpr Icon kIcons[] = {
    {IDI_ERROR, DrawError},
    {IDI_QUESTION, DrawQuestion},
    {IDI_WARNING, DrawWarning},
    {IDI_INFORMATION, DrawInformation},
    {IDI_APPLICATION, DrawApplication},
};

} // namespace

CursorObject DrawStandardIcon(int number) {
    CursorObject icon;
    icon.width = icon.height = kSize;
    icon.pixels.resize(size_t{kSize} * kSize);
    // The surface writes into icon.pixels without a copy, so the buffer must already have its full
    // size and must not be resized while the surface exists. A row is 32 * 4 = 128 bytes.
    cairo_surface_t* surface =
        cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(icon.pixels.data()),
                                            CAIRO_FORMAT_ARGB32, kSize, kSize, kSize * 4);
    cairo_t* cairo = cairo_create(surface);
    cairo_set_line_width(cairo, 3);
    cairo_set_line_cap(cairo, CAIRO_LINE_CAP_ROUND);
    cairo_set_line_join(cairo, CAIRO_LINE_JOIN_ROUND);
    // A number not in the table draws nothing.
    for (const Icon& each : kIcons)
        if (each.number == number) each.draw(cairo);
    cairo_destroy(cairo);
    // Released before the return, because the surface refers to memory owned by icon.
    cairo_surface_destroy(surface);
    return icon;
}

} // namespace platform
