"""Letters and signs as a copyist writes them with a felt pen."""
import math
import unicodedata

from fontTools.pens.basePen import BasePen

from outline import DRAWN_FACES, Outline, disc, reverse

# Strokes of the pen, with "|" between them: straight ones through points "x,y", those that begin with "~" curved. A
# single point is a dot. Capitals are 7 high, small letters 4.6.
STROKES = {
    "A": "0,0 2.3,7 4.4,0|.8,2.5 3.8,2.7",
    "B": ".2,0 .3,7|~.3,7 2.8,6.9 3.6,5.6 2.6,4.1 .4,3.7|~.4,3.7 3,3.7 4.2,2 3,.2 .2,0",
    "C": "~4.2,5.9 2.8,7 .8,5.8 .1,3.4 .8,.9 2.6,0 4.2,.9",
    "D": ".2,0 .3,7|~.2,7 2.6,6.6 4.4,4.2 3.8,1.4 2,.1 .1,0",
    "E": "3.8,7 .3,6.9 .2,0 3.9,.1|.3,3.7 3,3.8",
    "F": "3.9,7 .3,6.9 .2,0|.3,3.6 3,3.8",
    "G": "~4.2,6 2.8,7 .9,6 .1,3.4 .9,.7 2.7,0 4.1,1 4.2,3|4.3,3.1 2.6,3",
    "H": ".3,7 .2,0|4.1,7 4,0|.2,3.6 4,3.7",
    "I": ".4,7 .3,0",
    "J": "~3,7 3,2 2.4,.3 1.1,0 .1,1.3",
    "K": ".3,7 .2,0|3.9,7 .4,3.2 4,0",
    "L": ".3,7 .2,.1 3.6,0",
    "M": ".1,0 .6,7 2.7,2.4 4.8,7 5.3,0",
    "N": ".2,0 .3,7 3.8,.1 4,7",
    "O": "~2.6,7 .8,5.9 .1,3.4 .9,.8 2.5,0 4.2,1.1 4.7,3.7 4,6.1 2.3,7",
    "P": ".2,0 .3,7|~.3,7 2.9,6.9 4,5.3 2.9,3.6 .4,3.2",
    "Q": "~2.6,7 .8,5.9 .1,3.4 .9,.8 2.5,0 4.2,1.1 4.7,3.7 4,6.1 2.3,7|2.8,1.8 4.8,-.7",
    "R": ".2,0 .3,7|~.3,7 2.9,6.9 3.9,5.4 2.9,3.7 .4,3.3|1.8,3.4 4.1,0",
    "S": "~3.8,6.1 2.3,7 .6,6.2 .7,4.5 2.2,3.7 3.8,2.6 3.6,.8 2,0 .2,.9",
    "T": "0,6.9 4.4,7|2.2,6.9 2.1,0",
    "U": "~.3,7 .2,2.4 1.2,.2 2.9,.1 4,2 4.1,7",
    "V": ".1,7 2.1,0 4.2,7",
    "W": ".1,7 1.5,0 2.9,5 4.3,0 5.8,7",
    "X": ".1,7 4.1,0|4.1,7 0,0",
    "Y": ".1,7 2.1,3.6 4.2,7|2.1,3.6 2,0",
    "Z": ".2,7 4,6.9 0,.1 4.1,0",
    "a": "~3.1,3.6 1.7,4.6 .4,3.3 .3,1.2 1.4,0 2.7,.9 3.1,2.6|~3.2,4.6 3.1,1 3.7,0",
    "b": ".3,7 .2,.1|~.3,3 1.4,4.6 2.9,4 3.3,2.3 2.6,.4 1.2,0 .2,.7",
    "c": "~3,3.9 1.9,4.6 .5,3.8 .1,2.2 .7,.5 1.9,0 3,.7",
    "d": "3.2,7 3.1,0|~3.1,3.4 2,4.6 .6,3.9 .1,2.2 .7,.4 1.9,0 3.1,1.2",
    "e": "~.2,2.3 1.7,2.3 3,2.9 2.6,4.2 1.6,4.6 .4,3.6 .1,2 .8,.4 2,0 3.1,.7",
    "f": "~3,6.6 2.1,7 1.3,6 1.2,4 1.1,0|.1,4.3 2.6,4.4",
    "g": "~3.1,3.6 1.7,4.6 .4,3.4 .3,1.6 1.5,.5 2.7,1.4 3.1,2.8|~3.2,4.6 3.1,0 2.6,-1.8 1.2,-2.2 .2,-1.4",
    "h": ".3,7 .2,0|~.3,2.9 1.5,4.6 2.8,4 3,2 3,0",
    "i": ".3,4.6 .2,0|.4,6.4",
    "j": "~1.4,4.6 1.3,-.6 .8,-2 -.4,-2|1.5,6.4",
    "k": ".3,7 .2,0|2.8,4.5 .4,1.9 3,0",
    "l": ".3,7 .3,0",
    "m": ".2,0 .3,4.6|~.3,3 1.3,4.6 2.3,4 2.4,0|~2.4,3 3.5,4.6 4.5,4 4.6,0",
    "n": ".2,0 .3,4.6|~.3,2.9 1.5,4.6 2.8,4 3,2 3,0",
    "o": "~1.9,4.6 .5,3.9 .1,2.3 .7,.5 1.8,0 3,.7 3.4,2.4 2.8,4.1 1.6,4.6",
    "p": ".3,4.6 .2,-2.2|~.3,3 1.5,4.6 2.9,4 3.3,2.3 2.6,.4 1.3,0 .3,.9",
    "q": "3.2,4.6 3.1,-2.2|~3.1,3.4 2,4.6 .6,3.9 .1,2.2 .7,.4 1.9,0 3.1,1.2",
    "r": ".3,4.6 .2,0|~.3,2.8 1.2,4.3 2.5,4.5",
    "s": "~2.7,4 1.6,4.6 .5,4 .7,2.9 2.2,2.1 2.8,1.1 2.1,.1 .9,0 .1,.7",
    "t": "~1.1,6.4 1,1.2 1.7,0 2.7,.4|0,4.5 2.4,4.6",
    "u": "~.3,4.6 .2,1.4 1.1,0 2.3,.4 3,2|3.1,4.6 3.1,0",
    "v": ".1,4.6 1.6,0 3.1,4.6",
    "w": ".1,4.6 1.2,0 2.3,3.4 3.4,0 4.6,4.6",
    "x": ".1,4.6 3,0|3,4.6 0,0",
    "y": ".2,4.6 1.8,.6|3.3,4.6 1.1,-2.1",
    "z": ".2,4.5 2.9,4.5 .1,.1 3,0",
    "0": "~2.2,7 .6,5.9 .1,3.5 .7,.9 2,0 3.4,1 3.9,3.6 3.3,6.1 1.9,7",
    "1": ".1,5.7 1.6,7 1.5,0",
    "2": "~.3,5.6 1.2,6.9 2.8,6.8 3.5,5.3 2.6,3 .1,.1|.1,.1 3.8,.1",
    "3": "~.4,6.2 1.8,7 3.3,6.2 3.1,4.6 1.4,3.8|~1.4,3.8 3.4,3.2 3.6,1.3 2.2,0 .2,.8",
    "4": "2.9,0 3,7 .1,2.2 4.1,2.3",
    "5": "3.4,7 .7,6.9 .5,4|~.5,4 2.2,4.3 3.6,3.1 3.3,.9 1.8,0 .2,.7",
    "6": "~3.1,6.8 1.2,5.4 .2,2.8 .8,.5 2.2,0 3.5,1.2 3.3,3 2,3.8 .4,2.6",
    "7": ".2,6.9 3.8,6.9 1.3,0",
    "8": "~3.3,5.9 1.9,7 .6,5.9 1,4.4 2.6,3.2 3.4,1.6 2.2,0 .6,.6 .4,2 1.4,3.4 2.9,4.5 3.3,5.7",
    "9": "~3.4,5 2.3,3.3 .7,3.7 .3,5.4 1.5,7 3,6.5 3.4,5 3,2.2 1.9,0",
    ".": ".3,.3", ",": ".5,.5 .1,-1.1", ":": ".3,.3|.4,3.9", ";": ".5,.5 .1,-1.1|.6,3.9",
    "'": ".4,7 .2,5.3", '"': ".4,7 .2,5.3|1.7,7 1.5,5.3", "\u2019": ".5,7 .1,5.4", "\u2018": ".1,7 .5,5.4",
    "\u201c": ".1,7 .5,5.4|1.3,7 1.7,5.4", "\u201d": ".5,7 .1,5.4|1.7,7 1.3,5.4",
    "!": ".4,7 .3,2.2|.3,.3", "?": "~.2,5.7 1.2,7 2.8,6.6 2.9,5 1.6,3.6 1.5,2.2|1.5,.3",
    "(": "~1.5,8 .3,5.6 .2,1.6 1.4,-1", ")": "~.2,8 1.4,5.6 1.5,1.6 .2,-1",
    "[": "1.5,8 .3,8 .2,-1 1.5,-1", "]": ".2,8 1.4,8 1.5,-1 .2,-1",
    "/": "0,-.8 3,7.8", "\\": "0,7.8 3,-.8", "|": ".3,8 .3,-1", "_": "0,-1 4,-1",
    "-": ".1,2.8 2.1,2.9", "\u2212": ".1,3 3.1,3.1", "\u2013": "0,2.8 3.4,2.9", "\u2014": "0,2.8 6,2.9",
    "+": ".1,3 3.5,3.1|1.8,4.8 1.8,1.3", "=": ".1,2.2 3.1,2.3|.1,4 3.1,4.1",
    "<": "3,5.4 .2,3.2 3,1", ">": ".2,5.4 3,3.2 .2,1",
    "&": "~4.2,0 2,3.2 .9,5.4 1.7,6.9 2.7,6 1.9,4.4 .3,2.3 .8,.3 2.2,.1 4,2.9",
}
# Over a small letter, to be drawn from its middle.
ACCENTS = {
    "\u0300": "-1,6.9 .3,5.7", "\u0301": "1,6.9 -.3,5.7",
    "\u0302": "-1,5.7 0,6.9 1,5.7", "\u030c": "-1,6.9 0,5.7 1,6.9",
    "\u0303": "~-1.2,5.8 -.5,6.5 .4,6 1.2,6.7", "\u0308": "-.9,6.2|.9,6.2",
    "\u030a": "~.1,5.5 -.6,6.1 0,6.8 .6,6.1 -.1,5.5",
    "\u0304": "-1,6.2 1,6.2", "\u0327": "~.1,0 .5,-.9 -.1,-1.7 -.8,-1.5",
}
UNIT = 98
PEN = 82
SLANT = 0.09
ROOM = 45
SPACE_WIDTH = 290
OVERHANG = {"f": (0, 70), "j": (110, 0)}  # over the letter before and behind
SMALL_HEIGHT, CAPITAL_HEIGHT = 4.6, 7


