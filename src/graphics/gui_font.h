#pragma once

#include "graphics/font_spec.h"
#include "platform/types.h"

#include <memory>
#include <vector>

class FontData;
class Surface;
struct LOGFONT;
struct TEXTMETRIC;

struct TextExtent {
    int width = 0;
    int height = 0;
};

// The ink of a character around its drawing point, y up.
struct GlyphBox {
    int left = 0;
    int bottom = 0;
    int right = 0;
    int top = 0;
};

// A font. Copies share one record, which keeps a platform font for every scale it was drawn at.
class GuiFont {
public:
    GuiFont(); // none: drawing uses whatever font the surface has
    explicit GuiFont(const FontSpec& spec);
    explicit GuiFont(const LOGFONT& record);
    explicit GuiFont(HFONT font); // stays the caller's, and is the same at every scale
    ~GuiFont();
    GuiFont(const GuiFont& other);
    GuiFont(GuiFont&& other) noexcept;
    GuiFont& operator=(const GuiFont& other);
    GuiFont& operator=(GuiFont&& other) noexcept;

    const String& GetFaceName() const;         // as asked for
    const String& GetResolvedFaceName() const; // as installed
    int GetSize() const;
    int GetWidth() const;
    int GetAngle() const; // 1/8192 degrees
    bool IsBold() const;
    bool IsItalic() const;
    bool IsUnderlined() const;
    bool IsSymbol() const;
    bool IsRenderedByAtm() const;
    const FontSpec& GetSpec() const;

    bool Equals(const GuiFont& other) const;
    bool operator==(const GuiFont& other) const { return data_ == other.data_; } // the same record

    // `scale`: drawing units per device unit. Null when there is no such font.
    HFONT GetHFONT(float scale) const;
    LOGFONT GetLogFont(float scale) const;

    // In drawing units; 0 when they cannot be read.
    int GetAscent() const;
    int GetDescent() const;
    int GetLineGap() const;
    int GetAverageCharWidth() const;
    bool GetTextMetrics(TEXTMETRIC& metrics) const;

    // In device units, at the surface's scale.
    TextExtent MeasureString(Surface& surface, const String& text) const;
    int MeasureStringWidth(Surface& surface, const String& text) const;
    // In drawing units. The size is measured at a height of 200, so that it is the same at every
    // scale; `isUnscaled` measures the font as it is.
    TextExtent GetExtent(const String& text, bool isUnscaled = false) const;
    int MeasureStringOnSurface(Surface& surface, const String& text) const;
    // How far each character of a small text moves on, in device units: together as far as it
    // does in drawing units.
    std::vector<int> GetAdvances(const char16_t* text, int length, float scale) const;

    // The ink of a text above and below its baseline: on the surface's own font, or without a
    // surface in drawing units.
    void GetInkExtent(Surface* surface, const String& text, int& top, int& bottom) const;
    int GetInkHeight(const String& text) const;
    int GetDigitHeight() const; // of "3"
    GlyphBox GetGlyphBox(WChar character) const;

    static int LiveCount(); // platform fonts made and not yet freed

private:
    std::shared_ptr<FontData> data_;
};
