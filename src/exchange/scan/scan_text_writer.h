/*
 * Declares the writer that puts the texts of one stave into the score. Write adds its items at
 * once, while fingerings are kept between calls until PlaceFingerings is told where their chord
 * is. The writer holds a reference to the music, which must outlive it.
 */
#pragma once

#include "exchange/scan/scan_bytes.h"
#include "exchange/scan/scan_file.h"
#include "score/music.h"

#include <vector>

class StyleId;

// Words, chord symbols and fingerings of a stave, and what stands on the page around it.
class ScanTextWriter {
public:
    ScanTextWriter(Music& music, int stave, int version)
        : music_(music), stave_(stave), version_(version) {}

    void Write(const ScanRecord& record, const BarPlace& place);
    // Fingerings wait for their chord.
    void ReadFingering(const ScanRecord& record);
    void PlaceFingerings(const BarPlace& place);

private:
    void WriteWords(const StyleId& style, ScanBytes bytes, const BarPlace& place);
    void WriteLyric(const StyleId& style, ScanBytes bytes, const BarPlace& place);
    void WritePageText(const StyleId& style, ScanBytes bytes, const BarPlace& place);
    void WriteChordSymbol(const ScanRecord& record, const BarPlace& place);
    // Moves the reader on by one byte, so each call reads the next offset.
    int16_t ReadHalfMillimetres(ScanBytes& bytes) const;
    int16_t ToUnits(int mm) const;
    // Takes the rest of the record; nothing can be read after it.
    String ReadWords(ScanBytes& bytes) const;
    void AddText(int stave, const StyleId& style, const String& words, const BarPlace& place,
                 int dx, int dy) const;

    Music& music_;
    int stave_;
    int version_;
    std::vector<String> fingerings_;
};
