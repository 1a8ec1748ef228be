#pragma once

#include "core/text/utf16_string.h"
#include "score/chords/xf_chord_tables.h"

#include <vector>

// Takes a typed chord symbol apart: "F#m7/C#" has the root F#, the suffix "m7" and the bass C#.
class ChordSymbolParser {
public:
    struct Note {
        int note = 0; // 1 for C to 7 for B; 0: none
        int accidental = kXFNatural;

        String GetText() const; // "Bb"; empty without a note
        uint8_t GetXFByte() const { return static_cast<uint8_t>(accidental << 4 | note); }
        bool operator==(const Note&) const = default;
    };

    // Japanese chord fonts have characters of their own.
    explicit ChordSymbolParser(const String& text, bool isJapanese = false);

    bool IsRootFound() const { return isRootFound_; }
    const Note& GetRoot() const { return root_; }
    const Note& GetBass() const { return bass_; } // the root, unless another one is named
    const String& GetSuffix() const { return suffix_; }
    int GetXFType() const { return type_; }
    // What XF MIDI files hold of it; empty without a root.
    std::vector<uint8_t> GetXFData() const;

private:
    void Parse(String text);
    bool ParseNoChord(const String& text);
    void ParseBass(String& text);
    bool ParseNote(const String& text, Note& note, String& rest) const;

    bool isJapanese_;
    Note root_;
    Note bass_;
    bool isRootFound_ = false;
    String suffix_;
    int type_ = 0;
};

// Whether the data of a meta event of a sequencer name a chord.
bool IsXFChordData(const std::vector<uint8_t>& data);