def curve(points, steps=7):
    """Points on a smooth line through these."""
    ends = [tuple(2 * a - b for a, b in zip(points[0], points[1])), *points,
            tuple(2 * a - b for a, b in zip(points[-1], points[-2]))]
    smooth = [points[0]]
    for p0, p1, p2, p3 in zip(ends, ends[1:], ends[2:], ends[3:]):
        for t in (i / steps for i in range(1, steps + 1)):
            smooth.append(tuple(0.5 * (2 * b + (c - a) * t + (2 * a - 5 * b + 4 * c - d) * t * t
                                       + (3 * b - a - 3 * c + d) * t ** 3) for a, b, c, d in zip(p0, p1, p2, p3)))
    return smooth


def stroke(points, width):
    """A stroke with round ends. The pen presses a little more where it starts."""
    if len(points) == 1:
        return disc(*points[0], width * 0.62)
    left, right = [], []
    for i, (x, y) in enumerate(points):
        before, after = points[max(i - 1, 0)], points[min(i + 1, len(points) - 1)]
        dx, dy = after[0] - before[0], after[1] - before[1]
        half = width / 2 * (1.07 - 0.16 * i / (len(points) - 1)) / (math.hypot(dx, dy) or 1)
        left.append((x - dy * half, y + dx * half))
        right.append((x + dy * half, y - dx * half))
    ends = disc(*points[0], width * 0.535) + disc(*points[-1], width * 0.455)
    return Outline([[(p,) for p in right + left[::-1]]]) + ends


