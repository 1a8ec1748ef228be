#!/usr/bin/env -S /usr/bin/python3 -B
"""Draws the pictures of the toolbar and of the start into resources/pictures, and the program's icons.

Run it after a change here and commit the pictures with it. Coordinates are units from the upper left corner, of which
96 make an inch. Pictures have DENSITY pixels for each, so that they are sharp on dense screens, too.
"""
import math
import sys
from pathlib import Path

from PIL import Image, ImageChops, ImageDraw

ROOT = Path(__file__).resolve().parent.parent
sys.path.insert(0, str(ROOT / "fonts"))
from outline import glyph, text  # noqa: E402

DENSITY = 4
FINE = 16  # steps of a unit in which edges are smoothed

FACE = (0xD9, 0xD9, 0xD9)  # of the toolbar
INK = (0x35, 0x3D, 0x48)
PAPER = (0xFF, 0xFF, 0xFF)
BLUE = (0x1C, 0x5F, 0xB4)
PALE_BLUE = (0xBF, 0xD4, 0xEC)
AMBER = (0xE9, 0xBE, 0x62)
PALE_AMBER = (0xF7, 0xDF, 0xA8)
GREY = (0x9A, 0xA1, 0xAA)


class Canvas:
    """A picture that is painted shape by shape, with smooth edges."""

    def __init__(self, width, height, background=None, density=DENSITY):
        self.size = (width, height)
        self.density = density
        pixels = (width * density, height * density)
        self.image = Image.new("RGBA", pixels, (*background, 255) if background else (0, 0, 0, 0))

    def _paint(self, colour, draw, opacity=1.0):
        mask = Image.new("L", (self.size[0] * FINE, self.size[1] * FINE))
        draw(ImageDraw.Draw(mask))
        mask = mask.resize(self.image.size, Image.Resampling.BOX).point(lambda value: int(value * opacity))
        layer = Image.new("RGBA", self.image.size, (*colour, 0))
        layer.putalpha(mask)
        self.image = Image.alpha_composite(self.image, layer)

    def polygon(self, colour, *points, opacity=1.0):
        left, top = min(x for x, _ in points), min(y for _, y in points)
        # The library fills the pixel in which an edge ends, also when that is its very first point.
        inner = ((x - 1e-3 * (x > left), y - 1e-3 * (y > top)) for x, y in points)
        self._paint(colour, lambda pen: pen.polygon(scaled(inner), fill=255), opacity)

    def box(self, colour, left, top, right, bottom, radius=0.0, opacity=1.0):
        edges = [left * FINE, top * FINE, right * FINE - 1, bottom * FINE - 1]
        self._paint(colour, lambda pen: pen.rounded_rectangle(edges, radius * FINE, fill=255), opacity)

    def disc(self, colour, x, y, radius):
        self.box(colour, x - radius, y - radius, x + radius, y + radius, radius)

    def stroke(self, colour, *points, width=2.0, opacity=1.0):
        """A line with round joints and ends."""
        def draw(pen):
            pen.line(scaled(points), fill=255, width=round(width * FINE))
            for x, y in scaled(points):
                r = width * FINE / 2
                pen.ellipse([x - r, y - r, x + r, y + r], fill=255)
        self._paint(colour, draw, opacity)

    def clear(self, left, top, right, bottom, radius=0.0):
        """A gap through which the ground shows."""
        mask = Canvas(*self.size, density=self.density)
        mask.box(PAPER, left, top, right, bottom, radius)
        self.image.putalpha(ImageChops.subtract(self.image.getchannel("A"), mask.image.getchannel("A")))

    def outline(self, colour, shape, x, y, size, opacity=1.0):
        """An outline of the music fonts, its origin at (x, y) and its em `size` pixels high."""
        def draw(pen):
            contours = [flat(contour) for contour in shape.contours]
            for is_hole in (False, True):
                for points in contours:
                    if (area(points) < 0) == is_hole:
                        pen.polygon(scaled([(x + px * size / 1000, y - py * size / 1000) for px, py in points]),
                                    fill=0 if is_hole else 255)
        self._paint(colour, draw, opacity)


