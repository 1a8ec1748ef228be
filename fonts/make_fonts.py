#!/usr/bin/python3
"""Makes the music fonts that ship with the editor.

make_fonts.py FOLDER    writes one .otf a font, and the licence they are under, into FOLDER
"""
import shutil
import sys
from pathlib import Path

from fontTools.agl import UV2AGL
from fontTools.fontBuilder import FontBuilder
from fontTools.pens.t2CharStringPen import T2CharStringPen
from fontTools.ttLib.tables._c_m_a_p import CmapSubtable

import symbols
import texts
from handwriting import by_hand
from outline import Outline, line

ASCENT, DESCENT = 800, 200
SYMBOL_PAGE = 0xF000  # symbol fonts have their 8-bit codes here
SYMBOL_CODE_PAGE = 1 << 31
COPYRIGHT = "Made from openly licensed fonts; see OFL.txt beside this file."
# A build must give the same bytes each time.
TIMESTAMP = 3786912000


def symbol_fonts():
    """The three fonts that house-style symbols are drawn with: {font: {code: outline}}."""
    fonts = {"Orlan": {}, "Orlan Special": {}, "Orlan Percussion": {}}
    for number, shape in symbols.all_symbols().items():
        font, code = symbols.font_and_code(number)
        if code in fonts[font]:
            raise SystemExit(f"make_fonts: two symbols share code {code} of {font}")
        fonts[font][code] = shape
    common = fonts["Orlan"]
    common.update({code: symbols.with_ink_at_left(shape) for code, shape in symbols.clefs().items()})
    common.update(texts.numerals())
    common[ord("+")] = texts.with_room(texts.glyph("plus"), 40)
    for font in fonts.values():
        font.setdefault(ord(" "), Outline(advance=250))
    return fonts


def text_fonts():
    music, figures = texts.music_text(), texts.figured_bass("Serif-Regular")
    return {
        "Orlan Text": music,
        "Orlan Metronome": music,
        "Orlan Chords": texts.chord_text("Sans-Regular"),
        "Orlan PlainChords": texts.chord_text("Serif-Regular"),
        "Orlan Chords Typed": texts.typed_chord_text("Sans-Regular"),
        "Orlan PlainChords Typed": texts.typed_chord_text("Serif-Regular"),
        "Scrivet2 Chords Typed": texts.written_chord_text(texts.typed_chord_text),
        "Orlan Roman Chords": texts.roman_text("Serif-Bold"),
        "Orlan Japanese Chords": texts.japanese_chord_text("Sans-Regular"),
        "Orlan Figured Bass": figures,
        "Orlan Figured Bass Extras": texts.figured_bass_extras(),
        "Scrivet2 Chords": texts.written_chord_text(),
        "Scrivet2 Script": texts.plain_text("Hand"),
    }


# Families of the same shapes under names that scores may ask for, and those that look written by hand.
SAME_SHAPES = {"Varnholm": "Orlan", "Varnholm Special": "Orlan Special", "Varnholm Text": "Orlan Text",
               "Varnholm Metronome": "Orlan Metronome"}
BY_HAND = {"Scrivet2": "Orlan", "Scrivet2 Special": "Orlan Special", "Scrivet2 Text": "Orlan Text",
           "Scrivet2 Metronome": "Orlan Metronome"}


def written(name, shapes):
    table = {code: by_hand(shape) for code, shape in shapes.items()}
    # The codes of digits are symbols in this font.
    return table if name == "Scrivet2 Special" else table | texts.written_numerals()


def char_string(shape):
    pen = T2CharStringPen(round(shape.advance), None)
    shape.draw(pen)
    return pen.getCharString()


def character_map(names, is_symbol):
    table = CmapSubtable.newSubtable(4)
    table.platformID, table.platEncID, table.language = 3, 0 if is_symbol else 1, 0
    table.cmap = {(SYMBOL_PAGE if is_symbol else 0) + code: name for code, name in names.items()}
    return table


def build(name, shapes, is_symbol, path):
    # Some readers of these fonts can't do with a run of more than 256 names of our own. Symbols must
    # not have known names: they would be taken for letters.
    known = UV2AGL if len(shapes) >= 256 else {}
    names = {code: known.get(code, f"c{code:04X}") for code in sorted(shapes)}
    glyphs = {".notdef": Outline(line((50, 0), (450, 0), (450, 600), (50, 600), (50, 0)).contours, 500)}
    glyphs.update({names[code]: shapes[code] for code in names})

    font = FontBuilder(1000, isTTF=False)
    font.setupGlyphOrder(list(glyphs))
    font.setupCharacterMap({})
    font.font["cmap"].tables = [character_map(names, is_symbol)]
    postscript = name.replace(" ", "") + "-Regular"
    font.setupCFF(postscript, {"FullName": name}, {n: char_string(s) for n, s in glyphs.items()}, {})
    font.setupHorizontalMetrics({n: (round(s.advance), round(s.bounds()[0])) for n, s in glyphs.items()})
    font.setupHorizontalHeader(ascent=ASCENT, descent=-DESCENT)
    font.setupNameTable({"familyName": name, "styleName": "Regular", "fullName": name, "psName": postscript,
                         "uniqueFontIdentifier": name, "version": "Version 1.0", "copyright": COPYRIGHT,
                         "licenseDescription": "SIL Open Font License, Version 1.1"}, mac=False)
    font.setupOS2(sTypoAscender=ASCENT, sTypoDescender=-DESCENT, sTypoLineGap=0, usWinAscent=ASCENT,
                  usWinDescent=DESCENT, ulCodePageRange1=SYMBOL_CODE_PAGE if is_symbol else 1, version=1)
    font.setupPost()
    font.font["head"].created = font.font["head"].modified = TIMESTAMP
    font.font.recalcTimestamp = False
    font.save(path)


def main():
    if len(sys.argv) != 2:
        sys.exit(__doc__)
    folder = Path(sys.argv[1])
    folder.mkdir(parents=True, exist_ok=True)
    symbol_shapes, text_shapes = symbol_fonts(), text_fonts()
    shapes = symbol_shapes | text_shapes
    for name in [*shapes, *SAME_SHAPES, *BY_HAND]:
        source = (SAME_SHAPES | BY_HAND).get(name, name)
        drawn = written(name, shapes[source]) if name in BY_HAND else shapes[source]
        build(name, drawn, source in symbol_shapes, folder / f"{name}.otf")
    shutil.copy(Path(__file__).parent / "OFL.txt", folder)


if __name__ == "__main__":
    main()
