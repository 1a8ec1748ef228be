"""The fonts in which music is written within texts: notes, dynamics, tuplet numbers and chord symbols."""
from handwriting import by_hand
from handwriting import letter as written_letter
from outline import Outline, THIN, beside, disc, glyph, letter, line, polygon, ring, text

DIGITS = ["zero", "one", "two", "three", "four", "five", "six", "seven", "eight", "nine"]
LATIN = [c for c in range(0x20, 0x17F) if not 0x7F <= c < 0xA0] + [0x2013, 0x2014, 0x2018, 0x2019, 0x201C, 0x201D]
CHORD_WORDS = "%&',.:;<>@[]"  # characters that stand for whole words, or other ones, in chord symbols
FLAT, SHARP, NATURAL = "flat", "sharp", "natural"


def numerals(size=1.0):
    """The digits of time signatures: two spaces high, standing on the baseline."""
    return {ord("0") + i: with_room(glyph(name).scale(size), 20 * size) for i, name in enumerate(DIGITS)}


def written_numerals():
    """The same with a broad pen."""
    pen, height = 125, 500
    shapes = {code: written_letter(chr(code), pen).on_baseline() for code in numerals()}
    return {code: with_room(shape.scale(0.9, height / shape.bounds()[3]), 20) for code, shape in shapes.items()}


def with_room(shape, room=30):
    """The shape with the same room left and right of its ink."""
    shape = shape.at_left().move(room)
    return shape.with_advance(shape.bounds()[2] + room)


def note(head, flag=None, stem=True):
    """A note as it stands in a metronome mark, its head on the baseline. As strong as bold letters,
    and a little higher than capitals."""
    width, top = 1.7 * THIN, 700
    shape = glyph("noteheads." + head)
    if stem:
        x = shape.bounds()[2] - width / 2
        shape += line((x, 25), (x, top), width=width)
        if flag:
            shape += glyph("flags." + flag).at_left().move(x - width / 2, top)
    return with_room(shape.on_baseline().scale(1.1), 25)


def music_text():
    """Characters of "Orlan Text"."""
    # Dynamics are as large as in printed music, though the letters beside them are small.
    dynamics = 1.75
    table = {ord(c): glyph(c).scale(dynamics).with_advance(glyph(c).advance * dynamics) for c in "pmfszrn"}
    table.update({
        ord(" "): Outline(advance=250),
        ord("i"): text("i", "Serif-BoldItalic", 0.65),
        ord("y"): note("s2", "u5"), ord("x"): note("s2", "u4"), ord("e"): note("s2", "u3"),
        ord("q"): note("s2"), ord("h"): note("s1"), ord("w"): note("s0", stem=False),
        ord("W"): note("sM1", stem=False),
        ord("."): with_room(disc(0, 150, 70)),
        ord(","): with_room(glyph("comma")),
        ord("-"): with_room(glyph("hyphen")),
        ord("+"): with_room(glyph("plus"), 40),
        ord(":"): with_room(disc(0, 110, 48) + disc(0, 390, 48), 45),
        ord("<"): with_room(line((700, 0), (0, 150), (700, 300), width=24)),
        ord(">"): with_room(line((0, 0), (700, 150), (0, 300), width=24)),
        ord("="): with_room(line((0, 170), (300, 170)) + line((0, 290), (300, 290)), 60),
        ord("("): text("(", size=0.9), ord(")"): text(")", size=0.9),
    })
    table.update({ord("b"): accidental(FLAT, 640), ord("#"): accidental(SHARP, 700),
                  ord("N"): accidental(NATURAL, 720)})
    table.update(numerals())
    return table


def plain_text(face):
    shapes = {code: letter(chr(code), face) for code in LATIN}
    return {code: shape for code, shape in shapes.items() if shape}


def accidental(name, height, bottom=-40):
    """An accidental among letters: as high as they are, a little below the baseline."""
    shape = glyph("accidentals." + name)
    x0, y0, x1, y1 = shape.bounds()
    return with_room(shape.scale(height / (y1 - y0)).on_baseline().move(0, bottom), 18)


def chord_signs():
    """What stands for whole words in chord symbols: a triangle, a ring and a struck ring."""
    thin = 62
    triangle = with_room(polygon((0, 0), (640, 0), (320, 590))
                         + polygon((107, thin), (533, thin), (320, 455)).hole(), 40)
    circle = ring(170, 560, 165, thin)
    diminished = with_room(circle, 40)
    half_diminished = with_room(circle + line((15, 345), (325, 775), width=thin * 0.8), 40)
    return {
        0x0394: triangle, 0x2206: triangle, 0x25B3: triangle,  # major seventh
        0xB0: diminished, 0xBA: diminished,
        0xD8: half_diminished, 0xF8: half_diminished, 0x2205: half_diminished,
    }


