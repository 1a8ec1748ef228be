/*
 * Turns the score's own styles, captions and symbol places into the numbers that XF MIDI files use
 * for them. Nothing is kept between calls: the answers come from switches and from constant
 * tables, some of which the two Find helpers search by style id or by word. Where there is no
 * match, some functions fall back to an ordinary number and others answer kNoLSFCode, so a caller
 * has to know which kind it is asking.
 */
#include "exchange/midi/notation/lsf_codes.h"

#include "score/housestyle/clef_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/music_symbol.h"
#include "score/housestyle/text_style.h"
#include "score/items/type_codes.h"
#include "score/lines/line.h"
#include "score/lines/ritard_line.h"
#include "score/notes/chord_mark.h"
#include "score/signatures/special_barline.h"

#include <algorithm>
#include <array>
#include <bit>

namespace {

// Holds the address of the id and not its value, so a table can be set up before the id itself is;
// Find reads the id only when it compares.
struct StyleCode {
    const StyleId* id;
    int code;
};

// The first match wins, and the caller's otherwise comes back unchanged, which lets each table
// choose between a default and kNoLSFCode. Taking the array by reference keeps its size, so rows
// can be added without a count.
template <size_t Count>
int Find(const StyleCode (&codes)[Count], const StyleId& id, int otherwise) {
    const auto* const found =
        std::ranges::find_if(codes, [&](const StyleCode& each) { return *each.id == id; });
    return found == std::end(codes) ? otherwise : found->code;
}

struct WordCode {
    const WChar* word;
    int code;
};

template <size_t Count>
int Find(const WordCode (&codes)[Count], const String& word, int otherwise) {
    const auto* const found =
        std::ranges::find_if(codes, [&](const WordCode& each) { return word == each.word; });
    return found == std::end(codes) ? otherwise : found->code;
}

} // namespace

// Never answers kNoLSFCode: a missing style and one that isn't in the table both count as treble,
// so a clef item can be made from the result unchecked.
int GetLSFClef(const ClefStyle* style) {
    constexpr int kTreble = 0;
    static const StyleCode kClefs[] = {
        {&StyleIds::ClefBass, 1},         {&StyleIds::ClefAlto, 2},
        {&StyleIds::ClefTenor, 3},        {&StyleIds::ClefSoprano, 4},
        {&StyleIds::ClefSopranoMezzo, 5}, {&StyleIds::ClefBaritoneC, 6},
        {&StyleIds::ClefPercussion, 7},   {&StyleIds::ClefPercussion2, 8},
    };
    return style ? Find(kClefs, style->GetId(), kTreble) : kTreble;
}

// LSFConverter skips a zero, so a line without a number of its own doesn't overwrite the one a bar
// already has.
int GetLSFBarline(const SpecialBarline& barline) {
    switch (barline.GetBarlineType()) {
    case BarlineType::Double:
        return 1;
    case BarlineType::Final:
        return 2;
    case BarlineType::Dotted:
        return 3;
    case BarlineType::Invisible:
        return 4;
    case BarlineType::Ticks:
        return 5;
    case BarlineType::Short:
        return 6;
    case BarlineType::BetweenStaves:
        return 7;
    default: // the repeats are written out
        return 0;
    }
}

// --- Lines ------------------------------------------------------------------------------------

static int GetTempoLine(const RitardLine& line) {
    constexpr WordCode kWords[] = {
        {u"rall.", 23},      {u"poco rit.", 25},   {u"poco rall.", 26},   {u"poco accel.", 27},
        {u"molto rit.", 28}, {u"molto rall.", 29}, {u"molto accel.", 30},
    };
    // The number for a caption the table doesn't list. The caption goes first, so "poco rit."
    // gives 25 whatever the line's own kind is, while an unlisted "slower" gives 24 or 22.
    const int plain = line.IsRitard() ? 24 : 22;
    const LineStyle* const style = line.GetLineStyle();
    if (!style) return plain;
    return Find(kWords, style->GetCaption().GetPlainText(PartSelection()).Trimmed(), plain);
}

// An octave is 24 quarter tones, and the division drops the remainder towards zero: -48 gives -2
// and the first number, 24 gives 1 and 13, and a shift of less than an octave gives 0 and no
// number. A line without a style takes that last way too.
static int GetOctavaLine(const LineStyle* style) {
    switch (style ? style->OctavaLineDeltaQuarterTones / 24 : 0) {
    case -2:
        return LSFLineKind::FirstOctava;
    case -1:
        return 12;
    case 1:
        return 13;
    case 2:
        return LSFLineKind::LastOctava;
    default:
        return kNoLSFCode;
    }
}

