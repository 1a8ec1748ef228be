// Texts from right to left, and letters that join or carry marks. DejaVu Sans has them.
#include "platform/font_files.h"
#include "platform/fonts.h"
#include "platform/fonts/font_selection.h"
#include "platform/gdi/memory_picture.h"
#include "platform/text_direction.h"
#include "platform/text_outlines.h"

#include <gtest/gtest.h>

#include <numeric>
#include <string>

namespace {

// The negative height asks for an em of 60 pixels. The baseline alignment stays with the device
// context after the font has gone.
class SelectedFont : FontSelection {
public:
    explicit SelectedFont(HDC dc, const std::u16string& face = u"DejaVu Sans")
        : FontSelection(dc, face.c_str(), -60) {
        SetTextAlign(dc, TA_BASELINE);
    }
};

// Gives the whole picture, so that two ways of drawing a text can be compared pixel by pixel.
// Without advances the text is set with the font's own widths.
std::vector<uint32_t> Drawn(const std::u16string& text, const int* advances = nullptr) {
    MemoryPicture picture(500, 120);
    const SelectedFont font(picture.dc);
    ExtTextOut(picture.dc, 20, 80, 0, nullptr, text.data(), static_cast<UINT>(text.size()),
               advances);
    return picture.Pixels();
}

// "start+length" of each run, with < for those from right to left.
std::string Order(const std::u16string& text, std::vector<int> borders = {}) {
    std::string order;
    for (const DirectionRun& run : OrderLine(text, StartsRightToLeft(text), borders))
        order += std::to_string(run.start) + "+" + std::to_string(run.length) +
                 (run.isRightToLeft ? "< " : " ");
    return order;
}

} // namespace

TEST(ShapedText, LinesAreOrderedAsTheyAreRead) {
    EXPECT_EQ(Order(u"Largo"), "0+5 ");
    EXPECT_EQ(Order(u"שלום"), "0+4< ");
    // Runs are listed from left to right as they appear. Hebrew with its space takes 0 to 3, the
    // name up to the digit 4 to 20, and the mark at 21 follows the direction of the line to its
    // left end.
    EXPECT_EQ(Order(u"שיר Anna Polak, op. 5!"), "21+1< 4+17 0+4< ") << "a name in a Hebrew title";
    // The digits keep their own order but stand to the left of the Hebrew word they follow, so
    // 10+2 comes before 5+5.
    EXPECT_EQ(Order(u"Song שלום 12"), "0+5 10+2 5+5< ");
    // A border splits a run that would otherwise be one. The later half still stands on the left.
    EXPECT_EQ(Order(u"שלום עולם", {5}), "5+4< 0+5< ") << "two fonts";
    // Digits do not settle the direction; the first letter after them does.
    EXPECT_FALSE(StartsRightToLeft(u"12 Songs שלום"));
    EXPECT_TRUE(StartsRightToLeft(u"12 שירים"));
    EXPECT_FALSE(NeedsShaping(u"Grüße, Καλημέρα, Привет, 日本 한국 \uE0A4"));
}

TEST(ShapedText, HebrewRunsFromRightToLeftWithItsMarksOnTheLetters) {
    // U+202D forces left to right, so the letters typed in reverse land where the Hebrew order
    // puts them.
    EXPECT_EQ(Drawn(u"אב"), Drawn(u"\u202Dבא")) << "as if typed backwards, one after the other";
    MemoryPicture picture(1, 1);
    const SelectedFont font(picture.dc);
    // The points and the dot sit on their letters and add nothing to the width.
    EXPECT_EQ(Width(picture.dc, u"שָׁלוֹם"), Width(picture.dc, u"שלום"));
}

TEST(ShapedText, BracketsTurnRoundInTextFromRightToLeft) {
    MemoryPicture turned(100, 120), plain(100, 120);
    const SelectedFont first(turned.dc), second(plain.dc);
    ExtTextOut(turned.dc, 20, 80, ETO_RTLREADING, nullptr, u"(", 1, nullptr);
    ExtTextOut(plain.dc, 20, 80, 0, nullptr, u")", 1, nullptr);
    EXPECT_EQ(turned.Pixels(), plain.Pixels());
}

