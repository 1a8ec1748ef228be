#include "score/text/chord_symbol_transposer.h"

#include "score/chords/note_spelling.h"
#include "score/text/chord_letters.h"
#include "score/text/styled_string_copier.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <utility>

namespace {

constexpr WChar kSymbolPage = 0xF000; // characters of symbol fonts stand there
constexpr WChar kFlatSign = 0x266D;
constexpr WChar kSharpSign = 0x266F;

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

// Two chords may stand in one text: "Ab13,C7".
bool IsBeforeNote(WChar character) {
    constexpr WChar signs[] = {u'/', u'(', u'[', u',', u';', u'|'};
    return IsSpaceChar(character) ||
           std::find(std::begin(signs), std::end(signs), character) != std::end(signs);
}

// The word that begins here is no name of a note: "Fine", "Bass".
bool IsWord(const String& run, int index) {
    String word;
    for (int i = index; i < run.Length() && !IsSpaceChar(run.At(i)); ++i)
        word += PlainCharacter(run.At(i));
    return !IsChord(word);
}

class ChordSymbolTransposer : public StyledStringCopier {
public:
    using Move = std::function<int(int)>; // of a NoteSpelling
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
            expectsNote_ = IsBeforeNote(character);
        }
        return false;
    }
    void NewLine() override {
        expectsNote_ = true;
        StyledStringCopier::NewLine();
    }

    int TransposeNote(const String& run, int index, int step) {
        const WChar page = run.At(index) - PlainCharacter(run.At(index));
        int accidental = 0;
        for (++index; AccidentalOf(PlainCharacter(run.At(index))) != 0; ++index)
            accidental += AccidentalOf(PlainCharacter(run.At(index)));
        const int moved = move_(NoteSpelling::FromNote(step, accidental));

        constexpr WChar letters[] = u"CDEFGAB";
        constexpr WChar signs[] = u"b#";
        result_ += static_cast<WChar>(page + letters[NoteSpelling::GetStep(moved)]);
        const int sign = NoteSpelling::GetAccidental(moved);
        if (sign != 0) result_ += static_cast<WChar>(page + signs[sign > 0]);
        return index;
    }

    Move move_;
    bool expectsNote_ = true;
};

} // namespace

String TransposeChordSymbol(const StyledString& chord, int steps, int quarterTones) {
    return ChordSymbolTransposer(
               chord, [&](int note) { return NoteSpelling::Transpose(note, steps, quarterTones); })
        .Run();
}

String MoveChordSymbolWithinKey(const StyledString& chord, int steps, int sharps) {
    return ChordSymbolTransposer(
               chord, [&](int note) { return NoteSpelling::MoveWithinKey(note, steps, sharps); })
        .Run();
}