int GetLSFLine(const Line& line, bool isAbove) {
    const LineStyle* const style = line.GetLineStyle();
    switch (line.TypeId()) {
    case TypeCode::Line:
        if (style && style->Type == LineType::Vibrato) return 19;
        return style && style->Type == LineType::WideVibrato ? 20 : kNoLSFCode;
    case TypeCode::CrescendoLine:
        return isAbove ? 3 : 4;
    case TypeCode::DiminuendoLine:
        return isAbove ? 5 : 6;
    case TypeCode::OctavaLine:
        return GetOctavaLine(style);
    case TypeCode::Slur:
        return isAbove ? LSFLineKind::SlurAbove : LSFLineKind::SlurBelow;
    case TypeCode::Trill:
        return 7;
    case TypeCode::RitardLine:
        return GetTempoLine(static_cast<const RitardLine&>(line));
    default:
        return kNoLSFCode;
    }
}

int GetLSFPedal(const LineStyle* style) {
    constexpr WordCode kNames[] = {
        {u"Pedal lift", 1}, {u"Pedal lift again", 2}, {u"Pedal lift finally", 3}};
    if (!style) return kNoLSFCode;
    // The standard pedal is known by its id, the lifts only by the name of their style, so a
    // renamed lift loses its number.
    return style->GetId() == StyleIds::LineStaffPedal ? 0
                                                      : Find(kNames, style->GetName(), kNoLSFCode);
}

// --- Texts ------------------------------------------------------------------------------------

int GetLSFText(const TextStyle& style) {
    // What a style outside the table becomes. Chord symbols and fingerings therefore need rows of
    // their own with kNoLSFCode, or they would get this number too.
    constexpr int kOther = 2;
    static const StyleCode kStyles[] = {
        {&StyleIds::TextStaffExpression, LSFTextKind::Expression},
        {&StyleIds::TextStaffTechnique, 1},
        {&StyleIds::TextStaffSpaceFiguredbass, 3},
        {&StyleIds::TextStaffSmall, 4},
        {&StyleIds::TextStaffSpaceNashvillechords, 5},
        {&StyleIds::TextStaffFootnote, 6},
        {&StyleIds::TextSystemPageAlignedTitle, 7},
        {&StyleIds::TextSystemPageAlignedSubtitle, 8},
        {&StyleIds::TextSystemPageAlignedComposer, 9},
        {&StyleIds::TextSystemPageAlignedLyricist, 10},
        {&StyleIds::TextSystemPageAlignedDedication, 11},
        {&StyleIds::TextSystemTempo, 12},
        {&StyleIds::TextSystemMetronome, LSFTextKind::Metronome},
        {&StyleIds::TextSystemPageAlignedCopyright, 14},
        {&StyleIds::TextSystemPageAlignedHeader, 15},
        {&StyleIds::TextSystemPageAlignedHeaderNotp1, 16},
        {&StyleIds::TextSystemPageAlignedFooterInside, 17},
        {&StyleIds::TextSystemPageAlignedFooterOutside, 18},
        {&StyleIds::TextStaffSpaceChordsymbol, kNoLSFCode}, // the song tells its chords
        {&StyleIds::TextStaffSpaceFingering, kNoLSFCode},   // these hang on notes
    };
    return Find(kStyles, style.GetId(), kOther);
}

int GetLSFDynamic(const String& word) {
    constexpr WordCode kWords[] = {
        {u"ppppp", 7}, {u"pppp", 8},   {u"ppp", 9},   {u"pp", 10},  {u"p", 11},
        {u"mp", 12},   {u"mf", 13},    {u"f", 14},    {u"ff", 15},  {u"fff", 16},
        {u"ffff", 17}, {u"fffff", 18}, {u"sf", 19},   {u"sfz", 20}, {u"fz", 21},
        {u"rf", 22},   {u"rfz", 23},   {u"rinf", 24}, {u"fp", 25},  {u"pf", 26},
    };
    return Find(kWords, word, kNoLSFCode);
}

// --- Symbols ----------------------------------------------------------------------------------

static constexpr int Above(uint16_t mark) {
    // A mark is a single bit, and the symbols stand in the list in the order of the bits: 0x0004
    // has two zeros below its bit and so names the symbol two places after the first.
    return MusicSymbol::ArticulationsAbove + std::countr_zero(mark);
}

static constexpr int Below(uint16_t mark) {
    return MusicSymbol::ArticulationsBelow + std::countr_zero(mark);
}

