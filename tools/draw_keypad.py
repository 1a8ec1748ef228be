#!/usr/bin/env -S /usr/bin/python3 -B
"""Draws the buttons of the keypad into resources/pictures.

A button's pictures are numbered by its command: 6000 more when it is up, 8000 more when it is down.
Run it after a change here and commit the pictures with it.
"""
import re
from functools import partial

from draw_pictures import BLUE, FACE, INK, ROOT, Canvas, glyph, save_picture, text

SIZE = 28
EM = 22  # units, four spaces
SPACE = EM / 4
MIDDLE = SIZE / 2


def mark(canvas, name, size=EM, x=MIDDLE, y=MIDDLE, turn=0, colour=INK):
    """A glyph in the middle of the button, or with its middle elsewhere."""
    shape = glyph(name).rotate(turn) if turn else glyph(name)
    canvas.outline(colour, shape.centred(), x, y, size)


def words(canvas, label, size=13, y=MIDDLE, face="Sans-Regular", colour=INK):
    shape = text(label, face)
    x0, _, x1, _ = shape.bounds()
    height = text("0", face).bounds()[3]
    canvas.outline(colour, shape, MIDDLE - (x0 + x1) / 2 * size / 1000, y + height / 2 * size / 1000, size)


def note(canvas, head="s2", flags=0, dots=0, stem=True, size=EM, x=MIDDLE, y=None, colour=INK):
    """With its stem up. Answers where the stem ends."""
    y = SIZE - 7 if y is None else y
    shape = glyph(f"noteheads.{head}")
    x0, y0, x1, y1 = shape.bounds()
    left = x - (x0 + x1) / 2 * size / 1000 - (size / 12 if flags else 0) - dots * size / 10
    canvas.outline(colour, shape, left, y, size)
    edge, top = left + x1 * size / 1000 - 0.6, y - size * 0.82
    if stem:
        canvas.stroke(colour, (edge, y - 0.5), (edge, top), width=size / 18)
    if flags:
        canvas.outline(colour, glyph(f"flags.u{flags + 2}"), edge - 0.5, top, size)
    for i in range(dots):
        canvas.disc(colour, left + x1 * size / 1000 + (3 + 3.5 * i) * size / EM, y - 1, 1.3)
    return edge, top


def rest(canvas, kind):
    mark(canvas, f"rests.{kind}")


def whole_bar(canvas):
    canvas.box(INK, 5, 9, 23, 10)
    canvas.box(INK, 9, 10, 19, 14)
    canvas.box(INK, 5, 5, 6, 23)
    canvas.box(INK, 22, 5, 23, 23)


def tie(canvas):
    for x in (7, 21):
        note(canvas, x=x, y=12, stem=False, size=18)
    canvas.stroke(BLUE, *((x, 17 + 3 * (1 - ((x - 14) / 7) ** 2)) for x in range(7, 22)), width=1.6)


def articulation(canvas, name, size=EM, y=9.0):
    note(canvas, y=SIZE - 6, stem=False, size=17)
    mark(canvas, f"scripts.{name}", size, y=y, colour=BLUE)


def own_articulation(canvas, number):
    note(canvas, y=SIZE - 6, stem=False, size=17)
    words(canvas, str(number), 11, 8, colour=BLUE)


def beam(canvas, first, second, left=True, right=True):
    """Two notes, with the beam's two lines between and beside them as far as they go."""
    stems = []
    for x in (9, 19):
        stems.append(note(canvas, x=x, y=22, size=16)[0])
    top = 22 - 16 * 0.82
    ends = (0 if left else stems[0], SIZE if right else stems[1])
    for line, reach in enumerate((first, second)):
        y = top + 3.6 * line
        if reach:
            canvas.polygon(BLUE, (ends[0], y - 1), (ends[1], y - 1), (ends[1], y + 1.2), (ends[0], y + 1.2))


def no_beam(canvas):
    for x in (8, 20):
        note(canvas, x=x, y=22, size=16, flags=1)


