#pragma once

#include "score/music_callback.h"
#include "score/parts/part_selection.h"

#include <cstdint>

class Bar;
class Music;
class MusicOptions;
class Symbol;

// Sizes that items are drawn in, combined: the engraving rules have a factor for each combination.
enum SizeBits : uint8_t { SmallStaveSize = 0x01, CueSize = 0x02, GraceSize = 0x04 };

// Converts between an item's own coordinates and the page: knows the part, the bar, the origin and
// the size in force. Layout uses it without a surface; MusicPainter draws with it.
//
// All lengths are in 1/32 spaces, and y grows upwards everywhere: surfaces flip it.
class DrawingContext : public MusicCallback {
public:
    explicit DrawingContext(const PartSelection& part) : part_(part) {}

    // Takes over the music's engraving rules; null leaves none.
    virtual void AttachMusic(Music* music);

    const PartSelection& GetPart() const { return part_; }
    virtual void SetPart(const PartSelection& part) { part_ = part; }
    const MusicOptions* GetEngravingRules() const { return rules_; }
    void SetEngravingRules(const MusicOptions* rules) { rules_ = rules; }
    const Bar* GetBar() const { return bar_; }
    void SetBar(const Bar* bar) { bar_ = bar; }

    // Where coordinates start. Without an x origin, x is the page's.
    void SetXOrigin(int x, uint8_t sizeBits);
    void ClearXOrigin();
    bool HasXOrigin() const { return hasXOrigin_; }
    void SetYOrigin(int y, uint8_t size);
    void ClearYOrigin() { SetYOrigin(0, 0); }
    int16_t GetYOrigin() const { return yOrigin_; }
    uint8_t GetYSize() const { return ySize_; }
    // Moves the y origin by a length at the size in force; answers the length on the page.
    int AdvanceYOrigin(int length);

    uint8_t GetSizeIndex() const { return xSize_; }
    void AddSizeBits(uint8_t bits) { xSize_ |= bits; }
    void ClearSizeBits() { xSize_ &= ~(CueSize | GraceSize); }

    int ConvertX(int x) const { return hasXOrigin_ ? ScaleLength(x) + xOrigin_ : x; }
    int ConvertY(int y) const { return Scale(y, ySize_) + yOrigin_; }
    // Converts both corners; the first may be any of the four.
    void ConvertRect(int& x0, int& y0, int& x1, int& y1) const;

    // Lengths at a size: the one in force, a given one, or the stave's with further bits.
    int ScaleLength(int length) const { return Scale(length, xSize_); }
    int UnscaleLength(int length) const { return Unscale(length, xSize_); }

    // Edges of a symbol's box at the size in force.
    int GetSymbolWidth(const Symbol& symbol) const;
    int GetSymbolLeft(const Symbol& symbol) const;
    int GetSymbolRight(const Symbol& symbol) const;
    int GetSymbolTop(const Symbol& symbol) const;

protected:
    int Scale(int length, uint8_t size) const;
    int Unscale(int length, uint8_t size) const;

private:
    PartSelection part_;
    const MusicOptions* rules_ = nullptr;
    const Bar* bar_ = nullptr;
    int16_t xOrigin_ = 0;
    int16_t yOrigin_ = 0;
    uint8_t xSize_ = 0;
    uint8_t ySize_ = 0;
    bool hasXOrigin_ = false;
};
