"""Outlines from which the music fonts are put together.

1000 units are one em and four spaces of a stave; y runs upwards. Contours that enclose ink run
counter-clockwise, so outlines may overlap.
"""
import math
from functools import lru_cache
from glob import glob

from fontTools.pens.basePen import BasePen
from fontTools.pens.boundsPen import BoundsPen
from fontTools.ttLib import TTFont

SPACE = 250
UNIT = SPACE / 32  # the unit of score distances
THIN = 30  # thickness of a fine drawn stroke


class Outline:
    """Closed contours, each a list of points: a start, then lines (p) and curves (c1, c2, p)."""

    def __init__(self, contours=(), advance=None):
        self.contours = list(contours)
        self.advance = advance  # None: as wide as the ink

    def __add__(self, other):
        return Outline(self.contours + other.contours)

    def map(self, change, flips=False):
        contours = [[tuple(change(*p) for p in segment) for segment in contour] for contour in self.contours]
        return Outline([reverse(c) for c in contours] if flips else contours)

    def move(self, dx, dy=0):
        return self.map(lambda x, y: (x + dx, y + dy))

    def scale(self, sx, sy=None):
        sy = sx if sy is None else sy
        return self.map(lambda x, y: (x * sx, y * sy), flips=sx * sy < 0)

    def rotate(self, degrees):
        s, c = math.sin(math.radians(degrees)), math.cos(math.radians(degrees))
        return self.map(lambda x, y: (x * c - y * s, x * s + y * c))

    def hole(self):
        """The same outline as a hole in what it is added to."""
        return Outline([reverse(c) for c in self.contours])

    def bounds(self):
        pen = BoundsPen(None)
        self.draw(pen)
        return pen.bounds or (0, 0, 0, 0)

    def at_left(self):
        return self.move(-self.bounds()[0])

    def on_baseline(self):
        return self.move(0, -self.bounds()[1])

    def centred(self):
        x0, y0, x1, y1 = self.bounds()
        return self.move(-(x0 + x1) / 2, -(y0 + y1) / 2)

    def with_advance(self, advance):
        return Outline(self.contours, advance)

    def draw(self, pen):
        for contour in self.contours:
            pen.moveTo(contour[0][0])
            for segment in contour[1:]:
                pen.lineTo(*segment) if len(segment) == 1 else pen.curveTo(*segment)
            pen.closePath()


def reverse(contour):
    """The contour run backwards, from the same start."""
    points = [segment[-1] for segment in contour]
    back = [(points[-1],)]
    for i in range(len(contour) - 1, 0, -1):
        back.append(tuple(reversed(contour[i][:-1])) + (points[i - 1],))
    return back


class _Recorder(BasePen):
    def __init__(self, glyphs, clockwise):
        super().__init__(glyphs)
        self.contours, self.clockwise = [], clockwise

    def _moveTo(self, p):
        self.contours.append([(p,)])

    def _lineTo(self, p):
        self.contours[-1].append((p,))

    def _curveToOne(self, a, b, p):
        self.contours[-1].append((a, b, p))

    def outline(self, advance):
        return Outline([reverse(c) for c in self.contours] if self.clockwise else self.contours, advance)


@lru_cache
def _font(pattern):
    found = sorted(glob(pattern))
    if not found:
        raise SystemExit(f"make_fonts: no file {pattern}; run tools/install_packages")
    return TTFont(found[-1])


def _glyph(pattern, name):
    font = _font(pattern)
    glyphs = font.getGlyphSet()
    pen = _Recorder(glyphs, clockwise="glyf" in font)
    glyphs[name].draw(pen)
    scale = 1000 / font["head"].unitsPerEm
    outline = pen.outline(None) if scale == 1 else pen.outline(None).scale(scale)
    return outline.with_advance(glyphs[name].width * scale)


@lru_cache(None)
def glyph(name):
    """A glyph of the music source font."""
    return _glyph("/usr/share/lilypond/*/fonts/otf/emmentaler-20.otf", name)