def split_beam(canvas):
    stems = [note(canvas, x=x, y=22, size=16)[0] for x in (5, 12, 19, 26)]
    top = 22 - 16 * 0.82
    canvas.box(BLUE, stems[0] - 0.5, top - 1, stems[3] + 0.5, top + 1.2)
    for a, b in ((0, 1), (2, 3)):
        canvas.box(BLUE, stems[a] - 0.5, top + 2.8, stems[b] + 0.5, top + 5)


def tremolo(canvas, strokes):
    edge, top = note(canvas)
    for i in range(strokes):
        y = top + 3.2 + 2.7 * i
        canvas.polygon(BLUE, (edge - 5, y + 1.6), (edge + 5, y - 1.6), (edge + 5, y), (edge - 5, y + 3.2))


def between_notes(canvas):
    for x in (7, 21):
        note(canvas, x=x, y=22, size=16)
    for y in (12, 16):
        canvas.box(BLUE, 11, y, 20, y + 2)


def buzz(canvas):
    edge, top = note(canvas)
    canvas.stroke(BLUE, (edge - 4, top + 5), (edge + 4, top + 5), (edge - 4, top + 11), (edge + 4, top + 11), width=1.5)


def flip(canvas):
    note(canvas, x=9, y=21, size=17)
    canvas.stroke(BLUE, (20, 6), (20, 22), width=1.5)
    canvas.polygon(BLUE, (16.5, 9), (20, 4), (23.5, 9))
    canvas.polygon(BLUE, (16.5, 19), (20, 24), (23.5, 19))


def cue_size(canvas):
    note(canvas, x=9, size=EM)
    note(canvas, x=20, size=14, colour=BLUE)


def grace(canvas, slash=False):
    edge, top = note(canvas, size=18, flags=1)
    if slash:
        canvas.stroke(BLUE, (edge - 4.5, top + 9), (edge + 6, top + 2.5), width=1.4)


def pre_bend(canvas):
    note(canvas, x=9, y=22, stem=False, size=17)
    canvas.stroke(BLUE, (17, 21), (17, 8), width=1.6)
    canvas.polygon(BLUE, (13.5, 9), (17, 4), (20.5, 9))


def bracketed(canvas, draw):
    draw(canvas)
    mark(canvas, "accidentals.leftparen", 20, 4.5, colour=BLUE)
    mark(canvas, "accidentals.rightparen", 20, SIZE - 4.5, colour=BLUE)


def slide(canvas):
    note(canvas, x=7, y=20, stem=False, size=16)
    note(canvas, x=21, y=9, stem=False, size=16)
    canvas.stroke(BLUE, (11.5, 17), (16.5, 12), width=1.6)


def arrow(canvas, first):
    if first:
        canvas.box(BLUE, 7, 8, 9, 20)
        canvas.polygon(BLUE, (20, 7.5), (10, 14), (20, 20.5))
    else:
        canvas.polygon(BLUE, (9, 7.5), (19, 14), (9, 20.5))


def head(canvas, name):
    note(canvas, head=name)


