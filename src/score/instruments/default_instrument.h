#pragma once

#include "core/text/text.h"

#include <cstdint>

class TreeNode;
struct BracketKind;
struct TransposingInterval;

// How a performer slides from note to note. The names stand in score files.
enum class GlissType : int32_t { None, Default, Chromatic, WhiteNotes, BlackNotes, Continuous };
const WChar* GlissTypeName(GlissType type);
GlissType GlissTypeFromName(const String& name); // Default for an unknown name

// An instrument that the program knows: what a new instrument of a score starts with. Pitches are
// in quarter tones, as notes have them; transpositions are sounding minus written.
class DefaultInstrument {
public:
    enum class Kind : uint8_t { None, UnnamedTreble, UnnamedBass, UnnamedDrum, DefaultMultiStave };

    explicit DefaultInstrument(const TreeNode& node);

    // Identifies the entry: scores keep it.
    const String& GetName() const { return name_; }
    // As the user sees them. "~" stands before an accidental, "\n\" breaks the line.
    const String& GetFullName() const { return names_[useNativeNames].full; }
    const String& GetShortName() const { return names_[useNativeNames].shortName; }
    const String& GetDialogName() const { return names_[useNativeNames].dialog; }
    String GetBaseName() const; // without what stands in brackets at its end
    String GetPlainFullName() const;
    String GetPlainBaseName() const;

    // Staves.
    int numStaves;
    String staveType;      // by name
    String otherStaveType; // of the further staves, which show the same notes; empty: alike
    String clef;           // identifiers of clef styles
    String otherClef;      // of the further staves
    String partClef;       // empty: the same as in the score
    bool smallStaves;
    const BracketKind* bracketGroup;

    uint8_t topNote;
    uint8_t bottomNote;
    uint8_t comfTopNote;
    uint8_t comfBottomNote;
    GlissType glissType;
    int16_t partDiat; // shown transposed
    int16_t partChrom2;
    int16_t scoreDiat; // at concert pitch
    int16_t scoreChrom2;

    // Playback.
    int8_t program; // of General MIDI, 0 to 127; -1 for drums and others without
    int8_t pan;
    uint8_t balance;
    uint8_t distance;
    uint8_t maxDetune;

    Kind kind;
    bool isDefault;
    bool isReal; // somebody can play it
    bool isObsolete;
    bool isCommon;
    bool useNativeNames;
    bool selectedByDefault;

    // Sounding minus written, as the player reads it and as the score shows it transposed. In the
    // bass clef of a score, notes are written an octave below those of a part in the treble clef.
    TransposingInterval GetIntervalOfPlayer() const;
    TransposingInterval GetIntervalInScore() const;

    // Tablature below the notes: the player reads both, and sounds once.
    bool RepeatsNotesOn(int stave) const { return stave > 0 && otherStaveType.IsNotEmpty(); }

    // How well it suits a track of a MIDI file with that range.
    int RangeScore(int lowest, int highest) const;

private:
    struct Names {
        String full;
        String shortName;
        String dialog;
    };

    String name_;
    Names names_[2]; // plain, and in the user's language
    uint8_t inMIDIFile_;
};

// Without the marks that names hold for drawing: "Clarinet in B~b" is "Clarinet in Bb".
String CleanInstrumentName(const String& name);
// Without brackets at the end: "Piano [treble staff]" is "Piano".
String BaseInstrumentName(const String& name);
