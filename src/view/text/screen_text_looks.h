#pragma once

#include "core/text/text.h"

#include <vector>

struct CharacterLook;
struct TextLook;

// Takes the looks of texts from the score to the screen and back. Screens have other fonts and
// sizes than scores, so it remembers what each of them stands for.
class ScreenTextLooks {
public:
    // `pixelsPerUnit`: how large sizes of the score, in 1/32 spaces, are on the screen.
    explicit ScreenTextLooks(double pixelsPerUnit);

    CharacterLook ToScreen(const TextLook& look);
    TextLook ToScore(const CharacterLook& look) const;

private:
    struct Size {
        int score;
        int twips;
    };
    struct Font {
        String score;
        String screen;
    };

    int ToTwips(int size);
    int ToScoreSize(int twips) const;
    const String& ToScreenFace(const String& font);

    double twipsPerUnit_;
    std::vector<Size> sizes_;
    std::vector<Font> fonts_;
};
