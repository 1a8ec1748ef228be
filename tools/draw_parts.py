#!/usr/bin/env -S /usr/bin/python3 -B
"""Draws the buttons of the parts window into resources/pictures.

Run it after a change here and commit the pictures with it.
"""
from PIL import Image

from draw_pictures import AMBER, BLUE, FACE, GREY, INK, PALE_BLUE, PAPER, ROOT, Canvas, save_picture, stave, text

SIZE = 22


def sheet(canvas, left, top, right, bottom, lines=BLUE):
    canvas.box(INK, left, top, right, bottom)
    canvas.box(PAPER, left + 1, top + 1, right - 1, bottom - 1)
    stave(canvas, lines, left + 2, right - 2, top + 3, 2)
    stave(canvas, lines, left + 2, right - 2, top + 8, 2)


def print_parts(canvas):
    canvas.box(INK, 6, 3, 16, 10)
    canvas.box(PAPER, 7, 4, 15, 10)
    canvas.box(INK, 3, 8, 19, 16, 1)
    canvas.box((0xB9, 0xC1, 0xCB), 4, 9, 18, 15, 1)
    canvas.box(INK, 5, 12, 17, 19)
    canvas.box(PAPER, 6, 13, 16, 18)
    stave(canvas, GREY, 8, 14, 14, 2)


def appearance(canvas):
    sheet(canvas, 3, 3, 15, 18, GREY)
    canvas.outline(BLUE, text("A", "Serif-Bold"), 9, 19.5, 15)


def copy_layout(canvas):
    sheet(canvas, 2, 3, 11, 16)
    canvas.box(INK, 10, 7, 20, 20)
    canvas.box(PALE_BLUE, 11, 8, 19, 19)
    stave(canvas, BLUE, 12, 18, 10, 2)
    stave(canvas, BLUE, 12, 18, 15, 2)


def new_part(canvas):
    sheet(canvas, 3, 3, 15, 18)
    canvas.disc(PAPER, 16, 16, 6)
    canvas.disc(BLUE, 16, 16, 5)
    canvas.box(PAPER, 13, 15, 19, 17)
    canvas.box(PAPER, 15, 13, 17, 19)


def edit_part(canvas):
    sheet(canvas, 3, 3, 15, 18)
    canvas.stroke(INK, (11.5, 17.5), (18, 9), width=3.6)
    canvas.stroke(AMBER, (12.3, 16.2), (18, 9), width=2)


def delete_parts(canvas):
    sheet(canvas, 3, 3, 15, 18, GREY)
    for points in (((11, 11), (18, 18)), ((18, 11), (11, 18))):
        canvas.stroke(PAPER, *points, width=4.4)
    for points in (((11, 11), (18, 18)), ((18, 11), (11, 18))):
        canvas.stroke((0xC0, 0x39, 0x2B), *points, width=2.4)


def extract_parts(canvas):
    sheet(canvas, 2, 3, 13, 18)
    canvas.stroke(BLUE, (10, 11), (16, 11), width=2.4)
    canvas.polygon(BLUE, (15, 6), (21, 11), (15, 16))


def button(draw, state):
    ground = Canvas(SIZE, SIZE, FACE)
    if state != "normal" and state != "disabled":
        pressed = ((0x7F, 0x93, 0xAB), (0xC3, 0xD0, 0xE0))
        edge, face = pressed if state == "pressed" else (GREY, (0xEC, 0xEC, 0xEC))
        ground.box(edge, 0, 0, SIZE, SIZE, 2)
        ground.box(face, 1, 1, SIZE - 1, SIZE - 1, 1)
    icon = Canvas(SIZE, SIZE)
    draw(icon)
    if state == "disabled":
        grey = icon.image.convert("LA").convert("RGBA")
        grey.putalpha(icon.image.getchannel("A").point(lambda value: int(value * 0.35)))
        icon.image = grey
    return Image.alpha_composite(ground.image, icon.image)


# The first picture of each; the others follow it.
BUTTONS = {
    3250: ("print", print_parts),
    3254: ("appearance", appearance),
    3387: ("copy-layout", copy_layout),
    3242: ("new", new_part),
    3234: ("edit", edit_part),
    3230: ("delete", delete_parts),
    3238: ("extract", extract_parts),
}

if __name__ == "__main__":
    for first, (name, draw) in BUTTONS.items():
        for i, state in enumerate(("pressed", "hot", "disabled", "normal")):
            path = ROOT / "resources" / "pictures" / f"{first + i}-parts-{name}-{state}.png"
            save_picture(button(draw, state), path)
