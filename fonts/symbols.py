"""The shape of every house-style symbol, by its number, and the character that draws it.

src/score/housestyle/built_in_symbols.cpp holds the same numbers with their names and offsets.
"""
from outline import (SPACE, THIN, UNIT, Outline, beside, box, brace, crescent, disc, frame, glyph, letter, line,
                     polygon, ring, text, wave)


def font_and_code(number):
    """The symbol font and the character code of a symbol."""
    if number in BREAK_MARK_CODES:
        return "Orlan Special", BREAK_MARK_CODES[number]
    if number in (28, 29):
        return "Orlan", number + 32
    if number < 50:
        return "Orlan Special", number + 32
    if number < 56:
        return "Orlan Special", number + 35
    if number < 208:
        return "Orlan Percussion", number - 23
    if number < 400:
        return "Orlan", number - 144
    return "Orlan Special", number - 276


BREAK_MARK_CODES = {464: 84, 465: 237, 466: 239, 467: 238, 470: 254, 471: 255, 472: 148, 473: 82, 474: 83, 475: 214,
                    476: 122}


def scripts(name):
    return glyph("scripts." + name)


def accidental(name):
    return glyph("accidentals." + name)


def head(name):
    return glyph("noteheads." + name)


def bar_repeat(bars):
    """So many bars sound again."""
    distance = 220
    slash = polygon((0, -SPACE), (130, -SPACE), (470, SPACE), (340, SPACE))
    dot = disc(0, 0, 45)
    last = distance * (bars - 1)
    sign = dot.move(50, 125) + dot.move(420 + last, -125)
    for i in range(bars):
        sign += slash.move(distance * i)
    return sign


def signs():
    """Repeats, general signs, ornaments and keyboard marks: 1 to 63."""
    coda = scripts("coda")
    separator = polygon((0, 0), (0, 120), (500, 320), (500, 200))
    tip = glyph("brackettips.up")
    pedal = glyph("pedal.Ped")
    return {
        1: scripts("segno"),
        2: coda,
        3: beside(text("To", "Serif-BoldItalic", 0.7), coda.scale(0.8).on_baseline().move(0, -60), gap=80),
        4: text("D.S.", "Serif-BoldItalic", 0.55),
        5: scripts("varsegno"),
        6: bar_repeat(1),
        7: bar_repeat(2),
        8: scripts("varcoda"),
        9: polygon((0, -SPACE), (110, -SPACE), (330, SPACE), (220, SPACE)),
        10: text("D.C.", "Serif-BoldItalic", 0.55),
        11: text("Fine", "Serif-BoldItalic", 0.55),
        12: bar_repeat(4),
        16: accidental("leftparen"),
        17: accidental("rightparen"),
        18: scripts("tickmark"),
        20: brace(200),
        21: glyph("arrowheads.close.11"),
        22: tip,
        23: glyph("brackettips.down"),
        24: tip.scale(-1, 1),
        25: glyph("brackettips.down").scale(-1, 1),
        26: glyph("arrowheads.close.1M1"),
        27: separator + separator.move(0, 220),
        28: glyph("timesig.C44").move(0, SPACE),
        29: glyph("timesig.C22").move(0, SPACE),
        30: box(0, 60, 130, 90),
        32: scripts("trill"),
        33: scripts("slashturn"),
        34: wave(190, 120, 20, 62),
        35: wave(230, 150, 18, 55),
        36: scripts("prall"),
        37: scripts("mordent"),
        38: scripts("reverseturn"),
        39: scripts("turn"),
        40: scripts("haydnturn"),
        41: scripts("prallprall"),
        42: scripts("prallmordent"),
        43: scripts("upprall"),
        44: scripts("downprall"),
        45: scripts("prallup"),
        46: scripts("pralldown"),
        47: scripts("lineprall"),
        48: pedal,
        49: glyph("pedal.P"),
        50: glyph("pedal.*"),
        51: line((0, 0), (0, 200), width=THIN) + line((-15, 15), (400, 15)) + line((400, 0), (400, 200)),
        52: scripts("rcomma"),
        53: scripts("rvarcomma"),
        54: scripts("caesura.straight"),
        55: scripts("caesura.curved"),
        56: glyph("accordion.discant"),
        57: glyph("accordion.freebass"),
        58: glyph("accordion.stdbass"),
        59: glyph("accordion.bayanbass"),
        60: glyph("accordion.oldEE"),
        61: glyph("accordion.dot"),
        62: glyph("accordion.push"),
        63: glyph("accordion.pull"),
    }