def brace(number):
    return _glyph("/usr/share/lilypond/*/fonts/otf/emmentaler-brace.otf", f"brace{number}")


DRAWN_FACES = {}  # that no font has: functions that draw a character, or answer None


@lru_cache(None)
def letter(character, face="Serif-Regular"):
    if face in DRAWN_FACES:
        return DRAWN_FACES[face](character) or letter(character, "Sans-Italic")
    pattern = f"/usr/share/fonts/truetype/liberation2/Liberation{face}.ttf"
    name = _font(pattern).getBestCmap().get(ord(character))
    return _glyph(pattern, name) if name else None


def text(words, face="Serif-Regular", size=1.0):
    """A line of text from x 0 on the baseline; its advance is the width of the text."""
    line, x = Outline(), 0
    for character in words:
        part = letter(character, face)
        line += part.move(x)
        x += part.advance
    return line.scale(size).with_advance(x * size)


def beside(*parts, gap=0):
    """The parts next to each other, ink beside ink."""
    row, x = Outline(), 0
    for part in parts:
        part = part.at_left().move(x)
        row += part
        x = part.bounds()[2] + gap
    return row


def polygon(*points):
    area = sum(x0 * y1 - x1 * y0 for (x0, y0), (x1, y1) in zip(points, points[1:] + points[:1]))
    points = points if area > 0 else points[::-1]
    return Outline([[(p,) for p in points]])


def box(x0, y0, x1, y1):
    return polygon((x0, y0), (x1, y0), (x1, y1), (x0, y1))


def frame(x0, y0, x1, y1, width=THIN):
    return box(x0, y0, x1, y1) + box(x0 + width, y0 + width, x1 - width, y1 - width).hole()


def disc(x, y, rx, ry=None):
    ry = rx if ry is None else ry
    k = 0.5523
    return Outline([[((x + rx, y),),
                     ((x + rx, y + k * ry), (x + k * rx, y + ry), (x, y + ry)),
                     ((x - k * rx, y + ry), (x - rx, y + k * ry), (x - rx, y)),
                     ((x - rx, y - k * ry), (x - k * rx, y - ry), (x, y - ry)),
                     ((x + k * rx, y - ry), (x + rx, y - k * ry), (x + rx, y))]])


def ring(x, y, radius, width=THIN):
    return disc(x, y, radius) + disc(x, y, radius - width).hole()


def line(*points, width=THIN):
    """Straight strokes through the points, with round joints and square ends."""
    drawn = Outline()
    for (x0, y0), (x1, y1) in zip(points, points[1:]):
        length = math.hypot(x1 - x0, y1 - y0)
        nx, ny = (y0 - y1) / length * width / 2, (x1 - x0) / length * width / 2
        drawn += polygon((x0 + nx, y0 + ny), (x0 - nx, y0 - ny), (x1 - nx, y1 - ny), (x1 + nx, y1 + ny))
    for x, y in points[1:-1]:
        drawn += disc(x, y, width / 2)
    return drawn


def crescent(width, height, thickness, ends=12):
    """A tie: thin at the ends, thick in the middle, opening downwards, its ends at y 0."""
    a, b = width * 0.25, width * 0.75
    outer, inner = (height + thickness / 2) / 0.75, (height - thickness / 2) / 0.75
    return Outline([[((0, 0),), ((0, ends),), ((a, outer), (b, outer), (width, ends)), ((width, 0),),
                     ((b, inner), (a, inner), (0, 0))]]).hole()


def wave(period, height, nib_width, nib_height, steps=24):
    """One period of a wavy line drawn with a broad nib. Tiles join: both ends are cut upright."""
    def centre(x):
        return height / 2 * math.sin(2 * math.pi * x / period)
    xs = [period * i / steps for i in range(steps + 1)]
    top = [(x, centre(x - nib_width / 2) + nib_height / 2) for x in xs]
    bottom = [(x, centre(x + nib_width / 2) - nib_height / 2) for x in xs]
    return polygon(*bottom, *top[::-1]).on_baseline().with_advance(period)
