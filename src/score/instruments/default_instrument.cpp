/*
 * Fills an instrument's defaults from one node of a tree and answers questions about its names,
 * transposition and range. The constructor does all the reading and supplies a fallback for
 * settings that the node lacks; the other methods only calculate from the stored fields. Keys and
 * chromatic intervals are doubled when read, so pitches and intervals count in quarter tones from
 * then on. The free functions for names work on plain strings and are shared by the methods that
 * return shortened or cleaned names.
 */
#include "score/instruments/default_instrument.h"

#include "core/tree/tree_node.h"
#include "score/instruments/bracket_kind.h"
#include "score/notes/note.h"
#include "score/signatures/transposition.h"

#include <cstdlib>
#include <iterator>

namespace {

// GlissType values serve as indices here, so the order has to follow the enum.
constexpr const WChar* kGlissNames[] = {u"NOGLISS",    u"DEFAULT",    u"CHROMATIC",
                                        u"WHITENOTES", u"BLACKNOTES", u"CONTINUOUS"};

constexpr int kHighestKey = 127; // of MIDI

// Key 60 becomes 120. The highest key, 127, gives 254 and still fits the byte.
uint8_t PitchOf(int key) {
    return static_cast<uint8_t>(2 * key);
}

// Instruments without settings of their own stand at slightly different places, as players do.
int Spread(int from, int count) {
    // From the first value up to from + count - 1: Spread(-30, 60) gives -30 to 29. It is called
    // as an argument, so it draws a random number even when the node has its own setting.
    return from + std::rand() % count;
}

DefaultInstrument::Kind KindOf(const TreeNode& node) {
    using Kind = DefaultInstrument::Kind;
    // The first flag that is set wins, should a node have several.
    if (node.GetBool(u"UnnamedTreble")) return Kind::UnnamedTreble;
    if (node.GetBool(u"UnnamedBass")) return Kind::UnnamedBass;
    if (node.GetBool(u"UnnamedDrum")) return Kind::UnnamedDrum;
    return node.GetBool(u"DefaultMultiStave") ? Kind::DefaultMultiStave : Kind::None;
}

} // namespace

const WChar* GlissTypeName(GlissType type) {
    return kGlissNames[static_cast<size_t>(type)];
}

GlissType GlissTypeFromName(const String& name) {
    for (size_t i = 0; i < std::size(kGlissNames); ++i)
        if (name == kGlissNames[i]) return static_cast<GlissType>(i);
    // An unknown name ends up here, whereas the constructor passes CHROMATIC when the node has no
    // GlissType.
    return GlissType::Default;
}

String CleanInstrumentName(const String& name) {
    // A line break in a name is spelt as three characters: backslash, n, backslash.
    return name.RemoveChar(u'~').Replace(u"\\n\\", u" ");
}

String BaseInstrumentName(const String& name) {
    // "Horn [in F]" becomes "Horn": the text from the bracket on goes, and so do the spaces before
    // it. A name that starts with the bracket becomes empty.
    int end = name.FindFirst(u'[');
    if (end < 0) return name;
    while (end > 0 && name.At(end - 1) == u' ')
        --end;
    return name.First(end);
}

