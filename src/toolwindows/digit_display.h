#pragma once

#include "core/text/utf16_string.h"
#include "gui/custom_control.h"

#include <vector>

// Texts that are put together from a picture for each character.
class BitmapDigitFont {
public:
    void Set(WChar character, int picture); // its number
    // The digits from 0 have pictures in a row.
    void SetDigits(int firstPicture);

    int GetWidth(const String& text) const;
    // Stops at the first character without a picture.
    void Draw(GraphicSurface& surface, int x, int y, const String& text) const;

private:
    struct Glyph {
        WChar character;
        int picture;
    };
    const Glyph* Find(WChar character) const;
    std::vector<Glyph> glyphs_;
};

// Texts on a picture, like those of a counter. It is as large as the picture.
class DigitDisplay : public CustomControl {
public:
    DigitDisplay(EventWindow* parent, int id, int background, const String& tip);
    void OnPaint(WindowPaintSurface& surface) override;

protected:
    BitmapDigitFont& GetDigits() { return font_; }
    // From the left edge, or from the right one when x is negative.
    struct Field {
        int x;
        String text;
    };
    void Show(const std::vector<Field>& fields); // redrawn only when they changed

private:
    const int background_;
    BitmapDigitFont font_;
    std::vector<Field> fields_;
};

// Where playback stands, in bars and beats.
class BarBeatControl : public DigitDisplay {
public:
    BarBeatControl(EventWindow* parent, int id);
    void SetPosition(const String& bar, const String& beat) { Show({{7, bar}, {40, beat}}); }
};

// And in time.
class TimeCodeControl : public DigitDisplay {
public:
    TimeCodeControl(EventWindow* parent, int id);
    void ShowTime(const String& time) { Show({{-7, time}}); }
};

// "q=120"
class TempoDisplayControl : public DigitDisplay {
public:
    TempoDisplayControl(EventWindow* parent, int id);
    // Beats a minute, and the length of a beat: 1024 to a whole note.
    void ShowTempo(int tempo, int beatLength);
};
