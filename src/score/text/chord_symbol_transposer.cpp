#include "score/text/chord_symbol_transposer.h"

#include "core/maths.h"
#include "score/chords/xf_chord_tables.h"
#include "score/notes/accidental_memory.h"
#include "score/signatures/keys.h"
#include "score/text/chord_letters.h"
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

String GetWordFrom(const String& run, int index) {
    String word;
    for (int i = index; i < run.Length() && !IsSpaceChar(run.At(i)); ++i)
        word += PlainCharacter(run.At(i));
    return word;
}

constexpr int kSteps = 7;
constexpr int kOctave = 24; // in quarter tones, as all pitches here
constexpr int kSemitone = 2;
constexpr int kNaturals[kSteps] = {0, 4, 8, 10, 14, 18, 22}; // C to B

struct NoteName {
    int step; // above C
    int accidental;
};

struct NamedNote : NoteName {
    bool isBass;
    String behind; // the quality of a chord
};

// On that step where one accidental is enough, else on one beside it.
NoteName NameNote(int step, int pitch) {
    for (const int shift : {0, -1, 1}) {
        const int near = Modulo(step + shift, kSteps);
        const int accidental = Modulo(pitch - kNaturals[near] + kOctave / 2, kOctave) - kOctave / 2;
        if (accidental % kSemitone == 0 && std::abs(accidental) <= kSemitone)
            return {near, accidental};
    }
    return {Modulo(step, kSteps), 0}; // chords have no quarter tones
}

class ChordSymbolTransposer : public StyledStringCopier {
public:
    using Move = std::function<NoteName(const NamedNote&)>;
    ChordSymbolTransposer(const StyledString& source, Move move)
        : StyledStringCopier(PartSelection(), source), move_(std::move(move)) {}

private:
    bool Text(const String& run) override {
        isJapanese_ = Look().font == XFChordTables::kJapaneseFont;
        for (int i = 0; i < run.Length();) {
            const WChar character = PlainCharacter(run.At(i));
            const bool isSmall = isJapanese_ && isBass_ && character >= u'a';
            const auto letter = static_cast<WChar>(character - (isSmall ? kSmallLetters : 0));
            const int step = StepOfLetter(letter);
            // "Fine" and "Bass" are no chords.
            if (expectsNote_ && step >= 0 && IsChord(String(letter) + GetWordFrom(run, i + 1)))
                i = TransposeNote(run, i, step);
            else
                AppendRun(String(run.At(i++)));
            expectsNote_ = IsBeforeNote(character);
            isBass_ = character == u'/';
        }
        return false;
    }
    void NewLine() override {
        expectsNote_ = true;
        StyledStringCopier::NewLine();
    }

    int TransposeNote(const String& run, int index, int step) {
        const WChar page = run.At(index) - PlainCharacter(run.At(index));
        const WChar flat = isJapanese_ ? u'*' : u'b';
        const auto accidentalAt = [&](int at) {
            const WChar sign = PlainCharacter(run.At(at));
            return AccidentalOf(sign == flat ? u'b' : sign);
        };
        int accidental = 0;
        for (++index; accidentalAt(index) != 0; ++index)
            accidental += accidentalAt(index);
        const NoteName moved = move_({{step, accidental}, isBass_, GetWordFrom(run, index)});

        constexpr WChar letters[] = u"CDEFGAB";
        const int small = isJapanese_ && isBass_ ? kSmallLetters : 0;
        result_ += static_cast<WChar>(page + letters[moved.step] + small);
        if (moved.accidental != 0)
            result_ += static_cast<WChar>(page + (moved.accidental > 0 ? u'#' : flat));
        return index;
    }

    // The font of Japanese chords has small letters for basses, and a star for their flats.
    static constexpr int kSmallLetters = u'a' - u'A';

    Move move_;
    bool expectsNote_ = true;
    bool isBass_ = false;
    bool isJapanese_ = false;
};

NoteName TransposeNote(const NoteName& note, int steps, int quarterTones) {
    return NameNote(note.step + steps, kNaturals[note.step] + note.accidental + quarterTones);
}

// These have their root on a raised step: "F#dim7" leads to G minor in F major, too.
bool IsMinorOrDiminished(const String& quality) {
    constexpr const WChar* minor[] = {u"m", u"-", u"dim", u"o", u"}", u"\u00B0", u"\u00F8"};
    return !quality.StartsWith(u"ma") &&
           std::any_of(std::begin(minor), std::end(minor),
                       [&](const WChar* each) { return quality.StartsWith(each); });
}

// Far from its flats nobody writes C flat for a chord, but B. By how many steps the moved one has
// another name, which fits into the key.
int GetStepsIntoKey(const NamedNote& root, const NoteName& moved, int sharps) {
    const int accidental = moved.accidental / kSemitone;
    if (accidental == 0 || root.accidental != 0 || IsMinorOrDiminished(root.behind)) return 0;
    constexpr int fifthsAboveC[] = {0, 2, 4, -1, 1, 3, 5}; // C to B
    constexpr int lowest = -5, highest = 6;                // D flat to F sharp in C major
    const int place = fifthsAboveC[moved.step] + 7 * accidental - sharps;
    return place > highest ? 1 : place < lowest ? -1 : 0;
}

} // namespace

String TransposeChordSymbol(const StyledString& chord, int steps, int quarterTones,
                            std::optional<int> sharps) {
    int respelled = 0; // steps by which the root has another name; its bass goes with it
    const auto move = [&](const NamedNote& note) {
        if (note.isBass) return TransposeNote(note, steps + respelled, quarterTones);
        NoteName moved = TransposeNote(note, steps, quarterTones);
        const int intoKey = sharps ? GetStepsIntoKey(note, moved, *sharps) : 0;
        if (intoKey != 0) moved = TransposeNote(note, steps + intoKey, quarterTones);
        respelled = moved.step - note.step - steps;
        return moved;
    };
    return ChordSymbolTransposer(chord, move).Run();
}

String MoveChordSymbolWithinKey(const StyledString& chord, int steps, int sharps) {
    const auto inKey = [&](int step) {
        return AccidentalOfKeyWord(KeyAccidentalWord(sharps), step);
    };
    const auto move = [&](const NamedNote& note) {
        const int step = Modulo(note.step + steps, kSteps);
        const int beyondKey = note.accidental - inKey(note.step);
        return NameNote(step, kNaturals[step] + inKey(step) + beyondKey);
    };
    return ChordSymbolTransposer(chord, move).Run();
}