def save_picture(image, path, density=DENSITY):
    """With the density from which the build knows how large it is."""
    is_opaque = image.getextrema()[3][0] == 255
    image.convert("RGB" if is_opaque else "RGBA").save(path, optimize=True, dpi=(96 * density, 96 * density))


def scaled(points):
    return [(x * FINE, y * FINE) for x, y in points]


def area(points):
    return sum(x0 * y1 - x1 * y0 for (x0, y0), (x1, y1) in zip(points, points[1:] + points[:1]))


def flat(contour, steps=12):
    """The corners of a contour with its curves cut into short lines."""
    points = [contour[0][0]]
    for segment in contour[1:]:
        if len(segment) == 1:
            points.append(segment[0])
            continue
        (x0, y0), ((x1, y1), (x2, y2), (x3, y3)) = points[-1], segment
        for i in range(1, steps + 1):
            t = i / steps
            a, b, c, d = (1 - t) ** 3, 3 * t * (1 - t) ** 2, 3 * t * t * (1 - t), t ** 3
            points.append((a * x0 + b * x1 + c * x2 + d * x3, a * y0 + b * y1 + c * y2 + d * y3))
    return points


def arc(x, y, radius, start, end, steps=40):
    """Points of a circle, from one angle to another: 0 is at the right, 90 below."""
    angles = [math.radians(start + (end - start) * i / steps) for i in range(steps + 1)]
    return [(x + radius * math.cos(a), y + radius * math.sin(a)) for a in angles]


# --- What the buttons show, in 32 x 32 pixels ---


def page(canvas, left, top, right, bottom, fold=5):
    """A sheet of paper with its upper right corner folded over."""
    def sheet(inset):
        return ((left + inset, top + inset), (right - fold, top + inset), (right - inset, top + fold),
                (right - inset, bottom - inset), (left + inset, bottom - inset))
    canvas.polygon(INK, *sheet(0))
    canvas.polygon(PAPER, *sheet(1))
    if fold:
        canvas.polygon(INK, (right - fold - 1, top), (right, top + fold + 1), (right - fold - 1, top + fold + 1))
        canvas.polygon(PALE_BLUE, (right - fold, top + 2), (right - 2, top + fold), (right - fold, top + fold))


def stave(canvas, colour, left, right, top, lines=3):
    for i in range(lines):
        canvas.box(colour, left, top + 2 * i, right, top + 2 * i + 1)


def new_score(canvas):
    page(canvas, 7, 4, 24, 27)
    stave(canvas, GREY, 10, 21, 12)
    stave(canvas, GREY, 10, 18, 20)
    canvas.clear(16.8, 17.8, 29.2, 30.2, 6.2)
    canvas.disc(BLUE, 23, 24, 5)
    canvas.box(PAPER, 20, 23, 26, 25)
    canvas.box(PAPER, 22, 21, 24, 27)


def open_score(canvas):
    back = ((4, 7), (11, 7), (13, 10), (25, 10), (25, 25), (4, 25))
    canvas.polygon(INK, *back)
    canvas.polygon(AMBER, (5, 8), (10.5, 8), (12.5, 11), (24, 11), (24, 24), (5, 24))
    canvas.polygon(INK, (8.6, 14), (29, 14), (25.4, 26), (4, 26))
    canvas.polygon(PALE_AMBER, (9.4, 15), (27.7, 15), (24.7, 25), (5.4, 25))


def save(canvas):
    canvas.polygon(INK, (5, 5), (24, 5), (27, 8), (27, 27), (5, 27))
    canvas.polygon((0x5B, 0x8F, 0xCC), (6, 6), (23.6, 6), (26, 8.4), (26, 26), (6, 26))
    canvas.box(INK, 10, 6, 22, 13)
    canvas.box((0xE4, 0xE8, 0xEE), 11, 6, 21, 12)
    canvas.box(INK, 17, 7, 19, 11)
    canvas.box(INK, 9, 16, 23, 26)
    canvas.box(PAPER, 10, 17, 22, 26)
    stave(canvas, GREY, 12, 20, 19)