A = "accidentals."
BUTTONS = {
    "Rest": partial(rest, kind="2"),
    "BarRest": whole_bar,
    "Hemidemisemiquaver": partial(note, flags=4, size=18),
    "Demisemiquaver": partial(note, flags=3, size=20),
    "Semiquaver": partial(note, flags=2),
    "Quaver": partial(note, flags=1),
    "Crotchet": note,
    "Minim": partial(note, head="s1"),
    "Semibreve": partial(note, head="s0", stem=False, y=MIDDLE),
    "Breve": partial(note, head="sM1", stem=False, y=MIDDLE),
    "Longa": partial(mark, name="noteheads.uM2"),
    "Note128th": partial(words, label="128"),
    "Note256th": partial(words, label="256"),
    "Note512th": partial(words, label="512"),
    "RhythmDot": partial(note, dots=1),
    "DoubleDot": partial(note, dots=2),
    "TripleDot": partial(note, dots=3),
    "Tie": tie,
    "Flat": partial(mark, name=A + "flat"),
    "Natural": partial(mark, name=A + "natural"),
    "Sharp": partial(mark, name=A + "sharp"),
    "DoubleSharp": partial(mark, name=A + "doublesharp"),
    "DoubleFlat": partial(mark, name=A + "flatflat"),
    "QuarterSharp": partial(mark, name=A + "sharp.slashslash.stem"),
    "QuarterFlat": partial(mark, name=A + "mirroredflat"),
    "ThreeQuarterSharp": partial(mark, name=A + "sharp.slashslash.stemstemstem"),
    "ThreeQuarterFlat": partial(mark, name=A + "mirroredflat.flat"),
    "TripleSharp": lambda c: (mark(c, A + "sharp", x=9), mark(c, A + "doublesharp", x=19)),
    "TripleFlat": lambda c: [mark(c, A + "flat", x=x) for x in (7.5, 14, 20.5)],
    "AccidentalInBrackets": partial(bracketed, draw=partial(mark, name=A + "natural")),
    "Staccato": partial(articulation, name="staccato"),
    "Staccatissimo": partial(articulation, name="dstaccatissimo"),
    "Wedge": lambda c: (note(c, y=SIZE - 6, stem=False, size=17),
                        c.polygon(BLUE, (11.5, 4), (16.5, 4), (14, 13))),
    "Tenuto": partial(articulation, name="tenuto"),
    "Accent": partial(articulation, name="sforzato"),
    "Marcato": partial(articulation, name="umarcato"),
    "Harmonic": partial(articulation, name="flageolet"),
    "PlusSign": partial(articulation, name="stopped"),
    "UpBow": partial(articulation, name="upbow", size=18),
    "DownBow": partial(articulation, name="downbow", size=18),
    "Fermata": partial(articulation, name="ufermata", size=18),
    "SquareFermata": partial(articulation, name="ulongfermata", size=18),
    "TriangularFermata": partial(articulation, name="ushortfermata", size=18),
    "Articulation0": partial(own_articulation, number=1),
    "Articulation11": partial(own_articulation, number=2),
    "Articulation15": partial(own_articulation, number=3),
    "NoBeam": no_beam,
    "StartOfBeam": partial(beam, first=True, second=False, left=False),
    "MiddleOfBeam": partial(beam, first=True, second=False),
    "EndOfBeam": partial(beam, first=True, second=False, right=False),
    "SeparateSecondaryBeams": split_beam,
    "Flip": flip,
    "TremoloStrokes1": partial(tremolo, strokes=1),
    "TremoloStrokes2": partial(tremolo, strokes=2),
    "TremoloStrokes3": partial(tremolo, strokes=3),
    "TremoloStrokes4": partial(tremolo, strokes=4),
    "TremoloStrokes5": partial(tremolo, strokes=5),
    "TremoloBetweenNotes": between_notes,
    "BuzzRoll": buzz,
    "CueSize": cue_size,
    "OrdinaryNotehead": partial(head, name="s2"),
    "CrossNotehead": partial(head, name="s2cross"),
    "DiamondNotehead": partial(head, name="s2diamond"),
    "SmallDiamondNotehead": partial(head, name="s2harmonic"),
    "CircledCrossNotehead": partial(head, name="s2xcircle"),
    "BackSlantedNotehead": partial(head, name="s2slash"),
    "GraceNote": grace,
    "SlashedGraceNote": partial(grace, slash=True),
    "PreBend": pre_bend,
    "BracketsRoundNote": partial(bracketed, draw=partial(note, stem=False, y=MIDDLE, size=18)),
    "Slide": slide,
    "FirstKeypadPage": partial(arrow, first=True),
    "NextKeypadPage": partial(arrow, first=False),
}


def numbers():
    """The commands by their names in the code."""
    records = (ROOT / "src/commands/command_records.inc").read_text()
    return {name: int(number) for name, number in re.findall(r"^COMMAND\((\w+), (\d+),", records, re.M)}


def button(draw, is_down):
    canvas = Canvas(SIZE, SIZE, (0xB4, 0xC9, 0xE2) if is_down else (0xEE, 0xEE, 0xEE))
    icon = Canvas(SIZE, SIZE)
    draw(icon)
    canvas.image.alpha_composite(icon.image)
    return canvas.image


if __name__ == "__main__":
    commands = numbers()
    for name, draw in BUTTONS.items():
        for first, state in ((6000, "up"), (8000, "down")):
            file = f"{first + commands[name]}-keypad-{name.lower()}-{state}.png"
            save_picture(button(draw, state == "down"), ROOT / "resources/pictures" / file)
