#include "score/chords/chord_name.h"

#include "score/chords/chord_symbol_parser.h"
#include "score/chords/chord_type_table.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr int kSteps = 7;
constexpr int kOctave = 24; // in quarter tones

enum Accidental { kFlat, kNatural, kSharp, kAccidentals };

struct Spelling {
    int step; // above C
    Accidental accidental;
    int pitchClass;

    bool IsNamed(int otherStep, int otherAccidental) const {
        return step == otherStep && accidental == otherAccidental;
    }
};

constexpr Spelling kSpellings[] = {
    {0, kNatural, 0},  {0, kSharp, 2},    {1, kFlat, 2},     {1, kNatural, 4},  {1, kSharp, 6},
    {2, kFlat, 6},     {2, kNatural, 8},  {3, kNatural, 10}, {3, kSharp, 12},   {4, kFlat, 12},
    {4, kNatural, 14}, {4, kSharp, 16},   {5, kFlat, 16},    {5, kNatural, 18}, {5, kSharp, 20},
    {6, kFlat, 20},    {6, kNatural, 22},
};
constexpr int kSpellingCount = std::size(kSpellings);

constexpr int kPitchClasses[kSteps][kAccidentals] = {
    {22, 0, 2}, {2, 4, 6}, {6, 8, 10}, {8, 10, 12}, {12, 14, 16}, {16, 18, 20}, {20, 22, 0}};

int Wrap(int value, int size) {
    return (value % size + size) % size;
}

bool IsSpelling(int index) {
    return index >= 0 && index < kSpellingCount;
}

int PitchClassOf(int spelling) {
    return IsSpelling(spelling) ? kSpellings[spelling].pitchClass : 0;
}

int FindSpelling(int step, int accidental) {
    for (int i = 0; i < kSpellingCount; ++i)
        if (kSpellings[i].IsNamed(step, accidental)) return i;
    // C flat, F flat, E sharp and B sharp go by the names of their neighbours.
    return FindSpelling(Wrap(accidental == kFlat ? step - 1 : step + 1, kSteps), kNatural);
}

// -1 for a text that names no note.
int FindNote(const String& name) {
    constexpr struct {
        const WChar* name;
        const WChar* respelt;
    } respellings[] = {{u"Fb", u"E"}, {u"Cb", u"B"}, {u"E#", u"F"}, {u"B#", u"C"}};

    const StringList& names = ChordTypeTable::Get().GetNoteNames();
    const auto found = std::find(names.begin(), names.end(), name);
    if (found != names.end()) return static_cast<int>(found - names.begin());
    for (const auto& each : respellings)
        if (name.Equals(each.name)) return FindNote(each.respelt);
    return -1;
}

String NameOf(int spelling) {
    const StringList& names = ChordTypeTable::Get().GetNoteNames();
    return spelling >= 0 && spelling < names.Count() ? names[spelling] : String();
}

} // namespace

int ChordName::GetRootPitchClass() const {
    return PitchClassOf(root_);
}

int ChordName::GetBassPitchClass() const {
    return PitchClassOf(bass_);
}

String ChordName::GetText() const {
    return GetTextWithSuffix(ChordTypeTable::Get().GetSuffix(quality_));
}

String ChordName::GetTextWithSuffix(const String& suffix) const {
    if (!IsValid()) return {};
    const String bass = bass_ == root_ ? String() : NameOf(bass_);
    return NameOf(root_) + suffix + (bass.IsEmpty() ? bass : u"/"_s + bass);
}

String ChordName::Parse(const String& text) {
    const ChordSymbolParser parser(text);
    const int root = parser.IsRootFound() ? FindNote(parser.GetRoot().GetText()) : -1;
    isRootRecognised_ = root >= 0;
    root_ = std::max(root, 0);
    const int bass = FindNote(parser.GetBass().GetText());
    bass_ = bass >= 0 ? bass : root_;

    quality_ = ChordTypeTable::Get().FindBySuffix(parser.GetSuffix());
    isQualityRecognised_ = quality_ >= 0;
    if (!isQualityRecognised_) quality_ = XFChordTypeToQuality(parser.GetXFType());
    return parser.GetSuffix();
}

void ChordName::Transpose(int steps, int quarterTones) {
    if (root_ >= 0) root_ = TransposeSpelling(root_, steps, quarterTones);
    if (bass_ >= 0) bass_ = TransposeSpelling(bass_, steps, quarterTones);
}

int ChordName::TransposeSpelling(int spelling, int steps, int quarterTones) {
    if (!IsSpelling(spelling)) return 0;
    const int step = Wrap(kSpellings[spelling].step + steps, kSteps);
    const int pitchClass = Wrap(kSpellings[spelling].pitchClass + quarterTones, kOctave);
    for (const int shift : {0, -1, 1}) {
        const int letter = Wrap(step + shift, kSteps);
        const int* const pitches = kPitchClasses[letter];
        const int* const match = std::find(pitches, pitches + kAccidentals, pitchClass);
        if (match != pitches + kAccidentals)
            return FindSpelling(letter, static_cast<int>(match - pitches));
    }
    return 0;
}