def percussion():
    """Beaters, playing marks and wavy lines: 64 to 191."""
    stick = line((0, 0), (0, 420), width=24)
    snare = frame(0, 0, 420, 260) + line((0, 60), (420, 60), width=16)
    wires = Outline()
    for x in range(50, 371, 64):
        wires += line((x, 60), (x, 0), width=16)
    triangle = line((0, 0), (400, 0), (200, 346), (40, 70), width=26)
    return {
        64: stick + disc(0, 420, 75, 95),
        65: stick + ring(0, 420, 80),
        66: stick + disc(0, 425, 34, 50),
        67: stick + polygon((-60, 330), (60, 330), (60, 500), (-60, 500)),
        68: sum((line((0, 0), (x, 460), width=14) for x in (-90, -45, 0, 45, 90)), Outline()),
        69: triangle,
        70: scripts("open"),
        71: scripts("halfopen"),
        72: scripts("stopped"),
        73: scripts("halfopenvertical"),
        74: ring(200, 200, 200) + line((200, 200), (200, 390), width=20),
        78: glyph("z"),
        80: snare + wires,
        81: snare + line((0, -60), (420, 320), width=24),
        190: wave(260, 130, 16, 42),
        191: wave(420, 230, 14, 42),
    }


def articulations():
    """Articulations above (208 + n) and below (224 + n) the notes."""
    both = {1: "staccato", 4: "tenuto", 5: "sforzato", 7: "flageolet", 8: "stopped", 9: "upbow", 10: "downbow"}
    above_below = {2: ("ustaccatissimo", "dstaccatissimo"), 6: ("umarcato", "dmarcato"),
                   12: ("ulongfermata", "dlongfermata"), 13: ("ufermata", "dfermata"),
                   14: ("ushortfermata", "dshortfermata")}
    table = {}
    for n, name in both.items():
        table[208 + n] = table[224 + n] = scripts(name)
    for n, (above, below) in above_below.items():
        table[208 + n], table[224 + n] = scripts(above), scripts(below)
    table[211] = polygon((-60, 250), (60, 250), (0, 0))
    table[227] = polygon((-60, 0), (60, 0), (0, 250))
    return {number: shape.on_baseline() for number, shape in table.items()}


def playing_marks():
    """Further marks at notes: 240 to 244."""
    return {240: scripts("thumb"), 241: scripts("snappizzicato"), 242: scripts("upedalheel"),
            243: scripts("upedaltoe"), 244: scripts("espr")}


def accidentals():
    """Accidentals from four quarter tones down to four up: plain 256, in brackets 272."""
    quarter_tones = ["flatflat", "mirroredflat.flat", "flat", "mirroredflat", "natural", "sharp.slashslash.stem",
                     "sharp", "sharp.slashslash.stemstemstem", "doublesharp"]
    table = {}
    for i, name in enumerate(quarter_tones):
        plain = accidental(name)
        table[256 + i] = plain
        middle = (plain.bounds()[1] + plain.bounds()[3]) / 2 if i < 4 else 0
        table[272 + i] = beside(accidental("leftparen").move(0, middle), plain,
                                accidental("rightparen").move(0, middle), gap=25)
    natural = accidental("natural")
    table[265] = beside(natural, accidental("flat"), gap=35)
    table[266] = beside(natural, accidental("sharp"), gap=35)
    return table