TEST(ShapedText, ArabicLettersJoin) {
    MemoryPicture picture(1, 1);
    const SelectedFont font(picture.dc);
    // Three letters standing alone are the measure. Joined forms are narrower, and at least a
    // quarter must be saved.
    const int apart = Width(picture.dc, u"ب") * 3;
    EXPECT_LT(Width(picture.dc, u"ببب"), apart * 3 / 4);
    // Lam and alef merge into one shape that is narrower than the two apart.
    EXPECT_LT(Width(picture.dc, u"لا"), Width(picture.dc, u"ل") + Width(picture.dc, u"ا"));
    // A joiner stands for the letter beside it.
    EXPECT_LT(Width(picture.dc, u"ب\u200D"), Width(picture.dc, u"ب"));
    // The vowel mark at the end of the first piece is passed over; the letter below it decides.
    EXPECT_TRUE(AreJoined(u"حَ", u"بي"));
    EXPECT_FALSE(AreJoined(u"سا", u"لم")) << "an alef joins no letter behind it";
    EXPECT_FALSE(AreJoined(u"sa", u"la"));
}

TEST(ShapedText, EveryCharacterHasItsPlaceAndTheLastOneEndsTheLine) {
    // The character beyond U+FFFF takes two places in the string, and each of them has its entry
    // in the list of ends.
    const std::u16string text = u"سلام \U0001EE00 שָׁל abc";
    MemoryPicture picture(1, 1);
    const SelectedFont font(picture.dc);
    std::vector<int> ends(text.size());
    SIZE size{};
    int fitting = 0;
    const int length = static_cast<int>(text.size());
    // The limit of 10000 is far wider than the text, so all of it has to fit.
    GetTextExtentExPoint(picture.dc, text.data(), length, 10000, &fitting, ends.data(), &size);
    EXPECT_EQ(fitting, length);
    // The ends follow the order of the string and not that on the screen, so they grow even
    // through text from right to left.
    EXPECT_TRUE(std::ranges::is_sorted(ends));
    EXPECT_NEAR(ends.back(), size.cx, 1);
    // Places 1 and 2 are lam and alef, which share one shape whose width is divided between them.
    EXPECT_LT(ends[1], ends[2]) << "a caret fits between letters that are drawn as one";
    // Drawn with these widths it is as it was.
    std::adjacent_difference(ends.begin(), ends.end(), ends.begin());
    // ExtTextOut wants the width of each character and not running sums: ends of 10, 25 and 45
    // become 10, 15 and 20.
    EXPECT_EQ(Drawn(text, ends.data()), Drawn(text));
}

TEST(ShapedText, OutlinesAreThoseOfTheDrawnText) {
    MemoryPicture picture(300, 120);
    const SelectedFont font(picture.dc);
    const std::u16string text = u"سلام";
    TextOut(picture.dc, 20, 80, text.data(), 4);
    const RECT ink = picture.Ink();
    // The picture is 300 wide, so the first point replaces a left of 1000.
    double left = 1000, right = 0;
    const platform::Path outline = GetTextOutline(picture.dc, text);
    for (const platform::PathPoint& point : outline.Points()) {
        left = std::min(left, point.x);
        right = std::max(right, point.x);
    }
    // The outline starts from the origin of the text, so the 20 at which it was drawn is added.
    // The slack allows for whole pixels against exact curves.
    EXPECT_NEAR(20 + left, ink.left, 1.5);
    EXPECT_NEAR(20 + right, ink.right, 1.5);
}

TEST(FontSubstitutes, ResembleTheFontAndMissingLettersAreToldOnce) {
    MemoryPicture picture(1, 1);
    // The font is selected only during the call, so each face is tried on a context restored to
    // its former font.
    const auto substitute = [&](const char16_t* face, char16_t character) {
        const SelectedFont font(picture.dc, face);
        return FindSubstituteFamily(picture.dc, character);
    };
    EXPECT_EQ(substitute(u"Times New Roman", u'ა'), u"DejaVu Serif");
    EXPECT_EQ(substitute(u"Arial", u'ა'), u"DejaVu Sans");
    EXPECT_EQ(substitute(u"Arial", u'a'), u"") << "has it";
    // Empties the record, so that what is taken below comes from the loop alone.
    TakeMissingCharacters();
    for (const char16_t* face : {u"Arial", u"Times New Roman"})
        EXPECT_EQ(substitute(face, u'あ'), u"");
    // Two faces lacked the letter, yet it is told once, and taking it clears the record for the
    // next call.
    EXPECT_EQ(TakeMissingCharacters(), U"あ");
    EXPECT_EQ(TakeMissingCharacters(), U"");
}

TEST(FontSubstitutes, BoxesStandForWhatNoFontHas) {
    MemoryPicture picture(100, 100);
    const SelectedFont font(picture.dc, u"Times New Roman"); // without a box of its own
    TextOut(picture.dc, 20, 80, u"あ", 1);
    // On a blank picture the right of the ink is far less than its left, so this fails if nothing
    // was drawn.
    EXPECT_GT(picture.Ink().right, picture.Ink().left);
}
