#pragma once

#include "exchange/midi/notation/lsf_chords.h"
#include "score/engraving/engraving_styles.h"

class BarRest;
class Music;
class PartEnableable;
class SymbolItem;
class Text;

// Works out what XF MIDI files say about the notation of a score.
class LSFConverter {
public:
    // Texts are written in the code page.
    LSFConverter(const Music& music, int codePage);
    // The first bars; the place before the music counts as one.
    LSFScore Convert(int barCount);

private:
    void ConvertSystemStave(LSFScore& score) const;
    void ConvertSystemItem(const Item& item, int bar, LSFScore& score, LSFBar& staveBar) const;
    void ConvertStave(int index, LSFStave& out) const;
    void ConvertBar(const Stave& stave, int index, std::span<const LSFOctave> octaves,
                    LSFStave& out) const;
    void ConvertItem(const Item& item, LSFChords& chords, std::span<const LSFOctave> octaves,
                     LSFBar& out) const;
    void ConvertText(const Text& text, LSFChords& chords, LSFBar& out) const;
    void ConvertBarRest(const BarRest& rest, LSFBar& out) const;
    void ConvertSymbol(const SymbolItem& symbol, LSFChords& chords, LSFBar& out) const;

    const Music& music_;
    const int codePage_;
    const EngravingStyles styles_;
};
