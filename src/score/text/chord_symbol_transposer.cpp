#include "score/text/chord_symbol_transposer.h"

#include "score/accidental_memory.h"
#include "score/note.h"
#include "score/signatures/keys.h"
#include "score/text/styled_string_copier.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <iterator>
#include <utility>

namespace {

constexpr WChar kSymbolPage = 0xF000; // characters of symbol fonts stand there
constexpr WChar kFlatSign = 0x266D;
constexpr WChar kSharpSign = 0x266F;
constexpr int kDoubleAccidental = 4; // in quarter tones
constexpr int kOctaveOfRoots = 4 * kStepsInOctave;

WChar PlainCharacter(WChar character) {
    return character >> 8 == kSymbolPage >> 8 ? character & 0xFF : character;
}

// The step above C; -1 for a character that names no note.
int StepOfLetter(WChar letter) {
    constexpr int aboveC[] = {5, 6, 0, 1, 2, 3, 4}; // A to G
    return letter >= u'A' && letter <= u'G' ? aboveC[letter - u'A'] : -1;
}

int AccidentalOf(WChar character) {
    switch (character) {
    case u'#':
    case kSharpSign:
        return 2;
    case u'b':
    case kFlatSign:
        return -2;
    default:
        return 0;
    }
}

// "Fine" is no chord of F: only these letters follow a note's name.
bool IsWord(const String& run, int index) {
    constexpr WChar qualities[] = u"abdmos"; // add, aug, flat, dim, maj, min, omit, sus
    const WChar next = PlainCharacter(run.At(index + 1));
    const bool isSmallLetter = next >= u'a' && next <= u'z';
    return isSmallLetter && std::find(qualities, std::end(qualities), next) == std::end(qualities);
}

// The spelling of a note name, in the characters that the old one used.
struct NoteName {
    int step;
    int accidental;

    void Transpose(int steps, int quarterTones) {
        const int pitch = NaturalPitch(kOctaveOfRoots + step) + accidental + quarterTones;
        int newStep = kOctaveOfRoots + step + steps;
        accidental = pitch - NaturalPitch(newStep);
        if (std::abs(accidental) > kDoubleAccidental) {
            newStep = StepOfPitch(pitch);
            accidental = pitch - NaturalPitch(newStep);
        }
        step = newStep % kStepsInOctave;
    }

    // Keeps what the note has beyond the key.
    void MoveWithinKey(int steps, uint32_t keyWord) {
        accidental -= AccidentalOfKeyWord(keyWord, step);
        step = (kOctaveOfRoots + step + steps) % kStepsInOctave;
        accidental += AccidentalOfKeyWord(keyWord, step);
    }
};

class ChordSymbolTransposer : public StyledStringCopier {
public:
    using Move = std::function<void(NoteName&)>;
    ChordSymbolTransposer(const StyledString& source, Move move)
        : StyledStringCopier(PartSelection(), source), move_(std::move(move)) {}

private:
    bool Text(const String& run) override {
        for (int i = 0; i < run.Length();) {
            const WChar character = PlainCharacter(run.At(i));
            const int step = StepOfLetter(character);
            if (expectsNote_ && step >= 0 && !IsWord(run, i))
                i = TransposeNote(run, i, step);
            else
                AppendRun(String(run.At(i++)));
            expectsNote_ = character == u'/' || character == u'(' || IsSpaceChar(character);
        }
        return false;
    }
    void NewLine() override {
        expectsNote_ = true;
        StyledStringCopier::NewLine();
    }

    int TransposeNote(const String& run, int index, int step) {
        const WChar page = run.At(index) - PlainCharacter(run.At(index));
        NoteName note{step, 0};
        for (++index; AccidentalOf(PlainCharacter(run.At(index))) != 0; ++index)
            note.accidental += AccidentalOf(PlainCharacter(run.At(index)));
        move_(note);

        constexpr WChar letters[] = u"CDEFGAB";
        result_ += static_cast<WChar>(page + letters[note.step]);
        const WChar sign = note.accidental > 0 ? u'#' : u'b';
        for (int left = std::abs(note.accidental) / 2; left > 0; --left)
            result_ += static_cast<WChar>(page + sign);
        return index;
    }

    Move move_;
    bool expectsNote_ = true;
};

} // namespace

String TransposeChordSymbol(const StyledString& chord, int steps, int quarterTones) {
    const int octaves = steps / kStepsInOctave;
    return ChordSymbolTransposer(chord, [&](NoteName& note) {
               note.Transpose(steps % kStepsInOctave,
                              quarterTones - octaves * kQuarterTonesInOctave);
           }).Run();
}

String MoveChordSymbolWithinKey(const StyledString& chord, int steps, int sharps) {
    const uint32_t key = KeyAccidentalWord(sharps, 0);
    return ChordSymbolTransposer(chord, [&](NoteName& note) {
               note.MoveWithinKey(steps % kStepsInOctave, key);
           }).Run();
}
