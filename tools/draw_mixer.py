#!/usr/bin/env -S /usr/bin/python3 -B
"""Draws the buttons, faders and meters of the mixer into resources/pictures.

Run it after a change here and commit the pictures with it.
"""
from draw_pictures import AMBER, BLUE, FACE, GREY, INK, PALE_BLUE, PAPER, ROOT, Canvas, save_picture, text

EDGE = (0x9A, 0xA1, 0xAA)
PLAIN = (0xF2, 0xF2, 0xF2)
RED = (0xC0, 0x39, 0x2B)
PALE_RED = (0xE8, 0xA8, 0xA0)
GREEN = (0x3E, 0xA0, 0x55)
NIGHT = (0x24, 0x2E, 0x3A)
LEVELS = 36


def button(width, height, ground, letter="", ink=INK):
    canvas = Canvas(width, height, FACE)
    canvas.box(EDGE, 0, 0, width, height, 2)
    canvas.box(ground, 1, 1, width - 1, height - 1, 1)
    if letter:
        shape, size = text(letter, "Sans-Bold"), 11
        x0, _, x1, _ = shape.bounds()
        canvas.outline(ink, shape, (width - (x0 + x1) * size / 1000) / 2, height / 2 + 4, size)
    return canvas


def track(width, height, is_selected):
    """With a mark where the middle or full volume lies."""
    canvas = Canvas(width, height, PALE_BLUE if is_selected else FACE)
    if width > height:
        canvas.box(GREY, width / 2 - 0.5, 0, width / 2 + 0.5, height)
        canvas.box(INK, 3, height / 2 - 1, width - 3, height / 2 + 1, 1)
        return canvas
    for i in range(9):
        canvas.box(GREY, 1, 4 + 12 * i, width - 1, 5 + 12 * i)
    canvas.box(INK, width / 2 - 1, 3, width / 2 + 1, height - 3, 1)
    return canvas


def thumb(width, height, is_selected):
    canvas = Canvas(width, height, FACE)
    canvas.box(INK, 0, 0, width, height)
    canvas.box(PAPER if is_selected else PLAIN, 1, 1, width - 1, height - 1)
    if width > height:
        canvas.box(BLUE, 1, height / 2 - 0.5, width - 1, height / 2 + 0.5)
    else:
        canvas.box(BLUE, width / 2 - 0.5, 1, width / 2 + 0.5, height - 1)
    return canvas


def meter():
    """All levels side by side, silence first."""
    width, height, step = 6, 105, 3
    canvas = Canvas(width * LEVELS, height, NIGHT)
    for level in range(LEVELS):
        for i in range(level):
            colour = GREEN if i < 24 else AMBER if i < 31 else RED
            bottom = height - step * i
            canvas.box(colour, width * level + 1, bottom - step + 1, width * (level + 1) - 1, bottom)
    return canvas


def fold(is_open):
    """The button that opens the panel at the right, or closes it."""
    canvas = button(12, 40, PLAIN)
    left, right = (8, 4) if is_open else (4, 8)
    canvas.polygon(INK, (left, 15), (right, 20), (left, 25))
    return canvas


def rail(height):
    """The edge above or below all strips, a strip wide; they stand side by side."""
    canvas = Canvas(36, height, FACE)
    canvas.box(GREY, 0, height // 2, 36, height // 2 + 1)
    canvas.box(PAPER, 0, height // 2 + 1, 36, height // 2 + 2)
    return canvas


PICTURES = {
    (3131, "panel-close"): fold(True),
    (3133, "panel-open"): fold(False),
    (3123, "solo-off"): button(16, 17, PLAIN, "S"),
    (3124, "solo-on"): button(16, 17, AMBER, "S"),
    (3125, "mute-off"): button(16, 17, PLAIN, "M"),
    (3126, "mute-half"): button(16, 17, PALE_RED, "M"),
    (3127, "mute-on"): button(16, 17, RED, "M", PAPER),
    (3134, "meter"): meter(),
    (3159, "strip-name"): button(36, 18, PLAIN),
    (3160, "strip-name-selected"): button(36, 18, PALE_BLUE),
    (3166, "volume-track"): track(15, 105, False),
    (3167, "volume-track-selected"): track(15, 105, True),
    (3168, "volume-thumb"): thumb(15, 9, False),
    (3169, "volume-thumb-selected"): thumb(15, 9, True),
    (3170, "pan-track"): track(26, 15, False),
    (3171, "pan-track-selected"): track(26, 15, True),
    (3172, "pan-thumb"): thumb(9, 15, False),
    (3173, "pan-thumb-selected"): thumb(9, 15, True),
    (3381, "top-rail"): rail(5),
    (3382, "bottom-rail"): rail(4),
    (3383, "channel"): button(24, 14, PLAIN),
}

if __name__ == "__main__":
    for (number, name), canvas in PICTURES.items():
        save_picture(canvas.image, ROOT / "resources" / "pictures" / f"{number}-mixer-{name}.png")