def print_score(canvas):
    canvas.box(INK, 9, 4, 23, 14)
    canvas.box(PAPER, 10, 5, 22, 14)
    canvas.box(INK, 4, 11, 28, 23, 2)
    canvas.box((0xB9, 0xC1, 0xCB), 5, 12, 27, 22, 1)
    canvas.box(BLUE, 23, 14, 25, 16)
    canvas.box(INK, 8, 17, 24, 28)
    canvas.box(PAPER, 9, 18, 23, 27)
    stave(canvas, GREY, 11, 21, 20)


def export_audio(canvas):
    canvas.polygon(INK, (4, 12), (9, 12), (15, 6), (15, 26), (9, 20), (4, 20))
    for radius in (5, 9):
        canvas.stroke(BLUE, *arc(16, 16, radius, -50, 50), width=2)


def undo(canvas):
    canvas.stroke(BLUE, *arc(15.5, 18, 7.5, -120, 75), width=3)
    canvas.polygon(BLUE, (3.6, 12.6), (13.6, 5.4), (13.9, 17.4))


def redo(canvas):
    undo(canvas)
    canvas.image = canvas.image.transpose(Image.Transpose.FLIP_LEFT_RIGHT)


def zoom(canvas):
    canvas.stroke(INK, (19.5, 19.5), (25.8, 25.8), width=4)
    canvas.disc(INK, 14, 14, 9)
    canvas.disc((0xE9, 0xF1, 0xFA), 14, 14, 7)
    canvas.box(BLUE, 10, 13, 18, 15)
    canvas.box(BLUE, 13, 10, 15, 18)


def focus_on_staves(canvas):
    for top, colour in ((5, GREY), (23, GREY)):
        stave(canvas, colour, 6, 26, top)
    canvas.box(BLUE, 4, 12, 28, 21, 2)
    canvas.box(PAPER, 5, 13, 27, 20, 1)
    stave(canvas, INK, 7, 25, 14)


def transposing_score(canvas):
    canvas.outline(INK, text("B", "Serif-Bold"), 3.5, 25, 26)
    canvas.outline(BLUE, glyph("accidentals.flat"), 21.5, 15, 27)


def switch_part(canvas):
    page(canvas, 4, 4, 19, 23, 0)
    for top in (7, 12, 17):
        stave(canvas, GREY, 6, 17, top, 2)
    canvas.clear(12, 11, 28, 29)
    page(canvas, 13, 12, 27, 28, 0)
    stave(canvas, BLUE, 15, 25, 17)


def scan(canvas):
    """A page under the lid of a scanner."""
    canvas.polygon(GREY, (6, 17), (24, 5), (26, 8), (9, 19))
    canvas.polygon(PAPER, (8, 18), (20, 12), (26, 15), (14, 20))
    canvas.box(INK, 4, 19, 28, 26, 2)
    canvas.box(PALE_BLUE, 7, 21, 21, 23)
    canvas.disc(AMBER, 25, 22, 1.2)


def show_help(canvas):
    canvas.disc(INK, 16, 16, 11)
    canvas.disc(BLUE, 16, 16, 10)
    mark = text("?", "Sans-Bold")
    x0, y0, x1, y1 = mark.bounds()
    canvas.outline(PAPER, mark, 16 - (x0 + x1) / 2 * 0.018, 16 + (y0 + y1) / 2 * 0.018, 18)


def tool_window(canvas, left=4, top=6, right=28, bottom=26):
    """The frame that the pictures of all tool windows share."""
    canvas.box(INK, left, top, right, bottom, 2)
    canvas.box(PAPER, left + 1, top + 5, right - 1, bottom - 1, 1)
    canvas.box(BLUE, left + 1, top + 1, right - 1, top + 4, 1)


def keypad(canvas):
    tool_window(canvas, 7, 4, 25, 28)
    for x in (10, 15, 20):
        for y in (11, 16, 21):
            canvas.box(INK, x, y, x + 3, y + 3)