def dots_flags_and_strokes():
    tie = crescent(420, 90, 34)
    stroke = polygon((0, 0), (300, 90), (300, 200), (0, 110))
    table = {293: glyph("dots.dot"), 294: glyph("flags.ugrace"), 295: tie, 309: stroke,
             310: glyph("flags.dgrace"), 311: tie.scale(1, -1)}
    for i in range(8):
        table[296 + i] = glyph(f"flags.u{3 + i}")
        table[312 + i] = glyph(f"flags.d{3 + i}")
    return table


def breve(semibreve):
    """A semibreve head between two pairs of strokes."""
    x0, _, x1, _ = semibreve.bounds()
    strokes = Outline()
    for x in (x0 - 75, x0 - 25, x1 + 25, x1 + 75):
        strokes += line((x, -180), (x, 180), width=26)
    return semibreve + strokes


def mirrored(shape):
    x0, _, x1, _ = shape.bounds()
    return shape.scale(-1, 1).move(x0 + x1)


def noteheads():
    """Normal heads from 320; those of note style k from 321 + 4k: black, minim, semibreve, breve."""
    def set_of(black, minim, semibreve):
        return [black, minim, semibreve, breve(semibreve)]
    normal = [head("s2"), head("s1"), head("s0"), head("sM1")]
    slashes = set_of(head("s2slash"), head("s1slash"), head("s0slash"))
    back_slashes = [mirrored(shape) for shape in slashes[:3]]
    circled_cross = head("s2xcircle")
    styles = {
        1: set_of(head("s2cross"), head("s1cross"), head("s0cross")),
        2: set_of(head("s2diamond"), head("s1diamond"), head("s0diamond")),
        3: slashes,
        4: slashes,
        5: set_of(head("s2triangle"), head("s1triangle"), head("s0triangle")),
        6: set_of(head("s0harmonic"), head("s0harmonic"), head("s0harmonic")),
        8: set_of(circled_cross, circled_cross, circled_cross),
        9: set_of(*back_slashes),
    }
    table = {320 + i: shape for i, shape in enumerate(normal)}
    table[324] = head("uM2")
    for style, shapes in styles.items():
        table.update({321 + 4 * style + i: shape for i, shape in enumerate(shapes)})
    return table


def rests():
    """Rests from the shortest (367) to the breve, those of 3 to 7 bars, and the parts of an H-bar."""
    table = {367 + i: glyph(f"rests.{10 - i}") for i in range(11)}
    breve_rest, longa = glyph("rests.M1"), glyph("rests.M2")
    semibreve = glyph("rests.0").move(0, SPACE)
    gap = 180
    table[378] = breve_rest
    table[379] = beside(breve_rest, semibreve, gap=gap)
    table[380] = longa
    table[381] = beside(longa, semibreve, gap=gap)
    table[382] = beside(longa, breve_rest, gap=gap)
    table[383] = beside(longa, breve_rest, semibreve, gap=gap)
    table[384] = box(0, -32 * UNIT, 6 * UNIT, 32 * UNIT)
    table[385] = box(0, -11 * UNIT, 32 * UNIT, 11 * UNIT)
    return table


def small_signs():
    """Signs that clefs and lines are made with: 425 to 447."""
    def digits(number, size):
        return text(number, "Serif-Italic", size)
    eight, fifteen = digits("8", 0.45), digits("15", 0.45)
    bracket = line((90, 430), (0, 430), (0, -30), (90, -30), width=24)
    parenthesis = accidental("leftparen").scale(0.8)
    table = {
        425: eight,
        426: fifteen,
        427: text("(8)", "Serif-Italic", 0.45),
        428: text("8", "Serif-BoldItalic", 0.75) + text("va", "Serif-BoldItalic", 0.5).move(370, 170),
        429: text("8", "Serif-BoldItalic", 0.75) + text("vb", "Serif-BoldItalic", 0.5).move(370, 0),
        430: text("15", "Serif-BoldItalic", 0.75) + text("ma", "Serif-BoldItalic", 0.5).move(750, 170),
        431: text("15", "Serif-BoldItalic", 0.75) + text("mb", "Serif-BoldItalic", 0.5).move(750, 0),
        432: bracket,
        433: bracket.scale(-1, 1),
        434: ring(0, 0, 70, 24),
        435: parenthesis,
        436: parenthesis.scale(-1, 1),
    }
    for n in range(1, 9):
        table[439 + n] = ring(0, 0, 210, 24) + letter(str(n), "Sans-Regular").scale(0.42).centred()
    return table


