/*
 * Fills a house style with the built-in music symbols, the clefs and the headings that group them.
 * Constant tables hold the data and AddDefaultSymbols walks them: a symbol's number picks its slot
 * in the list and, through RangeOf, the text style and character that draw it, while a clef's slot
 * follows from its place in the clef table. The text styles must already be in the house, because
 * symbols are built with styles looked up there. Symbols are restored and bound only once the
 * slots are filled.
 */
#include "score/housestyle/default_house_style.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/music_symbol.h"
#include "score/housestyle/symbol_category.h"
#include "score/housestyle/text_style.h"

#include <iterator>

// The shapes behind the numbers are in fonts/symbols.py.

namespace {

// One symbol that is not a clef. The number picks the slot, not the row's place, so rows may leave
// gaps; if two rows had the same number, the later one would win.
struct SymbolRow {
    // Index in the symbol list, so it has to stay below kBuiltInSymbolCount, the size that the
    // list is padded to.
    uint16_t number;
    const WChar* name;
    // A row that leaves the offsets out gets 0. The common time sign has dy -32, which is one
    // whole space down.
    int16_t dx = 0; // 1/32 spaces
    int16_t dy = 0;
};

// Brackets are drawn half their pen's width left and right of a line.
constexpr int16_t kHalfBracket = 8;
// Subtracted in the tips that point to the left: 8 - 60 = -52, a good space and a half, where the
// plain tips have -8.
constexpr int16_t kWing = 60;

// Named and bare numbers are indices of the same list. A new row needs a free number outside 400
// to 424, as the clefs are written there afterwards, and its character follows from kCodes.
constexpr SymbolRow kSymbols[] = {
    {1, u"Segno"},
    {2, u"CODA"},
    {3, u"to coda"},
    {4, u"small d.s."},
    {5, u"Large segno"},
    {MusicSymbol::BarRepeat, u"Bar repeat"},
    {MusicSymbol::TwoBarRepeat, u"Two-bar repeat"},
    {8, u"Square coda"},
    {9, u"Beat repeat"},
    {10, u"D.C."},
    {11, u"Fine"},
    {MusicSymbol::FourBarRepeat, u"Four-bar repeat"},
    {MusicSymbol::RoundBracketLeft, u"Left parenthesis"},
    {MusicSymbol::RoundBracketRight, u"Right parenthesis"},
    {18, u"Tick"},
    {MusicSymbol::Brace, u"Brace"},
    {21, u"Arrow up"},
    {MusicSymbol::BracketTop, u"Bracket tip, top", -kHalfBracket},
    {MusicSymbol::BracketBottom, u"Bracket tip, bottom", -kHalfBracket},
    {24, u"Bracket tip, top, to the left", kHalfBracket - kWing},
    {25, u"Bracket tip, bottom, to the left", kHalfBracket - kWing},
    {26, u"Arrow down"},
    {MusicSymbol::SystemSeparator, u"System separator"},
    {28, u"Common time", 0, -32},
    {29, u"Cut time", 0, -32},
    {MusicSymbol::LyricHyphen, u"Lyric hyphen"},
    {MusicSymbol::Trill, u"Trill"},
    {MusicSymbol::SlashedTurn, u"Slashed turn"},
    {MusicSymbol::TrillLine, u"Trill line"},
    {MusicSymbol::WavyLine, u"Wavy line"},
    {MusicSymbol::InvertedMordent, u"Inverted mordent"},
    {MusicSymbol::Mordent, u"Mordent"},
    {MusicSymbol::InvertedTurn, u"Inverted turn"},
    {MusicSymbol::Turn, u"Turn"},
    {MusicSymbol::TurnWithBar, u"Turn with bar"},
    {MusicSymbol::LongInvertedMordent, u"Long inverted mordent"},
    {MusicSymbol::LongMordent, u"Long mordent"},
    {MusicSymbol::MordentFromBelow, u"Inverted mordent from below"},
    {MusicSymbol::MordentFromAbove, u"Inverted mordent from above"},
    {MusicSymbol::RisingMordent, u"Inverted mordent, rising"},
    {MusicSymbol::FallingMordent, u"Inverted mordent, falling"},
    {MusicSymbol::MordentWithStroke, u"Inverted mordent with stroke"},
    {MusicSymbol::PedalDown, u"Pedal down"},
    {49, u"Pedal down (short)"},
    {MusicSymbol::PedalUp, u"Pedal up"},
    {MusicSymbol::PedalBracket, u"Pedal bracket"},
    {MusicSymbol::Comma, u"Comma"},
    {MusicSymbol::BreathMark, u"Breath mark"},
    {MusicSymbol::Caesura, u"Caesura"},
    {MusicSymbol::CurvedCaesura, u"Curved caesura"},
    {56, u"Accordion register, right hand"},
    {57, u"Accordion register, free bass"},
    {58, u"Accordion register, standard bass"},
    {59, u"Accordion register, bayan bass"},
    {60, u"Accordion register, all ranks"},
    {61, u"Accordion register dot"},
    {62, u"Push bellows"},
    {63, u"Pull bellows"},
    {64, u"Soft beater"},
    {65, u"Medium beater"},
    {66, u"Drum stick"},
    {67, u"Hammer"},
    {68, u"Brushes"},
    {69, u"Triangle"},
    {70, u"Open"},
    {71, u"Half open"},
    {72, u"Closed"},
    {73, u"Half muted"},
    {74, u"Near the rim"},
    {MusicSymbol::BuzzRoll, u"Buzz roll"},
    {MusicSymbol::SnaresOn, u"Snares on"},
    {MusicSymbol::SnaresOff, u"Snares off"},
    {190, u"Vibrato line"},
    {191, u"Wide vibrato line"},

    {209, u"Staccato above"},
    {210, u"Staccatissimo above"},
    {211, u"Wedge above"},
    {212, u"Tenuto above"},
    {213, u"Accent above"},
    {214, u"Marcato above"},
    {215, u"Harmonic above"},
    {216, u"Plus above"},
    {217, u"Up-bow above"},
    {218, u"Down-bow above"},
    {220, u"Square pause above"},
    {221, u"Pause above"},
    {222, u"Triangular pause above"},
    {225, u"Staccato below"},
    {226, u"Staccatissimo below"},
    {227, u"Wedge below"},
    {228, u"Tenuto below"},
    {229, u"Accent below"},
    {230, u"Marcato below"},
    {231, u"Harmonic below"},
    {232, u"Plus below"},
    {233, u"Up-bow below"},
    {234, u"Down-bow below"},
    {236, u"Square pause below"},
    {237, u"Pause below"},
    {238, u"Triangular pause below"},
    {240, u"Thumb position"},
    {241, u"Snap pizzicato"},
    {242, u"Heel"},
    {243, u"Toe"},
    {244, u"Swell"},

    {256, u"Double flat"},
    {257, u"Three-quarter-tone flat"},
    {MusicSymbol::Flat, u"Flat"},
    {259, u"Quarter-tone flat"},
    {260, u"Natural"},
    {261, u"Quarter-tone sharp"},
    {MusicSymbol::Sharp, u"Sharp"},
    {263, u"Three-quarter-tone sharp"},
    {264, u"Double sharp"},
    {MusicSymbol::NaturalFlat, u"Natural flat"},
    {MusicSymbol::NaturalSharp, u"Natural sharp"},
    {272, u"Double flat (bracketed)"},
    {273, u"Three-quarter-tone flat (bracketed)"},
    {274, u"Flat (bracketed)"},
    {275, u"Quarter-tone flat (bracketed)"},
    {276, u"Natural (bracketed)"},
    {277, u"Quarter-tone sharp (bracketed)"},
    {278, u"Sharp (bracketed)"},
    {279, u"Three-quarter-tone sharp (bracketed)"},
    {280, u"Double sharp (bracketed)"},

    {MusicSymbol::RhythmDot, u"Rhythm dot"},
    {MusicSymbol::StemSlashUp, u"Stem slash, stem up", -22},
    {MusicSymbol::LetRingAbove, u"Let ring tie above"},
    {296, u"Quaver flag, stem up"},
    {297, u"Semiquaver flag, stem up"},
    {298, u"Demisemiquaver flag, stem up"},
    {299, u"64th note flag, stem up"},
    {300, u"128th note flag, stem up"},
    {301, u"256th note flag, stem up"},
    {302, u"512th note flag, stem up"},
    {303, u"1024th note flag, stem up"},
    {MusicSymbol::TremoloStroke, u"Tremolo stroke"},
    {MusicSymbol::StemSlashDown, u"Stem slash, stem down", -28},
    {MusicSymbol::LetRingBelow, u"Let ring tie below"},
    {312, u"Quaver flag, stem down"},
    {313, u"Semiquaver flag, stem down"},
    {314, u"Demisemiquaver flag, stem down"},
    {315, u"64th note flag, stem down"},
    {316, u"128th note flag, stem down"},
    {317, u"256th note flag, stem down"},
    {318, u"512th note flag, stem down"},
    {319, u"1024th note flag, stem down"},

    {MusicSymbol::BlackHead, u"Black notehead"},
    {321, u"Minim notehead"},
    {322, u"Semibreve notehead"},
    {323, u"Breve notehead"},
    {MusicSymbol::LongaHead, u"Longa notehead"},
    {325, u"Cross notehead (black)"},
    {326, u"Cross notehead (minim)"},
    {327, u"Cross notehead (semibreve)"},
    {328, u"Cross notehead (breve)"},
    {329, u"Diamond notehead (black)"},
    {330, u"Diamond notehead (minim)"},
    {331, u"Diamond notehead (semibreve)"},
    {332, u"Diamond notehead (breve)"},
    {333, u"Slash notehead (black)"},
    {334, u"Slash notehead (minim)"},
    {335, u"Slash notehead (semibreve)"},
    {336, u"Slash notehead (breve)"},
    {337, u"Stemless slash notehead (black)"},
    {338, u"Stemless slash notehead (minim)"},
    {339, u"Stemless slash notehead (semibreve)"},
    {340, u"Stemless slash notehead (breve)"},
    {341, u"Triangle notehead (black)"},
    {342, u"Triangle notehead (minim)"},
    {343, u"Triangle notehead (semibreve)"},
    {344, u"Triangle notehead (breve)"},
    {345, u"Harmonic notehead (black)"},
    {346, u"Harmonic notehead (minim)"},
    {347, u"Harmonic notehead (semibreve)"},
    {348, u"Harmonic notehead (breve)"},
    {353, u"Circled cross notehead (black)"},
    {354, u"Circled cross notehead (minim)"},
    {355, u"Circled cross notehead (semibreve)"},
    {356, u"Circled cross notehead (breve)"},
    {357, u"Back-slanted notehead (black)"},
    {358, u"Back-slanted notehead (minim)"},
    {359, u"Back-slanted notehead (semibreve)"},
    {360, u"Back-slanted notehead (breve)"},

    {367, u"1024th note rest"},
    {368, u"512th note rest"},
    {369, u"256th note rest"},
    {370, u"128th note rest"},
    {371, u"64th note rest"},
    {372, u"Demisemiquaver rest"},
    {373, u"Semiquaver rest"},
    {374, u"Quaver rest"},
    {375, u"Crotchet rest"},
    {376, u"Minim rest"},
    {MusicSymbol::SemibreveRest, u"Semibreve rest"},
    {MusicSymbol::BreveRest, u"Breve rest"},
    {379, u"Rest of 3 bars"},
    {MusicSymbol::LongaRest, u"Rest of 4 bars"},
    {381, u"Rest of 5 bars"},
    {382, u"Rest of 6 bars"},
    {383, u"Rest of 7 bars"},
    {384, u"H-bar end"},
    {385, u"H-bar middle"},

    {425, u"Small 8"},
    {426, u"Small 15"},
    {427, u"Small 8 (bracketed)"},
    {428, u"8va"},
    {429, u"8vb"},
    {430, u"15ma"},
    {431, u"15mb"},
    {432, u"Left line bracket"},
    {433, u"Right line bracket"},
    {434, u"Niente circle", 0, 0},
    {435, u"Left line parenthesis"},
    {436, u"Right line parenthesis"},
    {440, u"String 1"},
    {441, u"String 2"},
    {442, u"String 3"},
    {443, u"String 4"},
    {444, u"String 5"},
    {445, u"String 6"},
    {446, u"String 7"},
    {447, u"String 8"},
    {MusicSymbol::Fall, u"Fall"},
};

// Which font draws a symbol, and with which of its characters.
struct CodeRange {
    // Both ends belong to the range.
    int first;
    int last;
    // The address of the id, not a copy, so the table does not depend on when the id itself gets
    // its value.
    const StyleId* style;
    // Added to the symbol's number to get the character: 1 + 32 = 33, 56 - 23 = 33, 399 - 144 =
    // 255. The sum is cast to a byte, so range and shift together must stay within 0 to 255.
    int shift;
};
// The first range that fits wins, so narrow ranges stand before the wide ones around them: 28 and
// 29 also lie in 1 to 49, and the noteheads and flags lie in 208 to 399. If the wide range came
// first, symbol 320 would still get character 320 - 144 = 176, but in the style of the common
// symbols.
const CodeRange kCodes[] = {
    {28, 29, &StyleIds::TextStaffSymbolCommon, 32},
    {1, 49, &StyleIds::TextStaffSymbolSpecial, 32},
    {50, 55, &StyleIds::TextStaffSymbolSpecial, 35},
    {56, 207, &StyleIds::TextStaffSymbolPercussion, -23},
    {320, 366, &StyleIds::TextStaffSymbolNoteheadsSpecial, -144},
    {296, 303, &StyleIds::TextStaffSymbolNoteflags, -144},
    {312, 319, &StyleIds::TextStaffSymbolNoteflags, -144},
    {208, 399, &StyleIds::TextStaffSymbolCommon, -144},
    {425, kBuiltInSymbolCount - 1, &StyleIds::TextStaffSymbolSpecial, -276},
};

// Goes through the ranges in table order. The reference points into a static table and stays
// valid.
const CodeRange& RangeOf(int number) {
    for (const CodeRange& range : kCodes)
        if (number >= range.first && number <= range.last) return range;
    // Reached by numbers in no range, such as 0 or the clefs' 400 to 424.
    return kCodes[0];
}

// Clefs share their shapes. The first symbol stands at 400, in the order of StyleIds::Clefs().
enum ClefShape : uint8_t {
    // For the row "No clef", which still takes up a slot of its own.
    NoShape = 0,
    // The shapes after this one count up from it: CShape is 34, DoubleGShape 42. They go to Symbol
    // as characters, without a shift from kCodes, so a shape put in the middle would move all
    // later ones to other characters.
    GShape = 33,
    CShape,
    FShape,
    PercussionShape,
    BoxShape,
    TabShape,
    SmallTabShape,
    TallTabShape,
    SmallTallTabShape,
    DoubleGShape,
};
// Row i of kClefs goes to slot 400 + i: the treble clef to 400, the bass clef to 403, the last of
// the 25 rows to 424. One more row would overwrite the small 8 at 425.
constexpr int kFirstClef = 400;

// There is no number here because the place in the table is the number. Moving a row gives the
// clef another slot and breaks the match with StyleIds::Clefs().
struct ClefRow {
    const WChar* name;
    ClefShape shape;
    // Measured up from the middle line, 32 to a space. GShape at -32 marks the second line from
    // the bottom, and at -64 the bottom line, which makes it the French violin clef.
    int16_t dy = 0;
    // 0 means that there is none, so symbol 0 cannot be used as a sign.
    uint16_t sign = 0; // a small number above or below
    // Offsets of the small number. On the treble clef a signDy of 124 goes with the octave up and
    // -152 with the octave down.
    int16_t signDx = 0;
    int16_t signDy = 0;
};
// These are symbol numbers, not characters: they name rows of kSymbols, which have a style and
// character of their own.
constexpr uint16_t k8 = 425;
constexpr uint16_t k15 = 426;
constexpr uint16_t kBracketed8 = 427;

// Many clefs differ only in height or in the small number. CShape alone serves six, from -64 for
// the soprano clef through 0 for the alto clef to 64 for the baritone clef, that is from the
// bottom line to the top one.
constexpr ClefRow kClefs[] = {
    {u"Treble clef", GShape, -32},
    {u"Alto clef", CShape},
    {u"Tenor clef", CShape, 32},
    {u"Bass clef", FShape, 32},
    {u"Percussion clef", PercussionShape},
    {u"Percussion clef (box)", BoxShape},
    {u"Tab clef", TabShape},
    {u"Treble clef, two octaves up", GShape, -32, k15, 18, 124},
    {u"Treble clef, octave up", GShape, -32, k8, 34, 124},
    {u"Treble clef, octave down", GShape, -32, k8, 24, -152},
    {u"Treble clef, octave down (bracketed)", GShape, -32, kBracketed8, 6, -152},
    {u"Treble clef, octave down (double)", DoubleGShape, -32},
    {u"French violin clef", GShape, -64},
    {u"Soprano clef", CShape, -64},
    {u"Mezzo-soprano clef", CShape, -32},
    {u"Tenor clef, octave down", CShape, 32, k8, 30, -74},
    {u"Baritone clef (C clef)", CShape, 64},
    {u"Bass clef, octave up", FShape, 32, k8, 24, 70},
    {u"Bass clef, octave down", FShape, 32, k8, 24, -76},
    {u"Bass clef, two octaves up", FShape, 32, k15, 8, 70},
    {u"Baritone clef (F clef)", FShape},
    {u"No clef", NoShape},
    {u"Small tab clef", SmallTabShape},
    {u"Taller tab clef", TallTabShape},
    {u"Small taller tab clef", SmallTallTabShape},
};

// A heading has a start but no end. The starts must rise from row to row: AddHeadingOfJazz in
// house_style.cpp takes the first heading at or after 96 as the place to insert its own.
constexpr struct {
    const WChar* name;
    int first;
} kCategories[] = {
    {u"Repeats", 0},        {u"General", 16},    {u"Ornaments", 32},      {u"Keyboard", 48},
    {u"Percussion", 64},    {u"Jazz", 96},       {u"Articulations", 208}, {u"Accidentals", 256},
    {u"Flags", 288},        {u"Noteheads", 320}, {u"Rests", 368},         {u"Clefs", 400},
    {u"Layout marks", 464}, {u"User", 480},
};

} // namespace