// Members are initialised in the order of their declaration, so clef has to be declared before
// otherClef, which falls back on it.
DefaultInstrument::DefaultInstrument(const TreeNode& node)
    : numStaves(node.GetInt(u"NumStaves", 1)), staveType(node.GetString(u"StaveType")),
      otherStaveType(node.GetString(u"OtherStaveType")),
      clef(node.GetString(u"Clef", u"clef.treble")), otherClef(node.GetString(u"OtherClef", clef)),
      partClef(node.GetString(u"PartClef")), smallStaves(node.GetBool(u"SmallStaves")),
      bracketGroup(FindBracketKind(node.GetString(u"BracketGroup"))),
      topNote(PitchOf(node.GetInt(u"TopNote", kHighestKey))),
      bottomNote(PitchOf(node.GetInt(u"BottomNote"))),
      glissType(GlissTypeFromName(node.GetString(u"GlissType", u"CHROMATIC"))),
      partDiat(static_cast<int16_t>(node.GetInt(u"PartDiat"))),
      partChrom2(static_cast<int16_t>(2 * node.GetInt(u"PartChrom"))),
      scoreDiat(static_cast<int16_t>(node.GetInt(u"ScoreDiat"))),
      scoreChrom2(static_cast<int16_t>(2 * node.GetInt(u"ScoreChrom"))),
      program(static_cast<int8_t>(node.GetInt(u"Program", -1))),
      pan(static_cast<int8_t>(node.GetInt(u"Pan", Spread(-30, 60)))),
      balance(static_cast<uint8_t>(node.GetInt(u"Balance", Spread(92, 16)))),
      distance(static_cast<uint8_t>(node.GetInt(u"Distance", Spread(80, 40)))),
      maxDetune(static_cast<uint8_t>(node.GetInt(u"MaxDetune"))), kind(KindOf(node)),
      isDefault(node.GetBool(u"Default")), isReal(node.GetString(u"NOT_REAL") != u"NOT_REAL"),
      isObsolete(node.GetString(u"OBSOLETE") == u"OBSOLETE"),
      isCommon(node.GetString(u"Common").EqualsNoCase(u"y")), useNativeNames(false),
      selectedByDefault(node.GetString(u"SelectedByDefault") == u"TRUE"), name_(node.Value()),
      inMIDIFile_(static_cast<uint8_t>(node.GetInt(u"InMIDIFile", 100))) {
    // Set in the body, once isReal and the outer notes are known. The fallback is halved because
    // PitchOf doubles it again: 254 goes in as key 127 and comes out as 254. Instruments that
    // aren't real get 0.
    comfTopNote = isReal ? PitchOf(node.GetInt(u"ComfortableTopNote", topNote / 2)) : 0;
    comfBottomNote = isReal ? PitchOf(node.GetInt(u"ComfortableBottomNote", bottomNote / 2)) : 0;

    names_[0] = {node.GetString(u"FullName"), node.GetString(u"ShortName"),
                 node.GetString(u"DialogName")};
    names_[1] = {node.GetString(u"NativeFullName"), node.GetString(u"NativeShortName"),
                 node.GetString(u"NativeDialogName")};
    // Runs after both sets of names are filled: a missing dialog name takes the full name of the
    // same set.
    for (Names& names : names_)
        if (names.dialog.IsEmpty()) names.dialog = names.full;
}

String DefaultInstrument::GetBaseName() const {
    return BaseInstrumentName(GetFullName());
}

String DefaultInstrument::GetPlainFullName() const {
    return CleanInstrumentName(GetFullName());
}

String DefaultInstrument::GetPlainBaseName() const {
    // Cleaned before it is cut, so that a line break just before the bracket has become a space
    // and is trimmed, too.
    return BaseInstrumentName(GetPlainFullName());
}

TransposingInterval DefaultInstrument::GetIntervalOfPlayer() const {
    return {partDiat, partChrom2};
}

TransposingInterval DefaultInstrument::GetIntervalInScore() const {
    // A part clef that differs from the score's adds an octave to the player's interval: 1 step
    // and 4 quarter tones become 8 and 28.
    if (partClef.IsEmpty() || partClef == clef) return GetIntervalOfPlayer();
    return {static_cast<int16_t>(partDiat + kStepsInOctave),
            static_cast<int16_t>(partChrom2 + kQuarterTonesInOctave)};
}

// Rates how well an instrument suits music between two pitches; higher is better, and the result
// can be negative. Both pitches have to be doubled keys, as topNote and bottomNote are.
int DefaultInstrument::RangeScore(int lowest, int highest) const {
    constexpr int outsideRange = 40;
    // Unused range costs points, too, at the top half as many as at the bottom. For an instrument
    // from 100 to 200 with inMIDIFile_ at 100, music from 110 to 190 scores 100 - 5 - 10 = 85.
    int score = inMIDIFile_ - std::abs(highest - topNote) / 2 - std::abs(lowest - bottomNote);
    // Each end out of range costs 40 more: with 210 as the highest pitch, the same example drops
    // to 45.
    if (lowest < bottomNote) score -= outsideRange;
    if (highest > topNote) score -= outsideRange;
    return score;
}
