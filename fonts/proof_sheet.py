#!/usr/bin/python3
"""Draws every character of the music fonts, for people to look at.

proof_sheet.py FOLDER SHEET.pdf    the fonts in FOLDER; symbols stand on a stave, with number and code
"""
import sys
from pathlib import Path

from fontTools.pens.basePen import BasePen
from fontTools.pens.boundsPen import BoundsPen
from fontTools.ttLib import TTFont

import symbols

PAGE_W, PAGE_H, MARGIN = 595, 842, 30
CELL_W, CELL_H, EM = 53, 62, 28  # points; EM is four spaces
COLUMNS, ROWS = (PAGE_W - 2 * MARGIN) // CELL_W, (PAGE_H - 2 * MARGIN - 20) // CELL_H


class PdfPen(BasePen):
    """Writes an outline as path operators at a place on the page."""

    def __init__(self, glyphs, x, y, size):
        super().__init__(glyphs)
        self.x, self.y, self.scale, self.words = x, y, size / 1000, []

    def _put(self, operator, *points):
        for px, py in points:
            self.words.append(f"{self.x + px * self.scale:.2f} {self.y + py * self.scale:.2f}")
        self.words.append(operator)

    def _moveTo(self, p):
        self._put("m", p)

    def _lineTo(self, p):
        self._put("l", p)

    def _curveToOne(self, a, b, p):
        self._put("c", a, b, p)

    def _closePath(self):
        self._put("h")


def label(x, y, size, words):
    words = words.replace("\\", "\\\\").replace("(", "\\(").replace(")", "\\)")
    return f"BT /F {size} Tf {x:.1f} {y:.1f} Td ({words}) Tj ET"


def cells(path):
    """(caption, glyph name) of every character, but the accented letters of text fonts."""
    font = TTFont(path)
    table = font["cmap"].tables[0]
    numbers = {symbols.font_and_code(n): n for n in symbols.all_symbols()}
    for code, name in sorted(table.cmap.items()):
        is_symbol = table.platEncID == 0
        char = code - 0xF000 if is_symbol else code
        number = numbers.get((path.stem, char)) if is_symbol else None
        if is_symbol or char < 0xC0 or char > 0x17F:
            yield (f"{number}: {char}" if number is not None else f"{char}"), name


def fitting_size(glyphs, name):
    """The em size for a glyph: smaller where it would reach into the cells above and below."""
    pen = BoundsPen(glyphs)
    glyphs[name].draw(pen)
    _, bottom, _, top = pen.bounds or (0, 0, 0, 0)
    return EM * min(1, 1200 / max(-bottom * 1.2, top, 1))


def draw_font(path):
    """The page contents that show one font."""
    glyphs = TTFont(path).getGlyphSet()
    on_stave = path.stem in ("Orlan", "Orlan Special", "Orlan Percussion")
    shown = list(cells(path))
    for first in range(0, len(shown), COLUMNS * ROWS):
        page = [label(MARGIN, PAGE_H - MARGIN, 11, path.stem)]
        for i, (caption, name) in enumerate(shown[first:first + COLUMNS * ROWS]):
            x = MARGIN + i % COLUMNS * CELL_W
            y = PAGE_H - MARGIN - 50 - i // COLUMNS * CELL_H
            if on_stave:
                page.append("0.3 w 0.7 G")
                page += [f"{x} {y + s * EM / 4:.2f} m {x + CELL_W - 8} {y + s * EM / 4:.2f} l S" for s in range(-2, 3)]
            pen = PdfPen(glyphs, x + 6, y, fitting_size(glyphs, name))
            glyphs[name].draw(pen)
            page += [*pen.words, "f" if pen.words else "", label(x, y - 28, 5, caption)]
        yield "\n".join(page)


def write_pdf(pages, path):
    objects = ["<< /Type /Catalog /Pages 2 0 R >>", "",
               "<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>"]
    kids = []
    for page in pages:
        objects.append(f"<< /Length {len(page)} >>\nstream\n{page}\nendstream")
        objects.append(f"<< /Type /Page /Parent 2 0 R /MediaBox [0 0 {PAGE_W} {PAGE_H}] /Contents {len(objects)} 0 R "
                       "/Resources << /Font << /F 3 0 R >> >> >>")
        kids.append(f"{len(objects)} 0 R")
    objects[1] = f"<< /Type /Pages /Count {len(kids)} /Kids [{' '.join(kids)}] >>"
    out, places = "%PDF-1.4\n", []
    for number, body in enumerate(objects, 1):
        places.append(len(out))
        out += f"{number} 0 obj\n{body}\nendobj\n"
    start = len(out)
    out += f"xref\n0 {len(objects) + 1}\n0000000000 65535 f \n" + "".join(f"{p:010} 00000 n \n" for p in places)
    out += f"trailer\n<< /Size {len(objects) + 1} /Root 1 0 R >>\nstartxref\n{start}\n%%EOF\n"
    Path(path).write_bytes(out.encode("latin-1"))


def main():
    if len(sys.argv) != 3:
        sys.exit(__doc__)
    fonts = [p for p in sorted(Path(sys.argv[1]).glob("*.otf")) if p.stem.startswith("Orlan")]
    write_pdf([page for path in fonts for page in draw_font(path)], sys.argv[2])


if __name__ == "__main__":
    main()
