#pragma once

#include "score/music_callback.h"
#include "score/part_selection.h"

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
    explicit DrawingContext(const PartSelection& part) : m_part(part) {}

    virtual bool IsDrawing() const { return false; }
    // Takes over the music's engraving rules; null leaves none.
    virtual void AttachMusic(Music* music);

    const PartSelection& GetPart() const { return m_part; }
    virtual void SetPart(const PartSelection& part) { m_part = part; }
    const MusicOptions* GetEngravingRules() const { return m_rules; }
    void SetEngravingRules(const MusicOptions* rules) { m_rules = rules; }
    const Bar* GetBar() const { return m_bar; }
    void SetBar(const Bar* bar) { m_bar = bar; }

    // Where coordinates start. Without an x origin, x is the page's.
    void SetXOrigin(int x, uint8_t sizeBits);
    void ClearXOrigin();
    void SetYOrigin(int y, uint8_t size);
    void ClearYOrigin() { SetYOrigin(0, 0); }
    int16_t GetYOrigin() const { return m_yOrigin; }
    uint8_t GetYSize() const { return m_ySize; }
    // Moves the y origin by a length at the size in force; answers the length on the page.
    int AdvanceYOrigin(int length);

    uint8_t GetSizeIndex() const { return m_xSize; }
    void AddSizeBits(uint8_t bits) { m_xSize |= bits; }
    void ClearSizeBits() { m_xSize &= ~(CueSize | GraceSize); }

    int ConvertX(int x) const { return m_hasXOrigin ? ScaleLength(x) + m_xOrigin : x; }
    int ConvertY(int y) const { return Scale(y, m_ySize) + m_yOrigin; }
    int UnconvertY(int y) const { return Unscale(y - m_yOrigin, m_ySize); }
    // Converts both corners; the first may be any of the four.
    void ConvertRect(int& x0, int& y0, int& x1, int& y1) const;

    // Lengths at a size: the one in force, a given one, or the stave's with further bits.
    int ScaleLength(int length) const { return Scale(length, m_xSize); }
    int ScaleLengthBy(int length, int base, uint8_t size) const {
        return base + Scale(length, size);
    }
    int ScaleLengthWithBits(int base, int length, uint8_t bits) const {
        return base + Scale(length, m_ySize | bits);
    }
    int ScaleLengthSmall(int length) const { return Scale(length, SmallStaveSize); }
    int UnscaleLength(int length) const { return Unscale(length, m_xSize); }

    // Edges of a symbol's box at the size in force.
    int GetSymbolWidth(const Symbol& symbol) const;
    int GetSymbolLeft(const Symbol& symbol) const;
    int GetSymbolRight(const Symbol& symbol) const;
    int GetSymbolTopNegated(const Symbol& symbol) const;

protected:
    int Scale(int length, uint8_t size) const;
    int Unscale(int length, uint8_t size) const;

private:
    PartSelection m_part;
    const MusicOptions* m_rules = nullptr;
    const Bar* m_bar = nullptr;
    int16_t m_xOrigin = 0;
    int16_t m_yOrigin = 0;
    uint8_t m_xSize = 0;
    uint8_t m_ySize = 0;
    bool m_hasXOrigin = false;
};
