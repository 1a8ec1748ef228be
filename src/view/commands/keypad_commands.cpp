/*
 * Translates between keypad commands and the numbered properties of notes. One constant table
 * serves both directions: GetKeypadValues goes from a command to the values it sets, and
 * GetKeypadStates goes from the values that notes have to the commands that are in force. A set of
 * properties decides in both whether a value is a group of bits or a number to be taken whole.
 * StartsNoteInput stands apart from the table and has its own list of commands.
 */
#include "view/commands/keypad_commands.h"

#include "commands/command.h"
#include "score/notes/chord_mark.h"
#include "score/notes/note_properties.h"

#include <algorithm>
#include <iterator>

namespace {

using namespace UserProperty;

// For a property among kSwitches, the value is a mask of bits; for the others it is the complete
// value.
struct KeypadCommand {
    int property;
    int value;
    int command;
};

// A new keypad command needs a row here to have a value and a state. Rows of one property stand
// together so that GetKeypadStates asks for its value once; a stray row would cost another call.
// Zero is a real value in some rows, such as Natural and NoBeam, and does not mean that the
// property is missing.
constexpr KeypadCommand kKeypadCommands[] = {
    {Voice, 1, Command::Voice1},
    {Voice, 2, Command::Voice2},
    {Voice, 4, Command::Voice3},
    {Voice, 8, Command::Voice4},
    {Duration, 1, Command::Note512th},
    {Duration, 2, Command::Note256th},
    {Duration, 3, Command::Note128th},
    {Duration, 4, Command::Hemidemisemiquaver},
    {Duration, 5, Command::Demisemiquaver},
    {Duration, 6, Command::Semiquaver},
    {Duration, 7, Command::Quaver},
    {Duration, 8, Command::Crotchet},
    {Duration, 9, Command::Minim},
    {Duration, 10, Command::Semibreve},
    {Duration, 11, Command::Breve},
    {Duration, 12, Command::Longa},
    {Rest, 1, Command::Rest},
    {Rest, 2, Command::BarRest},
    {Accidental, -5, Command::TripleFlat},
    {Accidental, -4, Command::DoubleFlat},
    {Accidental, -3, Command::ThreeQuarterFlat},
    {Accidental, -2, Command::Flat},
    {Accidental, -1, Command::QuarterFlat},
    {Accidental, 0, Command::Natural},
    {Accidental, 1, Command::QuarterSharp},
    {Accidental, 2, Command::Sharp},
    {Accidental, 3, Command::ThreeQuarterSharp},
    {Accidental, 4, Command::DoubleSharp},
    {Accidental, 5, Command::TripleSharp},
    {BracketedAccidental, 1, Command::AccidentalInBrackets},
    {Tied, 1, Command::Tie},
    {Slide, 1, Command::Slide},
    {Articulations, 1, Command::Articulation0},
    {Articulations, ChordMark::Staccato, Command::Staccato},
    {Articulations, ChordMark::Staccatissimo, Command::Staccatissimo},
    {Articulations, ChordMark::Wedge, Command::Wedge},
    {Articulations, ChordMark::Tenuto, Command::Tenuto},
    {Articulations, ChordMark::Accent, Command::Accent},
    {Articulations, ChordMark::Marcato, Command::Marcato},
    {Articulations, ChordMark::Harmonic, Command::Harmonic},
    {Articulations, ChordMark::Plus, Command::PlusSign},
    {Articulations, ChordMark::UpBow, Command::UpBow},
    {Articulations, ChordMark::DownBow, Command::DownBow},
    {Articulations, 1 << 11, Command::Articulation11},
    {FurtherMarks, ChordMark::SquareFermata, Command::SquareFermata},
    {FurtherMarks, ChordMark::Fermata, Command::Fermata},
    {FurtherMarks, ChordMark::TriangularFermata, Command::TriangularFermata},
    {FurtherMarks, 1 << 15, Command::Articulation15},
    {Dots, 1, Command::RhythmDot},
    {Dots, 2, Command::DoubleDot},
    {Dots, 3, Command::TripleDot},
    {Beam, 0, Command::NoBeam},
    {Beam, 1, Command::StartOfBeam},
    {Beam, 2, Command::MiddleOfBeam},
    {Beam, 3, Command::SeparateSecondaryBeams},
    {Beam, 4, Command::EndOfBeam},
    {Flip, 1, Command::Flip},
    {ZStem, 1, Command::BuzzRoll},
    {TwoNoteTremolo, 1, Command::TremoloBetweenNotes},
    {CueSize, 1, Command::CueSize},
    {WideOption, 1, Command::BracketsRoundNote},
    {TremoloStrokes, 1, Command::TremoloStrokes1},
    {TremoloStrokes, 2, Command::TremoloStrokes2},
    {TremoloStrokes, 3, Command::TremoloStrokes3},
    {TremoloStrokes, 4, Command::TremoloStrokes4},
    {TremoloStrokes, 5, Command::TremoloStrokes5},
    {Notehead, 0, Command::OrdinaryNotehead},
    {Notehead, 1, Command::CrossNotehead},
    {Notehead, 2, Command::DiamondNotehead},
    {Notehead, 6, Command::SmallDiamondNotehead},
    {Notehead, 8, Command::CircledCrossNotehead},
    {Notehead, 9, Command::BackSlantedNotehead},
    {GraceSettings, 3, Command::GraceNote},
    {GraceSettings, 7, Command::SlashedGraceNote},
    {GraceSettings, 11, Command::PreBend},
};

// Properties whose bits are set and tested independently, so that several commands of one property
// can be in force together. Leaving a property out makes its values exclude each other.
// GraceSettings has to stay out: SlashedGraceNote is 7 and PreBend 11, and both contain the bits
// of GraceNote, 3, which would then show as in force with either. Dots are alike, since 3 contains
// 1 and 2.
constexpr ItemTypeSet kSwitches{Rest,          BracketedAccidental, Tied,           Slide,
                                Articulations, FurtherMarks,        TwoNoteTremolo, CueSize,
                                WideOption};

// Lengths, dots, grace notes and rests. Accidentals are not listed, as StartsNoteInput finds them
// by their range; a command for voices or articulations does not begin input.
constexpr int kNoteInputCommands[] = {Command::Note512th,      Command::Note256th,
                                      Command::Note128th,      Command::Hemidemisemiquaver,
                                      Command::Demisemiquaver, Command::Semiquaver,
                                      Command::Quaver,         Command::Crotchet,
                                      Command::Minim,          Command::Semibreve,
                                      Command::Breve,          Command::Longa,
                                      Command::BarRest,        Command::SlashedGraceNote,
                                      Command::GraceNote,      Command::PreBend,
                                      Command::RhythmDot,      Command::DoubleDot,
                                      Command::TripleDot,      Command::Rest};

} // namespace