def write(strokes, width=PEN, middle=0, raise_by=0):
    drawn = Outline()
    for line in strokes.split("|"):
        points = [tuple(map(float, point.split(","))) for point in line.strip("~").split()]
        points = [((x + middle) * UNIT + SLANT * (y + raise_by) * UNIT, (y + raise_by) * UNIT) for x, y in points]
        if line.startswith("~"):
            drawn += stroke(curve(points), width)
        elif len(points) == 1:
            drawn += stroke(points, width)
        else:
            for part in zip(points, points[1:]):
                drawn += stroke(list(part), width)
    return drawn


def letter(character, width=PEN):
    """None for what the pen has not learnt."""
    if character in " \u00a0":
        return Outline(advance=SPACE_WIDTH)
    base, *accents = unicodedata.normalize("NFD", character)
    if base not in STROKES or any(accent not in ACCENTS for accent in accents):
        return None
    shape = write(STROKES[base].split("|")[0] if accents and base in "ij" else STROKES[base], width)
    x0, _, x1, _ = shape.bounds()
    for accent in accents:
        height = 0 if accent == "\u0327" or base.islower() else CAPITAL_HEIGHT - SMALL_HEIGHT
        shape += write(ACCENTS[accent], width * 0.85, (x0 + x1) / 2 / UNIT - SLANT * SMALL_HEIGHT / 2, height)
    left, right = OVERHANG.get(base, (0, 0))
    return shape.move(ROOM - x0 - left).with_advance(x1 - x0 - left - right + 2 * ROOM)


