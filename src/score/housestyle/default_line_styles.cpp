/*
 * Turns a table of fixed rows into line styles and adds them to a house style. Each row passes
 * through one function that creates the style, copies the row's measures, looks up its symbols,
 * sets its caption and then applies what its category calls for. Eight more pairs of lines, one
 * above and one below, are built the same way from the names of consecutive symbols. Symbols and
 * text styles are looked up in the house style itself, so both must have been added before. Later
 * steps overwrite values of earlier ones, so their order within a line matters.
 */
#include "score/housestyle/default_house_style.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/music_symbol.h"
#include "score/housestyle/text_style.h"

namespace {

using enum LineCategory;
using namespace StyleIds;

// Lengths are in 1/32 spaces.
constexpr int16_t kPen = 4;
// A dash with its gap repeats every 24 + 16 = 40 units, which is one and a quarter spaces.
constexpr int16_t kDash = 24;
constexpr int16_t kGap = 16;
// Dotted lines get this gap alone and no length for the dots.
constexpr int16_t kDotsGap = 12;
// One space. It is also the least length of level lines. Hooks are signed: rows above the staff
// use -kHook and rows below it +kHook, so that both turn towards the notes.
constexpr int16_t kHook = 32;
// Two spaces, deep enough for the number of the ending to stand inside it.
constexpr int16_t kEndingHook = 64;
// Negative values move the right end to the left, here by three quarters of a space.
constexpr int16_t kBeforeNextNote = -24;  // where lines end that cover the notes before it
constexpr int16_t kBeforeNextPedal = -64; // with room for the sign
// Used with its sign reversed for slurs on the other side.
constexpr int16_t kSlurHeight = 160;
constexpr int16_t kAbove = 112;
constexpr int16_t kBelow = -128;
constexpr int16_t kDynamics = -148; // level with the middle of dynamics
constexpr int16_t kOctave = 160;    // clear of ledger lines and stems
constexpr int16_t kPedal = -240;

// Numbers of symbols.
enum : uint16_t {
    // These values index the symbol list of the house style. In a row 0 means no symbol, so the
    // symbol with number 0 can't be used by a line here.
    kTrillSign = MusicSymbol::Trill,
    kPedalDown = MusicSymbol::PedalDown,
    kPedalUp = MusicSymbol::PedalUp,
    k8va = 428,
    k8vb = 429,
    k15ma = 430,
    k15mb = 431,
    kNiente = 434,
    kLeftParenthesis = 435,
    kRightParenthesis = 436,
    // The first of eight consecutive symbols, 440 to 447, which the loop at the end counts
    // through. They have to stay in one run.
    kString1 = 440,
};

// The numbers go unchanged into the arrow fields of the line style, so they can't be renumbered
// freely.
enum Arrow : uint8_t { NoArrow, Black = 3, White = 4 };

// One value instead of two flags, so that no row can ask for a vertical and a horizontal line at
// once. Free sets neither flag.
enum Shape : uint8_t {
    Free,
    Level, // kept horizontal, with a least length
    Upright,
};

// One line of the table. What a row leaves out makes a plain, solid, free line without hooks,
// symbols, arrows or caption. Designated initialisers must follow the order of the members, so
// moving a member here means reordering the rows that name it.
struct LineRow {
    // A pointer, as the table needs only the address of the identifier. It is read when the line
    // is added.
    const StyleId* id;
    // Not owned. For the string lines it points into a local string, which has to outlive the call
    // that adds the line.
    const WChar* name;
    LineCategory category = Plain;
    LineType type = LineType::Solid;
    Shape shape = Free;
    // Height of both ends. Rows of the system categories leave it at 0, because their height comes
    // from the category later.
    int16_t y = 0;
    // Endings needn't set this: every line of that category gets its start hook from AddMeaning,
    // which replaces the value given here.
    int16_t startHook = 0;
    int16_t endHook = 0;
    uint16_t startSymbol = 0;
    uint16_t endSymbol = 0;
    // May hold formatting codes, as the italic tempo lines do. Null means that no caption is set
    // at all.
    const WChar* caption = nullptr;
    Arrow startArrow = NoArrow;
    Arrow endArrow = NoArrow;
    int16_t pen = kPen;
};

using T = LineType;

// clang-format off
const LineRow kLines[] = {
    // Endings: the last one of a repeat is open at its end.
    {.id = &LineSystemRepeat1st, .name = u"1st ending", .category = RepeatTimeLine, .endHook = -kEndingHook, .caption = u"1."},
    {.id = &LineSystemRepeat1stN2nd, .name = u"1st and 2nd ending", .category = RepeatTimeLine, .endHook = -kEndingHook, .caption = u"1.2."},
    {.id = &LineSystemRepeat2nd, .name = u"2nd ending", .category = RepeatTimeLine, .caption = u"2."},
    {.id = &LineSystemRepeat2ndClosed, .name = u"2nd ending (closed)", .category = RepeatTimeLine, .endHook = -kEndingHook, .caption = u"2."},
    {.id = &LineSystemRepeat3rd, .name = u"3rd ending", .category = RepeatTimeLine, .caption = u"3."},
    {.id = &LineSystemRepeatClosed, .name = u"Repeat ending (closed)", .category = RepeatTimeLine, .endHook = -kEndingHook},
    {.id = &LineSystemRepeatOpen, .name = u"Repeat ending (open)", .category = RepeatTimeLine},

    {.id = &LineSystemDashed, .name = u"Dashed system line", .category = SystemPlain, .type = T::Dashed, .shape = Level},
    {.id = &LineSystemDashedWide, .name = u"Dashed system line (wide)", .category = SystemPlain, .type = T::Dashed, .shape = Level, .pen = 8},

    {.id = &LineSystemTempoArrowright, .name = u"Tempo arrow", .category = Ritard, .shape = Level, .endArrow = Black},
    {.id = &LineSystemTempoRit, .name = u"Rit.", .category = Ritard, .type = T::Dashed, .caption = u"rit."},
    {.id = &LineSystemTempoRall, .name = u"Rall.", .category = Ritard, .type = T::Dashed, .caption = u"rall."},
    {.id = &LineSystemTempoAccel, .name = u"Accel.", .category = Ritard, .type = T::Dashed, .caption = u"accel."},
    {.id = &LineSystemTempoRitTextonly, .name = u"Rit. (text only)", .category = Ritard, .type = T::None, .caption = u"rit."},
    {.id = &LineSystemTempoRallTextonly, .name = u"Rall. (text only)", .category = Ritard, .type = T::None, .caption = u"rall."},
    {.id = &LineSystemTempoAccelTextonly, .name = u"Accel. (text only)", .category = Ritard, .type = T::None, .caption = u"accel."},
    {.id = &LineSystemTempoRitPoco, .name = u"Poco rit.", .category = Ritard, .type = T::Dashed, .caption = u"poco rit."},
    {.id = &LineSystemTempoRallPoco, .name = u"Poco rall.", .category = Ritard, .type = T::Dashed, .caption = u"poco rall."},
    {.id = &LineSystemTempoAccelPoco, .name = u"Poco accel.", .category = Ritard, .type = T::Dashed, .caption = u"poco accel."},
    {.id = &LineSystemTempoRitPocoTextonly, .name = u"Poco rit. (text only)", .category = Ritard, .type = T::None, .caption = u"poco rit."},
    {.id = &LineSystemTempoRallPocoTextonly, .name = u"Poco rall. (text only)", .category = Ritard, .type = T::None, .caption = u"poco rall."},
    {.id = &LineSystemTempoAccelPocoTextonly, .name = u"Poco accel. (text only)", .category = Ritard, .type = T::None, .caption = u"poco accel."},
    {.id = &LineSystemTempoRitMolto, .name = u"Molto rit.", .category = Ritard, .type = T::Dashed, .caption = u"molto rit."},
    {.id = &LineSystemTempoRallMolto, .name = u"Molto rall.", .category = Ritard, .type = T::Dashed, .caption = u"molto rall."},
    {.id = &LineSystemTempoAccelMolto, .name = u"Molto accel.", .category = Ritard, .type = T::Dashed, .caption = u"molto accel."},
    {.id = &LineSystemTempoRitMoltoTextonly, .name = u"Molto rit. (text only)", .category = Ritard, .type = T::None, .caption = u"molto rit."},
    {.id = &LineSystemTempoRallMoltoTextonly, .name = u"Molto rall. (text only)", .category = Ritard, .type = T::None, .caption = u"molto rall."},
    {.id = &LineSystemTempoAccelMoltoTextonly, .name = u"Molto accel. (text only)", .category = Ritard, .type = T::None, .caption = u"molto accel."},
    {.id = &LineSystemTempoRitItalic, .name = u"Rit. (italic)", .category = Ritard, .type = T::Dashed, .caption = u"\\b\\\\I\\rit."},
    {.id = &LineSystemTempoRallItalic, .name = u"Rall. (italic)", .category = Ritard, .type = T::Dashed, .caption = u"\\b\\\\I\\rall."},
    {.id = &LineSystemTempoAccelItalic, .name = u"Accel. (italic)", .category = Ritard, .type = T::Dashed, .caption = u"\\b\\\\I\\accel."},
    {.id = &LineSystemTempoRitItalicTextonly, .name = u"Rit. (italic, text only)", .category = Ritard, .type = T::None, .caption = u"\\b\\\\I\\rit."},
    {.id = &LineSystemTempoRallItalicTextonly, .name = u"Rall. (italic, text only)", .category = Ritard, .type = T::None, .caption = u"\\b\\\\I\\rall."},
    {.id = &LineSystemTempoAccelItalicTextonly, .name = u"Accel. (italic, text only)", .category = Ritard, .type = T::None, .caption = u"\\b\\\\I\\accel."},

    {.id = &LineStaffSlurUp, .name = u"Slur", .category = Slur},
    {.id = &LineStaffSlurDown, .name = u"Slur on other side", .category = Slur},
    {.id = &LineStaffSlurUpDashed, .name = u"Dashed slur", .category = Slur, .type = T::Dashed},
    {.id = &LineStaffSlurDownDashed, .name = u"Dashed slur on other side", .category = Slur, .type = T::Dashed},
    {.id = &LineStaffSlurUpDotted, .name = u"Dotted slur", .category = Slur, .type = T::Dotted},
    {.id = &LineStaffSlurDownDotted, .name = u"Dotted slur on other side", .category = Slur, .type = T::Dotted},
    {.id = &LineStaffSlurUpBracketed, .name = u"Slur (bracketed)", .category = Slur, .startSymbol = kLeftParenthesis, .endSymbol = kRightParenthesis},
    {.id = &LineStaffSlurDownBracketed, .name = u"Slur on other side (bracketed)", .category = Slur, .startSymbol = kLeftParenthesis, .endSymbol = kRightParenthesis},
    {.id = &LineStaffTie, .name = u"Tie", .category = Slur},
    {.id = &LineStaffBend, .name = u"Guitar Bend", .category = Slur},

    {.id = &LineStaffHairpinCrescendo, .name = u"Crescendo", .category = Crescendo, .y = kDynamics},
    {.id = &LineStaffHairpinDiminuendo, .name = u"Diminuendo", .category = Diminuendo, .y = kDynamics},
    {.id = &LineStaffHairpinCrescendoFromsilence, .name = u"Crescendo from silence", .category = Crescendo, .y = kDynamics, .startSymbol = kNiente},
    {.id = &LineStaffHairpinDiminuendoTosilence, .name = u"Diminuendo to silence", .category = Diminuendo, .y = kDynamics, .endSymbol = kNiente},
    {.id = &LineStaffHairpinCrescendoDashed, .name = u"Crescendo (dashed)", .category = Crescendo, .type = T::Dashed, .y = kDynamics},
    {.id = &LineStaffHairpinDiminuendoDashed, .name = u"Diminuendo (dashed)", .category = Diminuendo, .type = T::Dashed, .y = kDynamics},
    {.id = &LineStaffHairpinCrescendoDotted, .name = u"Crescendo (dotted)", .category = Crescendo, .type = T::Dotted, .y = kDynamics},
    {.id = &LineStaffHairpinDiminuendoDotted, .name = u"Diminuendo (dotted)", .category = Diminuendo, .type = T::Dotted, .y = kDynamics},
    {.id = &LineStaffHairpinCrescendoBracketed, .name = u"Crescendo (bracketed)", .category = Crescendo, .y = kDynamics, .startSymbol = kLeftParenthesis, .endSymbol = kRightParenthesis},
    {.id = &LineStaffHairpinDiminuendoBracketed, .name = u"Diminuendo (bracketed)", .category = Diminuendo, .y = kDynamics, .startSymbol = kLeftParenthesis, .endSymbol = kRightParenthesis},

    {.id = &LineStaffTrill, .name = u"Trill", .category = Trill, .type = T::Trill, .shape = Level, .y = kAbove, .startSymbol = kTrillSign},
    {.id = &LineStaffOctavaPlus8, .name = u"8va", .category = Octava, .type = T::Dashed, .shape = Level, .y = kOctave, .endHook = -kHook, .startSymbol = k8va},
    {.id = &LineStaffOctavaMinus8, .name = u"8vb", .category = Octava, .type = T::Dashed, .shape = Level, .y = -kOctave, .endHook = kHook, .startSymbol = k8vb},
    {.id = &LineStaffOctavaPlus15, .name = u"15ma", .category = Octava, .type = T::Dashed, .shape = Level, .y = kOctave, .endHook = -kHook, .startSymbol = k15ma},
    {.id = &LineStaffOctavaMinus15, .name = u"15mb", .category = Octava, .type = T::Dashed, .shape = Level, .y = -kOctave, .endHook = kHook, .startSymbol = k15mb},

    {.id = &LineStaffArpeggio, .name = u"Arpeggio", .category = Arpeggio, .type = T::Arpeggio, .shape = Upright},
    {.id = &LineStaffArpeggioUp, .name = u"Arpeggio up", .category = Arpeggio, .type = T::Arpeggio, .shape = Upright, .endArrow = Black},
    {.id = &LineStaffArpeggioDown, .name = u"Arpeggio down", .category = Arpeggio, .type = T::Arpeggio, .shape = Upright, .startArrow = Black},
    {.id = &LineStaffGlissWavy, .name = u"Glissando (wavy)", .category = Glissando, .type = T::Arpeggio, .caption = u"gliss."},
    {.id = &LineStaffGlissStraight, .name = u"Glissando (straight)", .category = Glissando, .caption = u"gliss."},
    {.id = &LineStaffPortStraight, .name = u"Portamento (straight)", .category = Glissando, .caption = u"port."},

    {.id = &LineStaffPedal, .name = u"Pedal", .category = Pedal, .shape = Level, .y = kPedal, .endHook = kHook, .startSymbol = kPedalDown},
    {.id = &LineStaffPedalNoline, .name = u"Pedal (no line)", .category = Pedal, .type = T::None, .shape = Level, .y = kPedal, .startSymbol = kPedalDown, .endSymbol = kPedalUp},
    {.id = &LineStaffPedalLift, .name = u"Pedal lift", .category = Pedal, .shape = Level, .y = kPedal, .endHook = kHook, .startSymbol = kPedalDown},
    {.id = &LineStaffPedalLiftAgain, .name = u"Pedal lift again", .category = Pedal, .shape = Level, .y = kPedal, .startHook = kHook, .endHook = kHook},
    {.id = &LineStaffPedalLiftFinally, .name = u"Pedal lift finally", .category = Pedal, .shape = Level, .y = kPedal, .startHook = kHook, .endHook = kHook},

    {.id = &LineStaffLyric, .name = u"Lyric line", .category = Lyric, .shape = Level},
    {.id = &LineStaffTuplet, .name = u"Tuplet bracket", .category = Tuplet, .startHook = 24, .endHook = 24},
    {.id = &LineStaffBox, .name = u"Box", .category = Box},
    {.id = &LineStaffBeam, .name = u"Beam", .category = Beam, .pen = 16},

    {.id = &LineStaffPlain, .name = u"Line", .y = kAbove},
    {.id = &LineStaffDashed, .name = u"Dashed line", .type = T::Dashed, .y = kAbove},
    {.id = &LineStaffDotted, .name = u"Dotted line", .type = T::Dotted, .y = kAbove},
    {.id = &LineStaffVertical, .name = u"Vertical line", .shape = Upright},
    {.id = &LineStaffDashedVertical, .name = u"Vertical dashed line", .type = T::Dashed, .shape = Upright},
    {.id = &LineStaffArrow, .name = u"Arrow", .y = kAbove, .endArrow = Black},
    {.id = &LineStaffArrowBlackVertical, .name = u"Vertical arrow (black)", .shape = Upright, .endArrow = Black},
    {.id = &LineStaffArrowBlackRight, .name = u"Arrow right (black)", .y = kAbove, .endArrow = Black},
    {.id = &LineStaffArrowBlackRightLeft, .name = u"Arrow both ways (black)", .y = kAbove, .startArrow = Black, .endArrow = Black},
    {.id = &LineStaffArrowBlackRightDashed, .name = u"Dashed arrow right (black)", .type = T::Dashed, .y = kAbove, .endArrow = Black},
    {.id = &LineStaffArrowWhiteVertical, .name = u"Vertical arrow (white)", .shape = Upright, .endArrow = White},
    {.id = &LineStaffArrowWhiteRight, .name = u"Arrow right (white)", .y = kAbove, .endArrow = White},
    {.id = &LineStaffArrowWhiteRightLeft, .name = u"Arrow both ways (white)", .y = kAbove, .startArrow = White, .endArrow = White},
    {.id = &LineStaffArrowWhiteRightDashed, .name = u"Dashed arrow right (white)", .type = T::Dashed, .y = kAbove, .endArrow = White},

    {.id = &LineStaffBracketVertical, .name = u"Vertical bracket", .shape = Upright, .startHook = -kHook, .endHook = -kHook},
    {.id = &LineStaffBracketVertical2, .name = u"Vertical bracket 2", .shape = Upright, .startHook = kHook, .endHook = kHook},
    {.id = &LineStaffBracketAboveStart, .name = u"Bracket above (start)", .shape = Level, .y = kAbove, .startHook = -kHook},
    {.id = &LineStaffBracketAbove, .name = u"Bracket above", .shape = Level, .y = kAbove, .startHook = -kHook, .endHook = -kHook},
    {.id = &LineStaffBracketAboveEnd, .name = u"Bracket above (end)", .shape = Level, .y = kAbove, .endHook = -kHook},
    {.id = &LineStaffBracketBelowStart, .name = u"Bracket below (start)", .shape = Level, .y = kBelow, .startHook = kHook},
    {.id = &LineStaffBracketBelow, .name = u"Bracket below", .shape = Level, .y = kBelow, .startHook = kHook, .endHook = kHook},
    {.id = &LineStaffBracketBelowEnd, .name = u"Bracket below (end)", .shape = Level, .y = kBelow, .endHook = kHook},

    {.id = &LineStaffVibrato, .name = u"Vibrato", .type = T::Vibrato, .shape = Level, .y = kAbove},
    {.id = &LineStaffVibratoWide, .name = u"Wide vibrato", .type = T::WideVibrato, .shape = Level, .y = kAbove},
    {.id = &LineStaffVibratoBar, .name = u"Vibrato bar", .type = T::Dashed, .shape = Level, .y = kAbove, .endHook = -kHook, .caption = u"w/bar"},
    {.id = &LineStaffSlide, .name = u"Slide", .pen = 7},
    {.id = &LineStaffRake, .name = u"Rake", .type = T::Dashed, .shape = Level, .y = kAbove, .caption = u"rake"},
    {.id = &LineStaffBendHold, .name = u"Hold bend", .type = T::Dashed, .shape = Level, .y = kAbove, .caption = u"hold bend"},
    {.id = &LineStaffHarmonics, .name = u"Harmonics", .type = T::Dashed, .shape = Level, .y = kAbove, .endHook = -kHook, .caption = u"harm."},
    {.id = &LineStaffHarmonicArtificial, .name = u"Artificial harmonics", .type = T::Dashed, .shape = Level, .y = kAbove, .endHook = -kHook, .caption = u"A.H."},
    {.id = &LineStaffHarmonicHarp, .name = u"Harp harmonics", .type = T::Dashed, .shape = Level, .y = kAbove, .endHook = -kHook, .caption = u"H.H."},
    {.id = &LineStaffHarmonicPinch, .name = u"Pinch harmonics", .type = T::Dashed, .shape = Level, .y = kAbove, .endHook = -kHook, .caption = u"P.H."},
    {.id = &LineStaffHarmonicTouch, .name = u"Touch harmonics", .type = T::Dashed, .shape = Level, .y = kAbove, .endHook = -kHook, .caption = u"T.H."},
    {.id = &LineStaffMutePalm, .name = u"Palm mute", .type = T::Dashed, .shape = Level, .y = kAbove, .endHook = -kHook, .caption = u"P.M."},
    {.id = &LineStaffPickScrape, .name = u"Pick scrape", .type = T::Vibrato, .caption = u"P.S."},
    {.id = &LineStaffLetring, .name = u"Let ring", .type = T::Dashed, .shape = Level, .y = kAbove, .endHook = -kHook, .caption = u"let ring"},
    {.id = &LineStaffGuitareffect, .name = u"Guitar effect", .type = T::Dashed, .shape = Level, .y = kAbove, .endHook = -kHook, .caption = u"effect"},
};
// clang-format on

struct StringLines {
    // The two identifiers for one string; both lines show the same symbol and differ in height,
    // hook and name.
    const StyleId* above;
    const StyleId* below;
};
// The position in this table chooses the symbol: the first entry gets 440, the third 442, the last
// 447. Reordering the entries would put the wrong sign on the lines.
const StringLines kStrings[] = {
    {&LineStaffStringAbove1, &LineStaffStringBelow1},
    {&LineStaffStringAbove2, &LineStaffStringBelow2},
    {&LineStaffStringAbove3, &LineStaffStringBelow3},
    {&LineStaffStringAbove4, &LineStaffStringBelow4},
    {&LineStaffStringAbove5, &LineStaffStringBelow5},
    {&LineStaffStringAbove6, &LineStaffStringBelow6},
    {&LineStaffStringAbove7, &LineStaffStringBelow7},
    {&LineStaffStringAbove8, &LineStaffStringBelow8},
};

// What belongs to a category as a whole, and to single lines of it.
void AddMeaning(LineStyle& line) {
    // Has to run last on a line. It reads the category and the caption, and it replaces the
    // heights and the start hook that were copied from the row. Single lines are told apart by
    // identifier, so a new row in one of these categories falls into the last branch of its case
    // unless it is named there.
    const StyleId& id = line.GetId();
    const bool coversNotes = line.Category == Crescendo || line.Category == Diminuendo ||
                             line.Category == Octava || line.Category == Trill;
    // Pedal lines also end before the next note or sign, but not all of them, so they are handled
    // by identifier below.
    if (coversNotes) line.DefaultRhsDx = kBeforeNextNote;
    // System lines stand higher than staff lines: endings at 160, which is five spaces, and tempo
    // and plain system lines at 128, which is four. For the other categories 0 means that the
    // height of the row stays.
    const int16_t overSystem = line.Category == RepeatTimeLine                           ? 160
                               : line.Category == Ritard || line.Category == SystemPlain ? 128
                                                                                         : 0;
    // Replaces both heights at once, so the line starts out level. A y given in a row of these
    // categories would be lost here.
    if (overSystem != 0) line.TypeOptions = {0, overSystem, 0, overSystem, 0};
    switch (line.Category) {
    case Slur: {
        // Ties and guitar bends share this category. As they aren't named here, they curve the
        // same way as the ordinary slur.
        const bool isBelow = id == LineStaffSlurDown || id == LineStaffSlurDownDashed ||
                             id == LineStaffSlurDownDotted || id == LineStaffSlurDownBracketed;
        line.SlurMidPointDy = isBelow ? -kSlurHeight : kSlurHeight;
        break;
    }
    case Octava: {
        // An octave has 12 semitones and so 24 quarter tones. 8va gives 24, 8vb -24, 15ma 48 and
        // 15mb -48. The last is the fallback, so a further octave line would need a test of its
        // own.
        constexpr int8_t octave = 24;
        line.OctavaLineDeltaQuarterTones = id == LineStaffOctavaPlus8    ? octave
                                           : id == LineStaffOctavaMinus8 ? -octave
                                           : id == LineStaffOctavaPlus15 ? 2 * octave
                                                                         : -2 * octave;
        break;
    }
    case Pedal: {
        // These two are continued by another pedal line, so their right end keeps its default and
        // isn't drawn back from the next note. The line without a stroke ends in a sign and is
        // drawn back by 64, the others by 24.
        const bool goesOn = id == LineStaffPedalLift || id == LineStaffPedalLiftAgain;
        if (!goesOn)
            line.DefaultRhsDx = id == LineStaffPedalNoline ? kBeforeNextPedal : kBeforeNextNote;
        break;
    }
    case Arpeggio:
        // The direction is set here in addition to the arrowhead from the row: the upward line has
        // its arrow at the end, the downward one at the start. Both places must agree.
        line.ArpeggioType = id == LineStaffArpeggioUp     ? ArpeggioLineType::Up
                            : id == LineStaffArpeggioDown ? ArpeggioLineType::Down
                                                          : ArpeggioLineType::Plain;
        break;
    case RepeatTimeLine:
        // All endings open with the same hook, whether they are closed or not; only the end hook
        // in the row tells these apart.
        line.StartCapNotchDy = -kEndingHook;
        break;
    case Ritard:
        // Judged by the caption, so the caption must already be set. "molto accel." contains the
        // word and gives false, "poco rall." doesn't and gives true. A line that speeds up under
        // another word would count as a ritard.
        line.IsRitard = !line.GetCaption().ContainsText(u"accel");
        break;
    default:
        break;
    }
}

// Where the sign at the start stands. The line begins clear of it, level with its small letters.
SymbolDef PlaceStartSymbol(const LineRow& row, Symbol& symbol) {
    // A small shift to the left, an eighth of a space, shared by the signs that are placed one by
    // one.
    constexpr int16_t clear = -4;
    // The heights differ because the signs do: those for an octave up are moved by 48, one and a
    // half spaces, those for an octave down by only 14. Each SymbolDef gets the address of the
    // symbol in the house's own list, not of a copy.
    switch (row.startSymbol) {
    case k8va:
    case k15ma:
        return SymbolDef(&symbol, clear, -48);
    case k8vb:
    case k15mb:
        return SymbolDef(&symbol, clear, -14);
    case kTrillSign:
        return SymbolDef(&symbol, clear, -18);
    case kPedalDown:
        return SymbolDef(&symbol, clear, 0);
    // Parentheses, the niente sign and the string numbers stand exactly at the start of the line.
    default:
        return SymbolDef(&symbol, 0, 0);
    }
}

// Captions of glissandi run along their line; all others stand at its start.
void AddCaption(LineStyle& line, const WChar* caption, const HouseStyle& house) {
    // The text style is looked up in the house style, so it must be there before any line with a
    // caption is added.
    const StyleId& style = line.Category == RepeatTimeLine ? TextStaff1stN2ndEndings
                           : line.Category == Ritard       ? TextSystemTempo
                                                           : TextStaffTechnique;
    // A stroke that follows its caption needs a space between them: "rit." becomes "rit. " for the
    // dashed line but stays as it is for the text-only one. Endings have their text beneath the
    // stroke and glissandi along it, so neither gets the space.
    const bool beginsStroke = line.Category != RepeatTimeLine && line.Category != Glissando &&
                              line.Type != LineType::None;
    line.SetCaption(
        StyledString(caption + (beginsStroke ? u" "_s : String()), house.TextStyles().Find(style)));
    // False for glissandi alone, whose caption follows the slope of the line.
    line.CaptionAlignment = line.Category != Glissando;
    line.CaptionOn2ndSystem = false;
    if (line.Category == RepeatTimeLine) {
        // Puts the number half a space to the right of the hook and 56 below the stroke, which
        // keeps it within the 64 of the hook.
        line.CaptionDx = 16;
        line.CaptionDy = -56;
    } else if (line.Category == Glissando) {
        line.CaptionDy = line.Type == LineType::Arpeggio ? 32 : 20; // clear of the waves
    } else {
        // Overrides what AddLine has just worked out from the symbol. "Rit." has no start symbol
        // and arrives here with false; without this its stroke would run through the text.
        line.LineXAfterSymbol = true;
        line.CaptionDy = -16; // the line runs at half the height of small letters
    }
}

// Builds one style and hands it to the house style. The row is only read during the call. The
// order is symbols, caption, meaning, because each may change or read what the one before has set.
void AddLine(HouseStyle& house, const LineRow& row) {
    auto line = std::make_unique<LineStyle>(*row.id, row.name);
    line->SetCompulsory(true);
    line->Category = row.category;
    line->Type = row.type;
    line->Pen.Width = row.pen;
    // Other types leave both lengths as the line style was created with, since they have neither
    // dashes nor gaps to measure.
    if (row.type == LineType::Dashed) {
        line->DashLength = kDash;
        line->GapLength = kGap;
    } else if (row.type == LineType::Dotted) {
        line->GapLength = kDotsGap;
    }
    line->Vertical = row.shape == Upright;
    line->Horizontal = row.shape == Level;
    // Keeps a level line at least one space long, so that it can't shrink to nothing when its ends
    // come close together.
    if (row.shape == Level) line->MinimumLength = kHook;
    // Both ends get the same height. For endings, tempo lines and plain system lines AddMeaning
    // replaces this afterwards.
    line->TypeOptions = {0, row.y, 0, row.y, 0};
    line->StartCapNotchDy = row.startHook;
    line->EndCapNotchDy = row.endHook;
    line->ArrowType = row.startArrow;
    line->EndCapArrowType = row.endArrow;

    // The symbols come from this same house style, which is why it must already hold every number
    // that the rows use.
    const SymbolList& symbols = house.Symbols();
    if (row.startSymbol) line->StartSymbol = PlaceStartSymbol(row, symbols.At(row.startSymbol));
    // No offset at the end: closing parentheses, the niente sign and the pedal release stand right
    // on the end point.
    if (row.endSymbol) line->EndSymbol = SymbolDef(&symbols.At(row.endSymbol), 0, 0);
    // A second sign would ask for another trill.
    if (row.category == Octava) line->MidSymbol = line->StartSymbol;
    // Only level lines start after their sign. Bracketed slurs and hairpins have a start symbol
    // too, but they are free lines, and their curve or wedge must begin at the point itself. This
    // comes before the caption, which may turn the flag on.
    line->LineXAfterSymbol = row.startSymbol && row.shape == Level;
    if (row.caption) AddCaption(*line, row.caption, house);
    // After the caption, which it searches, and after the height and hooks, some of which it
    // replaces.
    AddMeaning(*line);
    // The house style takes ownership; the pointer is empty from here on.
    house.LineStyles().Add(std::move(line));
}

} // namespace