def fall(width, height):
    """A line that leaves a note and drops; it begins at the height of the note."""
    return Outline([[((0, 0),), ((0.4 * width, 0), (0.82 * width, -0.27 * height), (width, -height)),
                     ((width - 25, -height - 5),), ((0.7 * width, -0.36 * height), (0.35 * width, -40), (0, -40))]]).hole()


def jazz():
    """Lines that lead to a note or leave it: 96 to 100; 481 is the fall that sample libraries play."""
    short = fall(230, 330)
    return {96: short.scale(-1, 1), 97: short.scale(-1, -1), 98: short.scale(1, -1), 99: short, 100: fall(420, 620),
            481: short}


def layout_marks():
    """The marks of system and page breaks over the barlines: 464 to 476."""
    page = line((0, 0), (0, 440), (220, 440), (330, 330), (330, 0), (0, 0), width=THIN) \
        + line((220, 440), (220, 330), (330, 330), width=THIN) + disc(0, 0, THIN / 2)
    back = line((360, 300), (360, 120), (90, 120), width=36) + polygon((0, 120), (130, 30), (130, 210))
    keep = line((0, 150), (120, 150), width=36) + polygon((190, 150), (100, 70), (100, 230)) \
        + line((210, 40), (210, 260), width=THIN)
    together = keep + keep.scale(-1, 1).move(440)
    tick = line((80, 150), (140, 80), (255, 270), width=34)
    cross = line((90, 90), (245, 250), width=34) + line((90, 250), (245, 90), width=34)
    dashes = line((360, 300), (360, 230), width=36) + line((360, 180), (360, 102), width=36) \
        + line((300, 120), (240, 120), width=36) + line((190, 120), (120, 120), width=36) \
        + polygon((0, 120), (130, 30), (130, 210))
    rest = box(0, 110, 150, 190) + box(0, 40, 20, 260)
    warning = line((0, 0), (420, 0), (210, 380), (0, 0), width=36) + disc(0, 0, 18) \
        + line((210, 260), (210, 130), width=40) + disc(210, 75, 24)
    return {
        464: together,
        465: back,
        466: together + back.scale(0.9).move(60, 260),
        467: page,
        470: page + tick,
        471: page + cross,
        472: line((0, 0), (0, 400), width=THIN) + line((90, 0), (90, 400), width=80),
        473: rest + rest.scale(-1, 1).move(440) + line((190, 0), (250, 300), width=THIN),
        474: warning,
        475: dashes,
        476: back + line((40, 0), (330, 320), width=THIN),
    }


def clefs():
    """The clef shapes: characters 33 to 42 of the common symbol font, which the clef symbols share."""
    tab = glyph("clefs.tab")
    return {33: glyph("clefs.G"), 34: glyph("clefs.C"), 35: glyph("clefs.F"), 36: glyph("clefs.percussion"),
            37: frame(0, -SPACE, 300, SPACE, 44), 38: tab.scale(0.85), 39: tab.scale(0.62),
            40: tab.scale(0.85, 1.25), 41: tab.scale(0.62, 0.9), 42: glyph("clefs.GG")}


def all_symbols():
    """{symbol number: outline}, each with its ink starting at x 0."""
    table = {}
    for part in (signs, percussion, jazz, articulations, playing_marks, accidentals, dots_flags_and_strokes,
                 noteheads, rests, small_signs, layout_marks):
        table.update(part())
    return {number: with_ink_at_left(shape) for number, shape in table.items()}


def with_ink_at_left(shape):
    moved = shape.at_left()
    return moved.with_advance(moved.bounds()[2])
