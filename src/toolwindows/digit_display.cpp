/*
 * Draws counters for position, time and tempo from one picture for each character. The
 * constructors of the derived controls fill the font; later they hand their texts to Show, which
 * keeps them and asks for a repaint. OnPaint then draws the background and the kept fields over
 * it, so nothing is drawn outside of painting.
 */
#include "toolwindows/digit_display.h"

#include "core/resources/res_id.h"
#include "core/resources/resource_number.h"
#include "graphics/gui_bitmap.h"
#include "gui/surfaces/window_paint_surface.h"
#include "texts/tool_windows.h"

#include <algorithm>

namespace {

constexpr int kTop = 7; // of the digits
constexpr int kHighestTempo = 999;

SIZE SizeOf(int picture) {
    int width = 0, height = 0;
    GetCachedBitmap(ResId(picture)).GetSize(width, height);
    return {width, height};
}

// Beats as the digits of the tempo display draw them; a dot makes them longer by half.
String TextOfBeat(int length) {
    constexpr struct {
        int length;
        WChar letter;
    } values[] = {{1024, u'w'}, {512, u'h'}, {256, u'q'}, {128, u'e'},
                  {64, u'x'},   {32, u'y'},  {16, u't'}};
    for (const auto& value : values) {
        if (length == value.length) return String(value.letter);
        // A dotted quarter has 256 * 3 / 2 = 384 and gives "q.". No dotted length equals a plain
        // one in the table, so the order of the tests doesn't matter. Other lengths, such as 100,
        // give an empty text.
        if (length == value.length * 3 / 2) return String(value.letter) + u'.';
    }
    return String();
}

} // namespace

void BitmapDigitFont::Set(WChar character, int picture) {
    // Entries are only added. Find takes the first one for a character, so that one counts.
    glyphs_.push_back({character, picture});
}

void BitmapDigitFont::SetDigits(int firstPicture) {
    for (int i = 0; i < 10; ++i)
        Set(static_cast<WChar>(u'0' + i), firstPicture + i);
}

// The pointer leads into the vector and holds only until the next Set.
const BitmapDigitFont::Glyph* BitmapDigitFont::Find(WChar character) const {
    const auto found = std::ranges::find(glyphs_, character, &Glyph::character);
    return found == glyphs_.end() ? nullptr : &*found;
}

int BitmapDigitFont::GetWidth(const String& text) const {
    int width = 0;
    for (const WChar character : text)
        if (const Glyph* const glyph = Find(character)) width += SizeOf(glyph->picture).cx;
    return width;
}

void BitmapDigitFont::Draw(GraphicSurface& surface, int x, int y, const String& text) const {
    for (const WChar character : text) {
        const Glyph* const glyph = Find(character);
        if (!glyph) return;
        const SIZE size = SizeOf(glyph->picture);
        surface.DrawBitmap(GetCachedBitmap(ResId(glyph->picture)), x, y, 0, 0, size.cx, size.cy);
        // Pictures may differ in width, so each one moves the next by its own.
        x += size.cx;
    }
}

// The base class is built before background_ is set, so the size has to come from the parameter.
DigitDisplay::DigitDisplay(EventWindow* parent, int id, int background, const String& tip)
    : CustomControl(parent, tip, id, 0, 0, SizeOf(background).cx, SizeOf(background).cy),
      background_(background) {
    SetToolTip(false);
}

void DigitDisplay::Show(const std::vector<Field>& fields) {
    // Only the texts are compared. That is enough while each control keeps its fields at fixed
    // positions; a new x alone would not be shown.
    if (std::ranges::equal(fields, fields_, {}, &Field::text, &Field::text)) return;
    fields_ = fields;
    Invalidate();
}

void DigitDisplay::OnPaint(WindowPaintSurface& surface) {
    const SIZE size = SizeOf(background_);
    surface.DrawBitmap(GetCachedBitmap(ResId(background_)), 0, 0, 0, 0, size.cx, size.cy);
    for (const Field& field : fields_) {
        // A negative x is the margin at the right edge, and the text grows to the left. With x =
        // -7, a background of 100 pixels and a text of 40, drawing starts at 53.
        const int x = field.x >= 0 ? field.x : size.cx + field.x - font_.GetWidth(field.text);
        font_.Draw(surface, x, kTop, field.text);
    }
}

BarBeatControl::BarBeatControl(EventWindow* parent, int id)
    : DigitDisplay(parent, id, 3286_picture, ResId(Texts::BarAndBeat).GetString()) {
    // Takes pictures 3276 to 3285, right below that of the background.
    GetDigits().SetDigits(3276_picture);
}

TimeCodeControl::TimeCodeControl(EventWindow* parent, int id)
    : DigitDisplay(parent, id, 3287_picture, ResId(Texts::Time).GetString()) {
    // The digits take pictures 400 to 409, which the tempo display uses too. The signs below are
    // the only others that a time can contain, as drawing ends at a character without a picture.
    GetDigits().SetDigits(400_picture);
    GetDigits().Set(u':', 410_picture);
    GetDigits().Set(u'\'', 411_picture);
    GetDigits().Set(u'"', 412_picture);
    GetDigits().Set(u'.', 413_picture);
    GetDigits().Set(u'-', 416_picture);
}

TempoDisplayControl::TempoDisplayControl(EventWindow* parent, int id)
    : DigitDisplay(parent, id, 3288_picture, ResId(Texts::Tempo).GetString()) {
    // These have to cover each letter that TextOfBeat returns, and the dot and the equals sign. If
    // one were missing, Draw would stop there and leave out the number behind it.
    constexpr struct {
        WChar character;
        int picture;
    } notes[] = {{u'=', 3291_picture}, {u'q', 3289_picture}, {u'h', 3293_picture},
                 {u'e', 3294_picture}, {u'x', 3297_picture}, {u'y', 3290_picture},
                 {u't', 3292_picture}, {u'w', 3296_picture}, {u'.', 3295_picture}};
    GetDigits().SetDigits(400_picture);
    for (const auto& note : notes)
        GetDigits().Set(note.character, note.picture);
}

// A tempo of 120 with a beat of 384 shows "q.=120", and 1200 shows as 999. Only the upper end is
// limited. An unknown beat leaves "=120".
void TempoDisplayControl::ShowTempo(int tempo, int beatLength) {
    Show({{5, TextOfBeat(beatLength) + u'=' + String(std::min(tempo, kHighestTempo))}});
}