LSFSymbol GetLSFSymbol(int symbol) {
    struct Row {
        int from;
        int to; // codes count on
        LSFSymbolKind kind;
        int code;
    };
    using enum LSFSymbolKind;
    using namespace MusicSymbol;
    // A row that spans several symbols relies on their standing side by side in the score's list,
    // in the order of the codes. Each kind numbers its own signs, so a fermata is 4 here as a
    // dynamic but 5 among the articulations of a chord.
    constexpr Row kRows[] = {
        {Comma, CurvedCaesura, Dynamic, 0},
        {Above(ChordMark::Fermata), Above(ChordMark::Fermata), Dynamic, 4},
        {Below(ChordMark::Fermata), Below(ChordMark::Fermata), Dynamic, 4},
        {Above(ChordMark::SquareFermata), Above(ChordMark::SquareFermata), Dynamic, 5},
        {Below(ChordMark::SquareFermata), Below(ChordMark::SquareFermata), Dynamic, 5},
        {Above(ChordMark::TriangularFermata), Above(ChordMark::TriangularFermata), Dynamic, 6},
        {Below(ChordMark::TriangularFermata), Below(ChordMark::TriangularFermata), Dynamic, 6},
        {249, 250, Dynamic, 27},
        {PedalDown, PedalDown, Pedal, 0},
        {PedalUp, PedalBracket, Pedal, 1},
        {Trill, Trill, Ornament, 0},
        {InvertedMordent, FallingMordent, Ornament, 1},
        {MusicSymbol::TrillLine, WavyLine, Ornament, 13},
        {PlainNatural - 4, PlainNatural - 4, Ornament, 15},
        {Flat, Flat, Ornament, 16},
        {PlainNatural, PlainNatural, Ornament, 17},
        {Sharp, Sharp, Ornament, 18},
        {PlainNatural + 4, PlainNatural + 4, Ornament, 19},
        {Above(ChordMark::Staccato), Above(ChordMark::Tenuto), Performance, 0},
        {Below(ChordMark::Staccato), Below(ChordMark::Tenuto), Performance, 0},
        {Above(ChordMark::Marcato), Above(ChordMark::Marcato), Performance, 4},
        {Below(ChordMark::Marcato), Below(ChordMark::Marcato), Performance, 4},
        {Above(ChordMark::Accent), Above(ChordMark::Accent), Performance, 9},
        {Below(ChordMark::Accent), Below(ChordMark::Accent), Performance, 9},
    };
    // Symbol 250 falls in the row from 249 to 250 that starts at 27, and gets 27 + 250 - 249 = 28.
    for (const Row& row : kRows)
        if (symbol >= row.from && symbol <= row.to) return {row.kind, row.code + symbol - row.from};
    return {};
}

std::vector<int> GetLSFArticulations(uint16_t above, uint16_t below) {
    struct Row {
        uint16_t mark;
        int code;
    };
    // The farther from its note a sign stands, the earlier it comes.
    constexpr std::array<Row, 9> kRows{{{ChordMark::TriangularFermata, 7},
                                        {ChordMark::Fermata, 5},
                                        {ChordMark::SquareFermata, 6},
                                        {ChordMark::Marcato, 4},
                                        {ChordMark::Accent, 9},
                                        {ChordMark::Tenuto, 3},
                                        {ChordMark::Wedge, 2},
                                        {ChordMark::Staccatissimo, 1},
                                        {ChordMark::Staccato, 0}}};
    std::vector<int> codes;
    for (const Row& row : kRows)
        if (above & row.mark) codes.push_back(row.code);
    // Below the chord the outermost sign is the lowest, so the table is read backwards. An accent
    // and a staccato on both sides give 9, 0 from above and then 0, 9 from here.
    for (auto row = kRows.rbegin(); row != kRows.rend(); ++row)
        if (below & row->mark) codes.push_back(row->code);
    return codes;
}

int GetLSFPause(int pauseType) {
    constexpr int kCodes[] = {kNoLSFCode, 6, 5, 7};
    // Type 0 is no pause and is kept out together with negative and unknown types, so the index
    // stays inside the table. The numbers are those that GetLSFArticulations gives the three
    // fermatas.
    return pauseType > 0 && pauseType < static_cast<int>(std::size(kCodes)) ? kCodes[pauseType]
                                                                            : kNoLSFCode;
}

int GetLSFAccidental(int symbol) {
    constexpr int kNone = 1;
    constexpr int kFirst = MusicSymbol::PlainNatural - 4; // a double flat
    constexpr int kCodes[] = {2, 8, 3, 7, 4, 11, 5, 12, 6, 10, 9};
    // PlainNatural has index 4 and gets 4; the symbol four places before it has index 0 and gets
    // 2. Symbols outside these eleven places count as no accidental, which is 1 and not
    // kNoLSFCode.
    const int index = symbol - kFirst;
    return index >= 0 && index < static_cast<int>(std::size(kCodes)) ? kCodes[index] : kNone;
}