def hide_windows(canvas):
    tool_window(canvas)
    canvas.stroke(AMBER, (10, 14), (22, 23), width=3)
    canvas.stroke(AMBER, (22, 14), (10, 23), width=3)


def navigator(canvas):
    tool_window(canvas)
    for x in (7, 14, 21):
        canvas.box(GREY, x, 13, x + 5, 23)
    canvas.box(BLUE, 12, 12, 20, 19)
    canvas.box(PAPER, 13, 13, 19, 18)


def transport(canvas):
    tool_window(canvas)
    canvas.polygon(BLUE, (9, 13), (16, 18), (9, 23))
    canvas.box(INK, 19, 14, 25, 22)


def mixer(canvas):
    tool_window(canvas)
    for x, y in ((9, 19), (15, 14), (21, 17)):
        canvas.box(GREY, x + 1, 12, x + 2, 24)
        canvas.box(BLUE, x - 1, y, x + 4, y + 3)


def parts(canvas):
    tool_window(canvas)
    for y in (13, 17, 21):
        canvas.box(BLUE, 7, y, 9, y + 2)
        canvas.box(INK, 11, y, 25, y + 1)


def video(canvas):
    tool_window(canvas)
    canvas.box(INK, 7, 12, 25, 24)
    for x in (8, 12, 16, 20):
        canvas.box(PAPER, x, 13, x + 2, 15)
        canvas.box(PAPER, x, 21, x + 2, 23)


def properties(canvas):
    tool_window(canvas, 8, 4, 24, 28)
    for y in (11, 16, 21):
        canvas.box(INK, 11, y, 14, y + 2)
        canvas.box(PALE_BLUE, 16, y - 1, 22, y + 3)


# The picture numbers of a button: normal, pressed, under the pointer, disabled.
BUTTONS = {
    1000: ("new", new_score),
    1008: ("save", save),
    1012: ("scan", scan),
    1016: ("transposing-score", transposing_score),
    1020: ("undo", undo),
    1024: ("zoom", zoom),
    1028: ("open", open_score),
    1036: ("print", print_score),
    1056: ("redo", redo),
    1092: ("help", show_help),
    1105: ("export-audio", export_audio),
    1113: ("focus-on-staves", focus_on_staves),
    3302: ("switch-part", switch_part),
}


# Those of tool windows: normal, pressed, disabled.
TOGGLES = {
    3306: ("hide-tool-windows", hide_windows),
    3309: ("navigator", navigator),
    3312: ("keypad", keypad),
    3315: ("transport", transport),
    3318: ("mixer", mixer),
    3324: ("video", video),
    3327: ("properties", properties),
    3330: ("parts", parts),
}


def button(draw, state):
    canvas = Canvas(32, 32, FACE)
    if state == "pressed":
        canvas.box((0x7F, 0x93, 0xAB), 1, 1, 31, 31, 3)
        canvas.box((0xC3, 0xD0, 0xE0), 2, 2, 30, 30, 2)
    elif state == "hot":
        canvas.box((0xB0, 0xB4, 0xBA), 1, 1, 31, 31, 3)
        canvas.box((0xEC, 0xEC, 0xEC), 2, 2, 30, 30, 2)
    ground = canvas.image
    icon = Canvas(32, 32)
    draw(icon)
    if state == "disabled":
        grey = icon.image.convert("LA").convert("RGBA")
        grey.putalpha(icon.image.getchannel("A").point(lambda value: int(value * 0.35)))
        icon.image = grey
    return Image.alpha_composite(ground, icon.image)


def draw_buttons(folder):
    kinds = ((BUTTONS, ("normal", "pressed", "hot", "disabled")), (TOGGLES, ("normal", "pressed", "disabled")))
    for buttons, states in kinds:
        for first, (name, draw) in buttons.items():
            for i, state in enumerate(states):
                save_picture(button(draw, state), folder / f"{first + i}-{name}-{state}.png")


# --- The print dialog ---