def chord_text(face):
    """Letters, with the characters that chord symbols are written with."""
    small = 0.8
    table = plain_text(face)
    stacked = text("6", face, 0.55).move(0, 340) + line((240, 150), (420, 560), width=30) \
        + text("9", face, 0.55).move(400, 0)
    # Large enough to be read from the music stand, and level with the capitals beside them.
    flat = accidental(FLAT, 860, bottom=20)
    table.update({
        ord("%"): with_room(stacked),
        ord("&"): letter("+", face),
        ord("'"): text("add", face, small), ord("@"): text("ADD", face, small),
        ord(","): text("ma", face, small), ord("."): text("mi", face, small),
        ord("<"): text("MA", face, small), ord(">"): text("MI", face, small),
        ord(":"): text("OMIT", face, small), ord(";"): text("omit", face, small),
        ord("["): letter("(", face), ord("]"): letter(")", face),
        0xB5: text("N.C.", face),
        ord("#"): accidental(SHARP, 820, bottom=0), ord("b"): flat, 0x80: flat, 0x20AC: flat,
        0xA7: accidental(NATURAL, 840, bottom=0),
    })
    # The editor takes these where a character of the keyboard stands for itself.
    table.update({0xE000 + ord(c): letter(c, face) for c in CHORD_WORDS})
    table.update({0x266D: flat, 0x266E: table[0xA7], 0x266F: table[ord("#")], 0x2212: letter("\u2212", face)})
    table.update(chord_signs())
    return table


def typed_chord_text(face):
    """For the field in which chord symbols are typed: every character is itself."""
    return chord_text(face) | {ord(c): letter(c, face) for c in CHORD_WORDS}


def written_chord_text(text_of=chord_text):
    """Chord symbols as a copyist writes them."""
    signs = {*map(ord, "b#"), 0x80, 0x20AC, 0xA7, 0x266D, 0x266E, 0x266F}
    return {code: by_hand(shape, ink=28) if code in signs else shape for code, shape in text_of("Hand").items()}


def roman_text(face):
    """Roman numerals with the figures of their inversions. Digits are raised, and subscript ones stand
    below the digit before them. A small o is the ring of diminished chords."""
    size, raised, lowered = 0.6, 330, -115
    table = chord_text(face)
    for digit in range(10):
        figure = text(str(digit), face, size)
        table[ord("0") + digit] = figure.move(20, raised).with_advance(figure.advance + 40)
        table[0x2080 + digit] = figure.move(-figure.advance - 20, lowered).with_advance(0)
    table[ord("o")] = table[0xB0]
    return table


def japanese_chord_text(face):
    """Chord symbols in the Japanese spelling: raised suffixes under the shifted digits."""
    table = chord_text(face)

    def raised(words):
        shape = text(words, face, 0.6)
        return shape.move(0, 300).with_advance(shape.advance)

    spelled = {"!": "1", '"': "2", "\u00a3": "3", "$": "4", "%": "5", "\u02c6": "6", "&": "7", "'": "8", "(": "9",
               "\u201c": "+", "[": "(", "]": ")", "|": "sus", "{": "aug", "}": "dim"}
    table.update({ord(c): raised(words) for c, words in spelled.items()})
    for c, name in (("#", SHARP), ("*", FLAT), ("\u201d", FLAT)):
        shape = accidental(name, 420)
        table[ord(c)] = shape.move(0, 330).with_advance(shape.advance)
    for c in "abcdefg":
        bass = text(c.upper(), face, 0.8)
        table[ord(c)] = bass.move(0, -120).with_advance(bass.advance)
    for c in ",.<>:;@":
        table[ord(c)] = letter(c, face)
    return table


def figured_bass(face):
    """Figures with the accidentals of a bass: "b", "#" and "n". "/" strikes the figure before it, "-" holds
    it, and "_" lines up with others to a longer dash."""
    table = plain_text(face)
    figure, middle = letter("6", face).advance, 320
    table[ord("/")] = line((-0.7 * figure, 300), (0.14 * figure, 690), width=45).with_advance(0)
    table[ord("-")] = with_room(line((0, middle), (figure, middle), width=45), 40)
    table[ord("_")] = line((0, middle), (figure, middle), width=45).with_advance(figure)
    table.update({ord("b"): accidental(FLAT, 640), ord("#"): accidental(SHARP, 700),
                  ord("n"): accidental(NATURAL, 720)})
    return table


def figured_bass_extras():
    """Struck and raised figures, on the digits they belong to; "+" and the accidentals beside them."""
    names = {"2": "figbass.twoplus", "4": "figbass.fourplus", "5": "figbass.fiveplus", "6": "figbass.sixstroked",
             "7": "figbass.sevenstroked", "9": "figbass.ninestroked"}
    table = {ord(c): with_room(glyph(name).on_baseline()) for c, name in names.items()}
    table[ord("+")] = with_room(glyph("plus"))
    table[ord("b")] = accidental(FLAT, 500)
    table[ord("#")] = accidental(SHARP, 500)
    table[ord("n")] = accidental(NATURAL, 500)
    return table
