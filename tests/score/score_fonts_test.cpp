/*
 * Checks how a change of a score's fonts spreads to its text styles, to font codes inside single
 * texts and to the signs drawn with a music font. The fixture builds a small score with known
 * fonts. Each change runs inside a ScopedEdit that goes out of scope before Undo is called, so one
 * Undo takes back the whole change. The sign test also needs tables of font faces, which it builds
 * as a tree and loads before its first change.
 */
#include "score/edits/score_fonts.h"

#include "core/font_face.h"
#include "core/tree/tree_node.h"
#include "core/tree/tree_node_reader.h"
#include "graphics/font_lookup.h"
#include "score/housestyle/text_style.h"
#include "score/music_extras.h"
#include "score/text/text_item.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

class ScoreFonts : public testing::Test {
protected:
    ScoreFonts() {
        BuildEmptyScore(music, 1, 1);
        music.GetExtras().baseTextFont.name = u"Times New Roman";
        music.GetExtras().musicTextFont.name = u"Orlan Text";
    }
    // LoadFontEquivalents is called without a score, so what it loads doesn't belong to this
    // fixture. Clearing it here keeps the tables of one test out of the next.
    ~ScoreFonts() override { ClearFontTables(); }

    TextStyle& GetStyle(const StyleId& id) { return *music.GetHouseStyle().TextStyles().Find(id); }
    String FontOf(const StyleId& id) { return GetStyle(id).GetFontName(); }

    Music music;
};

TEST_F(ScoreFonts, TextsInTheOldFontTakeTheNewOne) {
    // Arial is not the old main font, Times New Roman, so this style has to come through the
    // change as it is.
    GetStyle(StyleIds::TextSystemTempo).SetFontName(u"Arial");
    TextStyle& expression = GetStyle(StyleIds::TextStaffExpression);
    // The text names the old music font in a code of its own, so changing the styles alone would
    // not reach it.
    auto& dynamics = static_cast<Text&>(*music.GetStaveAt(0).GetBarAt(1)->AddItem(
        std::make_shared<Text>(int16_t{0}, StyledString(u"piu \\fOrlan Text\\f\\f_\\", &expression))));
    {
        const ScopedEdit edit(music, u"Fonts");
        SetMainTextFont(music, u"DejaVu Sans", edit);
        SetMusicTextFont(music, u"Scrivet2 Text", edit);
    }
    EXPECT_EQ(expression.GetFontName(), u"DejaVu Sans");
    EXPECT_EQ(FontOf(StyleIds::TextSystemTempo), u"Arial");
    EXPECT_EQ(dynamics.GetStyledString().GetText(), u"piu \\fScrivet2 Text\\f\\f_\\");
    EXPECT_EQ(music.GetExtras().baseTextFont.name, u"DejaVu Sans");

    music.GetHistory().Undo();
    EXPECT_EQ(expression.GetFontName(), u"Times New Roman");
    EXPECT_EQ(dynamics.GetStyledString().GetText(), u"piu \\fOrlan Text\\f\\f_\\");
    EXPECT_EQ(music.GetExtras().baseTextFont.name, u"Times New Roman");
    EXPECT_EQ(music.GetExtras().musicTextFont.name, u"Orlan Text");
}

TEST_F(ScoreFonts, SignsTakeTheFacesOfTheNewMusicFont) {
    TreeNode tables(u"Fonts");
    TreeNode& fonts = *tables.AddChild(u"MusicFonts");
    for (const WChar* const font : {u"Orlan", u"Scrivet2"}) {
        TreeNode& group = *fonts.AddChild(u"Font");
        // A group gets one face per role, in the order of MusicFontRole. Special symbols have a
        // face with its own name, which lets the test tell them from the other signs.
        for (int role = 0; role < static_cast<int>(MusicFontRole::Count); ++role) {
            const bool isSpecial = role == static_cast<int>(MusicFontRole::SpecialSymbols);
            group.AddChild(u"Face", String(font) + (isSpecial ? u" Special" : u""));
        }
    }
    LoadFontEquivalents(&tables);
    const auto change = [&](const WChar* font, bool withSpecialSigns) {
        const ScopedEdit edit(music, u"Fonts");
        SetMusicFont(music, FontFace(font), withSpecialSigns, edit);
    };

    change(u"Scrivet2", false);
    EXPECT_EQ(GetMusicFont(music).GetName(), u"Scrivet2");
    EXPECT_EQ(FontOf(StyleIds::TextSystemTimesigNormal), u"Scrivet2");
    EXPECT_EQ(FontOf(StyleIds::TextStaffSymbolSpecial), u"Orlan Special");
    EXPECT_EQ(FontOf(StyleIds::TextStaffPlain), u"Times New Roman");
    // Back to Orlan, so that the second change starts from the same fonts as the first and differs
    // in the switch alone.
    music.GetHistory().Undo();
    change(u"Scrivet2", true);
    EXPECT_EQ(FontOf(StyleIds::TextStaffSymbolSpecial), u"Scrivet2 Special");
}

} // namespace