def sheet_order(pages):
    """Six sheets as they leave the printer."""
    width, height, step = 12, 16, 14
    canvas = Canvas(len(pages) * step, height + 2, FACE)
    for i, page in enumerate(pages):
        left = i * step + 1
        canvas.box(INK, left, 1, left + width, 1 + height)
        canvas.box(PAPER, left + 1, 2, left + width - 1, height)
        name = text(str(page), "Sans-Regular")
        canvas.outline(INK, name, left + (width - name.advance * 0.01) / 2, 13, 10)
    return canvas.image


# Plain, from the last page, collated, and both.
SHEET_ORDERS = {8226: (1, 1, 2, 2, 3, 3), 8227: (3, 3, 2, 2, 1, 1), 8228: (1, 2, 3, 1, 2, 3), 8229: (3, 2, 1, 3, 2, 1)}


# --- The start ---

SPLASH_DENSITY = 2  # large enough to look smooth between its pixels


def draw_music(canvas, width):
    def stave_y(x, line):
        return 238 - 34 * math.sin((x - 60) / 150) - line * (9 + x / 70)
    for line in range(5):
        canvas.stroke(PAPER, *((x, stave_y(x, line)) for x in range(-8, width + 9, 8)), width=1.2, opacity=0.45)
    canvas.outline(PAPER, glyph("clefs.G"), 26, stave_y(40, 1), 42, opacity=0.9)
    for x, line, stem in ((126, 1, 1), (178, 2, 1), (232, 1.5, 1), (292, 3, -1), (352, 2.5, -1), (418, 4, -1)):
        size, y = 4 * (9 + x / 70), stave_y(x, line)
        head = glyph("noteheads.s2")
        canvas.outline(PAPER, head, x, y, size, opacity=0.9)
        edge = x + (head.bounds()[2] * size / 1000 - 0.7 if stem > 0 else 0.7)
        canvas.stroke(PAPER, (edge, y - stem * 2), (edge, y - stem * size * 0.87), width=1.5, opacity=0.9)


def splash(has_music=True):
    """Staves that rise in a curve behind the name. The program paints the lowest 35 rows black."""
    width, height = 480, 315
    night, dawn = (0x12, 0x24, 0x3E), (0x2F, 0x62, 0x9C)
    canvas = Canvas(width, height, night, SPLASH_DENSITY)
    columns, rows = canvas.image.size
    for y in range(rows):
        part = 1 - y / rows
        canvas.image.paste(tuple(round(a + (b - a) * part) for a, b in zip(night, dawn)) + (255,), (0, y, columns, y + 1))
    if has_music:
        draw_music(canvas, width)
    name = text("Vellomar", "Serif-Regular")
    size = 62
    canvas.outline(PAPER, name, (width - name.advance * size / 1000) / 2, 92, size)
    return canvas.image


def icon(size):
    """A clef on its stave, for windows, menus and files."""
    canvas = Canvas(size, size, density=1)
    unit = size / 64
    canvas.box(BLUE, 2 * unit, 2 * unit, 62 * unit, 62 * unit, 12 * unit)
    for line in range(5):
        y = (20 + 6 * line) * unit
        canvas.stroke(PAPER, (8 * unit, y), (56 * unit, y), width=1.2 * unit, opacity=0.55)
    canvas.outline(PAPER, glyph("clefs.G"), 24 * unit, 38 * unit, 24 * unit)
    return canvas.image


if __name__ == "__main__":
    pictures = ROOT / "resources" / "pictures"
    draw_buttons(pictures)
    for number, order in SHEET_ORDERS.items():
        save_picture(sheet_order(order), pictures / f"{number}-sheets-{''.join(map(str, order))}.png")
    save_picture(splash(), pictures / "503-start.png", SPLASH_DENSITY)
    name = splash(has_music=False).crop([edge * SPLASH_DENSITY for edge in (40, 9, 440, 136)])
    save_picture(name, pictures / "3183-quick-start.png", SPLASH_DENSITY)
    icon(64).save(ROOT / "resources" / "icons" / "1-vellomar.png", optimize=True)
    icon(256).save(ROOT / "data" / "Resources" / "vellomar.png", optimize=True)