DRAWN_FACES["Hand"] = letter


class _Points(BasePen):
    """Contours as points that lie close together."""

    def __init__(self):
        super().__init__(None)
        self.contours = []

    def _moveTo(self, p):
        self.contours.append([p])

    def _lineTo(self, p):
        (x0, y0), (x1, y1) = self.contours[-1][-1], p
        steps = max(1, round(math.hypot(x1 - x0, y1 - y0) / 60))
        self.contours[-1] += [(x0 + (x1 - x0) * i / steps, y0 + (y1 - y0) * i / steps) for i in range(1, steps + 1)]

    def _curveToOne(self, a, b, p):
        start, steps = self.contours[-1][-1], 6
        for t in (i / steps for i in range(1, steps + 1)):
            u = 1 - t
            self.contours[-1].append(tuple(u ** 3 * s + 3 * u * u * t * c + 3 * u * t * t * d + t ** 3 * e
                                           for s, c, d, e in zip(start, a, b, p)))


def by_hand(shape, ink=16, shake=7):
    """A printed sign as a hand draws it: its corners are round, and no line is quite straight."""
    def shaken(x, y):
        return x + shake * math.sin(y / 83 + 1), y + shake * math.sin(x / 97 + 2)
    pen = _Points()
    shape.draw(pen)
    drawn = Outline()
    for contour in pen.contours:
        points = [shaken(*p) for p in contour]
        if math.dist(points[0], points[-1]) > 1:
            points.append(points[0])
        drawn += Outline([[(p,) for p in points[:-1]]])
        edge = [p for p, q in zip(points, points[1:] + points[1:2]) if math.dist(p, q) > 0.5]
        drawn += around(edge, ink)
    return drawn.with_advance(shape.advance)


def around(points, width):
    """The closed line through the points, drawn with a pen."""
    inner, outer = [], []
    for (x0, y0), (x, y), (x1, y1) in zip(points[-1:] + points, points, points[1:] + points[:1]):
        dx, dy = x1 - x0, y1 - y0
        half = width / 2 / (math.hypot(dx, dy) or 1)
        inner.append((x - dy * half, y + dx * half))
        outer.append((x + dy * half, y - dx * half))
    return Outline([[(p,) for p in outer], reverse([(p,) for p in inner])])
