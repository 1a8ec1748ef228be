#pragma once

#include "score/housestyle/music_symbol.h"
#include "score/housestyle/symbol_list.h"
#include "score/options/music_options.h"
#include "score/parts/part_selection.h"

#include <algorithm>

class HouseStyle;
class Music;
class NoteStyle;
class PenStyle;

// What the drawing of notes needs of a score's engraving rules and house style, for one part.
// Looked up once for a whole page: pens and symbols are asked for at every note.
class EngravingStyles {
public:
    EngravingStyles(const Music& music, const PartSelection& part);

    const PartSelection& GetPart() const { return part_; }
    const MusicOptions& Rules() const { return rules_; }
    const HouseStyle& House() const { return house_; }
    const Symbol& GetSymbol(int number) const { return symbols_.At(number); }
    const SymbolExtents& Extents(const Symbol& symbol) const { return symbol.GetExtents(part_); }

    const PenStyle* StavePen() const { return stavePen_; }
    const PenStyle* StemPen() const { return stemPen_; }
    const PenStyle* LegerLinePen() const { return legerLinePen_; }
    int StemWidth() const { return stemWidth_; }
    int BeamThickness() const { return beamThickness_; }
    // Between the middles of two beams of a group.
    int BeamDistance() const { return beamDistance_; }
    // How far ledger lines stick out beside something of that width.
    int LegerLineProtrusion(int width) const {
        return rules_.GetLegerLineProtrusion() * width / 100;
    }

    // Lengths at a size (SizeBits).
    int Scale(int length, uint8_t size) const {
        return size == 0 ? length : rules_.ScaleForSize(part_, length, size);
    }
    int Unscale(int length, uint8_t size) const {
        const int full = rules_.GetScaleFactor(part_, 0);
        return size == 0 ? length : length * full / std::max(rules_.GetScaleFactor(part_, size), 1);
    }

private:
    PartSelection part_;
    const MusicOptions& rules_;
    const HouseStyle& house_;
    const SymbolList& symbols_;
    const PenStyle* stavePen_;
    const PenStyle* stemPen_;
    const PenStyle* legerLinePen_;
    int stemWidth_;
    int beamThickness_;
    int beamDistance_;
};
