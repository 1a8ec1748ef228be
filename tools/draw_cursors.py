#!/usr/bin/env -S /usr/bin/python3 -B
"""Draws the mouse pointers into resources/cursors.

Run it after a change here and commit the pictures with it.
"""
from draw_pictures import PAPER, ROOT, Canvas, save_picture

SIZE = 32
EDGE = (0x30, 0x30, 0x30)
LENS = (0xF2, 0xF5, 0xFB)
SHADE = (0xC8, 0xC8, 0xC8)

# Of the voices that notes are written into.
VOICES = {
    2104: ("first-voice", (0x1C, 0x1C, 0xE0)),
    2105: ("second-voice", (0x30, 0xB0, 0x00)),
    2106: ("third-voice", (0xFF, 0xB0, 0x00)),
    2107: ("fourth-voice", (0xFF, 0x78, 0xDC)),
}


def arrow(canvas, colour):
    corners = ((1, 1), (1, 18), (5, 14.5), (7.8, 20.6), (10.8, 19.3), (8.1, 13.3), (13.8, 13))
    canvas.stroke(PAPER, *corners, corners[0], width=2.6, opacity=0.6)
    canvas.polygon(colour, *corners)
    canvas.stroke(EDGE, *corners, corners[0], width=1.2)


def magnifier(canvas):
    for colour, extra in ((PAPER, 1), (EDGE, 0)):
        canvas.stroke(colour, (18.5, 18.5), (25.5, 26), width=3.4 + 2 * extra)
        canvas.disc(colour, 12, 12, 9 + extra)
    canvas.disc(LENS, 12, 12, 6.7)
    canvas.stroke(EDGE, (9, 12), (15, 12), width=1.8)
    canvas.stroke(EDGE, (12, 9), (12, 15), width=1.8)


def hand(canvas):
    fingers = ((9.5, 7), (13.3, 5.4), (17.1, 5.8), (20.9, 7.8))
    for colour, extra in ((EDGE, 1.1), (PAPER, 0)):
        for x, top in fingers:
            canvas.stroke(colour, (x, top), (x, 17), width=3.8 + 2 * extra)
        canvas.stroke(colour, (5.2, 15), (10, 20.5), width=4 + 2 * extra)
        canvas.box(colour, 7.6 - extra, 13 - extra, 22.8 + extra, 25 + extra, 5)
    for x, _ in fingers[1:]:
        canvas.stroke(SHADE, (x - 1.9, 8.5), (x - 1.9, 12.5), width=0.8)


def save(draw, name):
    canvas = Canvas(SIZE, SIZE)
    draw(canvas)
    save_picture(canvas.image, ROOT / "resources" / "cursors" / f"{name}.png")


if __name__ == "__main__":
    for number, (voice, colour) in VOICES.items():
        save(lambda canvas, colour=colour: arrow(canvas, colour), f"{number}-{voice}@1,1")
    save(magnifier, "2108-magnifier@12,12")
    save(hand, "500-hand@15,15")
