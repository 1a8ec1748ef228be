/*
 * Looks up what a keypad button does in a constant table of pages and buttons; the object itself
 * holds no more than the page that is shown.
 */
#include "commands/keypad_pages.h"

#include "commands/command.h"

namespace {

using namespace Command;

// The columns follow the order of the keypad commands, and the two that change the page are at 13
// and 14 in every row, so they work from any page. A row that is too short still compiles and ends
// in zeros, so empty buttons are written out.
constexpr int kCommands[KeypadPages::kPages][KeypadPages::kButtons] = {
    // Lengths, accidentals of every day, rests and ties.
    {Rest, Semiquaver, Quaver, Crotchet, Minim, Semibreve, Breve, Natural, Sharp, Flat, RhythmDot,
     Demisemiquaver, Hemidemisemiquaver, FirstKeypadPage, NextKeypadPage, Tie, DoubleDot, BarRest},
    // Articulations.
    {Articulation0, Staccato, Staccatissimo, Wedge, Tenuto, Accent, Marcato, Harmonic, PlusSign,
     UpBow, DownBow, Articulation11, SquareFermata, FirstKeypadPage, NextKeypadPage, Fermata,
     TriangularFermata, Articulation15},
    // Beams and tremolos.
    {NoBeam, StartOfBeam, MiddleOfBeam, SeparateSecondaryBeams, EndOfBeam, Flip, TremoloStrokes1,
     TremoloStrokes2, TremoloStrokes3, TremoloStrokes4, TremoloStrokes5, BuzzRoll,
     TremoloBetweenNotes, FirstKeypadPage, NextKeypadPage, CueSize, None, None},
    // Further accidentals, and noteheads.
    {TripleFlat, DoubleFlat, ThreeQuarterFlat, QuarterFlat, QuarterSharp, ThreeQuarterSharp,
     DoubleSharp, TripleSharp, AccidentalInBrackets, OrdinaryNotehead, CrossNotehead,
     DiamondNotehead, SmallDiamondNotehead, FirstKeypadPage, NextKeypadPage, CircledCrossNotehead,
     BackSlantedNotehead, None},
    // Rare lengths and grace notes.
    {Note512th, Note256th, Note128th, Longa, TripleDot, GraceNote, SlashedGraceNote, PreBend,
     BracketsRoundNote, Slide, None, None, None, FirstKeypadPage, NextKeypadPage, None, None, None},
};

} // namespace

void KeypadPages::SetPage(int page) {
    if (page >= 0 && page < kPages) page_ = page;
}

// Only the button is checked. The page must be 0 to 4, which SetPage and ShowNextPage ensure for
// the page shown.
int KeypadPages::GetCommand(int page, int button) {
    return button >= 0 && button < kButtons ? kCommands[page][button] : None;
}
