#!/usr/bin/env -S /usr/bin/python3 -B
"""Draws what the dialog editor of plug-ins shows: the buttons of its palette and the pointer that drags a control.

Run it after a change here and commit the pictures with it.
"""
from draw_pictures import BLUE, FACE, GREY, INK, PAPER, ROOT, Canvas, save_picture
from outline import text

SIZE = 24  # of the kinds, on buttons of 32 pixels
SHADE, LIGHT = (0xB4, 0xB8, 0xBE), (0xF2, 0xF3, 0xF5)


def label(canvas, words, x, y, size, colour=INK):
    canvas.outline(colour, text(words, "Sans-Regular"), x, y, size)


def field(canvas, left, top, right, bottom):
    canvas.box(GREY, left, top, right, bottom)
    canvas.box(PAPER, left + 1, top + 1, right - 1, bottom - 1)


def check_box(canvas):
    field(canvas, 5, 5, 19, 19)
    canvas.stroke(BLUE, (8, 12), (11, 15.5), (16.5, 8.5), width=2.2)


def button(canvas):
    canvas.box(GREY, 1, 6, 23, 18, 2)
    canvas.box(LIGHT, 2, 7, 22, 17, 1.5)
    label(canvas, "OK", 6, 15.5, 9)


def static_text(canvas):
    label(canvas, "Aa", 3, 17, 15)


def edit(canvas):
    field(canvas, 1, 6, 23, 18)
    label(canvas, "ab", 3, 15, 9)
    canvas.box(INK, 15, 8, 16, 16)


def lines(canvas, left, right, tops, chosen):
    for index, top in enumerate(tops):
        canvas.box(BLUE if index == chosen else GREY, left, top, right, top + 2)


def list_box(canvas):
    field(canvas, 3, 2, 21, 22)
    lines(canvas, 6, 18, (5, 9, 13, 17), 1)


def combo_box(canvas):
    field(canvas, 1, 2, 23, 11)
    canvas.polygon(INK, (15, 5), (21, 5), (18, 8.5))
    canvas.box(GREY, 3, 5.5, 12, 7.5)
    field(canvas, 1, 12, 23, 23)
    lines(canvas, 4, 20, (14.5, 18.5), 1)


def radio_button(canvas):
    canvas.disc(GREY, 12, 12, 8)
    canvas.disc(PAPER, 12, 12, 7)
    canvas.disc(BLUE, 12, 12, 4)


KINDS = {2113: check_box, 2114: button, 2115: static_text, 2116: edit, 2117: list_box, 2118: combo_box, 2119: radio_button}


def cell(is_pressed):
    canvas = Canvas(32, 32, SHADE if is_pressed else LIGHT)
    canvas.box(LIGHT if is_pressed else SHADE, 1, 1, 32, 32)
    canvas.box(FACE, 1, 1, 31, 31)
    return canvas.image


def drag_pointer():
    canvas = Canvas(32, 32)
    canvas.box(INK, 8, 10, 30, 22, opacity=0.9)
    canvas.box(PAPER, 9, 11, 29, 21, opacity=0.9)
    arrow = ((0, 0), (0, 14), (3.4, 11), (5.6, 16), (8, 15), (5.8, 10), (10, 10))
    canvas.polygon(PAPER, *arrow)
    canvas.stroke(INK, *arrow, arrow[0], width=1)
    return canvas.image


if __name__ == "__main__":
    pictures = ROOT / "resources" / "pictures"
    for number, draw in KINDS.items():
        canvas = Canvas(SIZE, SIZE, FACE)
        draw(canvas)
        name = draw.__name__.replace("_", "-")
        save_picture(canvas.image, pictures / f"{number}-control-{name}.png")
    save_picture(cell(False), pictures / "3155-control-cell-up.png")
    save_picture(cell(True), pictures / "3156-control-cell-down.png")
    save_picture(drag_pointer(), ROOT / "resources" / "cursors" / "2110-drag-control@0,0.png")
