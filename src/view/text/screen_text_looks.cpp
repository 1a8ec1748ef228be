#include "view/text/screen_text_looks.h"

#include "graphics/font_lookup.h"
#include "gui/controls/rich_edit_control.h"
#include "score/text/chord_letters.h"
#include "score/text/styled_string_parser.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int kTwipsPerPoint = 20;
constexpr double kTwipsPerPixel = 15; // at 96 dots per inch
constexpr int kSmallestTwips = 20;

} // namespace

ScreenTextLooks::ScreenTextLooks(double pixelsPerUnit)
    : twipsPerUnit_(pixelsPerUnit * kTwipsPerPixel) {}

CharacterLook ScreenTextLooks::ToScreen(const TextLook& look) {
    const float points = static_cast<float>(ToTwips(look.size)) / kTwipsPerPoint;
    return {ToScreenFace(look.font), points, look.bold, look.italic, look.underline};
}

TextLook ScreenTextLooks::ToScore(const CharacterLook& look) const {
    TextLook result;
    const auto known = std::find_if(fonts_.begin(), fonts_.end(),
                                    [&](const Font& font) { return font.screen == look.face; });
    result.font = known == fonts_.end() ? look.face : known->score;
    result.size = ToScoreSize(static_cast<int>(std::lround(look.points * kTwipsPerPoint)));
    result.bold = look.bold;
    result.italic = look.italic;
    result.underline = look.underline;
    return result;
}

// Two sizes never look quite the same: each can be told from the others on the way back.
int ScreenTextLooks::ToTwips(int size) {
    for (const Size& known : sizes_)
        if (known.score == size) return known.twips;
    int twips = std::max(static_cast<int>(std::lround(size * twipsPerUnit_)), kSmallestTwips);
    while (std::any_of(sizes_.begin(), sizes_.end(),
                       [&](const Size& known) { return known.twips == twips; }))
        ++twips;
    sizes_.push_back({size, twips});
    return twips;
}

int ScreenTextLooks::ToScoreSize(int twips) const {
    for (const Size& known : sizes_)
        if (known.twips == twips) return known.score;
    return static_cast<int>(std::lround(twips / twipsPerUnit_));
}

// The same for faces: a font that another one stands in for keeps its name.
const String& ScreenTextLooks::ToScreenFace(const String& font) {
    for (const Font& known : fonts_)
        if (known.score == font) return known.screen;
    // While a chord symbol is typed, every key shows its own character.
    fonts_.push_back({font, ResolveFaceName(HasChordLetters(font) ? font + u" Typed" : font)});
    return fonts_.back().screen;
}
