#include "view/commands/keypad_commands.h"

#include "score/note_properties.h"

#include <algorithm>
#include <iterator>

namespace {

using namespace NoteProperty;

struct KeypadCommand {
    int property;
    int value;
    int command;
};

constexpr KeypadCommand kKeypadCommands[] = {
    {Voice, 1, 464},
    {Voice, 2, 465},
    {Voice, 4, 466},
    {Voice, 8, 467},
    {Duration, 1, 449},
    {Duration, 2, 448},
    {Duration, 3, 422},
    {Duration, 4, 423},
    {Duration, 5, 420},
    {Duration, 6, 419},
    {Duration, 7, 421},
    {Duration, 8, 416},
    {Duration, 9, 417},
    {Duration, 10, 418},
    {Duration, 11, 424},
    {Duration, 12, 425},
    {Rest, 1, 446},
    {Rest, 2, 369},
    {Accidental, -5, 412},
    {Accidental, -4, 408},
    {Accidental, -3, 414},
    {Accidental, -2, 404},
    {Accidental, -1, 411},
    {Accidental, 0, 405},
    {Accidental, 1, 410},
    {Accidental, 2, 406},
    {Accidental, 3, 413},
    {Accidental, 4, 407},
    {Accidental, 5, 409},
    {BracketedAccidental, 1, 415},
    {Tied, 1, 457},
    {Slide, 1, 461},
    {Articulations, 1, 458},
    {Articulations, 2, 393},
    {Articulations, 4, 397},
    {Articulations, 8, 395},
    {Articulations, 16, 394},
    {Articulations, 32, 392},
    {Articulations, 64, 396},
    {Articulations, 128, 403},
    {Articulations, 256, 398},
    {Articulations, 512, 399},
    {Articulations, 1024, 400},
    {Articulations, 2048, 459},
    {FurtherMarks, 4096, 402},
    {FurtherMarks, 8192, 391},
    {FurtherMarks, 16384, 401},
    {FurtherMarks, 32768, 460},
    {Dots, 1, 426},
    {Dots, 2, 427},
    {Dots, 3, 428},
    {Beam, 0, 438},
    {Beam, 1, 435},
    {Beam, 2, 436},
    {Beam, 3, 434},
    {Beam, 4, 437},
    {Flip, 1, 207},
    {ZStem, 1, 445},
    {TwoNoteTremolo, 1, 439},
    {CueSize, 1, 447},
    {WideOption, 1, 462},
    {TremoloStrokes, 1, 440},
    {TremoloStrokes, 2, 441},
    {TremoloStrokes, 3, 442},
    {TremoloStrokes, 4, 443},
    {TremoloStrokes, 5, 444},
    {Notehead, 0, 452},
    {Notehead, 1, 429},
    {Notehead, 2, 430},
    {Notehead, 6, 433},
    {Notehead, 8, 431},
    {Notehead, 9, 432},
    {GraceSettings, 3, 981},
    {GraceSettings, 7, 982},
    {GraceSettings, 11, 463},
};

constexpr ItemTypeSet kSwitches{Rest,          BracketedAccidental, Tied,           Slide,
                                Articulations, FurtherMarks,        TwoNoteTremolo, CueSize,
                                WideOption};

constexpr int kFirstAccidental = 404;
constexpr int kLastAccidental = 414;
constexpr int kNoteInputCommands[] = {449, 448, 422, 423, 420, 419, 421, 416, 417, 418,
                                      424, 425, 369, 982, 981, 463, 426, 427, 428, 446};

} // namespace

std::vector<ItemCreateSpec> GetKeypadValues(int command) {
    std::vector<ItemCreateSpec> values;
    for (const KeypadCommand& each : kKeypadCommands) {
        if (each.command != command) continue;
        values.push_back(kSwitches.Contains(each.property)
                             ? ItemCreateSpec::FromSwitches(each.property, each.value)
                             : ItemCreateSpec::FromInteger(each.property, each.value));
    }
    return values;
}

bool StartsNoteInput(int command) {
    return (command >= kFirstAccidental && command <= kLastAccidental) ||
           std::find(std::begin(kNoteInputCommands), std::end(kNoteInputCommands), command) !=
               std::end(kNoteInputCommands);
}
