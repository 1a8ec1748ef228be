#!/usr/bin/env -S /usr/bin/python3 -B
"""Draws the buttons, sliders and displays of the transport window into resources/pictures.

Run it after a change here and commit the pictures with it.
"""
from draw_pictures import AMBER, BLUE, FACE, GREY, INK, ROOT, Canvas, glyph, save_picture, text

WIDTH, HEIGHT = 34, 26  # of a button
RED = (0xC0, 0x39, 0x2B)
NIGHT = (0x24, 0x2E, 0x3A)  # behind the digits
GLOW = (0xDC, 0xE8, 0xF5)
DIGIT_HEIGHT = 14


def arrow(canvas, colour, x, forward=True):
    side = 8 if forward else -8
    canvas.polygon(colour, (x, 7), (x + side, 13), (x, 19))


def play(canvas):
    canvas.polygon(BLUE, (12, 6), (23, 13), (12, 20))


def forward(canvas):
    arrow(canvas, INK, 9)
    arrow(canvas, INK, 17)


def back(canvas):
    arrow(canvas, INK, 17, False)
    arrow(canvas, INK, 25, False)


def stop(canvas):
    canvas.box(INK, 11, 7, 23, 19)


def record(canvas):
    canvas.disc(RED, 17, 13, 6)


def live(canvas):
    canvas.outline(INK, glyph("noteheads.s2"), 8, 18, 24)
    canvas.stroke(AMBER, (18, 16), (21, 8), (23, 18), (26, 11), width=2)


def start(canvas):
    canvas.box(INK, 9, 7, 11, 19)
    arrow(canvas, INK, 22, False)


def end(canvas):
    canvas.box(INK, 23, 7, 25, 19)
    arrow(canvas, INK, 12)


# Up and down.
BUTTONS = {
    (3201, 3206): ("play", play), (3202, 3207): ("forward", forward), (3203, 3208): ("rewind", back),
    (3204, 3209): ("stop", stop), (3205, 3210): ("record", record), (3211, 3212): ("live-playback", live),
    (3213, 3214): ("start", start), (3215, 3216): ("end", end),
}


def button(draw, is_down):
    canvas = Canvas(WIDTH, HEIGHT, FACE)
    canvas.box((0x9A, 0xA1, 0xAA), 1, 1, WIDTH - 1, HEIGHT - 1, 3)
    canvas.box((0xB4, 0xC9, 0xE2) if is_down else (0xF2, 0xF2, 0xF2), 2, 2, WIDTH - 2, HEIGHT - 2, 2)
    draw(canvas)
    return canvas


def slider():
    thumb = Canvas(10, 16, FACE)
    thumb.box(GREY, 0, 7, 10, 9)
    thumb.box(INK, 1, 1, 9, 15, 2)
    thumb.box((0xF2, 0xF2, 0xF2), 2, 2, 8, 14, 1)
    yield 3223, "slider-thumb", thumb
    for number, name, left, right in ((3224, "start", 1, 4), (3225, "middle", 0, 8), (3226, "end", 0, 3)):
        part = Canvas(8 if name == "middle" else 4, 16, FACE)
        part.box(GREY, left, 7, right, 9)
        yield number, f"slider-{name}", part


def characters():
    """The digits of a counter, and what stands between them."""
    shown = [(400 + i, str(i), 8) for i in range(10)] + [(3276 + i, str(i), 8) for i in range(10)]
    shown += [(410, ":", 5), (411, "'", 5), (412, '"', 7), (413, ".", 5), (416, "-", 7), (3291, "=", 9)]
    names = {":": "colon", "'": "minutes", '"': "seconds", ".": "point", "-": "minus", "=": "equals"}
    for number, character, width in shown:
        canvas = Canvas(width, DIGIT_HEIGHT, NIGHT)
        shape = text(character, "Sans-Bold")
        x0, _, x1, _ = shape.bounds()
        size = 14
        canvas.outline(GLOW, shape, (width - (x0 + x1) * size / 1000) / 2, 12, size)
        yield number, f"counter-{names.get(character, character)}", canvas


def notes():
    """The beats of the tempo display."""
    for number, name, head, flags in ((3296, "whole", "s0", None), (3293, "half", "s1", 0), (3289, "quarter", "s2", 0),
                                      (3294, "eighth", "s2", 3), (3297, "16th", "s2", 4), (3290, "32nd", "s2", 5),
                                      (3292, "64th", "s2", 6)):
        canvas = Canvas(10, DIGIT_HEIGHT, NIGHT)
        shape = glyph(f"noteheads.{head}")
        size, left = 13, 0.5 if flags else 1.5
        canvas.outline(GLOW, shape, left, 11, size)
        edge = left + shape.bounds()[2] * size / 1000 - 0.5
        if flags is not None:
            canvas.stroke(GLOW, (edge, 11), (edge, 1), width=1.1)
        if flags:
            canvas.outline(GLOW, glyph(f"flags.u{flags}"), edge - 0.3, 1, size)
        yield number, f"counter-{name}-note", canvas
    dot = Canvas(4, DIGIT_HEIGHT, NIGHT)
    dot.disc(GLOW, 1.8, 10.5, 1.2)
    yield 3295, "counter-dot", dot


def grounds():
    """What stands behind the digits."""
    for number, name, width in ((3286, "bar-and-beat", 60), (3287, "time", 92), (3288, "tempo", 60)):
        canvas = Canvas(width, 28, FACE)
        canvas.box(INK, 0, 0, width, 28, 3)
        canvas.box(NIGHT, 1, 1, width - 1, 27, 2)
        yield number, f"counter-{name}", canvas


def lights():
    """What shows that MIDI comes in or goes out: from dark to bright, numbered backwards."""
    for darkest, name, colour in ((3270, "in", (0x3A, 0xD0, 0x6A)), (3275, "out", AMBER)):
        for step in range(5):
            canvas = Canvas(12, 12, FACE)
            canvas.disc(GREY, 6, 6, 5)
            canvas.disc(tuple(dark + (bright - dark) * step // 4 for dark, bright in zip(NIGHT, colour)), 6, 6, 4)
            yield darkest - step, f"transport-midi-{name}-{step}", canvas


if __name__ == "__main__":
    pictures = ROOT / "resources" / "pictures"
    for (up, down), (name, draw) in BUTTONS.items():
        save_picture(button(draw, False).image, pictures / f"{up}-transport-{name}-up.png")
        save_picture(button(draw, True).image, pictures / f"{down}-transport-{name}-down.png")
    for part in (slider, characters, notes, grounds, lights):
        for number, name, canvas in part():
            save_picture(canvas.image, pictures / f"{number}-{name}.png")