// To be called once for a house: symbols are assigned to their slots, but the headings are
// appended, so a second call would double them.
void AddDefaultSymbols(HouseStyle& house) {
    SymbolList& symbols = house.Symbols();
    // The rows below are assigned by index, so the slots have to exist first.
    symbols.PadTo(kBuiltInSymbolCount);
    for (const SymbolRow& row : kSymbols) {
        // For the segno this is the range 1 to 49, which gives character 1 + 32 = 33 in the style
        // of the special symbols.
        const CodeRange& codes = RangeOf(row.number);
        symbols.At(row.number) = Symbol(row.name, static_cast<uint8_t>(row.number + codes.shift),
                                        house.TextStyles().Find(*codes.style), row.dx, row.dy);
    }

    // One style draws all the clefs. RangeOf would fall back to the same style for them, but with
    // a shift of 32, and 400 + 32 = 432 does not fit in a byte.
    TextStyle* const common = house.TextStyles().Find(StyleIds::TextStaffSymbolCommon);
    for (int i = 0; i < static_cast<int>(std::size(kClefs)); ++i) {
        const ClefRow& row = kClefs[i];
        Symbol& clef = symbols.At(kFirstClef + i);
        // This replaces the whole symbol, so the small number can only be added afterwards.
        clef = Symbol(row.name, row.shape, common, 0, row.dy);
        if (row.sign) clef.AddSubSymbol(SubSymbol(row.sign, row.signDx, row.signDy));
    }

    // The same order as in HouseStyle::Read: first restore with the text styles at hand, then
    // bind.
    symbols.RestoreBuiltInSymbols(house.TextStyles());
    symbols.BindSymbols();
    for (const auto& category : kCategories)
        house.SymbolCategories().push_back(
            std::make_unique<SymbolCategory>(category.name, category.first));
}