// Adds the lines of the table in its order and the string lines after them, for each string first
// the one above and then the one below. It doesn't look for entries that are there already.
void AddDefaultLineStyles(HouseStyle& house) {
    for (const LineRow& row : kLines)
        AddLine(house, row);

    uint16_t symbol = kString1;
    for (const StringLines& lines : kStrings) {
        // The name comes from the symbol, so the lines are called whatever the house style calls
        // the sign, followed by their side.
        const String name = house.Symbols().At(symbol).GetName();
        // Kept in named strings because the row holds only a pointer to the characters. A
        // temporary inside the initialiser's own statement would be easy to break when the code is
        // rearranged.
        const String above = name + u" above";
        const String below = name + u" below";
        // The category stays plain, so AddMeaning leaves these lines alone. Being level and having
        // a symbol, they begin clear of the number.
        AddLine(house, {.id = lines.above,
                        .name = above.Chars(),
                        .shape = Level,
                        .y = kAbove,
                        .endHook = -kHook,
                        .startSymbol = symbol});
        // The mirror image of the one above: a height below the staff and a hook that turns up
        // instead of down.
        AddLine(house, {.id = lines.below,
                        .name = below.Chars(),
                        .shape = Level,
                        .y = kBelow,
                        .endHook = kHook,
                        .startSymbol = symbol});
        // Advances once for each pair, not for each line, so that both lines of a string share one
        // symbol.
        ++symbol;
    }
}