// Goes through the whole table, so a command with several rows would give its values in table
// order. A command without a row gives an empty list, which ChangesItems relies on to tell the
// commands apart.
std::vector<ItemCreateSpec> GetKeypadValues(int command) {
    std::vector<ItemCreateSpec> values;
    for (const KeypadCommand& each : kKeypadCommands) {
        if (each.command != command) continue;
        // The kind chosen here stays with the value: ApplyKeypadAgain uses it to decide between
        // comparing bits and comparing numbers.
        values.push_back(kSwitches.Contains(each.property)
                             ? ItemCreateSpec::FromSwitches(each.property, each.value)
                             : ItemCreateSpec::FromInteger(each.property, each.value));
    }
    return values;
}

// The first test depends on how the commands are numbered: whatever lies from Flat to
// ThreeQuarterFlat counts, so a command inserted between them would begin note input too.
bool StartsNoteInput(int command) {
    return (command >= Command::Flat && command <= Command::ThreeQuarterFlat) ||
           std::find(std::begin(kNoteInputCommands), std::end(kNoteInputCommands), command) !=
               std::end(kNoteInputCommands);
}

// Gives one state for each row, in table order.
std::vector<KeypadCommandState>
GetKeypadStates(const std::function<ItemCreateSpec(int property)>& getValue) {
    std::vector<KeypadCommandState> states;
    // No property yet, so the first row asks for its value.
    int property = -1;
    ItemCreateSpec value;
    for (const KeypadCommand& each : kKeypadCommands) {
        // The property is stored as it is passed on, and the value then serves the rows that
        // follow until the property changes.
        if (each.property != property) value = getValue(property = each.property);
        const bool isSwitch = kSwitches.Contains(each.property);
        // With articulation bits 6, the rows for 2 and 4 are both in force and the row for 8 is
        // not.
        const bool isInForce =
            isSwitch ? (value.AsInt() & each.value) == each.value : value.AsInt() == each.value;
        // Without the test for an empty value, a row whose value is 0 could pass for being in
        // force where there is no value at all.
        states.push_back({each.command, !value.IsEmpty() && isInForce});
    }
    return states;
}
